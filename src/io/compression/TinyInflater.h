// Inflates compressed data step by step: it pulls packed bytes through one callback and pushes unpacked ones through
// another, so that no archive entry and no picture is ever in memory as a whole. InflaterInputStream and the PNG
// decoder work with it.
#pragma once

#include <cstdint>
#include <memory>
#include <span>

enum class TinyInflaterStatus : int32_t {
    BadParam = -3,
    Adler32Mismatch = -2,
    Failed = -1,
    Done = 0,
    NeedsMoreInput = 1,
    HasMoreOutput = 2,
};
const char* NameOf(TinyInflaterStatus status);

// Each gets the handle given at creation and answers nonzero to go on.
using FillInputBufferCallback = int32_t (*)(void* buffer, int32_t wanted, void* handle, int32_t* written,
                                            int32_t* moreInput);
using OutputBufferReadyCallback = int32_t (*)(const void* buffer, int32_t ready, void* handle);
using LogCallback = void (*)(const char* text, void* handle);

// Owner of one inflation. A step hands over output at most once, and that output stays in place until the next step.
// Input that dries up early, or is damaged, first gives what could be read and then a negative status.
class InflaterInputStreamState {
public:
    // `raw` data is bare DEFLATE; other data has a zlib header and a checksum.
    InflaterInputStreamState(FillInputBufferCallback fill, int32_t inputSize, OutputBufferReadyCallback output,
                             int32_t outputSize, void* handle, bool raw, LogCallback log = nullptr);
    ~InflaterInputStreamState();
    InflaterInputStreamState(const InflaterInputStreamState&) = delete;
    InflaterInputStreamState& operator=(const InflaterInputStreamState&) = delete;

    TinyInflaterStatus Step();
    // For readers that have what they want before the checksum comes; it costs time.
    void SkipChecksum();
    void Dispose();

private:
    class Inflation;
    OutputBufferReadyCallback output_;
    int32_t outputSize_;
    void* handle_;
    LogCallback log_;
    std::unique_ptr<Inflation> state_;
    std::span<const uint8_t> ready_;  // unpacked, but not yet handed over
};
