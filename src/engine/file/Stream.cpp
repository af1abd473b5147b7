/*
 * Supplies the shared parts of a byte stream and two kinds of it, one over memory and one over a C
 * library file. The base class refuses writing and resizing, and both kinds fall back on that when
 * they are read-only. Seeking in either goes through Target, so they treat offsets alike.
 * FileStream relies on the library's buffer, which is why it flushes before it measures or resizes
 * the file.
 */
#include "engine/file/Stream.h"

#include <errno.h>
#include <stdio.h>
#include <sys/stat.h>
#include <unistd.h>

#include "engine/base/Common.h"
#include "engine/base/Errors.h"

namespace engine {

void Stream::Write(const void*, size_t) {
    throw NotSupportedError("The stream can't be written.");
}
void Stream::SetLength(int64_t) {
    throw NotSupportedError("The stream's length can't be set.");
}

size_t Stream::ReadFully(void* buffer, size_t count) {
    size_t done = 0;
    // One Read may give less than asked without being at the end; just 0 means the end. A result
    // below count therefore means that the stream ran out.
    while (done < count) {
        size_t got = Read(static_cast<uint8_t*>(buffer) + done, count - done);
        if (got == 0) break;
        done += got;
    }
    return done;
}

std::vector<uint8_t> Stream::ReadToEnd() {
    std::vector<uint8_t> all;
    // Merely saves reallocations. A position beyond the end would make the difference negative,
    // hence the 0.
    if (CanSeek()) all.reserve(size_t(std::max<int64_t>(0, Length() - Position())));
    uint8_t piece[32768];
    while (size_t got = Read(piece, sizeof piece)) all.insert(all.end(), piece, piece + got);
    return all;
}

// Turns an offset into a position from the start. With length 10, -4 from the end gives 6, while
// -4 from position 3 throws. Positions beyond the end are allowed.
static int64_t Target(int64_t offset, SeekOrigin origin, int64_t position, int64_t length) {
    int64_t base = origin == SeekOrigin::Begin ? 0 : origin == SeekOrigin::Current ? position : length;
    if (offset < 0 && base + offset < 0)
        throw IoError("An attempt was made to move the position before the beginning.");
    return base + offset;
}

// Both pointers share one vector, so what is written can be read at once. bytes_ is copied from
// own_, which must therefore be declared before it.
MemoryStream::MemoryStream(std::vector<uint8_t> bytes)
    : own_(std::make_shared<std::vector<uint8_t>>(std::move(bytes))), bytes_(own_) {}

// own_ stays null, which marks the stream as read-only.
MemoryStream::MemoryStream(std::shared_ptr<const std::vector<uint8_t>> bytes) : bytes_(std::move(bytes)) {}

size_t MemoryStream::Read(void* buffer, size_t count) {
    // Seek may have gone beyond the end, where the subtraction below would turn negative and then
    // into a huge size.
    if (position_ >= Length()) return 0;
    size_t n = std::min(count, size_t(Length() - position_));
    if (n) memcpy(buffer, bytes_->data() + position_, n);
    position_ += int64_t(n);
    return n;
}

int64_t MemoryStream::Seek(int64_t offset, SeekOrigin origin) {
    return position_ = Target(offset, origin, position_, Length());
}

void MemoryStream::Write(const void* data, size_t count) {
    if (!own_) return Stream::Write(data, count);
    if (count == 0) return;
    size_t end = size_t(position_) + count;
    // Writing beyond the end fills the gap with zeros: 4 bytes, position 6 and 2 more give 8
    // bytes, of which the fifth and sixth are 0.
    if (own_->size() < end) own_->resize(end);
    memcpy(own_->data() + position_, data, count);
    position_ = int64_t(end);
}

void MemoryStream::SetLength(int64_t length) {
    if (!own_) return Stream::SetLength(length);
    own_->resize(size_t(length));
    // Shortening pulls the position back to the new end; lengthening leaves it.
    position_ = std::min(position_, length);
}

FileStream::FileStream(const std::string& path, FileMode mode, size_t bufferSize) : path_(path) {
    const char* how = mode == FileMode::Open     ? "rb"
                      : mode == FileMode::Create ? "w+b"
                      : mode == FileMode::Append ? "ab"
                                                 : "r+b";
    FILE* file = fopen(path.c_str(), how);
    // "r+b" keeps the content but needs an existing file. Only a missing one is created, as "w+b"
    // would empty a file that is there.
    if (!file && mode == FileMode::OpenOrCreate && errno == ENOENT) file = fopen(path.c_str(), "w+b");
    if (!file) throw IoError("Can't open " + path + ": " + strerror(errno));
    struct stat info;
    // A folder can be opened for reading on some systems and would fail only at the first read.
    // The file is closed by hand, since a constructor that throws runs no destructor.
    if (fstat(fileno(file), &info) == 0 && S_ISDIR(info.st_mode)) {
        fclose(file);
        throw IoError("Can't open " + path + ": it is a folder");
    }
    // Has to come before the first read or write. 0 keeps the library's own buffer.
    if (bufferSize) setvbuf(file, nullptr, _IOFBF, bufferSize);
    file_ = file;
    writable_ = mode != FileMode::Open;
}

// A failure to write the last buffered bytes goes unnoticed here; call Close() to learn of it.
FileStream::~FileStream() {
    if (file_) fclose(static_cast<FILE*>(file_));
}

static FILE* Opened(void* file) {
    if (!file) throw IoError("Cannot access a closed file.");
    return static_cast<FILE*>(file);
}

int64_t FileStream::Length() const {
    FILE* file = Opened(file_);
    // Bytes still in the buffer aren't part of the size the system reports.
    if (writable_) fflush(file);
    struct stat info;
    return fstat(fileno(file), &info) == 0 ? int64_t(info.st_size) : 0;
}

int64_t FileStream::Position() const {
    return ftello(Opened(file_));
}

size_t FileStream::Read(void* buffer, size_t count) {
    FILE* file = Opened(file_);
    size_t got = fread(buffer, 1, count, file);
    // Bytes that arrived before an error are returned first; a call that gets none throws.
    if (got == 0 && ferror(file)) throw IoError("Can't read " + path_ + ": " + strerror(errno));
    return got;
}

int64_t FileStream::Seek(int64_t offset, SeekOrigin origin) {
    // The length costs a flush and a system call, so it is fetched just when the offset counts
    // from the end.
    int64_t to = Target(offset, origin, Position(), origin == SeekOrigin::End ? Length() : 0);
    if (fseeko(Opened(file_), to, SEEK_SET) != 0) throw IoError("Can't seek in " + path_ + ": " + strerror(errno));
    return to;
}

void FileStream::Write(const void* data, size_t count) {
    FILE* file = Opened(file_);
    if (!writable_) return Stream::Write(data, count);
    // Success may only mean that the bytes are in the buffer. A full disk can show as late as
    // Flush() or Close().
    if (fwrite(data, 1, count, file) != count) throw IoError("Can't write " + path_ + ": " + strerror(errno));
}

void FileStream::Flush() {
    if (fflush(Opened(file_)) != 0) throw IoError("Can't write " + path_ + ": " + strerror(errno));
}

void FileStream::SetLength(int64_t length) {
    // Bytes left in the buffer would be written after the cut and could lengthen the file again.
    Flush();
    if (ftruncate(fileno(Opened(file_)), length) != 0) throw IoError("Can't resize " + path_ + ": " + strerror(errno));
}

void FileStream::Close() {
    if (!file_) return;
    FILE* file = static_cast<FILE*>(file_);
    // Cleared first, because the FILE is gone even when fclose fails. After the throw the
    // destructor then has nothing to close a second time.
    file_ = nullptr;
    if (fclose(file) != 0 && writable_) throw IoError("Can't write " + path_ + ": " + strerror(errno));
}

}  // namespace engine
