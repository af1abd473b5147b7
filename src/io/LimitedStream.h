// A window over part of another stream, from where that stream stands. The readers of character assets and of zip
// archives find the end of a block with it.
#pragma once

#include <memory>

#include "engine/file/Stream.h"

class LimitedStream : public engine::Stream {
public:
    LimitedStream(std::shared_ptr<engine::Stream> baseStream, int64_t length);

    bool CanRead() const override { return baseStream_->CanRead(); }
    bool CanSeek() const override { return baseStream_->CanSeek(); }
    int64_t Length() const override { return length_; }
    int64_t Position() const override { return baseStream_->Position() - startPosition_; }
    // Isn't cut at the window's end: callers read at most Length() - Position() bytes.
    size_t Read(void* buffer, size_t count) override { return baseStream_->Read(buffer, count); }
    // From the start or from where it stands; the end isn't supported.
    int64_t Seek(int64_t offset, engine::SeekOrigin origin) override;
    void Write(const void* data, size_t count) override;
    void SetLength(int64_t length) override;
    void Flush() override;

private:
    std::shared_ptr<engine::Stream> baseStream_;
    int64_t startPosition_, length_;
};
