// Lends a stream to a reader that closes what it reads: closing this one leaves the lender's stream open.
#pragma once

#include <memory>

#include "engine/file/Stream.h"

// Hands its calls straight to a stream it shares and overrides no closing, so the lender's stream
// stays open. Both have one position: what is read here moves the lender's stream too.
class KeepOpenStream : public engine::Stream {
public:
    explicit KeepOpenStream(std::shared_ptr<engine::Stream> baseStream) : baseStream_(std::move(baseStream)) {}

    bool CanRead() const override { return baseStream_->CanRead(); }
    bool CanSeek() const override { return baseStream_->CanSeek(); }
    bool CanWrite() const override { return baseStream_->CanWrite(); }
    int64_t Length() const override { return baseStream_->Length(); }
    int64_t Position() const override { return baseStream_->Position(); }
    size_t Read(void* buffer, size_t count) override { return baseStream_->Read(buffer, count); }
    int64_t Seek(int64_t offset, engine::SeekOrigin origin) override { return baseStream_->Seek(offset, origin); }
    void Write(const void* data, size_t count) override { baseStream_->Write(data, count); }
    void Flush() override { baseStream_->Flush(); }
    void SetLength(int64_t length) override { baseStream_->SetLength(length); }

private:
    // Shared, so the lender may let go while the reader still works. Must not be null, as the
    // calls above go straight through it.
    std::shared_ptr<engine::Stream> baseStream_;
};
