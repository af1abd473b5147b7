/*
 * Turns renderers, meshes and target-filling quads into draw calls on the device's current target.
 * A draw prepares its geometry and then calls Use, which picks the program variant, applies the
 * render state and fills in the uniforms; triangles are sent only when Use returns true. SetView
 * must come before the draws of a camera, because they multiply its kept matrix with each object's
 * place. When the device carries notes, the same path writes down what the picture depends on, and
 * a pass that is only noted ends there. Buffers shared between draws are made again when the
 * device's run number changes.
 */
#include "engine/gpu/Drawing.h"

#include "engine/base/Common.h"
#include "engine/base/Errors.h"
#include "engine/run/Loop.h"

namespace engine {

// Matrices act on column vectors, so projection * view takes a point through the view first. The
// product is kept for the draws that follow, and all three matrices go to the shaders as globals.
void Drawing::SetView(const Mat4& view, const Mat4& projection) {
    viewProjection_ = projection * view;
    static const PropertyId viewId("ViewMatrix"), projectionId("ProjectionMatrix"), bothId("ViewProjection");
    Shader::SetGlobalMatrix(viewId, view);
    Shader::SetGlobalMatrix(projectionId, projection);
    Shader::SetGlobalMatrix(bothId, viewProjection_);
}

// Allocated once and not deleted, so that a renderer destroyed while the program ends can still
// take itself off the list.
std::vector<Renderer*>& Drawing::Running() {
    static auto& running = *new std::vector<Renderer*>;
    return running;
}
// slot_ is the renderer's index in the list, and a negative one means that it isn't listed. Adding
// twice therefore does nothing.
void Drawing::Add(Renderer& renderer) {
    if (renderer.slot_ >= 0) return;
    renderer.slot_ = int(Running().size());
    Running().push_back(&renderer);
}
// The last renderer moves into the gap, so removal takes the same time for any length but doesn't
// keep the order: of slots 0 to 3, removing 1 puts the renderer of slot 3 there. The removed one's
// slot is reset at the very end, because when it is itself the last, the move has just written its
// old slot back.
void Drawing::Remove(Renderer& renderer) {
    if (renderer.slot_ < 0) return;
    Renderer* last = Running().back();
    Running()[size_t(renderer.slot_)] = last;
    last->slot_ = renderer.slot_;
    Running().pop_back();
    renderer.slot_ = -1;
}

// One material for each shader name, made at the first request and again when it no longer lives.
// The returned reference stays valid while other names are added, since a std::map doesn't move
// its entries.
const std::shared_ptr<Material>& Drawing::Internal(const char* name) {
    static auto& made = *new std::map<std::string, std::shared_ptr<Material>>;
    auto& material = made[name];
    if (!Live(material)) {
        auto shader = Shader::Find(name);
        if (!shader) throw InvalidOperationError(std::string("The game's files are incomplete: no shader ") + name);
        material = std::make_shared<Material>(shader);
    }
    return material;
}

// A part beyond the list takes the last material: with two of them, part 5 gets index 1. Quads
// without a list get the material of the user interface; whatever else has none that lives is
// drawn with the error shader.
Material& Drawing::MaterialOf(const Renderer& renderer, int part) {
    auto& materials = renderer.materials_;
    if (materials.empty() && dynamic_cast<const QuadRenderer*>(&renderer)) return *Internal("UI/Default");
    Material* material = materials.empty() ? nullptr : Live(materials[std::min(size_t(part), materials.size() - 1)]);
    return material ? *material : *Internal("Hidden/InternalErrorShader");
}

// Some shaders leave blending and depth to the numbers that their materials carry, as the character files have them.
RenderState Drawing::StateOf(const Material& material, const ShaderPass& pass) {
    // Starts from the pass's fixed state. An id of zero or more names the material value that
    // replaces a part of it; a negative id leaves that part alone.
    RenderState state = pass.state;
    // A value that the material doesn't carry counts as 0, which means GL_ZERO for a factor and no
    // writing for depth.
    auto number = [&](int id) {
        auto* entry = material.values_.Find(id);
        return entry ? int(entry->value.x) : 0;
    };
    if (pass.blendSource >= 0) {
        // Codes other than 0, 5 and 10 become GL_ONE. A material with 5 and 10 gets the usual mix
        // by source alpha.
        auto factor = [](int code) {
            return GLenum(code == 0    ? GL_ZERO
                          : code == 5  ? GL_SRC_ALPHA
                          : code == 10 ? GL_ONE_MINUS_SRC_ALPHA
                                       : GL_ONE);
        };
        state.blendSource = factor(number(pass.blendSource)), state.blendTarget = factor(number(pass.blendTarget));
        // Where colour is mixed, alpha has to add up as coverage instead of being scaled like a
        // colour: with an alpha source of GL_ONE, 0.5 over 0.5 gives 0.5 + 0.5 * 0.5 = 0.75.
        state.alphaTarget = state.blendTarget == GL_ZERO ? GL_ZERO : GL_ONE_MINUS_SRC_ALPHA;
    }
    if (pass.depthWrite >= 0) state.depthWrite = number(pass.depthWrite) != 0;
    return state;
}

// The first one that lives: of the object, of the material, and what the shader begins with or all shaders share.
void Drawing::BindPicture(const ShaderProgram::Uniform& uniform, const Material& material, const Values& overrides) {
    // Holds a default or global picture until it is bound, since texture is only a plain pointer.
    std::shared_ptr<Texture> shared;
    Texture* texture = nullptr;
    for (const PropertyValues* values : {overrides.first, overrides.second, &material.values_}) {
        // The first living picture ends the search. An entry whose texture has died doesn't count,
        // and the next set is asked.
        auto* entry = values && !texture ? values->Find(uniform.id) : nullptr;
        if (entry) texture = Live(entry->texture);
    }
    if (!texture) {
        const ShaderProperty* property = material.shader_->source_->Find(uniform.id);
        // Globals are asked only for names that the shader doesn't declare as a property, so a
        // global can't replace a declared default.
        shared = property ? DefaultPicture(property->picture) : GlobalValues::Get().Picture(uniform.id);
        texture = Live(shared);
    }
    GraphicsDevice::Get().BindTexture(uniform.unit, texture);
}

void Drawing::SetNumbers(ShaderProgram::Uniform& uniform, const Material& material, const Values& overrides) {
    // Same order of search as for pictures: the overrides, then the material, then the globals.
    const float* numbers = nullptr;
    for (const PropertyValues* values : {overrides.first, overrides.second, &material.values_}) {
        auto* entry = values && !numbers ? values->Find(uniform.id) : nullptr;
        if (entry) numbers = &entry->value.x;
    }
    static constexpr float none[16] = {};
    if (!numbers) numbers = GlobalValues::Get().Numbers(uniform.id);
    // A uniform that nobody has set gets zeros; otherwise the program would keep what an earlier
    // material left in it.
    if (!numbers) numbers = none;
    auto& device = GraphicsDevice::Get();
    const bool matrix = uniform.type == GL_FLOAT_MAT4, row = uniform.type == GL_FLOAT_VEC4;
    // The notes need as many numbers as the uniform reads: an array of two matrices gives 32,
    // three rows give 12, a single number 1.
    if (device.notes) device.notes->Numbers(numbers, matrix || row ? size_t(uniform.count) * (matrix ? 16 : 4) : 1);
    // Leaves before uniform.last changes. If a noted pass stored its value there, the next real
    // draw would take it for already sent and skip it.
    if (device.onlyNoted) return;
    if (matrix) return glUniformMatrix4fv(uniform.location, uniform.count, GL_FALSE, numbers);
    Vec4 value(numbers[0], 0, 0, 0);
    if (row) value = {numbers[0], numbers[1], numbers[2], numbers[3]};
    // A program keeps its uniforms while others are in use, so an equal value needn't be sent
    // again. Arrays are always sent, because last holds only their first row.
    if (uniform.count == 1 && value == uniform.last) return;
    uniform.last = value;
    if (uniform.type == GL_FLOAT) glUniform1f(uniform.location, value.x);
    if (uniform.type == GL_INT) glUniform1i(uniform.location, int(value.x));
    if (row) glUniform4fv(uniform.location, uniform.count, numbers);
}

// Returns true when the caller is to send its triangles. A program without a handle is replaced by
// the error material, drawn without overrides or lights; if that one has no program either, false
// ends the recursion.
bool Drawing::Use(const Material& material, ShaderPass& pass, uint32_t extra, const Mat4& toWorld, const Mat4& toClip,
                  const Values& overrides, const ObjectLights* lights) {
    auto& device = GraphicsDevice::Get();
    Shader::Source& content = *material.shader_->source_;
    // The material's keywords and the extra bits of the draw, such as those for bones or quad
    // effects, together choose the variant.
    ShaderProgram& program = content.Program(pass, content.Variant(material.keywords_) | extra);
    if (!program.handle) {
        const Material& error = *Internal("Hidden/InternalErrorShader");
        if (&error == &material) return false;
        return Use(error, Passes(error)[0], extra, toWorld, toClip, {}, nullptr);
    }
    const RenderState state = StateOf(material, pass);
    // y is the number of lights that reach the object, w tells whether shadows of others fall on
    // it.
    const Vec4 lightData(0, lights ? float(lights->count) : 0, 0, overrides.shadows ? 1 : 0);
    if (PictureNotes* notes = device.notes) {
        notes->Mark(program.handle, state.blendSource, state.blendTarget, state.depthWrite);
        notes->Numbers(&toWorld[0].x, 16), notes->Numbers(&toClip[0].x, 16), notes->Numbers(&lightData.x, 4);
        if (lights) notes->Numbers(lights->places, ObjectLights::Most);
        GlobalValues::Get().Note(*notes);
        // The frame number makes these notes differ from those of the last frame, so a picture
        // that moves with time alone isn't taken for still.
        if (program.looksAtTheClock) notes->Mark(Time::Frame());
    }
    if (!device.onlyNoted) {
        device.Apply(state);
        device.UseProgram(program.handle);
        GlobalValues::Get().Bind();
        if (program.objectToWorld >= 0) glUniformMatrix4fv(program.objectToWorld, 1, GL_FALSE, &toWorld[0].x);
        if (program.objectToClip >= 0) glUniformMatrix4fv(program.objectToClip, 1, GL_FALSE, &toClip[0].x);
        if (program.lightData >= 0) glUniform4fv(program.lightData, 1, &lightData.x);
        // The list goes over as rows of four numbers: eight places make two rows.
        if (program.lightList >= 0 && lights) glUniform4fv(program.lightList, ObjectLights::Most / 4, lights->places);
    }
    // Runs in a noted pass too, because both functions write into the notes and binding a picture
    // also prepares it.
    for (ShaderProgram::Uniform& uniform : program.uniforms) {
        uniform.unit >= 0 ? BindPicture(uniform, material, overrides) : SetNumbers(uniform, material, overrides);
    }
    if (device.onlyNoted) return false;
    device.Touch();
    return true;
}

// A part that the mesh doesn't have, or one without indices, draws nothing.
void Drawing::DrawPart(Mesh& mesh, int submesh) {
    if (submesh < 0 || size_t(submesh) >= mesh.submeshes_.size()) return;
    auto& part = mesh.submeshes_[size_t(submesh)];
    if (!part.count) return;
    GraphicsDevice::Get().BindVertexArray(mesh.array_);
    // The last argument is an offset in bytes into the bound index buffer, at four bytes for each
    // index: first = 6 starts at byte 24.
    glDrawElements(GL_TRIANGLES, part.count, GL_UNSIGNED_INT, reinterpret_cast<void*>(size_t(part.first) * 4));
}

// Marks the contents after Prepare, together with the part, so that another part of the same mesh
// gives other notes.
void Drawing::PrepareMesh(Mesh& mesh, int part) {
    mesh.Prepare();
    if (PictureNotes* notes = GraphicsDevice::Get().notes) notes->Mark(mesh.contents_, part);
}

// For a mesh without a renderer: no overrides, no lights, and a pass number outside the material's
// passes draws nothing.
void Drawing::DrawMesh(Mesh& mesh, const Mat4& place, const Material& material, int submesh, int pass) {
    auto& passes = Passes(material);
    if (pass < 0 || size_t(pass) >= passes.size()) return;
    PrepareMesh(mesh, submesh);
    if (Use(material, passes[size_t(pass)], 0, place, viewProjection_ * place, {}, nullptr)) DrawPart(mesh, submesh);
}

void Drawing::Fill(const Material& material, int pass, const std::shared_ptr<Texture>& source) {
    static auto& whole = *new std::shared_ptr<Mesh>;
    static auto& picture = *new PropertyValues;
    static const int mainTexture = PropertyId("_MainTex").value;
    if (!whole) {
        whole = std::make_shared<Mesh>();
        whole->name = "Whole target";
        // With both matrices left at identity these are clip coordinates, so the quad covers the
        // viewport. The corners run clockwise, which the device has set as the front; the other
        // way round, back-face culling would drop them.
        whole->SetVertices({{-1, -1, 0}, {-1, 1, 0}, {1, 1, 0}, {1, -1, 0}});
        whole->SetUv({{0, 0}, {0, 1}, {1, 1}, {1, 0}});
        whole->SetTriangles({0, 1, 2, 0, 2, 3});
    }
    auto& passes = Passes(material);
    if (pass < 0 || size_t(pass) >= passes.size()) return;
    picture.At(mainTexture).texture = source;
    whole->Prepare();
    if (Use(material, passes[size_t(pass)], 0, Mat4(1), Mat4(1), {&picture}, nullptr)) DrawPart(*whole, 0);
    // The property set is static and would otherwise keep the source alive until the next call.
    picture.At(mainTexture).texture = nullptr;
}

void Drawing::Draw(Renderer& renderer, int part, const Material& material, ShaderPass& pass,
                   const ObjectLights* lights) {
    // The renderer's own values come first and win over those of the material. Quads build their
    // own set and take no lights.
    Values overrides{&renderer.block_.Values(), nullptr, renderer.receiveShadows};
    if (auto* quads = dynamic_cast<QuadRenderer*>(&renderer)) return DrawQuads(*quads, material, pass);
    if (auto* plain = dynamic_cast<MeshRenderer*>(&renderer)) {
        Mesh* mesh = plain->GetMesh();
        if (!mesh) return;
        PrepareMesh(*mesh, part);
        const Mat4& place = renderer.GetTransform().LocalToWorld();
        if (Use(material, pass, 0, place, viewProjection_ * place, overrides, lights)) DrawPart(*mesh, part);
        return;
    }
    // The cast isn't checked: whatever is neither quads nor a plain mesh is taken for a figure. A
    // new kind of renderer has to be handled above this line.
    auto& figure = static_cast<SkinnedMeshRenderer&>(renderer);
    Mesh* mesh = Live(figure.sharedMesh);
    if (!mesh) return;
    PrepareMesh(*mesh, part);
    bool bends = mesh->IsSkinned();
    if (bends) NotePose(figure);
    // The bones already bring the vertices of a skinned mesh into the world, so its own place must
    // not be applied a second time.
    Mat4 place = bends ? Mat4(1) : renderer.GetTransform().LocalToWorld();
    if (!Use(material, pass, bends ? SkinnedVariant : 0, place, viewProjection_ * place, overrides, lights)) return;
    // Comes after Use, so a noted pass never works out a palette; NotePose has already recorded
    // the pose.
    if (bends) BindPalette(figure);
    DrawPart(*mesh, part);
}

// The world matrices of the figure and its bones stand for the pose, which spares computing the
// palette just to compare. Bones that are gone are passed over.
void Drawing::NotePose(const SkinnedMeshRenderer& figure) {
    PictureNotes* notes = GraphicsDevice::Get().notes;
    if (!notes) return;
    notes->Numbers(&figure.GetTransform().LocalToWorld()[0].x, 16);
    for (const auto& bone : figure.bones) {
        if (const Transform* place = bone.Get()) notes->Numbers(&place->LocalToWorld()[0].x, 16);
    }
}

// All poses of a picture stand behind each other in one buffer. It is begun anew before it runs over, and with each
// picture, so that nothing waits for the device to have read the last one.
void Drawing::BindPalette(SkinnedMeshRenderer& figure) {
    auto& device = GraphicsDevice::Get();
    // Three rows for each bone, as Common.glsl reads them.
    constexpr size_t Whole = SkinnedMeshRenderer::MaxBones * 3 * sizeof(Vec4), Room = Whole * 32;
    static GLuint buffer = 0;
    static uint32_t run = 0;
    static uint64_t pictureOf = 0, filling = 0;
    static size_t used = 0, step = 256;
    static auto& matrices = *new std::vector<Mat4>;
    static auto& rows = *new std::vector<Vec4>;
    // The old buffer went with its device. picture_ starts at 1, so a pictureOf of 0 forces new
    // storage below.
    if (run != device.Run()) {
        run = device.Run();
        glGenBuffers(1, &buffer);
        GLint alignment = 256;
        glGetIntegerv(GL_UNIFORM_BUFFER_OFFSET_ALIGNMENT, &alignment);
        step = size_t(std::max(alignment, 1));
        pictureOf = 0;
    }
    // A figure that is already in this filling needs no room. For another one a whole palette must
    // fit, even if it has few bones, because the range bound at the end is always that long.
    if (pictureOf != picture_ || (figure.posed_ != filling && used + Whole > Room)) {
        glBindBuffer(GL_UNIFORM_BUFFER, buffer);
        glBufferData(GL_UNIFORM_BUFFER, GLsizeiptr(Room), nullptr, GL_STREAM_DRAW);
        pictureOf = picture_;
        used = 0;
        // Makes the posed_ of the figures out of date, so each writes its pose into the new
        // storage before it is drawn.
        ++filling;
    }
    // Further parts and passes of the same figure in this filling reuse the palette at its stored
    // offset.
    if (figure.posed_ != filling) {
        figure.posed_ = filling;
        figure.palette_ = used;
        figure.Palette(matrices);
        rows.clear();
        for (size_t i = 0; i < std::min(matrices.size(), SkinnedMeshRenderer::MaxBones); ++i) {
            // Matrices are stored by columns. Transposed, the first three columns are the rows
            // that the shader needs, and the fourth, always 0 0 0 1 for a bone, is left out: 48
            // bytes for each bone instead of 64.
            Mat4 m = glm::transpose(matrices[i]);
            rows.insert(rows.end(), {m[0], m[1], m[2]});
        }
        const size_t bytes = rows.size() * sizeof(Vec4);
        glBindBuffer(GL_UNIFORM_BUFFER, buffer);
        glBufferSubData(GL_UNIFORM_BUFFER, GLintptr(used), GLsizeiptr(bytes), rows.data());
        // The next palette has to begin at a multiple of the alignment: ten bones take 480 bytes,
        // which a step of 256 rounds up to 512.
        used += (bytes + step - 1) / step * step;
    }
    glBindBufferRange(GL_UNIFORM_BUFFER, 1, buffer, GLintptr(figure.palette_), GLsizeiptr(Whole));
}

void Drawing::PrepareQuads(QuadRenderer& renderer) {
    auto& device = GraphicsDevice::Get();
    QuadBatch& batch = renderer.quads;
    // All layers share one list of corners: 0 1 2, 0 2 3, 4 5 6...
    static GLuint corners = 0;
    static uint32_t run = 0;
    static size_t listed = 0;
    size_t quads = batch.QuadCount();
    // Worked out before run is brought up to date, so a new device also fills the shared list.
    bool grown = run != device.Run() || quads > listed;
    if (run != device.Run()) {
        glGenBuffers(1, &corners);
        run = device.Run();
        listed = 0;
    }
    if (renderer.deviceRun_ != device.Run()) {
        renderer.deviceRun_ = device.Run();
        renderer.capacity_ = 0;
        // Any version but the current one will do; it makes the upload below happen.
        renderer.shown_ = batch.version_ - 1;
        glGenVertexArrays(1, &renderer.array_);
        glGenBuffers(1, &renderer.buffer_);
        // The array records the index buffer and the attribute pointers set while it is bound, so
        // it comes first. The pointers in turn take the vertex buffer bound at that moment.
        device.BindVertexArray(renderer.array_);
        glBindBuffer(GL_ARRAY_BUFFER, renderer.buffer_);
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, corners);
        // Bytes arrive in the shader as 0 to 1, so 255 becomes 1; floats go over as they are.
        auto attribute = [](GLuint place, GLint numbers, GLenum type, size_t offset) {
            glEnableVertexAttribArray(place);
            glVertexAttribPointer(place, numbers, type, type == GL_UNSIGNED_BYTE, sizeof(QuadVertex),
                                  reinterpret_cast<void*>(offset));
        };
        attribute(0, 2, GL_FLOAT, offsetof(QuadVertex, position));
        attribute(3, 4, GL_UNSIGNED_BYTE, offsetof(QuadVertex, color));
        attribute(4, 2, GL_FLOAT, offsetof(QuadVertex, uv));
        attribute(9, 4, GL_UNSIGNED_BYTE, offsetof(QuadVertex, effect));
    }
    // Must come before the index buffer is bound below: that binding is stored in the current
    // array, and a mesh's array would lose its own indices.
    device.BindVertexArray(renderer.array_);
    if (grown) {
        // Powers of two keep the list from being rebuilt for each added quad: 1500 quads make it
        // 2048 long, with 12288 indices.
        listed = std::max<size_t>(1024, std::bit_ceil(quads));
        std::vector<uint32_t> indices;
        indices.reserve(listed * 6);
        for (uint32_t at = 0; at < listed * 4; at += 4) {
            indices.insert(indices.end(), {at, at + 1, at + 2, at, at + 2, at + 3});
        }
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, corners);
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indices.size() * 4), indices.data(), GL_STATIC_DRAW);
    }
    if (renderer.shown_ == batch.version_) return;
    renderer.shown_ = batch.version_;
    renderer.contents_ = PictureNotes::NewContents();
    glBindBuffer(GL_ARRAY_BUFFER, renderer.buffer_);
    size_t needed = quads * 4 * sizeof(QuadVertex);
    if (needed > renderer.capacity_) renderer.capacity_ = std::bit_ceil(needed);
    // Fresh memory each time: the device may still read the last frame's.
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(renderer.capacity_), nullptr, GL_STREAM_DRAW);
    size_t at = 0;
    // The draws lie back to back in batch order; DrawQuads counts on this when it works out where
    // each begins.
    for (size_t i = 0; i < batch.used_; ++i) {
        size_t bytes = batch.draws_[i].vertices.size() * sizeof(QuadVertex);
        glBufferSubData(GL_ARRAY_BUFFER, GLintptr(at), GLsizeiptr(bytes), batch.draws_[i].vertices.data());
        at += bytes;
    }
}

// One draw call for each entry of the batch, all from one vertex buffer. An entry may bring its
// own material and texture.
void Drawing::DrawQuads(QuadRenderer& renderer, const Material& layerMaterial, ShaderPass& layerPass) {
    QuadBatch& batch = renderer.quads;
    if (batch.Empty()) return;
    PrepareQuads(renderer);
    if (PictureNotes* notes = GraphicsDevice::Get().notes) notes->Mark(renderer.contents_);
    static auto& picture = *new PropertyValues;
    static const int mainTexture = PropertyId("_MainTex").value;
    const Mat4& place = renderer.GetTransform().LocalToWorld();
    Mat4 toClip = viewProjection_ * place;
    size_t first = 0;
    for (size_t i = 0; i < batch.used_; ++i) {
        auto& draw = batch.draws_[i];
        size_t quads = draw.vertices.size() / 4;
        const Material* material = &layerMaterial;
        ShaderPass* pass = &layerPass;
        if (Live(draw.material) && !Passes(*draw.material).empty()) {
            material = draw.material.get();
            auto& passes = Passes(*material);
            // The entry's material should be drawn in the same step of the pipeline, so its pass
            // with the layer's tag is taken, or its first pass when none has that tag.
            auto same = std::find_if(passes.begin(), passes.end(), [&](auto& p) { return p.tagId == layerPass.tagId; });
            pass = same != passes.end() ? &*same : &passes[0];
        }
        picture.At(mainTexture).texture = draw.texture ? draw.texture : Texture2D::White();
        // The entry's picture comes before the renderer's values, so a "_MainTex" set on the
        // renderer can't replace it.
        Values overrides{&picture, &renderer.block_.Values()};
        if (Use(*material, *pass, draw.effects ? EffectsVariant : 0, place, toClip, overrides, nullptr)) {
            GraphicsDevice::Get().BindVertexArray(renderer.array_);
            // Six indices of four bytes make 24 bytes for each quad: ten quads before this draw
            // put its start at byte 240.
            glDrawElements(GL_TRIANGLES, GLsizei(quads * 6), GL_UNSIGNED_INT, reinterpret_cast<void*>(first * 24));
        }
        // Counts on even when Use refused the draw, or the following ones would show the wrong
        // quads.
        first += quads;
    }
    picture.At(mainTexture).texture = nullptr;
}

// Draws source over the whole target, with a plain copy when there is no living material. The
// active texture isn't changed, only the device's target, and at the end the target goes back to
// the active texture, or to the screen when there is none.
void Graphics::Blit(const std::shared_ptr<Texture>& source, const std::shared_ptr<RenderTexture>& target,
                    const std::shared_ptr<Material>& material, int pass) {
    auto& device = GraphicsDevice::Get();
    auto before = RenderTexture::Active();
    device.SetTarget(Live(target));
    if (Live(material)) {
        Drawing::Fill(*material, pass, source);
    } else {
        Drawing::Fill(*Drawing::Internal("Hidden/Copy"), 0, source);
    }
    device.SetTarget(before.get());
}

}  // namespace engine
