// Reads the numbers in the headers of picture files. Throws FormatError where the file ends.
#pragma once

#include <cstdint>

#include "engine/base/Errors.h"
#include "engine/file/Stream.h"

// Builds integers of a fixed width from the next bytes of a stream, in either byte order. The
// public methods pass their size and order to Read and cast its 64-bit result to their own type.
// Only a reference to the stream is kept, so the stream must outlive the reader.
class EndianBinaryReader {
public:
    explicit EndianBinaryReader(engine::Stream& stream) : stream_(stream) {}

    uint8_t ReadByte() { return uint8_t(Read(1, false)); }
    int32_t ReadInt32() { return int32_t(Read(4, false)); }
    uint32_t ReadUInt32() { return uint32_t(Read(4, false)); }
    uint64_t ReadUInt64() { return Read(8, false); }
    int16_t ReadInt16BE() { return int16_t(Read(2, true)); }
    int32_t ReadInt32BE() { return int32_t(Read(4, true)); }
    uint32_t ReadUInt32BE() { return uint32_t(Read(4, true)); }
    int64_t ReadInt64BE() { return int64_t(Read(8, true)); }

private:
    uint64_t Read(int count, bool bigEndian) {
        uint8_t bytes[8];
        if (stream_.ReadFully(bytes, size_t(count)) != size_t(count))
            throw engine::FormatError("The picture ends too early.");
        uint64_t value = 0;
        // Goes from the most significant byte down: little-endian 01 02 is taken from the back and
        // gives 0x0201.
        for (int i = 0; i < count; i++) value = value << 8 | bytes[bigEndian ? i : count - 1 - i];
        return value;
    }

    engine::Stream& stream_;
};
