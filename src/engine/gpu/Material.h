// A shader with the values of its properties: the cloth of a dress, a skin, a lipstick. Renderers share materials, or
// override single values with a MaterialPropertyBlock.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/gpu/Shader.h"
#include "engine/gpu/Texture.h"

namespace engine {

// Values by property, few enough to look through.
class PropertyValues {
public:
    struct Entry {
        int id;
        Vec4 value{0};
        std::shared_ptr<Texture> texture;
    };
    const Entry* Find(int id) const {
        for (const Entry& entry : entries_) {
            if (entry.id == id) return &entry;
        }
        return nullptr;
    }
    Entry& At(int id);
    void Clear() { entries_.clear(); }
    bool Empty() const { return entries_.empty(); }
    const std::vector<Entry>& Entries() const { return entries_; }

private:
    std::vector<Entry> entries_;
};

class MaterialPropertyBlock {
public:
    void Clear() { values_.Clear(); }
    bool Empty() const { return values_.Empty(); }
    void SetFloat(PropertyId id, float value) { values_.At(id.value).value = Vec4(value); }
    void SetVector(PropertyId id, const Vec4& value) { values_.At(id.value).value = value; }
    void SetColor(PropertyId id, const Color& c) { SetVector(id, {c.r, c.g, c.b, c.a}); }
    // None changes nothing.
    void SetTexture(PropertyId id, const std::shared_ptr<Texture>& texture) {
        if (texture) values_.At(id.value).texture = texture;
    }
    const PropertyValues& Values() const { return values_; }

private:
    PropertyValues values_;
};

class Material : public Asset {
public:
    // Throws ArgumentNullError without a shader.
    explicit Material(std::shared_ptr<Shader> shader);
    std::shared_ptr<Material> Clone() const;
    // For scene files: a new one with the shader of that name and all its defaults.
    static std::shared_ptr<Material> ByName(std::string_view shader);

    const std::shared_ptr<Shader>& GetShader() const { return shader_; }
    // Keeps the values of properties that both shaders have; the queue is the new shader's.
    void SetShader(const std::shared_ptr<Shader>& shader);
    // -1: the shader's own.
    void SetRenderQueue(int queue) { queue_ = queue; }
    int RenderQueue() const;

    // Setting a property that the shader doesn't have does nothing; reading one gives 0, transparent black or none.
    bool HasProperty(PropertyId id) const { return values_.Find(id.value) != nullptr; }
    float GetFloat(PropertyId id) const { return GetVector(id).x; }
    int GetInt(PropertyId id) const { return int(GetVector(id).x); }
    Vec4 GetVector(PropertyId id) const;
    Color GetColor(PropertyId id) const;
    std::shared_ptr<Texture> GetTexture(PropertyId id) const;
    void SetFloat(PropertyId id, float value) { SetVector(id, Vec4(value)); }
    void SetInt(PropertyId id, int value) { SetVector(id, Vec4(float(value))); }
    void SetVector(PropertyId id, const Vec4& value);
    void SetColor(PropertyId id, const Color& c) { SetVector(id, {c.r, c.g, c.b, c.a}); }
    // None brings back the shader's default picture.
    void SetTexture(PropertyId id, const std::shared_ptr<Texture>& texture);
    // Both reach the shader as "<property>_ST": scale x and y, offset x and y.
    void SetTextureScale(PropertyId id, Vec2 scale);
    void SetTextureOffset(PropertyId id, Vec2 offset);
    Vec2 GetTextureScale(PropertyId id) const;
    Vec2 GetTextureOffset(PropertyId id) const;
    std::shared_ptr<Texture> MainTexture() const { return GetTexture("_MainTex"); }
    void SetMainTexture(const std::shared_ptr<Texture>& texture) { SetTexture("_MainTex", texture); }

    void EnableKeyword(PropertyId keyword);
    void DisableKeyword(PropertyId keyword);
    bool IsKeywordEnabled(PropertyId keyword) const;

private:
    friend class Drawing;
    void Free() override { values_.Clear(); }

    std::shared_ptr<Shader> shader_;
    PropertyValues values_;
    std::vector<int> keywords_;
    int queue_ = -1;
};

}  // namespace engine
