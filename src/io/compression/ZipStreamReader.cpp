/*
 * Walks a zip archive forward through one buffer, where at_ to end_ marks the bytes read from the
 * stream but not yet used. Next() gets past an entry left unread, parses the following local
 * header and sets pending_; Read() unpacks and checks that entry. Both have to leave at_ exactly
 * behind the entry's data, since the next header is expected there.
 */
#include "io/compression/ZipStreamReader.h"

#include <zlib.h>

#include "engine/base/Common.h"
#include "engine/base/Errors.h"

// name_ is empty until a first header was read, so a failure before that means the data is no zip
// archive.
void ZipStreamReader::Fail(const char* reason) const {
    if (name_.empty()) throw engine::FormatError("This isn't a zip archive.");
    throw engine::FormatError("The zip archive is damaged: " + name_ + reason);
}

bool ZipStreamReader::Fill() {
    if (at_ == end_) {
        at_ = 0;
        end_ = stream_.Read(buffer_.data(), buffer_.size());
    }
    return end_ > 0;
}
// Uses up the buffer first. A rest of 65536 bytes or more goes straight to the target, a smaller
// one refills the buffer: with 10 bytes left, a request for 30 copies 10, refills, copies 20 and
// leaves at_ at 20.
void ZipStreamReader::Take(void* to, size_t count) {
    auto* out = static_cast<uint8_t*>(to);
    const size_t ready = std::min(count, end_ - at_);
    memcpy(out, buffer_.data() + at_, ready);
    at_ += ready, out += ready, count -= ready;
    if (count >= BufferSize) {  // past the buffer
        if (stream_.ReadFully(out, count) != count) Fail(" is cut off.");
    } else if (count > 0) {
        at_ = 0;
        end_ = stream_.ReadFully(buffer_.data(), BufferSize);
        if (end_ < count) Fail(" is cut off.");
        memcpy(out, buffer_.data(), count);
        at_ = count;
    }
}
void ZipStreamReader::Skip(int64_t count) {
    while (count > 0) {
        if (!Fill()) Fail(" is cut off.");
        const size_t n = size_t(std::min<int64_t>(count, int64_t(end_ - at_)));
        at_ += n, count -= int64_t(n);
    }
}
template <class T>
T ZipStreamReader::Number() {
    uint8_t bytes[sizeof(T)];
    Take(bytes, sizeof bytes);
    T value = 0;
    // Lowest byte first: 50 4b 03 04 in hex gives 0x04034b50, the LocalHeader.
    for (size_t i = 0; i < sizeof(T); ++i) value = T(value | T(bytes[i]) << (8 * i));
    return value;
}

bool ZipStreamReader::Next() {
    // When the sizes stand behind the data, the entry has to be unpacked just to find its end.
    if (pending_) {
        pending_ = false;
        if (!(flags_ & SizesAfterData)) {
            Skip(packedSize_);
        } else {
            Inflate();
            ReadTrailer();
        }
    }
    const uint32_t signature = Number<uint32_t>();
    if (signature == CentralHeader || signature == EndRecord) return false;
    if (signature != LocalHeader) Fail(" is followed by something else.");
    Number<uint16_t>();  // version
    flags_ = Number<uint16_t>();
    method_ = Number<uint16_t>();
    Number<uint32_t>();  // date
    crc_ = Number<uint32_t>();
    packedSize_ = Number<uint32_t>();
    size_ = Number<uint32_t>();
    const uint16_t nameSize = Number<uint16_t>(), extraSize = Number<uint16_t>();
    name_.resize(nameSize);
    Take(name_.data(), nameSize);
    Skip(extraSize);
    // Before memory is taken for a damaged size.
    if (int64_t(packedSize_) > stream_.Length() - stream_.Position() + int64_t(end_ - at_)) Fail(" is cut off.");
    // Only the packed bytes themselves can tell where they end.
    if ((flags_ & SizesAfterData) && method_ != Deflated) Fail(" has no known size.");
    pending_ = true;
    return true;
}

std::vector<uint8_t> ZipStreamReader::Read() {
    if (!pending_) return {};
    // Cleared before anything can throw, so a second call returns nothing instead of reading on
    // into the next header.
    pending_ = false;
    if ((flags_ & Encrypted) || (method_ != Stored && method_ != Deflated)) Fail(" is packed in an unknown way.");
    std::vector<uint8_t> bytes;
    if (method_ == Deflated) {
        bytes = Inflate();
        if (flags_ & SizesAfterData) ReadTrailer();
    } else {
        bytes.resize(packedSize_);
        Take(bytes.data(), bytes.size());
    }
    if (bytes.size() != size_ || uint32_t(crc32_z(0, bytes.data(), bytes.size())) != crc_) Fail(" has other bytes.");
    return bytes;
}

std::vector<uint8_t> ZipStreamReader::Inflate() {
    z_stream zlib{};
    // Negative window bits mean raw deflate data without a zlib header, as zip stores it.
    if (inflateInit2(&zlib, -15) != Z_OK) throw engine::Error("No memory for unpacking.");
    std::unique_ptr<z_stream, int (*)(z_stream*)> closer(&zlib, inflateEnd);
    const bool known = !(flags_ & SizesAfterData);
    int64_t left = known ? int64_t(packedSize_) : std::numeric_limits<int64_t>::max();
    // One byte more shows whether the data goes on. The size may be damaged, so memory follows what is really there.
    const size_t most = std::min(known ? size_t(size_) + 1 : std::numeric_limits<size_t>::max(), MostUnpacked);
    // 100000 packed bytes that claim to be 1000000 start with room for 400000, which grows to
    // 800000 and then 1000001; going on after that last byte is filled is a failure.
    std::vector<uint8_t> bytes(std::min(most, std::max(BufferSize, size_t(packedSize_) * 4)));
    for (size_t done = 0;;) {
        if (done == bytes.size()) {
            if (done == most) Fail(" has other bytes.");
            bytes.resize(std::min(most, done * 2));
        }
        // The result isn't needed: at the end of the stream nothing is offered, and inflate
        // answers Z_BUF_ERROR once it can't go on.
        if (left > 0) Fill();
        const uInt offered = uInt(std::min<int64_t>(left, int64_t(end_ - at_)));
        const uInt room = uInt(std::min<size_t>(bytes.size() - done, 1u << 30));
        zlib.next_in = buffer_.data() + at_;
        zlib.avail_in = offered;
        zlib.next_out = &bytes[done];
        zlib.avail_out = room;
        const int result = inflate(&zlib, Z_NO_FLUSH);
        // Only what zlib used is taken, so a trailer or the next header stays in the buffer.
        at_ += offered - zlib.avail_in;
        left -= offered - zlib.avail_in;
        done += room - zlib.avail_out;
        if (result == Z_STREAM_END) {
            // The deflate data may end before the packed size does; the rest is passed over to
            // reach the next header.
            if (known) Skip(left);
            bytes.resize(done);
            return bytes;
        }
        if (result == Z_BUF_ERROR) Fail(" is cut off.");
        if (result != Z_OK) Fail(" can't be unpacked.");
    }
}

// Checksum and sizes behind the data, with or without a mark in front.
void ZipStreamReader::ReadTrailer() {
    // These replace the header's values, so Read() calls this before it compares.
    crc_ = Number<uint32_t>();
    if (crc_ == TrailerMark) crc_ = Number<uint32_t>();
    packedSize_ = Number<uint32_t>();
    size_ = Number<uint32_t>();
}
