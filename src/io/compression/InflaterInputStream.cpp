/*
 * Hands out the unpacked bytes of a compressed stretch of another stream, unpacking the next piece
 * only when the last is used up. Read copies from the current piece and calls Inflate for more;
 * Inflate steps the state, which calls back FillInput for packed bytes and TakeOutput for unpacked
 * ones. FillInput reads wherever the base stream stands, so nothing else may move that stream
 * between reads.
 */
#include "io/compression/InflaterInputStream.h"

#include "engine/base/Common.h"

using engine::NotImplementedError;

InflaterInputStream::InflaterInputStream(std::shared_ptr<engine::Stream> baseStream, int64_t inputLength,
                                         int64_t outputLength, bool rawStream, bool logging)
    : baseStream_(std::move(baseStream)),
      inputLength_(inputLength),
      outputLength_(outputLength),
      rawStream_(rawStream),
      logging_(logging) {}

size_t InflaterInputStream::Read(void* buffer, size_t count) {
    size_t copied = 0;
    while (copied < count) {
        if (inflatedBytesAvailable_ == 0) Inflate();
        if (inflatedBytesAvailable_ == 0) break;
        size_t n = std::min(count - copied, inflatedBytesAvailable_);
        memcpy(static_cast<uint8_t*>(buffer) + copied, inflated_, n);
        inflated_ += n;
        inflatedBytesAvailable_ -= n;
        copied += n;
        outputPosition_ += int64_t(n);
    }
    return copied;
}

void InflaterInputStream::Inflate() {
    while (inflatedBytesAvailable_ == 0 && !inflateEnded_) {
        if (!inflateState_)
            inflateState_ = std::make_unique<InflaterInputStreamState>(
                FillInput, InputBufferSize, TakeOutput, InflatedBufferSize, this, rawStream_,
                logging_ ? [](const char*, void*) {} : LogCallback(nullptr));
        TinyInflaterStatus status = inflateState_->Step();
        // Done may come together with the last piece, so the end can be set while bytes still wait
        // for Read.
        inflateEnded_ = int32_t(status) <= 0;
        // A small file may unpack to gigabytes; nobody asked for more than it promised.
        bool tooMuch = outputPosition_ + int64_t(inflatedBytesAvailable_) > outputLength_;
        // With 100 bytes promised and 90 read, a piece of 20 would make 110: it is dropped whole
        // and the read fails.
        if (tooMuch) inflatedBytesAvailable_ = 0, inflateEnded_ = true;
        if (int32_t(status) < 0 || tooMuch) {
            if (ErrorFunction) ErrorFunction("InflaterInputStream", "EndInflate error: {0}", NameOf(status));
            throw TinflUnsupportedException();
        }
    }
}

int32_t InflaterInputStream::FillInput(void* buffer, int32_t wanted, void* handle, int32_t* written,
                                       int32_t* moreInput) {
    auto& self = *static_cast<InflaterInputStream*>(handle);
    int64_t n = std::min<int64_t>(self.inputLength_ - self.inputPosition_, wanted);
    // A base stream that ends early gives 0 bytes, which the state takes as the end of the input.
    size_t got = n > 0 ? self.baseStream_->Read(buffer, size_t(n)) : 0;
    self.inputPosition_ += int64_t(got);
    *written = int32_t(got);
    *moreInput = self.inputPosition_ < self.inputLength_;
    return 1;
}

int32_t InflaterInputStream::TakeOutput(const void* buffer, int32_t ready, void* handle) {
    auto& self = *static_cast<InflaterInputStream*>(handle);
    // Only the pointer is kept. The next step may overwrite the bytes, so Inflate takes none while
    // some are left.
    self.inflated_ = static_cast<const uint8_t*>(buffer);
    self.inflatedBytesAvailable_ = size_t(ready);
    return 1;
}

int64_t InflaterInputStream::Seek(int64_t, engine::SeekOrigin) {
    throw NotImplementedError("Seek");
}
void InflaterInputStream::Write(const void*, size_t) {
    throw NotImplementedError("Write");
}
void InflaterInputStream::SetLength(int64_t) {
    throw NotImplementedError("SetLength");
}

void InflaterInputStream::Close() {
    inflateState_.reset();
    // The piece lay in the state just freed. With the end set too, a later Read returns 0 and
    // makes no new state.
    inflatedBytesAvailable_ = 0;
    inflateEnded_ = true;
}
