// The drawing layer beside the least that the graphics interface needs for the same picture.
#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>

#include <cstring>

#include "engine/base/Common.h"
#include "engine/gpu/Camera.h"
#include "engine/gpu/Graphics.h"
#include "engine/gpu/RenderPipeline.h"
#include "engine/gpu/Renderer.h"
#include "engine/run/Loop.h"
#include "support/PlainQuads.h"

using namespace engine;

namespace {

// Measures the engine's drawing, texture upload and skinning, each beside plain OpenGL ES calls or
// a bare memory copy that does comparable work. The engine's side builds a scene with MakeCamera,
// adds objects and calls Rendering::DrawFrame; the plain side fills its own buffers and draws
// directly. PlaceOf and MakePart give both sides the same geometry. The loops that use the device
// end in glFinish or in PlainQuads::Draw. Scene and graphics state are shared by the whole
// process, so benchmarks reset or initialise them when they are done.
constexpr int Columns = 100, Rows = 100;

std::shared_ptr<Texture2D> Noise(int size) {
    std::vector<uint8_t> pixels(size_t(size * size) * 4);
    uint32_t state = 1;
    // A linear congruential generator that wraps at 32 bits, so the noise is the same on each run.
    // The top byte is taken because the low bits of such a generator repeat after short periods.
    // From state 1 the next state is 1015568748, which gives 60 as the first byte.
    for (uint8_t& byte : pixels) byte = uint8_t((state = state * 1664525u + 1013904223u) >> 24);
    return Texture2D::FromPixels(size, size, pixels);
}

// A flat camera over 1080 by 1920 units.
void MakeCamera() {
    Loop::Reset();
    Graphics::Resize(540, 960);
    auto& camera = SceneObject::Create("Camera").AddComponent<Camera>();
    // The camera stands in the middle of the area and sees 960 units up and down. The 540 by 960
    // target has an aspect of 0.5625, so it sees 540 units to each side: x from 0 to 1080, y from
    // 0 to 1920.
    camera.GetTransform().SetLocalPosition({540, 960, -10});
    camera.orthographic = true;
    camera.orthographicSize = 960;
    camera.clear = CameraClear::SolidColor;
}

// Lays the quads out in a grid of 100 by 100 cells of 10.8 by 19.2 units, which fills the camera's
// area. Odd frames move everything by one unit, so successive frames differ. Quad 205 in frame 1
// is in column 5 and row 2, at x = 54 + 1 = 55 and y = 38.4.
Rect PlaceOf(int i, int frame) {
    return {float(i % Columns) * 10.8f + float(frame & 1), float(i / Columns) * 19.2f, 10, 18};
}

void QuadsThroughTheBatch(benchmark::State& state) {
    MakeCamera();
    auto texture = Noise(64);
    auto& layer = SceneObject::Create("Layer").AddComponent<QuadRenderer>();
    int frame = 0;
    for (auto _ : state) {
        // The list is emptied and filled again in each frame, so the time covers collecting the
        // quads as well as drawing them.
        layer.quads.Clear();
        for (int i = 0; i < Columns * Rows; ++i) {
            layer.quads.Add(texture, PlaceOf(i, frame), {0, 0, 1, 1}, Color::White);
        }
        ++frame;
        Rendering::DrawFrame();
        // Waits until the device has finished, otherwise the loop would time little more than the
        // queueing of commands. Because the thread may sleep meanwhile, the benchmark is
        // registered with real time instead of processor time.
        glFinish();
    }
    // Read before Loop::Reset, since layer refers to a component of the scene that is reset there.
    state.counters["draws"] = double(layer.quads.DrawCount());
    Loop::Reset();
}
BENCHMARK(QuadsThroughTheBatch)->Unit(benchmark::kMillisecond)->UseRealTime();

void QuadsInOneHandWrittenDraw(benchmark::State& state) {
    MakeCamera();
    PlainQuads quads(Noise(64), size_t(Columns * Rows));
    int frame = 0;
    for (auto _ : state) {
        for (int i = 0; i < Columns * Rows; ++i) quads.Add(PlaceOf(i, frame), ~0u);
        ++frame;
        quads.Draw();
    }
}
BENCHMARK(QuadsInOneHandWrittenDraw)->Unit(benchmark::kMillisecond)->UseRealTime();

constexpr int Side = 1024;

void UploadThroughATexture(benchmark::State& state) {
    auto pixels = Noise(Side)->GetPixels32();
    Graphics::Facts();  // starts the device
    auto texture = std::make_shared<Texture2D>(Side, Side);
    texture->LoadRawTextureData(pixels);
    for (auto _ : state) {
        // The pixels were handed over once before the loop, so only Apply and the wait for the
        // device are timed.
        texture->Apply(false);
        glFinish();
    }
    state.SetBytesProcessed(state.iterations() * int64_t(pixels.size()));
}
BENCHMARK(UploadThroughATexture)->Unit(benchmark::kMicrosecond)->UseRealTime();

void UploadThroughThePlainCall(benchmark::State& state) {
    auto pixels = Noise(Side)->GetPixels32();
    GLuint texture;
    glGenTextures(1, &texture);
    glBindTexture(GL_TEXTURE_2D, texture);
    for (auto _ : state) {
        // Specifies the whole of level 0 again in each round, storage included, from the same
        // pixels.
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, Side, Side, 0, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
        glFinish();
    }
    state.SetBytesProcessed(state.iterations() * int64_t(pixels.size()));
    // The texture was bound by a raw call that went past Graphics, so Graphics is initialised
    // again before another benchmark uses it.
    Graphics::Init();
}
BENCHMARK(UploadThroughThePlainCall)->Unit(benchmark::kMicrosecond)->UseRealTime();

// A figure of 20,000 points on 60 bones, four to a point.
struct Figure {
    static constexpr int Points = 20000, Bones = 60;
    Figure() {
        MakeCamera();
        std::vector<Vec3> points;
        std::vector<BoneWeight> weights;
        std::vector<int32_t> triangles;
        for (int i = 0; i < Points; ++i) {
            // The points form 200 rows of 100, five units apart: x runs from 0 to 495 and y from 0
            // to 995.
            points.push_back({float(i % 100) * 5, float(i / 100) * 5, 0});
            // Stops three short of the bone count, so that bone + 3 is still a valid index: the
            // highest start is 56, which uses bones 56 to 59. The four weights below add up to 1.
            int bone = i % (Bones - 3);
            weights.push_back({{bone, bone + 1, bone + 2, bone + 3}, {0.4f, 0.3f, 0.2f, 0.1f}});
            // A point starts a square of two triangles unless it lies in the last column or the
            // last row. Point 0 gives 0, 100, 101 and 0, 101, 1. Point 19898 is the last to pass,
            // as 19898 + 101 = 19999; in all there are 99 * 199 * 2 = 39,402 triangles.
            if (i % 100 < 99 && i + 101 < Points) {
                triangles.insert(triangles.end(), {i, i + 100, i + 101, i, i + 101, i + 1});
            }
        }
        mesh->SetVertices(points);
        mesh->SetNormals(std::vector<Vec3>(Points, {0, 0, -1}));
        mesh->SetBoneWeights(weights);
        mesh->SetBindposes(std::vector<Mat4>(Bones, Mat4(1)));
        mesh->SetTriangles(triangles);
        renderer = &SceneObject::Create("Figure").AddComponent<SkinnedMeshRenderer>();
        renderer->sharedMesh = mesh;
        renderer->SetSharedMaterial(std::make_shared<Material>(Shader::Find("Diffuse")));
        for (int i = 0; i < Bones; ++i) renderer->bones.push_back(&SceneObject::Create("Bone").GetTransform());
    }
    // The camera, the figure and its bones belong to the scene and not to this struct, so they go
    // with the scene's reset. The renderer pointer must not be used after that.
    ~Figure() { Loop::Reset(); }
    // Member initialisers run before the constructor's body, so the mesh already exists when the
    // body fills it.
    std::shared_ptr<Mesh> mesh = std::make_shared<Mesh>();
    SkinnedMeshRenderer* renderer = nullptr;
};

void BakeAFigure(benchmark::State& state) {
    Figure figure;
    Mesh baked;
    for (auto _ : state) figure.renderer->BakeMesh(baked);
    state.SetItemsProcessed(state.iterations() * Figure::Points);
}
BENCHMARK(BakeAFigure)->Unit(benchmark::kMicrosecond);

void DrawAFigure(benchmark::State& state) {
    Figure figure;
    // Must follow the figure, whose constructor calls MakeCamera and so sets the size back to 540
    // by 960.
    Graphics::Resize(32, 32);  // nearly no pixels: the points are what counts
    for (auto _ : state) {
        Rendering::DrawFrame();
        glFinish();
    }
    state.SetItemsProcessed(state.iterations() * Figure::Points);
}
BENCHMARK(DrawAFigure)->Unit(benchmark::kMicrosecond)->UseRealTime();

void DrawAStiffFigure(benchmark::State& state) {
    Figure figure;
    // The renderer shares this mesh, so it loses its weights too. Points and triangles stay as in
    // DrawAFigure, which makes the difference between the two results the price of skinning.
    figure.mesh->SetBoneWeights({});
    Graphics::Resize(32, 32);
    for (auto _ : state) {
        Rendering::DrawFrame();
        glFinish();
    }
    state.SetItemsProcessed(state.iterations() * Figure::Points);
}
BENCHMARK(DrawAStiffFigure)->Unit(benchmark::kMicrosecond)->UseRealTime();

// A dressed avatar: 26 parts on 47 bones with 56,628 triangles, again with nearly no pixels.
constexpr int StageParts = 26, StageBones = 47, StageSide = 34;

// One vertex with its fields side by side. DressedStageByHand uploads an array of these as it lies
// in memory and finds the fields with offsetof, while DressedStage splits them into the separate
// lists that a Mesh takes.
struct PartPoint {
    Vec3 point, normal;
    std::array<uint8_t, 4> bones;
    std::array<float, 4> weights;
};
// Appends one part: a net of 34 by 34 = 1,156 points with 33 * 33 * 2 = 2,178 triangles. Drawn 26
// times, that makes 56,628.
void MakePart(std::vector<PartPoint>& points, std::vector<int32_t>& triangles) {
    for (int i = 0; i < StageSide * StageSide; ++i) {
        // At most 43, so the fourth bone is at most 46, the last of the 47, and fits into a byte.
        int bone = i % (StageBones - 3);
        points.push_back({{float(i % StageSide) * 30, float(i / StageSide) * 50, 0},
                          {0, 0, -1},
                          {uint8_t(bone), uint8_t(bone + 1), uint8_t(bone + 2), uint8_t(bone + 3)},
                          {0.4f, 0.3f, 0.2f, 0.1f}});
        // Points of the last column and the last row have no neighbour to the right or above, so
        // they start no square.
        if (i % StageSide == StageSide - 1 || i / StageSide == StageSide - 1) continue;
        int above = i + StageSide;
        triangles.insert(triangles.end(), {i, above, above + 1, i, above + 1, i + 1});
    }
}

void DressedStage(benchmark::State& state) {
    MakeCamera();
    Graphics::Resize(32, 32);
    std::vector<Ref<Transform>> bones;
    for (int i = 0; i < StageBones; ++i) bones.push_back(&SceneObject::Create("Bone").GetTransform());
    std::vector<PartPoint> part;
    std::vector<int32_t> triangles;
    MakePart(part, triangles);
    const char* shaders[] = {"Trovale/Surface/Skin", "Zedizor/Hair Shader",
                             "Trovale/Surface/Transparent/Cutout/Diffuse ThreePass"};
    for (int i = 0; i < StageParts; ++i) {
        // Each part has a mesh and a material of its own, though the points are the same; only the
        // bones are common to all parts.
        auto mesh = std::make_shared<Mesh>();
        std::vector<Vec3> points, normals;
        std::vector<BoneWeight> weights;
        for (auto& one : part) {
            points.push_back(one.point), normals.push_back(one.normal);
            weights.push_back({{one.bones[0], one.bones[1], one.bones[2], one.bones[3]}, one.weights});
        }
        mesh->SetVertices(points);
        mesh->SetNormals(normals);
        mesh->SetBoneWeights(weights);
        mesh->SetBindposes(std::vector<Mat4>(StageBones, Mat4(1)));
        mesh->SetTriangles(triangles);
        auto& renderer = SceneObject::Create("Part").AddComponent<SkinnedMeshRenderer>();
        renderer.sharedMesh = mesh;
        renderer.bones = bones;
        // Part 0 takes the first shader, part 1 the second and the other 24 the third.
        renderer.SetSharedMaterial(std::make_shared<Material>(Shader::Find(shaders[i == 0 ? 0 : i == 1 ? 1 : 2])));
    }
    Rendering::DrawFrame();  // builds the programs
    for (auto _ : state) {
        Rendering::DrawFrame();
        glFinish();
    }
    Loop::Reset();
}
BENCHMARK(DressedStage)->Unit(benchmark::kMicrosecond)->UseRealTime();

// The same points and bones with the fewest calls that show them: one program that hands on as much for each point.
void DressedStageByHand(benchmark::State& state) {
    Graphics::Init({nullptr, 32, 32});
    auto compile = [](GLenum kind, const char* code) {
        GLuint shader = glCreateShader(kind);
        glShaderSource(shader, 1, &code, nullptr);
        glCompileShader(shader);
        return shader;
    };
    GLuint program = glCreateProgram();
    // The block holds three rows for each bone, so bone b begins at row 3 * b and bone 46 uses
    // rows 138 to 140. Row blends one matrix row over the point's four bones, and a dot product
    // with it gives one coordinate. The 768 rows take 12,288 bytes, within the 16,384 that OpenGL
    // ES 3.0 guarantees for a uniform block.
    glAttachShader(program, compile(GL_VERTEX_SHADER, R"(#version 300 es
layout(location = 0) in vec3 point;
layout(location = 1) in vec3 normal;
layout(location = 2) in uvec4 bones;
layout(location = 3) in vec4 weights;
layout(std140) uniform Bones { vec4 rows[768]; };
out vec3 turned;
out vec3 place;
out vec4 side;
out vec4 uvs;
vec4 Row(int r) {
    return rows[int(bones.x) * 3 + r] * weights.x + rows[int(bones.y) * 3 + r] * weights.y +
           rows[int(bones.z) * 3 + r] * weights.z + rows[int(bones.w) * 3 + r] * weights.w;
}
void main() {
    vec4 p = vec4(point, 1.0);
    turned = vec3(dot(Row(0).xyz, normal), dot(Row(1).xyz, normal), dot(Row(2).xyz, normal));
    place = vec3(dot(Row(0), p), dot(Row(1), p), dot(Row(2), p));
    side = vec4(turned.yzx, 1.0);
    uvs = place.xyxy;
    gl_Position = vec4(place.x / 540.0 - 1.0, place.y / 960.0 - 1.0, place.z, 1.0);
})"));
    // Uses all four inputs in the colour, so that the linker can't drop an output of the vertex
    // shader as unused.
    glAttachShader(program, compile(GL_FRAGMENT_SHADER, R"(#version 300 es
precision highp float;
in vec3 turned;
in vec3 place;
in vec4 side;
in vec4 uvs;
out vec4 color;
void main() { color = vec4(normalize(turned) + place * 1e-4 + side.xyz * uvs.xyz * 1e-4, uvs.w); })"));
    glLinkProgram(program);
    glUseProgram(program);
    std::vector<PartPoint> part;
    std::vector<int32_t> triangles;
    MakePart(part, triangles);
    GLuint arrays[StageParts], palette;
    glGenVertexArrays(StageParts, arrays);
    for (GLuint array : arrays) {
        GLuint buffers[2];
        glGenBuffers(2, buffers);
        // The vertex array has to be bound first, because it records the element buffer and the
        // attribute pointers that follow. Each pointer also remembers the array buffer bound at
        // the time of its call, so the draw loop only binds the vertex array.
        glBindVertexArray(array);
        glBindBuffer(GL_ARRAY_BUFFER, buffers[0]);
        glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(part.size() * sizeof part[0]), part.data(), GL_STATIC_DRAW);
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[1]);
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(triangles.size() * 4), triangles.data(), GL_STATIC_DRAW);
        for (GLuint i = 0; i < 4; ++i) glEnableVertexAttribArray(i);
        auto at = [](size_t offset) { return reinterpret_cast<void*>(offset); };
        constexpr GLsizei step = sizeof(PartPoint);
        glVertexAttribPointer(0, 3, GL_FLOAT, GL_FALSE, step, at(offsetof(PartPoint, point)));
        glVertexAttribPointer(1, 3, GL_FLOAT, GL_FALSE, step, at(offsetof(PartPoint, normal)));
        // The variant for integers: the shader reads the bones as uvec4, and the plain call would
        // hand them over as floats.
        glVertexAttribIPointer(2, 4, GL_UNSIGNED_BYTE, step, at(offsetof(PartPoint, bones)));
        glVertexAttribPointer(3, 4, GL_FLOAT, GL_FALSE, step, at(offsetof(PartPoint, weights)));
    }
    glGenBuffers(1, &palette);
    // Binding 0 is the default of a uniform block, so the program needs no further setup. The call
    // also binds the buffer to the general target, which is how glBufferData in the loop reaches
    // it.
    glBindBufferBase(GL_UNIFORM_BUFFER, 0, palette);
    std::vector<Vec4> rows(768);
    // Puts the 1 of row i into column i % 3, so that three rows together leave a point where it
    // is: rows 3, 4 and 5 get theirs in columns 0, 1 and 2.
    for (size_t i = 0; i < rows.size(); ++i) rows[i][int(i % 3)] = 1;
    glEnable(GL_DEPTH_TEST);
    for (auto _ : state) {
        glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
        for (GLuint array : arrays) {
            // The palette is sent again for each part, as if each had its own bones. Draws already
            // queued keep the data that the buffer held when they were issued.
            glBufferData(GL_UNIFORM_BUFFER, GLsizeiptr(rows.size() * sizeof(Vec4)), rows.data(), GL_STREAM_DRAW);
            glBindVertexArray(array);
            glDrawElements(GL_TRIANGLES, GLsizei(triangles.size()), GL_UNSIGNED_INT, nullptr);
        }
        glFinish();
    }
    // Program, depth test and buffers were set past Graphics, so it starts afresh for the
    // benchmarks that follow.
    Graphics::Init();
}
BENCHMARK(DressedStageByHand)->Unit(benchmark::kMicrosecond)->UseRealTime();

// What skinning can't go below: each point's data read once and its result written once.
void MoveTheDataOfAFigure(benchmark::State& state) {
    std::vector<BoneWeight> weights(Figure::Points), weightsCopy(Figure::Points);
    // Twice the number of points, for a position and a normal each.
    std::vector<Vec3> points(Figure::Points * 2), copy(Figure::Points * 2);
    for (auto _ : state) {
        std::memcpy(weightsCopy.data(), weights.data(), weights.size() * sizeof(BoneWeight));
        std::memcpy(copy.data(), points.data(), points.size() * sizeof(Vec3));
        // Makes the compiler treat the copies as read by someone; without it, it could drop them.
        benchmark::ClobberMemory();
    }
    state.SetItemsProcessed(state.iterations() * Figure::Points);
}
BENCHMARK(MoveTheDataOfAFigure)->Unit(benchmark::kMicrosecond);

}  // namespace
