// The plain minimum for drawing many textured quads: one buffer, one draw call, written by hand. What the engine draws
// is measured beside it.
#pragma once

#include <GLES3/gl3.h>

#include <vector>

#include "engine/gpu/Graphics.h"
#include "engine/gpu/Texture.h"

// Draws coloured, textured rectangles straight through OpenGL. The constructor compiles the
// shaders, fills an index buffer for a fixed number of quads and leaves all its bindings in place;
// Add then only collects corners in memory, and Draw uploads and draws them in one call. Nothing
// else may change the OpenGL state in between, because Draw binds nothing itself, and no more
// quads may be added for one Draw than the constructor was told.
class PlainQuads {
public:
    PlainQuads(const std::shared_ptr<engine::Texture2D>& texture, size_t quads) {
        engine::Graphics::Blit(texture, nullptr);  // binds the picture and the screen
        GLuint program = glCreateProgram();
        // Positions are in a space of 1080 by 1920 units: (540, 960) lands on the centre, (0, 0)
        // on the corner at -1, -1.
        glAttachShader(program,
                       Compile(GL_VERTEX_SHADER,
                               "#version 300 es\nlayout(location=0) in vec2 p; layout(location=1) in vec2 t;"
                               "layout(location=2) in vec4 c; out vec2 uv; out vec4 tint; void main() { uv = t;"
                               "tint = c; gl_Position = vec4(p / vec2(540, 960) - 1.0, 0, 1); }"));
        glAttachShader(
            program,
            Compile(GL_FRAGMENT_SHADER,
                    "#version 300 es\nprecision highp float; uniform sampler2D m; in vec2 uv; in vec4 tint;"
                    "out vec4 f; void main() { vec4 c = texture(m, uv) * tint; f = vec4(c.rgb * c.a, c.a); }"));
        glLinkProgram(program);
        std::vector<uint32_t> indices;
        for (uint32_t at = 0; at < quads * 4; at += 4) {
            // Two triangles share a diagonal: the second quad gets 4, 5, 6 and 4, 6, 7.
            indices.insert(indices.end(), {at, at + 1, at + 2, at, at + 2, at + 3});
        }
        GLuint array, buffers[2];
        glGenVertexArrays(1, &array);
        glGenBuffers(2, buffers);
        // The vertex array comes first, since it records the index buffer and the attributes set
        // below.
        glBindVertexArray(array);
        glBindBuffer(GL_ARRAY_BUFFER, buffers[0]);
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[1]);
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indices.size() * 4), indices.data(), GL_STATIC_DRAW);
        for (GLuint i = 0; i < 3; ++i) glEnableVertexAttribArray(i);
        glVertexAttribPointer(0, 2, GL_FLOAT, GL_FALSE, sizeof(Vertex), nullptr);
        // The offsets follow Vertex: two floats of position, two of texture at 8, the colour at
        // 16.
        glVertexAttribPointer(1, 2, GL_FLOAT, GL_FALSE, sizeof(Vertex), reinterpret_cast<void*>(8));
        glVertexAttribPointer(2, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(Vertex), reinterpret_cast<void*>(16));
        glUseProgram(program);
        glEnable(GL_BLEND);
        // The shader has already multiplied the colour by its alpha, so the source is taken whole.
        glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
        glDisable(GL_DEPTH_TEST);
        glDisable(GL_CULL_FACE);
    }
    // The next benchmark starts with a fresh device, which knows nothing of these bindings.
    ~PlainQuads() { engine::Graphics::Init(); }

    void Add(const engine::Rect& r, uint32_t color) {
        vertices_.push_back({r.x, r.y, 0, 0, color});
        vertices_.push_back({r.x, r.YMax(), 0, 1, color});
        vertices_.push_back({r.XMax(), r.YMax(), 1, 1, color});
        vertices_.push_back({r.XMax(), r.y, 1, 0, color});
    }
    // What was added since the last time, until the picture is finished.
    void Draw() {
        glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
        glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(vertices_.size() * sizeof(Vertex)), vertices_.data(), GL_STREAM_DRAW);
        // Four corners become six indices: 3 quads are 12 vertices and 18 indices.
        glDrawElements(GL_TRIANGLES, GLsizei(vertices_.size() / 4 * 6), GL_UNSIGNED_INT, nullptr);
        // Waits for the graphics work, so that its time counts as well.
        glFinish();
        vertices_.clear();
    }

private:
    struct Vertex {
        float x, y, u, v;
        uint32_t color;
    };
    static GLuint Compile(GLenum kind, const char* code) {
        GLuint shader = glCreateShader(kind);
        glShaderSource(shader, 1, &code, nullptr);
        glCompileShader(shader);
        return shader;
    }
    std::vector<Vertex> vertices_;
};
