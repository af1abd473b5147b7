// The graphics context and what is bound in it. Only the sources of this folder include this header: no other part of
// the game sees the graphics interface.
#pragma once

#include <GLES3/gl3.h>

#include <GLES2/gl2ext.h>

#include <array>
#include <mutex>
#include <optional>
#include <vector>

#include "engine/gpu/Graphics.h"
#include "engine/gpu/PictureNotes.h"
#include "engine/gpu/RenderTexture.h"
#include "engine/gpu/Texture.h"

namespace engine {

enum class GpuKind : uint8_t { Texture, Buffer, Renderbuffer, VertexArray, Program };

// How pixels are tested and mixed; a pass of a shader has one.
struct RenderState {
    GLenum cull = GL_BACK;  // GL_NONE: both faces
    GLenum depthTest = GL_LEQUAL;
    GLenum blendSource = GL_ONE, blendTarget = GL_ZERO;
    GLenum alphaSource = GL_ONE, alphaTarget = GL_ZERO;
    bool depthWrite = true;
    bool colorWrite = true;
    float offsetFactor = 0, offsetUnits = 0;
    bool Blends() const { return blendSource != GL_ONE || blendTarget != GL_ZERO; }
    friend bool operator==(const RenderState&, const RenderState&) = default;
};

void ReleasePooledTargets();

class GraphicsDevice {
public:
    static constexpr int TextureUnits = 16;

    // Starts the device when nobody has.
    static GraphicsDevice& Get();
    static GraphicsDevice* Running();
    // Frees a device object; from any thread, also when the device has gone.
    static void Free(GpuKind kind, GLuint& handle, uint32_t run);

    uint32_t Run() const { return run_; }
    void FreePending();

    void BindTexture(int unit, Texture* texture);
    void BindTextureForUpload(GLuint handle);
    void UseProgram(GLuint program);
    void BindVertexArray(GLuint array);
    void Apply(const RenderState& state);

    // Draws into `color`'s picture with the depth of `depth` (its own when none). Both none: the screen.
    void SetTarget(RenderTexture* color, RenderTexture* depth = nullptr);
    RenderTexture* Target() const { return target_; }  // never none
    RenderTexture* Screen() const { return screen_.get(); }
    IVec2 TargetSize() const { return {target_->Width(), target_->Height()}; }
    void SetViewport(const Rect& pixels);
    void SetScissor(std::optional<Rect> pixels);
    void Clear(bool depth, bool color, const Color& background);
    // Marks the target as changed; every draw calls it.
    void Touch();
    // Transparent black and far depth, once, before it is first drawn into or read.
    void ClearBlank(RenderTexture& texture);
    void Forget(const RenderTexture* target);
    GLuint Framebuffer(RenderTexture* color, RenderTexture* depth, bool resolved);
    void Resolve(RenderTexture& texture);
    // Between targets of the same size and format; none is the screen.
    void CopyArea(RenderTexture* from, RenderTexture* to, const Rect& pixels);
    // Reads RGBA rows, bottom first, from the current target.
    void ReadTarget(int x, int y, int width, int height, uint8_t* rgba);

    // Of the frame that is being drawn; none outside of it.
    PictureNotes* notes = nullptr;
    // The frame is only noted: what it needs is made ready, but nothing is drawn.
    bool onlyNoted = false;

    GraphicsFacts facts;
    bool hasChip = true;  // or the processor draws
    std::vector<GLenum> compressedFormats;
    // Phones keep the samples of a pixel on the chip and write only their mean to memory. None where the device can't.
    PFNGLFRAMEBUFFERTEXTURE2DMULTISAMPLEEXTPROC attachOnChip = nullptr;
    PFNGLRENDERBUFFERSTORAGEMULTISAMPLEEXTPROC storeOnChip = nullptr;

    ~GraphicsDevice();

private:
    friend class Graphics;
    void DrawWhatIsRead();
    GraphicsDevice() = default;
    void Start(const GraphicsSettings& settings);
    void MakeContext(const GraphicsSettings& settings);
    void MakeScreen(int width, int height, int samples);

    struct Buffer {
        int64_t color, depth;
        bool resolved;
        GLuint handle;
    };

    void* window_ = nullptr;
    void* context_ = nullptr;  // of SDL, when there is a window
    void* display_ = nullptr;  // of EGL, when there is none
    void* offscreen_ = nullptr;
    void* surface_ = nullptr;
    uint32_t run_ = 0;
    std::shared_ptr<RenderTexture> screen_;
    void Rebind();
    void LimitQueue();

    std::array<GLsync, 2> queued_{};  // the ends of the last pictures, when there is no window
    RenderTexture* target_ = nullptr;
    GLuint framebuffer_ = 0;
    std::optional<Rect> scissor_;
    std::vector<Buffer> framebuffers_;
    std::array<GLuint, TextureUnits> textures_{};
    int activeUnit_ = 0;
    GLuint program_ = 0, array_ = 0;
    RenderState state_;
    bool stateKnown_ = false;
    bool shown_ = false;  // what is on the screen's picture has reached the window
};

}  // namespace engine
