// A picture that cameras and materials draw into: the photo of a look, a composed skin, the steps of an effect.
// Short-lived ones come from a pool.
#pragma once

#include "engine/gpu/Texture.h"

namespace engine {

enum class TargetFormat { Default, ARGB32, RGB565, DefaultHDR, Depth, ShadowMap };

class RenderTexture : public Texture {
public:
    // Any depthBits but 0 give a depth buffer.
    RenderTexture(int width, int height, int depthBits = 24, TargetFormat format = TargetFormat::Default);
    ~RenderTexture() override;

    // Samples for each pixel, to be set before the first use; lowered to what the device can do.
    int antiAliasing = 1;
    int Samples() const { return samples_; }  // as made

    TargetFormat PixelFormat() const { return format_; }
    bool IsCreated() const;
    // False, with a line in the log, when the device can't make it. The first use does this by itself.
    bool Create();
    // What is in it isn't needed any more: phones then save the way to memory and back.
    void DiscardContents();

    // Transparent black and far depth. None when the device can't make it.
    static std::shared_ptr<RenderTexture> GetTemporary(int width, int height, int depthBits = 0,
                                                       TargetFormat format = TargetFormat::Default, int samples = 1);
    static void ReleaseTemporary(const std::shared_ptr<RenderTexture>& target);

    // Where drawing goes and ReadPixels reads; none is the screen.
    static std::shared_ptr<RenderTexture> Active();
    static void SetActive(const std::shared_ptr<RenderTexture>& target);

private:
    friend class GraphicsDevice;
    void Free() override;
    void Prepare() override;
    void BeginAnew();
    // The picture itself is the depth.
    bool IsDepthPicture() const { return format_ == TargetFormat::Depth || format_ == TargetFormat::ShadowMap; }

    TargetFormat format_;
    bool depth_;
    int samples_ = 1;
    uint32_t colorBuffer_ = 0;  // many samples; resolved into the texture before it is read
    uint32_t depthBuffer_ = 0;
    bool unresolved_ = false;
    bool blank_ = true;  // cleared when it is first drawn into or read
};

}  // namespace engine
