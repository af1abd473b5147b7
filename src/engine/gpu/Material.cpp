/*
 * Holds a shader's property values and lets them be read and changed by id. SetShader builds one
 * entry for each property the shader declares, and the setters here write only where an entry
 * already exists, so that list decides what a material can hold. A texture's scale and offset
 * share one vector under a second id, found by name.
 */
#include "engine/gpu/Material.h"

#include "engine/base/Common.h"
#include "engine/base/Errors.h"
#include "engine/gpu/ShaderProgram.h"

namespace engine {

PropertyValues::Entry& PropertyValues::At(int id) {
    for (Entry& entry : entries_) {
        if (entry.id == id) return entry;
    }
    // Adding may move the entries, so a reference from an earlier call must not be used after
    // this.
    return entries_.emplace_back(Entry{id});
}

static int ScaleOf(PropertyId texture) {
    return PropertyId(texture.Name() + "_ST").value;
}

Material::Material(std::shared_ptr<Shader> shader) {
    if (!Live(shader)) throw ArgumentNullError("shader");
    name = shader->name;
    SetShader(shader);
}

std::shared_ptr<Material> Material::ByName(std::string_view shader) {
    auto found = Shader::Find(shader);
    return found ? std::make_shared<Material>(found) : nullptr;
}

std::shared_ptr<Material> Material::Clone() const {
    // The constructor fills in defaults and resets the queue, so the copies come after it.
    // Textures are shared with the original.
    auto copy = std::make_shared<Material>(shader_);
    copy->name = name;
    copy->values_ = values_;
    copy->keywords_ = keywords_;
    copy->queue_ = queue_;
    return copy;
}

void Material::SetShader(const std::shared_ptr<Shader>& shader) {
    if (!Live(shader)) return;
    // The old values are set aside first, because the list is rebuilt in the new shader's order. A
    // kept entry brings its texture along; keywords stay as they are.
    PropertyValues before = std::move(values_);
    values_ = {};
    for (const ShaderProperty& property : shader->source_->properties) {
        auto& entry = values_.At(property.id);
        entry.value = property.value;
        if (auto* kept = before.Find(property.id)) entry = *kept;
    }
    shader_ = shader;
    queue_ = -1;
}

int Material::RenderQueue() const {
    // 0 counts as a queue of its own; only negative values fall through to the shader.
    return queue_ >= 0 ? queue_ : shader_->RenderQueue();
}

Vec4 Material::GetVector(PropertyId id) const {
    auto* entry = values_.Find(id.value);
    return entry ? entry->value : Vec4(0);
}
Color Material::GetColor(PropertyId id) const {
    Vec4 v = GetVector(id);
    return {v.x, v.y, v.z, v.w};
}
std::shared_ptr<Texture> Material::GetTexture(PropertyId id) const {
    auto* entry = values_.Find(id.value);
    // A texture that is held but no longer live reads as none.
    return entry && Live(entry->texture) ? entry->texture : nullptr;
}
void Material::SetVector(PropertyId id, const Vec4& value) {
    if (HasProperty(id)) values_.At(id.value).value = value;
}
void Material::SetTexture(PropertyId id, const std::shared_ptr<Texture>& texture) {
    if (HasProperty(id)) values_.At(id.value).texture = texture;
}
void Material::SetTextureScale(PropertyId id, Vec2 scale) {
    // The other half is read first, since the whole vector is written: scale (2, 2) with offset
    // (0.5, 0) is stored as (2, 2, 0.5, 0).
    Vec2 offset = GetTextureOffset(id);
    SetVector(PropertyId(ScaleOf(id)), {scale, offset});
}
void Material::SetTextureOffset(PropertyId id, Vec2 offset) {
    Vec2 scale = GetTextureScale(id);
    SetVector(PropertyId(ScaleOf(id)), {scale, offset});
}
Vec2 Material::GetTextureScale(PropertyId id) const {
    return Vec2(GetVector(PropertyId(ScaleOf(id))));
}
Vec2 Material::GetTextureOffset(PropertyId id) const {
    Vec4 both = GetVector(PropertyId(ScaleOf(id)));
    return {both.z, both.w};
}

void Material::EnableKeyword(PropertyId keyword) {
    if (!IsKeywordEnabled(keyword)) keywords_.push_back(keyword.value);
}
void Material::DisableKeyword(PropertyId keyword) {
    std::erase(keywords_, keyword.value);
}
bool Material::IsKeywordEnabled(PropertyId keyword) const {
    return std::find(keywords_.begin(), keywords_.end(), keyword.value) != keywords_.end();
}

}  // namespace engine
