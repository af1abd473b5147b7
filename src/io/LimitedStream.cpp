/*
 * Takes the base stream's position at construction as the window's start and shifts seeks by it;
 * the window is for reading, and the writing members throw.
 */
#include "io/LimitedStream.h"

#include "engine/base/Common.h"
#include "engine/base/Errors.h"

using engine::NotImplementedError;
using engine::SeekOrigin;

LimitedStream::LimitedStream(std::shared_ptr<engine::Stream> baseStream, int64_t length)
    : baseStream_(std::move(baseStream)), startPosition_(baseStream_->Position()), length_(length) {}

int64_t LimitedStream::Seek(int64_t offset, SeekOrigin origin) {
    if (origin == SeekOrigin::End) throw NotImplementedError("SeekOrigin=End");
    // With the window starting at 100, 20 from the start becomes 120 in the base stream and 20 is
    // returned. A step from the current position needs no shift.
    baseStream_->Seek(origin == SeekOrigin::Begin ? startPosition_ + offset : offset, origin);
    return Position();
}

void LimitedStream::Write(const void*, size_t) {
    throw NotImplementedError("Write");
}
void LimitedStream::SetLength(int64_t) {
    throw NotImplementedError("SetLength");
}
void LimitedStream::Flush() {
    throw NotImplementedError("Flush");
}
