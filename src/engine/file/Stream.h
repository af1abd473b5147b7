// Bytes in order, from a file, from memory or from another stream. Reads may return fewer bytes than asked for;
// 0 means the end. Failures throw IoError. Streams close themselves when they are destroyed.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace engine {

enum class SeekOrigin { Begin, Current, End };

class Stream {
public:
    virtual ~Stream() = default;
    virtual bool CanRead() const { return true; }
    virtual bool CanSeek() const { return true; }
    virtual bool CanWrite() const { return false; }
    virtual int64_t Length() const = 0;
    virtual int64_t Position() const = 0;
    virtual size_t Read(void* buffer, size_t count) = 0;
    virtual int64_t Seek(int64_t offset, SeekOrigin origin) = 0;
    virtual void Write(const void* data, size_t count);
    virtual void Flush() {}
    virtual void SetLength(int64_t length);
    virtual void Close() {}

    void SetPosition(int64_t position) { Seek(position, SeekOrigin::Begin); }
    // Reads until `count` bytes are there or the stream ends; returns how many there were.
    size_t ReadFully(void* buffer, size_t count);
    std::vector<uint8_t> ReadToEnd();
};

// Over bytes of its own, or over bytes that the caller shares without a copy.
class MemoryStream : public Stream {
public:
    MemoryStream() : MemoryStream(std::vector<uint8_t>()) {}
    explicit MemoryStream(std::vector<uint8_t> bytes);
    explicit MemoryStream(std::shared_ptr<const std::vector<uint8_t>> bytes);  // read only

    bool CanWrite() const override { return own_ != nullptr; }
    int64_t Length() const override { return int64_t(bytes_->size()); }
    int64_t Position() const override { return position_; }
    size_t Read(void* buffer, size_t count) override;
    int64_t Seek(int64_t offset, SeekOrigin origin) override;
    void Write(const void* data, size_t count) override;
    void SetLength(int64_t length) override;
    const std::vector<uint8_t>& Bytes() const { return *bytes_; }

private:
    std::shared_ptr<std::vector<uint8_t>> own_;
    std::shared_ptr<const std::vector<uint8_t>> bytes_;
    int64_t position_ = 0;
};

enum class FileMode { Open, Create, OpenOrCreate, Append };

class FileStream : public Stream {
public:
    // Open is read only; the other modes also write. Throws IoError with the path and the reason.
    explicit FileStream(const std::string& path, FileMode mode = FileMode::Open, size_t bufferSize = 0);
    ~FileStream() override;
    FileStream(const FileStream&) = delete;
    FileStream& operator=(const FileStream&) = delete;

    bool CanWrite() const override { return writable_; }
    int64_t Length() const override;
    int64_t Position() const override;
    size_t Read(void* buffer, size_t count) override;
    int64_t Seek(int64_t offset, SeekOrigin origin) override;
    void Write(const void* data, size_t count) override;
    void Flush() override;
    void SetLength(int64_t length) override;
    void Close() override;
    const std::string& Path() const { return path_; }

private:
    void* file_ = nullptr;
    std::string path_;
    bool writable_ = false;
};

}  // namespace engine
