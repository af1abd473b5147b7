/*
 * Hands a live RGB24 or RGBA32 texture to the ETC1 or PVRTC encoder and names the result after its
 * source. A source that is gone or of another format, or an unknown target, gives a null pointer,
 * while an encoder that returns nothing leads to an exception, so callers have to deal with both.
 */
#include "io/imaging/TextureEncoder.h"

#include "engine/base/Common.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/gpu/Texture.h"
#include "io/imaging/ETC1Encoder.h"
#include "io/imaging/PVRTCEncoder.h"

using engine::Log;

std::shared_ptr<engine::Texture2D> TextureEncoder::Compress(const std::shared_ptr<engine::Texture2D>& source,
                                                            CompFormat target) {
    if (!engine::Live(source)) {
        Log::Line("Trying to compress a null texture?!?");
        return nullptr;
    }
    const engine::TextureFormat format = source->PixelFormat();
    if (format != engine::TextureFormat::RGB24 && format != engine::TextureFormat::RGBA32) {
        const engine::TextureLayout* layout = engine::LayoutOf(format);
        Log::Line(std::string("Unable to compress Source texture format:") + (layout ? layout->name : "None"));
        return nullptr;
    }
    std::shared_ptr<engine::Texture2D> packed;
    // Holds for ETC1 and Default; PVRTC replaces it.
    const char* suffix = "_ETC1_RT";
    switch (target) {
        case CompFormat::PVRTC:
            packed = PVRTCEncoder::Encode(*source);
            suffix = "_PVRTC_RT";
            break;
        case CompFormat::ETC1:
            packed = ETC1Encoder::Encode(*source);
            break;
        // The same as ETC1 with two more checks for the log; neither ends the call, and a null
        // result still throws below.
        case CompFormat::Default:
            packed = ETC1Encoder::Encode(*source);
            if (!packed) Log::Line("Compress tex is null");
            if (source->name.empty()) Log::Line("Name is null or empty!!");
            break;
        default:
            return nullptr;
    }
    if (!packed) throw engine::InvalidOperationError("The pixels of the texture can't be read: " + source->name);
    packed->name = source->name + suffix;
    return packed;
}
