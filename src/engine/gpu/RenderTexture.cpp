/*
 * Makes and frees the GL storage behind pictures that are drawn into, and lends out short-lived
 * ones from a pool. Storage belongs to one run of the graphics device: Create keeps it while it
 * still fits and builds it anew after a new run or a change of samples. Prepare goes through
 * Create, then has the device clear a blank target and resolve its samples. GetTemporary and
 * ReleaseTemporary share the pool and a counter of requests, which is the pool's clock.
 */
#include "engine/gpu/RenderTexture.h"

#include "engine/base/Common.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/gpu/Device.h"

namespace engine {

namespace {

struct Pooled {
    std::shared_ptr<RenderTexture> target;
    int64_t since;  // count of requests when it came back
};
// Holds free targets only: one that is lent out leaves the list, so two callers can't get the
// same.
std::vector<Pooled> pool;
int64_t requests = 0;
constexpr int64_t KeptFor = 200;  // requests that a free target outlives

struct TargetStorage {
    GLenum internal, layout, type;
};
TargetStorage FormatFor(TargetFormat format, bool hdr) {
    switch (format) {
        case TargetFormat::RGB565:
            return {GL_RGB565, GL_RGB, GL_UNSIGNED_SHORT_5_6_5};
        case TargetFormat::Depth:
            return {GL_DEPTH_COMPONENT24, GL_DEPTH_COMPONENT, GL_UNSIGNED_INT};
        case TargetFormat::ShadowMap:
            return {GL_DEPTH_COMPONENT16, GL_DEPTH_COMPONENT, GL_UNSIGNED_SHORT};
        case TargetFormat::DefaultHDR:
            if (hdr) return {GL_RGBA16F, GL_RGBA, GL_HALF_FLOAT};
            [[fallthrough]];
        default:
            return {GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE};
    }
}

}  // namespace

RenderTexture::RenderTexture(int width, int height, int depthBits, TargetFormat format)
    : Texture(width, height), format_(format), depth_(depthBits != 0) {
    wrapMode = WrapMode::Clamp;
}
RenderTexture::~RenderTexture() {
    RenderTexture::Free();
}

// A handle from an earlier device run doesn't count.
bool RenderTexture::IsCreated() const {
    auto* device = GraphicsDevice::Running();
    return device && Alive() && handle_ && deviceRun_ == device->Run();
}

bool RenderTexture::Create() {
    auto& device = GraphicsDevice::Get();
    int samples = std::clamp(antiAliasing, 1, device.facts.maxSamples);
    // Compares the lowered number: antiAliasing 8 on a device that can do 4 gives 4 each time, so
    // the target isn't rebuilt at every call.
    if (IsCreated() && samples == samples_) return true;
    Free();
    int most = device.facts.maxTextureSize;
    if (width_ < 1 || height_ < 1 || width_ > most || height_ > most) {
        Log::Error(Format("A target of {0} x {1} pixels can't be made.", width_, height_));
        return false;
    }
    samples_ = samples;
    const bool onChip = samples_ > 1 && device.attachOnChip && !IsDepthPicture();
    deviceRun_ = device.Run();
    blank_ = true;
    contents_ = PictureNotes::NewContents();
    unresolved_ = false;
    auto [internal, layout, type] = FormatFor(format_, device.facts.hdrTargets);
    // Empties GL's list of old errors, so that the check at the end sees only those from here.
    while (glGetError() != GL_NO_ERROR) {
    }
    glGenTextures(1, &handle_);
    device.BindTextureForUpload(handle_);
    glTexImage2D(GL_TEXTURE_2D, 0, GLint(internal), width_, height_, 0, layout, type, nullptr);
    if (format_ == TargetFormat::ShadowMap) {
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL);
    } else if (format_ == TargetFormat::Depth) {
        // Without a comparison OpenGL ES has no linear filtering for depth.
        filterMode = FilterMode::Point;
    }
    auto makeBuffer = [&](GLuint& buffer, GLenum bufferFormat) {
        glGenRenderbuffers(1, &buffer);
        glBindRenderbuffer(GL_RENDERBUFFER, buffer);
        const auto store = onChip ? device.storeOnChip : glRenderbufferStorageMultisample;
        store(GL_RENDERBUFFER, samples_ > 1 ? samples_ : 0, bufferFormat, width_, height_);
    };
    if (IsDepthPicture()) {
        if (samples_ > 1) makeBuffer(depthBuffer_, internal);
    } else {
        if (samples_ > 1 && !onChip) makeBuffer(colorBuffer_, internal);
        if (depth_) makeBuffer(depthBuffer_, GL_DEPTH_COMPONENT24);
    }
    if (glGetError() != GL_NO_ERROR) {
        Log::Error(Format("There is no graphics memory for a target of {0} x {1} pixels.", width_, height_));
        Free();
        return false;
    }
    return true;
}

void RenderTexture::DiscardContents() {
    // The target that is being drawn into was prepared already.
    if (IsCreated() && GraphicsDevice::Get().Target() != this) blank_ = true;
}

void RenderTexture::Free() {
    // The device has to let go of the target before its GL names are given up.
    if (auto* device = GraphicsDevice::Running(); device && deviceRun_ == device->Run()) device->Forget(this);
    GraphicsDevice::Free(GpuKind::Renderbuffer, colorBuffer_, deviceRun_);
    GraphicsDevice::Free(GpuKind::Renderbuffer, depthBuffer_, deviceRun_);
    Texture::Free();
}

void RenderTexture::Prepare() {
    if (!Create()) return;
    auto& device = GraphicsDevice::Get();
    device.ClearBlank(*this);
    device.Resolve(*this);
}

std::shared_ptr<RenderTexture> RenderTexture::GetTemporary(int width, int height, int depthBits, TargetFormat format,
                                                           int samples) {
    ++requests;
    // A target that came back at request 50 is kept up to request 250 and dropped at 251. Only
    // requests move this clock, so nothing ages while no one asks.
    std::erase_if(pool, [](const Pooled& one) { return requests - one.since > KeptFor || !Live(one.target); });
    // Lowered as in Create, or the comparison with samples_ below would miss targets that had to
    // make do with fewer.
    samples = std::clamp(samples, 1, Graphics::Facts().maxSamples);
    for (size_t i = 0; i < pool.size(); ++i) {
        // This copy keeps the target alive while its entry is erased.
        auto target = pool[i].target;
        // Depth counts as yes or no: a wish for 16 bits also takes a target made for 24.
        if (target->width_ != width || target->height_ != height || target->depth_ != (depthBits != 0) ||
            target->format_ != format || target->samples_ != samples) {
            continue;
        }
        pool.erase(pool.begin() + std::ptrdiff_t(i));
        // The last borrower may have changed it, and Create would then rebuild the target.
        target->antiAliasing = samples;
        target->BeginAnew();
        return target;
    }
    auto made = std::make_shared<RenderTexture>(width, height, depthBits, format);
    made->name = "Temporary";
    made->antiAliasing = samples;
    if (!made->Create()) return nullptr;
    made->BeginAnew();
    return made;
}

// Within a frame it doesn't matter which of several free ones is taken.
void RenderTexture::BeginAnew() {
    blank_ = true;
    auto* notes = GraphicsDevice::Get().notes;
    contents_ = notes ? notes->Passing() : PictureNotes::NewContents();
}

void RenderTexture::ReleaseTemporary(const std::shared_ptr<RenderTexture>& target) {
    if (!Live(target)) return;
    // A second return is ignored: twice in the pool, the target could be lent to two callers.
    for (const Pooled& one : pool) {
        if (one.target == target) return;
    }
    if (Active() == target) SetActive(nullptr);
    target->wrapMode = WrapMode::Clamp;
    target->filterMode = FilterMode::Bilinear;
    pool.push_back({target, requests});
}

// Targets that are lent out aren't in the list and stay alive.
void ReleasePooledTargets() {
    pool.clear();
}

}  // namespace engine
