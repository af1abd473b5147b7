#include "io/compression/TinyInflater.h"

#include <zlib.h>

#include "engine/base/Common.h"

struct InflaterInputStreamState::Inflation {
    FillInputBufferCallback fill;
    OutputBufferReadyCallback output;
    void* handle;
    LogCallback log;
    std::vector<uint8_t> input, inflated;
    z_stream zlib{};
    bool moreInput = true;
    TinyInflaterStatus end = TinyInflaterStatus::NeedsMoreInput;  // how it ended, once it has

    // False when there is nothing left to read.
    bool Refill() {
        if (!moreInput) return false;
        int32_t written = 0, more = 0;
        if (!fill(input.data(), int32_t(input.size()), handle, &written, &more)) return moreInput = false;
        moreInput = more != 0;
        zlib.next_in = input.data();
        zlib.avail_in = uInt(std::clamp<int32_t>(written, 0, int32_t(input.size())));
        return zlib.avail_in > 0;
    }

    void Fill() {
        zlib.next_out = inflated.data();
        zlib.avail_out = uInt(inflated.size());
        while (zlib.avail_out > 0 && end == TinyInflaterStatus::NeedsMoreInput) {
            if (zlib.avail_in == 0 && !Refill()) {
                end = TinyInflaterStatus::Failed;
                break;
            }
            int result = inflate(&zlib, Z_NO_FLUSH);
            if (result == Z_STREAM_END) {
                end = TinyInflaterStatus::Done;
            } else if (result != Z_OK && result != Z_BUF_ERROR) {
                bool checksum = zlib.msg && strstr(zlib.msg, "data check");
                end = checksum ? TinyInflaterStatus::Adler32Mismatch : TinyInflaterStatus::Failed;
                if (log && zlib.msg) log(zlib.msg, handle);
            }
        }
    }
};

const char* NameOf(TinyInflaterStatus status) {
    switch (status) {
        case TinyInflaterStatus::BadParam:
            return "BadParam";
        case TinyInflaterStatus::Adler32Mismatch:
            return "Adler32Mismatch";
        case TinyInflaterStatus::Failed:
            return "Failed";
        case TinyInflaterStatus::Done:
            return "Done";
        case TinyInflaterStatus::NeedsMoreInput:
            return "NeedsMoreInput";
        case TinyInflaterStatus::HasMoreOutput:
            return "HasMoreOutput";
    }
    return "?";
}

InflaterInputStreamState::InflaterInputStreamState(FillInputBufferCallback fill, int32_t inputSize,
                                                   OutputBufferReadyCallback output, int32_t outputSize, void* handle,
                                                   bool raw, LogCallback log) {
    if (!fill || !output || inputSize < 1 || outputSize < 1) return;
    auto state = std::make_unique<Inflation>();
    state->fill = fill, state->output = output, state->handle = handle, state->log = log;
    state->input.resize(size_t(inputSize));
    state->inflated.resize(size_t(outputSize));
    if (inflateInit2(&state->zlib, raw ? -15 : 15) == Z_OK) state_ = state.release();
}

TinyInflaterStatus InflaterInputStreamState::Step() {
    if (!state_) return TinyInflaterStatus::Failed;
    Inflation& s = *state_;
    if (s.end != TinyInflaterStatus::NeedsMoreInput) return s.end;
    s.Fill();
    int32_t ready = int32_t(s.inflated.size() - s.zlib.avail_out);
    if (ready > 0 && !s.output(s.inflated.data(), ready, s.handle)) s.end = TinyInflaterStatus::Failed;
    if (s.end == TinyInflaterStatus::Done || ready == 0) return s.end;
    return TinyInflaterStatus::HasMoreOutput;
}

void InflaterInputStreamState::Dispose() {
    if (!state_) return;
    inflateEnd(&state_->zlib);
    delete state_;
    state_ = nullptr;
}
