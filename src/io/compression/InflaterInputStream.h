// Reads the unpacked bytes of a compressed piece of another stream, front to back. The zip reader hands one out for
// each compressed entry; nothing is unpacked before it is read.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/base/Errors.h"
#include "engine/file/Stream.h"
#include "io/compression/TinyInflater.h"

struct TinflUnsupportedException : engine::Error {
    TinflUnsupportedException() : Error("") {}
};

class InflaterInputStream : public engine::Stream {
public:
    static constexpr int32_t InputBufferSize = 32768, InflatedBufferSize = 32768;
    // Where a developer build may listen to failures: type name, message format, argument.
    using Report = void (*)(const char* type, const char* format, const std::string& argument);
    inline static Report ErrorFunction = nullptr;

    // `baseStream` stands at the first of `inputLength` packed bytes, and stays open when this stream goes.
    InflaterInputStream(std::shared_ptr<engine::Stream> baseStream, int64_t inputLength, int64_t outputLength,
                        bool rawStream, bool logging = false);

    bool CanRead() const override { return baseStream_->CanRead(); }
    bool CanSeek() const override { return false; }
    int64_t Length() const override { return outputLength_; }
    int64_t Position() const override { return outputPosition_; }
    // Throws TinflUnsupportedException when the data is damaged or ends too early.
    size_t Read(void* buffer, size_t count) override;
    int64_t Seek(int64_t offset, engine::SeekOrigin origin) override;
    void Write(const void* data, size_t count) override;
    void SetLength(int64_t length) override;
    void Flush() override { baseStream_->Flush(); }
    void Close() override;

private:
    void Inflate();
    static int32_t FillInput(void* buffer, int32_t wanted, void* handle, int32_t* written, int32_t* moreInput);
    static int32_t TakeOutput(const void* buffer, int32_t ready, void* handle);

    std::shared_ptr<engine::Stream> baseStream_;
    int64_t inputLength_, outputLength_;
    bool rawStream_, logging_;
    int64_t inputPosition_ = 0, outputPosition_ = 0;
    const uint8_t* inflated_ = nullptr;  // lies in the state's own buffer
    size_t inflatedBytesAvailable_ = 0;
    bool inflateEnded_ = false;
    std::unique_ptr<InflaterInputStreamState> inflateState_;
};
