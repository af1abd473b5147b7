/*
 * Packs and unpacks gzip data with zlib in 32 KB pieces; the packing overload for bytes wraps them
 * in memory streams and uses the stream version.
 */
#include "io/compression/Gzip.h"

#include <zlib.h>

#include "engine/base/Common.h"
#include "engine/base/Errors.h"

void GzipCompress(engine::Stream& from, engine::Stream& to) {
    z_stream zlib{};
    // 15 is the largest window, and the added 16 selects a gzip header and trailer instead of
    // zlib's.
    if (deflateInit2(&zlib, Z_DEFAULT_COMPRESSION, Z_DEFLATED, 15 + 16, 8, Z_DEFAULT_STRATEGY) != Z_OK)
        throw engine::Error("No memory for packing.");
    // Frees zlib's inner state also when a stream throws.
    std::unique_ptr<z_stream, int (*)(z_stream*)> closer(&zlib, deflateEnd);
    uint8_t in[32768], out[32768];
    size_t got;
    do {
        got = from.Read(in, sizeof in);
        zlib.next_in = in, zlib.avail_in = uInt(got);
        // A full output buffer may mean that more is waiting, so deflate runs again until it
        // leaves room. The final empty read finishes the stream, which makes empty input a valid
        // gzip file too.
        do {
            zlib.next_out = out, zlib.avail_out = sizeof out;
            deflate(&zlib, got ? Z_NO_FLUSH : Z_FINISH);
            to.Write(out, sizeof out - zlib.avail_out);
        } while (zlib.avail_out == 0);
    } while (got > 0);
}

std::vector<uint8_t> GzipCompress(std::span<const uint8_t> bytes) {
    engine::MemoryStream from(std::vector<uint8_t>(bytes.begin(), bytes.end())), to;
    GzipCompress(from, to);
    return to.Bytes();
}

std::vector<uint8_t> GzipDecompress(std::span<const uint8_t> bytes) {
    z_stream zlib{};
    if (inflateInit2(&zlib, 15 + 16) != Z_OK) throw engine::Error("No memory for unpacking.");
    std::unique_ptr<z_stream, int (*)(z_stream*)> closer(&zlib, inflateEnd);
    std::vector<uint8_t> all;
    uint8_t out[32768];
    zlib.next_in = const_cast<uint8_t*>(bytes.data()), zlib.avail_in = uInt(bytes.size());
    for (int result = Z_OK; result != Z_STREAM_END;) {
        zlib.next_out = out, zlib.avail_out = sizeof out;
        result = inflate(&zlib, Z_NO_FLUSH);
        // Empty or cut-off input ends here as well, because inflate reports an error once it can't
        // advance.
        if (result != Z_OK && result != Z_STREAM_END) throw engine::FormatError("The gzip data is damaged.");
        all.insert(all.end(), out, zlib.next_out);
    }
    return all;
}
