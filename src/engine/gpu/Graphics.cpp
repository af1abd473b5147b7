/*
 * Makes the graphics context, remembers what is bound in it and brings finished pictures to the
 * window. Graphics::Init starts the device, makes the screen's picture and adds two steps to the
 * loop: one draws the cameras unless the frame can be skipped, the other shows the picture and
 * deletes discarded handles. The binding functions compare with remembered state and leave out
 * repeated calls, so a GL call that goes around them makes that memory wrong. Scripts choose a
 * target through RenderTexture::SetActive, and Present returns to it after each turn.
 */
#include "engine/gpu/Graphics.h"

#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <SDL2/SDL.h>
#ifdef __GLIBC__
#include <malloc.h>
#endif

#include "engine/base/Common.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/gpu/Device.h"
#include "engine/gpu/RenderPipeline.h"
#include "engine/run/Loop.h"

namespace engine {

namespace {

// Owned here: Init puts the device in, Shutdown deletes it. Null means that none runs.
GraphicsDevice* running = nullptr;
// Counts the devices started so far, so that handles of an earlier one can be told apart.
uint32_t runs = 0;
std::shared_ptr<RenderTexture> active;  // none: the screen
// When set, the loop draws only now and then, and reading a picture draws it first if frames were
// skipped.
bool onDemand = false;
int undrawn = 0;  // frames since the last one that was drawn
int due = 0;      // so many more are drawn, whatever they show

// A handle alone isn't enough: the next device may give the same number to something else, so the
// run says whose it is.
struct Pending {
    GpuKind kind;
    GLuint handle;
    uint32_t run;
};
// Outlives every static texture.
struct PendingList {
    std::mutex lock;
    std::vector<Pending> handles;
};
PendingList& ToFree() {
    static auto& list = *new PendingList;
    return list;
}

constexpr const char* NoDriver =
    "The game needs a graphics driver with OpenGL ES 3.0 or newer, and this device has none that works.";

void FreeHandle(GpuKind kind, GLuint handle) {
    switch (kind) {
        case GpuKind::Texture:
            return glDeleteTextures(1, &handle);
        case GpuKind::Buffer:
            return glDeleteBuffers(1, &handle);
        case GpuKind::Renderbuffer:
            return glDeleteRenderbuffers(1, &handle);
        case GpuKind::VertexArray:
            return glDeleteVertexArrays(1, &handle);
        case GpuKind::Program:
            return glDeleteProgram(handle);
    }
}

// Compares whole names, so an extension whose name merely begins the same isn't taken for this
// one.
bool HasExtension(const char* name) {
    GLint count = 0;
    glGetIntegerv(GL_NUM_EXTENSIONS, &count);
    for (GLint i = 0; i < count; ++i) {
        auto* one = reinterpret_cast<const char*>(glGetStringi(GL_EXTENSIONS, GLuint(i)));
        if (one && std::strcmp(one, name) == 0) return true;
    }
    return false;
}

// The driver may return null, from which a std::string must not be made.
std::string DriverText(GLenum what) {
    auto* text = reinterpret_cast<const char*>(glGetString(what));
    return text ? text : "";
}

}  // namespace

// The first call may start a device and therefore throw when no driver works. Code that must not
// start one asks Running().
GraphicsDevice& GraphicsDevice::Get() {
    if (!running) Graphics::Init();
    return *running;
}
GraphicsDevice* GraphicsDevice::Running() {
    return running;
}

// Only puts the handle on a list and makes no GL call, which is why any thread may come here. The
// caller's handle becomes 0, so freeing it twice does nothing.
void GraphicsDevice::Free(GpuKind kind, GLuint& handle, uint32_t run) {
    if (!handle) return;
    std::lock_guard lock(ToFree().lock);
    ToFree().handles.push_back({kind, std::exchange(handle, 0), run});
}

void GraphicsDevice::FreePending() {
    std::vector<Pending> now;
    {
        // Takes the whole list at once and deletes outside the lock, so other threads don't wait
        // for the driver.
        std::lock_guard lock(ToFree().lock);
        now.swap(ToFree().handles);
    }
    for (const Pending& one : now) {
        // A handle of an earlier device went with its context. Deleting its number here could hit
        // a living object of this one.
        if (one.run != run_) continue;
        // GL may hand out a deleted number again. If it stayed in the remembered bindings, the new
        // object would seem to be bound already and its bind would be left out.
        if (one.kind == GpuKind::Texture) std::replace(textures_.begin(), textures_.end(), one.handle, GLuint(0));
        if (one.kind == GpuKind::Program && program_ == one.handle) program_ = 0;
        if (one.kind == GpuKind::VertexArray && array_ == one.handle) array_ = 0;
        FreeHandle(one.kind, one.handle);
    }
}

// A driver that draws with the processor takes and returns many megabytes for each frame, in blocks of 64 KB. Handing
// them back to the system every time took five times as long as drawing a figure. Textures are larger: each lies in
// memory of its own, which goes back with it. Between the blocks, those of the whole wardrobe left a gigabyte of gaps.
// Threads share a few heaps: with one for each, as many as 64 keep what they have had.
static void KeepTheDriversMemory() {
#ifdef __GLIBC__
    // Blocks from 256 KB on get a mapping of their own, which goes back to the system when freed.
    // Setting this also stops glibc from moving the limit by itself.
    mallopt(M_MMAP_THRESHOLD, 256 << 10);
    // The heap shrinks only when more than 128 MB lie free at its end, and the padding below makes
    // it grow by at least 16 MB at a time.
    mallopt(M_TRIM_THRESHOLD, 128 << 20);
    mallopt(M_TOP_PAD, 16 << 20);
    mallopt(M_ARENA_MAX, 4);
#endif
}

// The context comes before the first GL call. What the driver can do is asked once here and kept
// in facts and the public fields.
void GraphicsDevice::Start(const GraphicsSettings& settings) {
    run_ = ++runs;
    KeepTheDriversMemory();
    MakeContext(settings);
    GLint major = 0;
    glGetIntegerv(GL_MAJOR_VERSION, &major);
    // An older driver doesn't know this query and leaves the 0, which ends here as well.
    if (major < 3) throw NotSupportedError(NoDriver);

    facts.name = DriverText(GL_RENDERER);
    facts.vendor = DriverText(GL_VENDOR);
    facts.version = DriverText(GL_VERSION);
    glGetIntegerv(GL_MAX_TEXTURE_SIZE, &facts.maxTextureSize);
    GLint samples[16] = {1}, sampleCounts = 0;
    glGetInternalformativ(GL_RENDERBUFFER, GL_RGBA8, GL_NUM_SAMPLE_COUNTS, 1, &sampleCounts);
    // The counts come in falling order, so the first is the largest. Without any answer the 1 from
    // the start remains.
    if (sampleCounts > 0) glGetInternalformativ(GL_RENDERBUFFER, GL_RGBA8, GL_SAMPLES, 16, samples);
    facts.maxSamples = std::max(1, samples[0]);
    // Drivers that draw without a device look at every texel of a steep surface, which can take minutes.
    hasChip = facts.name.find("llvmpipe") == std::string::npos;
    if (hasChip && HasExtension("GL_EXT_texture_filter_anisotropic")) {
        glGetFloatv(GL_MAX_TEXTURE_MAX_ANISOTROPY_EXT, &facts.maxAnisotropy);
    }
    facts.hdrTargets = HasExtension("GL_EXT_color_buffer_float") || HasExtension("GL_EXT_color_buffer_half_float");
    if (HasExtension("GL_EXT_multisampled_render_to_texture")) {
        attachOnChip = reinterpret_cast<PFNGLFRAMEBUFFERTEXTURE2DMULTISAMPLEEXTPROC>(
            eglGetProcAddress("glFramebufferTexture2DMultisampleEXT"));
        storeOnChip = reinterpret_cast<PFNGLRENDERBUFFERSTORAGEMULTISAMPLEEXTPROC>(
            eglGetProcAddress("glRenderbufferStorageMultisampleEXT"));
        GLint most = 1;
        glGetIntegerv(GL_MAX_SAMPLES_EXT, &most);
        // Targets may use either way of sampling, so the smaller of the two limits holds.
        facts.maxSamples = std::min(facts.maxSamples, int(most));
    }
    GLint count = 0;
    glGetIntegerv(GL_NUM_COMPRESSED_TEXTURE_FORMATS, &count);
    std::vector<GLint> formats(size_t(std::max(count, 0)));
    glGetIntegerv(GL_COMPRESSED_TEXTURE_FORMATS, formats.data());
    compressedFormats.assign(formats.begin(), formats.end());

    // Rows of pixels lie without gaps: three pixels of one byte take 3 bytes, where GL would by
    // default expect the next row at byte 4.
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glFrontFace(GL_CW);
    glVertexAttrib4f(3, 1, 1, 1, 1);  // a mesh without colours is white
}

// With a window the context is SDL's. Without one, EGL makes a context that draws only into
// textures.
void GraphicsDevice::MakeContext(const GraphicsSettings& settings) {
    window_ = settings.window;
    if (window_) {
        context_ = SDL_GL_GetCurrentContext();  // a phone that took one away has made the next
        if (!context_) context_ = SDL_GL_CreateContext(static_cast<SDL_Window*>(window_));
        if (!context_) throw NotSupportedError(NoDriver);
        SDL_GL_SetSwapInterval(1);
        return;
    }
    EGLDisplay display = EGL_NO_DISPLAY;
    auto platformDisplay =
        reinterpret_cast<PFNEGLGETPLATFORMDISPLAYEXTPROC>(eglGetProcAddress("eglGetPlatformDisplayEXT"));
    // Mesa's surfaceless platform needs no display server. Where it doesn't exist or won't start,
    // the default display is tried.
    if (platformDisplay) display = platformDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
    if (display == EGL_NO_DISPLAY || !eglInitialize(display, nullptr, nullptr)) {
        display = eglGetDisplay(EGL_DEFAULT_DISPLAY);
        if (display == EGL_NO_DISPLAY || !eglInitialize(display, nullptr, nullptr)) throw NotSupportedError(NoDriver);
    }
    eglBindAPI(EGL_OPENGL_ES_API);
    const EGLint wanted[] = {EGL_RENDERABLE_TYPE, EGL_OPENGL_ES3_BIT, EGL_SURFACE_TYPE, EGL_PBUFFER_BIT, EGL_NONE};
    const EGLint version[] = {EGL_CONTEXT_CLIENT_VERSION, 3, EGL_NONE};
    const EGLint tiny[] = {EGL_WIDTH, 1, EGL_HEIGHT, 1, EGL_NONE};
    EGLConfig config;
    EGLint found = 0;
    if (!eglChooseConfig(display, wanted, &config, 1, &found) || found == 0) throw NotSupportedError(NoDriver);
    offscreen_ = eglCreateContext(display, config, EGL_NO_CONTEXT, version);
    if (offscreen_ == EGL_NO_CONTEXT) throw NotSupportedError(NoDriver);
    // Stored only once the context exists, because the destructor goes by display_ and then
    // destroys both.
    display_ = display;
    // Not every driver takes a context without a surface; for the others a surface of one pixel is
    // enough, since pictures are drawn into textures.
    if (eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, offscreen_)) return;
    surface_ = eglCreatePbufferSurface(display, config, tiny);
    if (!eglMakeCurrent(display, surface_, surface_, offscreen_)) throw NotSupportedError(NoDriver);
}

GraphicsDevice::~GraphicsDevice() {
    if (context_) SDL_GL_DeleteContext(context_);
    if (display_) {
        // A context that is still current would outlive its destruction, so it is released first.
        eglMakeCurrent(display_, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
        if (surface_) eglDestroySurface(display_, surface_);
        eglDestroyContext(display_, offscreen_);
    }
}

// Used at the start, for a new size and for a new number of samples. The new picture is complete
// before it replaces the old one, so the old one stays if Create fails.
void GraphicsDevice::MakeScreen(int width, int height, int samples) {
    // Has to be asked before screen_ changes, while the old picture can still be compared with the
    // target.
    bool wasTarget = !target_ || target_ == screen_.get();
    auto fresh = std::make_shared<RenderTexture>(width, height);
    fresh->name = "Screen";
    fresh->antiAliasing = samples;
    if (!fresh->Create()) throw NotSupportedError("The screen picture can't be made.");
    screen_ = std::move(fresh);
    // The pointer would still lead to the old screen. Null makes SetTarget pick the new one; any
    // other target is kept.
    if (wasTarget) target_ = nullptr;
    SetTarget(target_);
    Clear(true, true, Color::Black);
}

void GraphicsDevice::BindTextureForUpload(GLuint handle) {
    // A place that no shader uses, so that an upload in the middle of a draw changes nothing for it.
    constexpr int unit = TextureUnits - 1;
    if (activeUnit_ != unit) glActiveTexture(GL_TEXTURE0 + unit);
    activeUnit_ = unit;
    // textures_ is kept up to date here too, or a later BindTexture on this unit would compare
    // with the wrong handle.
    if (textures_[unit] != handle) glBindTexture(GL_TEXTURE_2D, handle);
    textures_[unit] = handle;
}

void GraphicsDevice::BindTexture(int unit, Texture* texture) {
    if (!texture || !texture->Alive()) texture = Texture2D::White().get();
    texture->Prepare();
    if (!texture->handle_) {
        texture = Texture2D::Missing().get();
        texture->Prepare();
    }
    // Read only after Prepare, which may have made the handle just now.
    GLuint handle = texture->handle_;
    // All settings in one number: wrap in bit 0, filter from bit 1, anisotropy in bits 3 to 7,
    // mips in bit 8. Wrap 1, filter 2, anisotropy 4 and mips give 1 + 4 + 32 + 256 = 293.
    int look = int(texture->wrapMode) | int(texture->filterMode) << 1 | std::clamp(texture->anisoLevel, 1, 16) << 3 |
               int(texture->HasMips()) << 8;
    // Noted before the early returns, since the picture depends on the texture even when it is
    // bound already.
    if (notes) notes->Mark(texture->contents_, look);
    if (onlyNoted) return;
    // GL keeps these settings with the texture, not with the unit, so they are sent again only
    // when they have changed.
    bool known = texture->appliedLook_ == look;
    if (known && textures_[size_t(unit)] == handle) return;
    if (activeUnit_ != unit) glActiveTexture(GL_TEXTURE0 + GLenum(unit));
    activeUnit_ = unit;
    if (textures_[size_t(unit)] != handle) glBindTexture(GL_TEXTURE_2D, handle);
    textures_[size_t(unit)] = handle;
    if (known) return;
    GLint wrap = texture->wrapMode == WrapMode::Clamp ? GL_CLAMP_TO_EDGE : GL_REPEAT;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
    // The processor takes the nearer of two levels: nobody sees the difference, and it costs half as much.
    bool point = texture->filterMode == FilterMode::Point;
    bool trilinear = texture->filterMode == FilterMode::Trilinear && hasChip;
    // Without mips the filter must not name one: GL treats such a texture as incomplete and it
    // reads as black.
    GLint small = point ? GL_NEAREST : GL_LINEAR;
    if (texture->HasMips()) {
        small = point ? GL_NEAREST_MIPMAP_NEAREST : trilinear ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR_MIPMAP_NEAREST;
    }
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, small);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, point ? GL_NEAREST : GL_LINEAR);
    if (facts.maxAnisotropy > 1) {
        // The wish is cut to what the driver offers: level 16 with a limit of 8 gives 8.
        glTexParameterf(GL_TEXTURE_2D, GL_TEXTURE_MAX_ANISOTROPY_EXT,
                        std::clamp(float(texture->anisoLevel), 1.f, facts.maxAnisotropy));
    }
    texture->appliedLook_ = look;
}

void GraphicsDevice::UseProgram(GLuint program) {
    if (program_ != program) glUseProgram(program);
    program_ = program;
}
void GraphicsDevice::BindVertexArray(GLuint array) {
    if (array_ != array) glBindVertexArray(array);
    array_ = array;
}

// Sends only the groups in which something differs from the last state. Before the first call
// nothing is known, so everything is sent.
void GraphicsDevice::Apply(const RenderState& s) {
    if (stateKnown_ && s == state_) return;
    auto differs = [&](auto member) { return !stateKnown_ || s.*member != state_.*member; };
    auto flag = [](GLenum what, bool on) { on ? glEnable(what) : glDisable(what); };
    if (differs(&RenderState::cull)) {
        flag(GL_CULL_FACE, s.cull != GL_NONE);
        if (s.cull != GL_NONE) glCullFace(s.cull);
    }
    // GL writes no depth while the test is off. A pass that lets every pixel through but writes
    // depth therefore keeps the test on with GL_ALWAYS.
    bool depth = s.depthTest != GL_ALWAYS || s.depthWrite;
    if (differs(&RenderState::depthTest) || differs(&RenderState::depthWrite)) {
        flag(GL_DEPTH_TEST, depth);
        if (depth) glDepthFunc(s.depthTest);
        glDepthMask(s.depthWrite);
    }
    if (differs(&RenderState::blendSource) || differs(&RenderState::blendTarget) ||
        differs(&RenderState::alphaSource) || differs(&RenderState::alphaTarget)) {
        // Only the colour factors decide: with GL_ONE and GL_ZERO there, blending is off and the
        // alpha factors have no effect.
        flag(GL_BLEND, s.Blends());
        if (s.Blends()) glBlendFuncSeparate(s.blendSource, s.blendTarget, s.alphaSource, s.alphaTarget);
    }
    if (differs(&RenderState::colorWrite)) {
        GLboolean on = s.colorWrite;
        glColorMask(on, on, on, on);
    }
    if (differs(&RenderState::offsetFactor) || differs(&RenderState::offsetUnits)) {
        flag(GL_POLYGON_OFFSET_FILL, s.offsetFactor != 0 || s.offsetUnits != 0);
        glPolygonOffset(s.offsetFactor, s.offsetUnits);
    }
    state_ = s;
    stateKnown_ = true;
}

// Finds or makes the framebuffer for this pair; resolved means the one that holds the plain
// texture instead of the samples. Making one leaves it bound while finding one binds nothing, so
// callers bind the result themselves.
GLuint GraphicsDevice::Framebuffer(RenderTexture* color, RenderTexture* depth, bool resolved) {
    // Ids instead of addresses, because a new texture can lie where a dead one was. 0 stands for
    // none.
    int64_t colorId = color ? color->InstanceId() : 0, depthId = depth ? depth->InstanceId() : 0;
    for (const Buffer& known : framebuffers_) {
        if (known.color == colorId && known.depth == depthId && known.resolved == resolved) return known.handle;
    }
    Buffer made{colorId, depthId, resolved, 0};
    glGenFramebuffers(1, &made.handle);
    glBindFramebuffer(GL_FRAMEBUFFER, made.handle);
    // The renderbuffer, where there is one, holds the samples and goes before the texture. With
    // neither, the point stays empty.
    auto attach = [&](GLenum point, GLuint buffer, GLuint texture) {
        if (buffer) {
            glFramebufferRenderbuffer(GL_FRAMEBUFFER, point, GL_RENDERBUFFER, buffer);
        } else if (texture) {
            glFramebufferTexture2D(GL_FRAMEBUFFER, point, GL_TEXTURE_2D, texture, 0);
        }
    };
    bool hasColor = color && !color->IsDepthPicture();
    // Several samples without a buffer for them: the texture is attached directly and the chip
    // writes the mean into it.
    if (hasColor && color->samples_ > 1 && !color->colorBuffer_ && !resolved) {
        attachOnChip(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, color->handle_, 0, color->samples_);
    } else if (hasColor) {
        attach(GL_COLOR_ATTACHMENT0, resolved ? 0 : color->colorBuffer_, color->handle_);
    }
    RenderTexture* depthFrom = depth ? depth : color;
    // A depth picture keeps its depth in a texture, so it can also be attached in resolved form.
    // Other depth is left out there, as its samples wouldn't match the plain colour texture.
    if (depthFrom && depthFrom->IsDepthPicture()) {
        attach(GL_DEPTH_ATTACHMENT, resolved ? 0 : depthFrom->depthBuffer_, depthFrom->handle_);
    } else if (depthFrom && !resolved) {
        attach(GL_DEPTH_ATTACHMENT, depthFrom->depthBuffer_, 0);
    }
    // With depth alone there is no colour to write or read, and GL has to be told so.
    if (!hasColor) {
        GLenum none = GL_NONE;
        glDrawBuffers(1, &none);
        glReadBuffer(GL_NONE);
    }
    // The framebuffer is remembered even then, so the message comes once for a pair and not with
    // each frame.
    if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE) {
        Log::Error(Format("The target \"{0}\" can't be drawn into with the depth it was given.",
                          color ? color->name : depth->name));
    }
    framebuffers_.push_back(made);
    return made.handle;
}

// Drops each framebuffer that has the texture as colour or depth. If it was the target, the screen
// takes over; the screen itself is left out, since SetTarget would only choose it again.
void GraphicsDevice::Forget(const RenderTexture* target) {
    std::erase_if(framebuffers_, [&](const Buffer& one) {
        if (one.color != target->InstanceId() && one.depth != target->InstanceId()) return false;
        glDeleteFramebuffers(1, &one.handle);
        return true;
    });
    if (target_ == target && target != screen_.get()) SetTarget(nullptr);
}

void GraphicsDevice::SetTarget(RenderTexture* color, RenderTexture* depth) {
    // A target that is dead or can't be made falls back to the screen, such a depth to the
    // target's own.
    if (color && (!color->Alive() || !color->Create())) color = nullptr;
    if (depth && (!depth->Alive() || !depth->Create())) depth = nullptr;
    target_ = color ? color : screen_.get();
    if (notes) notes->Mark(target_->contents_, depth ? depth->contents_ : 0);
    // target_ has moved already, so that sizes are right in a noted pass, but GL still has the old
    // framebuffer. Real drawing afterwards needs another SetTarget.
    if (onlyNoted) return;
    // framebuffer_ and scissor_ are set before the blank textures are cleared, because ClearBlank
    // ends with Rebind, which reads both.
    framebuffer_ = Framebuffer(target_, depth == target_ ? nullptr : depth, false);
    scissor_.reset();
    if (depth) ClearBlank(*depth);
    ClearBlank(*target_);
    // Needed even after ClearBlank: it may have had nothing to do, and Framebuffer may have left
    // another one bound.
    Rebind();
    glViewport(0, 0, target_->Width(), target_->Height());
}

// Brings back the target after work on other framebuffers. GL_FRAMEBUFFER sets reading and drawing
// together, which also ends the split that the copies make.
void GraphicsDevice::Rebind() {
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer_);
    if (!scissor_) return glDisable(GL_SCISSOR_TEST);
    glEnable(GL_SCISSOR_TEST);
    // GL refuses a negative size, so such a rectangle becomes an empty one.
    glScissor(int(scissor_->x), int(scissor_->y), std::max(0, int(scissor_->width)),
              std::max(0, int(scissor_->height)));
}

void GraphicsDevice::ClearBlank(RenderTexture& texture) {
    // The exchange makes it happen once. In a noted pass the flag isn't touched, so the clearing
    // is still to come.
    if (onlyNoted || !std::exchange(texture.blank_, false)) return;
    glBindFramebuffer(GL_FRAMEBUFFER, Framebuffer(&texture, nullptr, false));
    glDisable(GL_SCISSOR_TEST);
    // glClear obeys the write masks, and a pass that wrote no depth or colour may have left them
    // off. The default state turns them on.
    Apply(RenderState());
    glClearColor(0, 0, 0, 0);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    texture.unresolved_ = texture.samples_ > 1;
    Rebind();
}

void GraphicsDevice::SetViewport(const Rect& pixels) {
    if (notes) notes->Numbers(&pixels.x, 4);
    if (onlyNoted) return;
    glViewport(int(pixels.x), int(pixels.y), int(pixels.width), int(pixels.height));
}
void GraphicsDevice::SetScissor(std::optional<Rect> pixels) {
    if (notes && pixels) notes->Numbers(&pixels->x, 4);
    if (onlyNoted) return;
    scissor_ = pixels;
    Rebind();
}

void GraphicsDevice::Touch() {
    // With several samples the texture is now behind its samples, and Resolve has to run before it
    // is read.
    target_->unresolved_ = target_->samples_ > 1;
    // While notes are taken the number stays: the notes contain it, and a new one for each draw
    // would make every frame look changed.
    if (!notes) target_->contents_ = PictureNotes::NewContents();
    if (target_ == screen_.get()) shown_ = false;
}

void GraphicsDevice::Clear(bool depth, bool color, const Color& c) {
    if (notes) notes->Mark(depth, color), notes->Numbers(&c.r, 4);
    if (onlyNoted) return;
    // Turns the write masks on, as in ClearBlank. A scissor that is set stays in force, so only
    // its part is cleared.
    Apply(RenderState());
    glClearColor(c.r, c.g, c.b, c.a);
    glClear((depth ? GL_DEPTH_BUFFER_BIT : 0u) | (color ? GL_COLOR_BUFFER_BIT : 0u));
    Touch();
}

// Brings the samples of a texture together into its plain picture. Without new drawing since the
// last time it does nothing.
void GraphicsDevice::Resolve(RenderTexture& texture) {
    if (onlyNoted || !texture.unresolved_) return;
    texture.unresolved_ = false;
    if (!texture.colorBuffer_ && !texture.IsDepthPicture()) return;  // the device does it by itself
    GLuint from = Framebuffer(&texture, nullptr, false), to = Framebuffer(&texture, nullptr, true);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, from);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, to);
    // A copy between framebuffers obeys the scissor too, which would leave the rest of the picture
    // old.
    glDisable(GL_SCISSOR_TEST);
    int w = texture.Width(), h = texture.Height();
    // Samples can only be resolved between equal rectangles, and depth only with GL_NEAREST.
    glBlitFramebuffer(0, 0, w, h, 0, 0, w, h, texture.IsDepthPicture() ? GL_DEPTH_BUFFER_BIT : GL_COLOR_BUFFER_BIT,
                      GL_NEAREST);
    Rebind();
}

void GraphicsDevice::CopyArea(RenderTexture* from, RenderTexture* to, const Rect& pixels) {
    // Null means the screen on either side. A copy of a picture onto itself is left out.
    from = from ? from : Screen(), to = to ? to : Screen();
    if (from == to || !from->Create() || !to->Create()) return;
    if (notes) notes->Mark(from->contents_, to->contents_), notes->Numbers(&pixels.x, 4);
    if (onlyNoted) return;
    Resolve(*from);
    to->blank_ = false;
    const GLuint source = Framebuffer(from, nullptr, from->samples_ > 1), target = Framebuffer(to, nullptr, false);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, source);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, target);
    glDisable(GL_SCISSOR_TEST);
    const int left = int(pixels.x), bottom = int(pixels.y), right = int(pixels.XMax()), top = int(pixels.YMax());
    glBlitFramebuffer(left, bottom, right, top, left, bottom, right, top, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    Rebind();
}

// When frames were skipped, what is about to be read may be old. A frame is then drawn first, but
// only if the target is the screen or a camera draws into it; other textures don't change by that.
void GraphicsDevice::DrawWhatIsRead() {
    RenderTexture* read = target_;
    auto shows = [&](const Camera* camera) { return camera->targetTexture.get() == read; };
    if (undrawn == 0 || (read != screen_.get() && std::ranges::none_of(Camera::All(), shows))) return;
    // Set before the frame is drawn, so that a read during it doesn't begin another one.
    undrawn = 0;
    Rendering::DrawFrame();
    // The cameras have changed the target, and the caller still wants to read this one.
    SetTarget(read);
}

void GraphicsDevice::ReadTarget(int x, int y, int width, int height, uint8_t* rgba) {
    DrawWhatIsRead();
    Resolve(*target_);
    // Samples can't be read directly, so with more than one the resolved picture is read.
    glBindFramebuffer(GL_READ_FRAMEBUFFER, Framebuffer(target_, nullptr, target_->samples_ > 1));
    glReadPixels(x, y, width, height, GL_RGBA, GL_UNSIGNED_BYTE, rgba);
    Rebind();
}

// A window's swap waits for the driver. Without one, pictures that it hasn't drawn yet would fill the memory. Two may
// be on their way: waiting for each one takes scripts half as long again.
void GraphicsDevice::LimitQueue() {
    // Each call waits for the older mark and adds a new one: the third waits for the end of the
    // first picture and keeps those of the second and third. In the first two calls the older mark
    // is null, which glDeleteSync ignores.
    auto& [older, newer] = queued_;
    if (older) glClientWaitSync(older, GL_SYNC_FLUSH_COMMANDS_BIT, GL_TIMEOUT_IGNORED);
    glDeleteSync(older);
    older = std::exchange(newer, glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0));
}

// To be called before the window is made: SDL uses these attributes when it creates it.
uint32_t Graphics::WindowFlags() {
    SDL_SetHint(SDL_HINT_OPENGL_ES_DRIVER, "1");
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    SDL_GL_SetAttribute(SDL_GL_DOUBLEBUFFER, 1);
    return SDL_WINDOW_OPENGL | SDL_WINDOW_ALLOW_HIGHDPI;
}

void Graphics::Init(const GraphicsSettings& settings) {
    // There is one device at a time, so an earlier one is ended first.
    Shutdown();
    auto device = std::unique_ptr<GraphicsDevice>(new GraphicsDevice);
    // If this throws, the unique_ptr deletes the half-made device and running stays null, so a
    // later call can try again.
    device->Start(settings);
    // Has to be set before the screen is made: a Get() on the way there would otherwise start Init
    // once more.
    running = device.release();
    int width = settings.width, height = settings.height;
    // A window on a dense display has more pixels than its nominal size, so the settings' numbers
    // are replaced.
    if (settings.window) SDL_GL_GetDrawableSize(static_cast<SDL_Window*>(settings.window), &width, &height);
    // With one sample her hair and every strap show stairs. The processor would need three times as long for four;
    // there the pipeline smooths what stands on the stage.
    running->MakeScreen(std::max(1, width), std::max(1, height), running->hasChip ? 4 : 1);
    Loop::Add(Phase::Render, "cameras", [] {
        constexpr int Often = 60;
        ++undrawn;
        // On demand, 59 turns are skipped and the 60th draws. Otherwise a turn is skipped when no
        // frame is due and nothing in the picture has changed.
        if (onDemand ? undrawn < Often : due == 0 && Rendering::IsStill()) return;
        due = std::max(due - 1, 0);
        undrawn = 0;
        Rendering::DrawFrame();
    });
    Loop::Add(Phase::Present, "picture", [] { Present(); });
}
void Graphics::DrawOnDemand(bool on) {
    onDemand = on;
    undrawn = 0;
}
void Graphics::DrawAnew() {
    constexpr int Few = 10;  // a window that comes back may lose the first one
    // Counted down in the loop, one for each drawn frame; until it reaches 0 a still picture is
    // drawn too. Drawing on demand doesn't look at it.
    due = Few;
}
bool Graphics::Ready() {
    return running != nullptr;
}

// The order matters: first the loop lets go of the device, then the pictures go while it still
// runs, and the device itself comes last.
void Graphics::Shutdown() {
    if (!running) return;
    Loop::Remove("cameras");
    Loop::Remove("picture");
    active = nullptr;
    ReleasePooledTargets();
    running->target_ = nullptr;  // or the end of the screen's picture would make it the target again
    running->screen_ = nullptr;
    // running is null before the destructor begins, so nothing can reach a device that is being
    // taken down.
    delete std::exchange(running, nullptr);
}

int Graphics::Width() {
    return GraphicsDevice::Get().Screen()->Width();
}
int Graphics::Height() {
    return GraphicsDevice::Get().Screen()->Height();
}
// The screen is a texture and can't be larger than one. An unchanged size returns early, because a
// new picture would lose what is on the old one.
void Graphics::Resize(int width, int height) {
    auto& device = GraphicsDevice::Get();
    width = std::clamp(width, 1, device.facts.maxTextureSize);
    height = std::clamp(height, 1, device.facts.maxTextureSize);
    if (width != Width() || height != Height()) device.MakeScreen(width, height, AntiAliasing());
}

void Graphics::Present() {
    auto& device = GraphicsDevice::Get();
    // Touch clears shown_ when something is drawn on the screen's picture, so an unchanged one is
    // neither copied nor swapped.
    if (device.window_ && !std::exchange(device.shown_, true)) {
        // Must come before the copy, which reads the resolved picture when there are several
        // samples.
        device.Resolve(*device.Screen());
        // The next picture begins with far depth anyway: phones needn't write this one to memory.
        const GLenum depth = GL_DEPTH_ATTACHMENT;
        glBindFramebuffer(GL_FRAMEBUFFER, device.Framebuffer(device.Screen(), nullptr, false));
        glInvalidateFramebuffer(GL_FRAMEBUFFER, 1, &depth);
        int width = 0, height = 0;
        SDL_GL_GetDrawableSize(static_cast<SDL_Window*>(device.window_), &width, &height);
        glBindFramebuffer(GL_READ_FRAMEBUFFER,
                          device.Framebuffer(device.Screen(), nullptr, device.Screen()->Samples() > 1));
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
        glDisable(GL_SCISSOR_TEST);
        // Framebuffer 0 is the window. If its size differs from the picture's, the picture is
        // stretched to fit.
        glBlitFramebuffer(0, 0, Width(), Height(), 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_LINEAR);
        SDL_GL_SwapWindow(static_cast<SDL_Window*>(device.window_));
        Loop::HasWaited();
    }
    // Runs on every turn, also without a window or a new picture, so discarded handles don't pile
    // up.
    device.FreePending();
    // Only a turn that drew a frame adds a mark to the queue.
    if (!device.window_ && undrawn == 0) device.LimitQueue();
    // The copy has left the window bound and the scissor off; this returns to the target that
    // scripts have chosen.
    device.SetTarget(active.get());
}

const GraphicsFacts& Graphics::Facts() {
    return GraphicsDevice::Get().facts;
}

int Graphics::AntiAliasing() {
    return GraphicsDevice::Get().Screen()->Samples();
}
// The wish is cut to what the driver can do. Only a real change makes a new picture, since that
// loses the present one.
void Graphics::SetAntiAliasing(int samples) {
    auto& device = GraphicsDevice::Get();
    samples = std::clamp(samples, 1, device.facts.maxSamples);
    if (samples != AntiAliasing()) device.MakeScreen(Width(), Height(), samples);
}

void Graphics::SetRenderTarget(const std::shared_ptr<RenderTexture>& target) {
    RenderTexture::SetActive(target);
}
void Graphics::Clear(bool depth, bool color, const Color& background) {
    GraphicsDevice::Get().Clear(depth, color, background);
}

// An active texture that has died counts as none, which means the screen.
std::shared_ptr<RenderTexture> RenderTexture::Active() {
    return Live(active) ? active : nullptr;
}
// Holds a share of the texture, so it stays while it is active, and sets the device's target at
// once.
void RenderTexture::SetActive(const std::shared_ptr<RenderTexture>& target) {
    active = Live(target) ? target : nullptr;
    GraphicsDevice::Get().SetTarget(active.get());
}

}  // namespace engine
