/*
 * Reads and writes zip archives. Opening one finds the end record at the back of the file, follows
 * it to the central directory and turns that into the list of entries; an entry's own header is
 * only read to find where its data starts. Extraction pulls the data through a reader and compares
 * the checksum at the end. Writing goes the other way: each Add puts down a header and content and
 * remembers the entry, and Finish, called after the last Add, writes the directory from those.
 */
#include "io/compression/ZipArchive.h"

#include <zlib.h>

#include <filesystem>

#include "engine/base/Common.h"
#include "engine/base/Errors.h"
#include "engine/file/Files.h"
#include "io/KeepOpenStream.h"
#include "io/LimitedStream.h"
#include "io/compression/InflaterInputStream.h"

namespace fs = std::filesystem;
using engine::FormatError;

namespace {

constexpr uint32_t LocalHeader = 0x04034b50, CentralHeader = 0x02014b50, EndRecord = 0x06054b50,
                   Zip64EndRecord = 0x06064b50, Zip64Locator = 0x07064b50;
// The fixed parts of the records alone; names, extra fields and comments come on top.
constexpr size_t LocalSize = 30, CentralSize = 46, EndSize = 22, Zip64EndSize = 56, LocatorSize = 20;
constexpr size_t PieceSize = 32768;

// Little-endian numbers of a record.
template <class T>
T Get(const uint8_t* at) {
    // Put together byte by byte, so the address needs no alignment: 34 12 gives 0x1234. Callers
    // check beforehand that enough bytes are there.
    T value = 0;
    for (size_t i = 0; i < sizeof(T); i++) value = T(value | T(at[i]) << (8 * i));
    return value;
}

struct Record {
    std::vector<uint8_t> bytes;
    template <class T>
    Record& Put(T value) {
        // The type decides how many bytes are written, which is why callers cast each number to
        // the width of its field.
        for (size_t i = 0; i < sizeof(T); i++) bytes.push_back(uint8_t(uint64_t(value) >> (8 * i)));
        return *this;
    }
};

std::vector<uint8_t> ReadAt(engine::Stream& stream, int64_t offset, size_t count) {
    // Checked before the memory is taken, so a damaged count can't ask for more than the file
    // holds. Subtracting the offset, instead of adding the count to it, can't overflow.
    if (offset < 0 || offset > stream.Length() || int64_t(count) > stream.Length() - offset)
        throw FormatError("The zip archive is damaged: a record lies outside the file.");
    stream.SetPosition(offset);
    std::vector<uint8_t> bytes(count);
    if (stream.ReadFully(bytes.data(), count) != count) throw FormatError("The zip archive ends too early.");
    return bytes;
}

}  // namespace

ZipArchive::ZipArchive(std::shared_ptr<engine::Stream> stream) : stream_(std::move(stream)) {
    const int64_t length = stream_->Length();
    // The end record is followed by a comment of up to 65535 bytes.
    const size_t tailSize = size_t(std::min<int64_t>(length, int64_t(EndSize) + 65535));
    const auto tail = ReadAt(*stream_, length - int64_t(tailSize), tailSize);
    // The search runs from the last possible place to the front. In a file of 100000 bytes the
    // tail is 65557 long and starts at 34443, so the first look is at 65535 in it, which is 99978
    // in the file. A file shorter than the record starts below zero and is refused.
    int64_t end = int64_t(tailSize) - int64_t(EndSize);
    while (end >= 0 && Get<uint32_t>(&tail[size_t(end)]) != EndRecord) end--;
    if (end < 0) throw FormatError("This isn't a zip archive.");
    const int64_t endOffset = length - int64_t(tailSize) + end;

    uint64_t count = Get<uint16_t>(&tail[size_t(end) + 10]);
    uint64_t size = Get<uint32_t>(&tail[size_t(end) + 12]), offset = Get<uint32_t>(&tail[size_t(end) + 16]);
    int64_t directoryEnd = endOffset;
    // A field filled with ones says that the real number is in the 64-bit end record. The locator
    // right before the end record tells where that is; without a locator the numbers are taken as
    // they stand.
    if (count == 0xffff || size == 0xffffffff || offset == 0xffffffff) {
        if (endOffset >= int64_t(LocatorSize)) {
            auto locator = ReadAt(*stream_, endOffset - int64_t(LocatorSize), LocatorSize);
            if (Get<uint32_t>(&locator[0]) == Zip64Locator) {
                directoryEnd = Get<int64_t>(&locator[8]);
                auto record = ReadAt(*stream_, directoryEnd, Zip64EndSize);
                if (Get<uint32_t>(&record[0]) != Zip64EndRecord) throw FormatError("The zip archive is damaged.");
                count = Get<uint64_t>(&record[32]), size = Get<uint64_t>(&record[40]);
                offset = Get<uint64_t>(&record[48]);
            }
        }
    }
    // The order matters: once the size is known to fit, the subtraction can't wrap. With the
    // directory's end at 1000 and a size of 200, the offset may be 800 at most and the count 4,
    // since each entry takes at least 46 bytes. This also bounds the memory reserved below.
    if (size > uint64_t(directoryEnd) || offset > uint64_t(directoryEnd) - size || count > size / CentralSize)
        throw FormatError("The zip archive is damaged: its list of entries doesn't fit.");

    const auto directory = ReadAt(*stream_, int64_t(offset), size_t(size));
    entries_.reserve(size_t(count));
    size_t at = 0;
    for (uint64_t i = 0; i < count; i++) {
        const uint8_t* p = directory.data() + at;
        size_t left = directory.size() - at;
        if (left < CentralSize || Get<uint32_t>(p) != CentralHeader) throw FormatError("The zip archive is damaged.");
        size_t nameSize = Get<uint16_t>(p + 28), extraSize = Get<uint16_t>(p + 30), noteSize = Get<uint16_t>(p + 32);
        size_t all = CentralSize + nameSize + extraSize + noteSize;
        // From here on the name and the extra fields can be read without further checks against
        // the directory's end.
        if (left < all) throw FormatError("The zip archive is damaged.");

        Entry entry;
        entry.name.assign(reinterpret_cast<const char*>(p + CentralSize), nameSize);
        entry.isDirectory = entry.name.ends_with('/');
        entry.encrypted = Get<uint16_t>(p + 8) & 1;
        entry.method = Get<uint16_t>(p + 10);
        entry.crc = Get<uint32_t>(p + 16);
        entry.compressedSize = Get<uint32_t>(p + 20);
        entry.uncompressedSize = Get<uint32_t>(p + 24);
        entry.headerOffset = Get<uint32_t>(p + 42);
        // Numbers that don't fit 32 bits follow in a field of their own, only those, in this order.
        const uint8_t* extra = p + CentralSize + nameSize;
        // Each field has a 2-byte id, a 2-byte size and its data. One that claims to reach past
        // the extra data ends the search, but not the reading of the archive.
        for (size_t e = 0; e + 4 <= extraSize;) {
            size_t fieldSize = Get<uint16_t>(extra + e + 2), next = e + 4 + fieldSize;
            if (next > extraSize) break;
            if (Get<uint16_t>(extra + e) == 1) {
                size_t from = e + 4;
                // If only the offset is 0xffffffff, the field's first 8 bytes are the offset;
                // `from` moves on only for numbers that were taken.
                for (int64_t* number : {&entry.uncompressedSize, &entry.compressedSize, &entry.headerOffset})
                    if (*number == 0xffffffff && from + 8 <= next) {
                        *number = Get<int64_t>(extra + from);
                        from += 8;
                    }
            }
            e = next;
        }
        // 64-bit numbers above the signed range show up as negative here. Whether offset and size
        // lie within the file is checked when the entry is opened.
        if (entry.compressedSize < 0 || entry.uncompressedSize < 0 || entry.headerOffset < 0)
            throw FormatError("The zip archive is damaged: an entry has an impossible size.");
        entries_.push_back(std::move(entry));
        at += all;
    }
}

int64_t ZipArchive::DataOffset(const Entry& entry) const {
    auto header = ReadAt(*stream_, entry.headerOffset, LocalSize);
    if (Get<uint32_t>(&header[0]) != LocalHeader) throw FormatError("The zip archive is damaged: " + entry.name);
    // The lengths come from this header and not from the directory, because the extra fields in
    // the two places may differ. An offset of 100, a name of 8 and 28 extra bytes give 166.
    return entry.headerOffset + int64_t(LocalSize) + Get<uint16_t>(&header[26]) + Get<uint16_t>(&header[28]);
}

std::unique_ptr<engine::Stream> ZipArchive::OpenReader(const std::shared_ptr<engine::Stream>& archive,
                                                       const Entry& entry, int64_t dataOffset) {
    auto refuse = [&](const std::string& reason) { throw FormatError("The zip archive's " + entry.name + reason); };
    if (entry.encrypted) refuse(" is encrypted.");
    if (entry.method != 0 && entry.method != 8) refuse(" is packed in an unknown way: " + std::to_string(entry.method));
    // Also refuses data that would start behind the end, since the difference is then negative.
    if (entry.compressedSize > archive->Length() - dataOffset) refuse(" is cut off.");
    if (entry.method == 0 && entry.compressedSize != entry.uncompressedSize) refuse(" has two sizes.");
    archive->SetPosition(dataOffset);
    if (entry.method == 0) return std::make_unique<LimitedStream>(archive, entry.uncompressedSize);
    // Zip entries are bare DEFLATE without a checksum of their own, hence `true`; Extract compares
    // the directory's checksum. The reader goes on from the position set above, so opening another
    // entry on the same stream disturbs it.
    return std::make_unique<InflaterInputStream>(archive, entry.compressedSize, entry.uncompressedSize, true);
}

void ZipArchive::Extract(const Entry& entry, engine::Stream& to) const {
    auto reader = OpenReader(entry);
    uint8_t piece[PieceSize];
    uint32_t crc = 0;
    for (int64_t left = entry.uncompressedSize; left > 0;) {
        size_t got = reader->Read(piece, size_t(std::min<int64_t>(left, PieceSize)));
        if (got == 0) throw FormatError("The zip archive is damaged: " + entry.name + " is cut off.");
        crc = uint32_t(crc32(crc, piece, uInt(got)));
        to.Write(piece, got);
        left -= int64_t(got);
    }
    // Known only after the last byte, so `to` already has the whole content when this throws. An
    // empty entry skips the loop and must have checksum 0.
    if (crc != entry.crc) throw FormatError("The zip archive is damaged: " + entry.name + " has a wrong checksum.");
}

int64_t ZipArchive::Copy(engine::Stream& from, engine::Stream& to, int64_t length) {
    uint8_t piece[PieceSize];
    int64_t left = length;
    while (left > 0) {
        size_t got = from.Read(piece, size_t(std::min<int64_t>(left, PieceSize)));
        // An early end is no error here; the caller sees it from the smaller result.
        if (got == 0) break;
        to.Write(piece, got);
        left -= int64_t(got);
    }
    return length - left;
}

std::optional<std::string> ZipArchive::PathInside(const std::string& folder, const std::string& name) {
    if (name.find('\0') != std::string::npos) return std::nullopt;
    fs::path relative = fs::path(name.starts_with('/') ? name.substr(1) : name).lexically_normal();
    // After normalizing, a path that climbs out has its ".." in front: "a/../b" becomes "b", but
    // "a/../../b" becomes "../b" and is refused. An absolute path would replace the folder when
    // joined to it.
    if (relative.is_absolute() || relative.empty() || *relative.begin() == "..") return std::nullopt;
    return (fs::path(folder) / relative).string();
}

std::optional<std::string> ZipArchive::PrepareOutput(const std::string& folder, const std::string& name,
                                                     bool isDirectory) {
    auto path = PathInside(folder, name);
    if (!path) return std::nullopt;
    if (isDirectory || name.ends_with('/')) {
        engine::Files::CreateFolders(*path);
        // No path means that there is no file to write, be it a folder now made or a refused name.
        return std::nullopt;
    }
    engine::Files::CreateFolders(engine::Files::Folder(*path));
    RemoveFile(*path);
    return path;
}

// Deleting also takes a read-only file away, and a link instead of what it points to.
void ZipArchive::RemoveFile(const std::string& path) {
    std::error_code error;
    // Looks at the link itself, so a link to a folder is removed while a real folder stays.
    // Failures aren't reported.
    if (!fs::is_directory(fs::symlink_status(path, error))) fs::remove(path, error);
}

void ZipWriter::Add(const std::string& name, const std::vector<uint8_t>& content, bool store) {
    engine::MemoryStream stream(content);
    Add(name, stream, store);
}

static Record LocalRecord(const ZipArchive::Entry& entry) {
    // 0x0800: the name is UTF-8. The date is the first that the format knows.
    Record record;
    // Add writes this record twice in the same place, so its length may depend on the name but not
    // on sizes or checksum. Finish relies on the order of the fields.
    record.Put(LocalHeader).Put(uint16_t(20)).Put(uint16_t(0x0800)).Put(uint16_t(entry.method));
    record.Put(uint16_t(0)).Put(uint16_t(0x21)).Put(entry.crc);
    record.Put(uint32_t(entry.compressedSize)).Put(uint32_t(entry.uncompressedSize));
    record.Put(uint16_t(entry.name.size())).Put(uint16_t(0));
    record.bytes.insert(record.bytes.end(), entry.name.begin(), entry.name.end());
    return record;
}

void ZipWriter::Add(const std::string& name, engine::Stream& content, bool store) {
    if (name.size() > 0xffff) throw engine::ArgumentError("The name of a zip entry is too long.", "name");
    ZipArchive::Entry entry;
    entry.name = name;
    entry.method = store || name.ends_with('/') ? 0 : 8;
    entry.headerOffset = to_.Position();
    // Sizes and checksum are known after the content; the header is then written again.
    Record header = LocalRecord(entry);
    to_.Write(header.bytes.data(), header.bytes.size());

    z_stream zlib{};
    if (entry.method == 8 && deflateInit2(&zlib, Z_DEFAULT_COMPRESSION, Z_DEFLATED, -15, 8, Z_DEFAULT_STRATEGY) != Z_OK)
        throw engine::Error("No memory for packing.");
    // A stored entry never set up zlib, so there is nothing to end; a null pointer skips the call.
    std::unique_ptr<z_stream, int (*)(z_stream*)> closer(entry.method == 8 ? &zlib : nullptr, deflateEnd);
    uint8_t in[PieceSize], out[PieceSize];
    size_t got;
    do {
        got = content.Read(in, sizeof in);
        entry.crc = uint32_t(crc32(entry.crc, in, uInt(got)));
        entry.uncompressedSize += int64_t(got);
        if (entry.method == 0) {
            to_.Write(in, got);
            entry.compressedSize += int64_t(got);
            continue;
        }
        zlib.next_in = in, zlib.avail_in = uInt(got);
        // A full output buffer may mean that more is waiting, so packing goes on until some room
        // is left. The last round has no input and finishes the stream; even empty content thus
        // gets a few packed bytes.
        do {
            zlib.next_out = out, zlib.avail_out = sizeof out;
            deflate(&zlib, got ? Z_NO_FLUSH : Z_FINISH);
            to_.Write(out, sizeof out - zlib.avail_out);
            entry.compressedSize += int64_t(sizeof out - zlib.avail_out);
        } while (zlib.avail_out == 0);
    } while (got > 0);

    const int64_t end = to_.Position();
    // 0xffffffff would send a reader to 64-bit fields, which aren't written here. The end bounds
    // the header's offset and the packed size as well, since both are smaller.
    if (end > int64_t(0xfffffffe) || entry.uncompressedSize > int64_t(0xfffffffe))
        throw engine::NotSupportedError("Zip archives of 4 GB and more can't be written.");
    header = LocalRecord(entry);
    to_.SetPosition(entry.headerOffset);
    to_.Write(header.bytes.data(), header.bytes.size());
    // Back behind the content, where the next entry or the directory goes.
    to_.SetPosition(end);
    entries_.push_back(std::move(entry));
}

void ZipWriter::Finish() {
    if (entries_.size() >= 0xffff) throw engine::NotSupportedError("The zip archive has too many entries.");
    Record directory;
    for (auto& entry : entries_) {
        // The same fields as at the entry, with a version before them and a place after them.
        Record local = LocalRecord(entry);
        directory.Put(CentralHeader).Put(uint16_t(20));
        // Takes the 26 bytes from the needed version to the extra length. With the 6 before and
        // the 14 after them, that makes the 46 of CentralSize.
        directory.bytes.insert(directory.bytes.end(), local.bytes.begin() + 4, local.bytes.begin() + LocalSize);
        directory.Put(uint16_t(0)).Put(uint16_t(0)).Put(uint16_t(0)).Put(uint32_t(0)).Put(uint32_t(entry.headerOffset));
        directory.bytes.insert(directory.bytes.end(), entry.name.begin(), entry.name.end());
    }
    const int64_t offset = to_.Position();
    // Must be taken before the end record joins the same buffer, as it counts the directory alone.
    const size_t size = directory.bytes.size();
    directory.Put(EndRecord).Put(uint32_t(0)).Put(uint16_t(entries_.size())).Put(uint16_t(entries_.size()));
    directory.Put(uint32_t(size)).Put(uint32_t(offset)).Put(uint16_t(0));
    to_.Write(directory.bytes.data(), directory.bytes.size());
}
