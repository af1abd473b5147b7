// How a surface is drawn: a file in content/shaders/ with a name, properties and passes. Materials hold a shader and
// the values of its properties. See content/shaders/README.md for the file's form.
#pragma once

#include <memory>
#include <span>
#include <string>
#include <string_view>

#include "engine/base/Math.h"
#include "engine/base/Ref.h"

namespace engine {

class Texture;
struct ShaderProgram;

// A property, keyword or target by its number, which stays the same for the whole run. Names convert by themselves;
// what runs for every object and frame keeps the id.
struct PropertyId {
    PropertyId(std::string_view name);
    PropertyId(const char* name) : PropertyId(std::string_view(name)) {}
    PropertyId(const std::string& name) : PropertyId(std::string_view(name)) {}
    explicit PropertyId(int number) : value(number) {}
    const std::string& Name() const;
    friend bool operator==(PropertyId, PropertyId) = default;
    int value;
};

class Shader : public Asset {
public:
    // Exact name; none when there is no such shader, with a line in the log the first time.
    static std::shared_ptr<Shader> Find(std::string_view name);
    static std::shared_ptr<Shader> ByName(std::string_view name) { return Find(name); }  // for scene files
    // Makes the programs that the shader files call warm, so that no screen waits for one later.
    static void WarmupAll();
    // Makes every pass, plain and with all that can be switched on: mistakes in shader files go to the log.
    static void CheckAll();
    // Since the start. Each takes long enough to be felt.
    static int ProgramsMade();

    int RenderQueue() const;
    bool HasProperty(PropertyId property) const;

    // Values for every shader that uses the name and has no property of its own for it. They stay until changed.
    static void SetGlobalFloat(PropertyId id, float value);
    static void SetGlobalVector(PropertyId id, const Vec4& value);
    static void SetGlobalColor(PropertyId id, const Color& value) {
        SetGlobalVector(id, {value.r, value.g, value.b, value.a});
    }
    static void SetGlobalMatrix(PropertyId id, const Mat4& value);
    static void SetGlobalVectorArray(PropertyId id, std::span<const Vec4> values);
    static void SetGlobalMatrixArray(PropertyId id, std::span<const Mat4> values);
    static void SetGlobalTexture(PropertyId id, const std::shared_ptr<Texture>& texture);
    static void EnableKeyword(PropertyId keyword);
    static void DisableKeyword(PropertyId keyword);
    static bool IsKeywordEnabled(PropertyId keyword);

    ~Shader() override;

private:
    friend class Material;
    friend class Drawing;
    struct Source;
    struct Library;
    explicit Shader(std::unique_ptr<Source> content);
    static Library& All();

    std::unique_ptr<Source> source_;
};

}  // namespace engine
