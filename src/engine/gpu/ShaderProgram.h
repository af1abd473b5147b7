// What a shader file holds, and its programs on the device: one for each pass and set of keywords, made when first
// drawn. Only the sources of this folder include this header.
#pragma once

#include "engine/gpu/Device.h"
#include "engine/gpu/Material.h"
#include "engine/gpu/Shader.h"

namespace engine {

struct ShaderProgram {
    struct Uniform {
        int id;
        GLint location;
        GLenum type;
        GLint count;
        int unit;                                      // of a texture
        Vec4 last{std::numeric_limits<float>::max()};  // what the device has
    };
    GLuint handle = 0;  // 0: the code is broken
    uint32_t run = 0;
    std::vector<Uniform> uniforms;
    bool looksAtTheClock = false;
    GLint objectToWorld = -1, objectToClip = -1, lightData = -1, lightList = -1;
};

struct ShaderPass {
    std::string tag;
    int tagId = 0;
    RenderState state;
    int blendSource = -1, blendTarget = -1, depthWrite = -1;  // properties that decide in place of the state
    std::vector<std::string> defines;
    std::string file, code;
    std::vector<std::vector<std::string>> warm;  // what is on in the programs that are made while the game loads
    std::vector<std::pair<uint32_t, std::unique_ptr<ShaderProgram>>> programs;
};

enum class PropertyKind { Number, Texture };
struct ShaderProperty {
    int id;
    PropertyKind kind;
    std::string type;  // as declared in the code
    Vec4 value{0};
    std::string picture;  // "white", "black", "grey" or "flat"
    bool hidden = false;  // the scale and offset of a texture
};

struct Shader::Source {
    std::string name;
    int queue = 2000;
    std::vector<ShaderProperty> properties;
    std::vector<int> keywords;
    std::vector<ShaderPass> passes;

    const ShaderProperty* Find(int id) const {
        for (auto& property : properties) {
            if (property.id == id) return &property;
        }
        return nullptr;
    }
    // Which of the keywords are on; the highest bits are the engine's own, below.
    uint32_t Variant(const std::vector<int>& materialKeywords) const;
    ShaderProgram& Program(ShaderPass& pass, uint32_t variant);
    std::string Code(const ShaderPass& pass, uint32_t variant) const;
};
inline constexpr uint32_t SkinnedVariant = 1u << 31;  // bends with bones
inline constexpr uint32_t EffectsVariant = 1u << 30;  // quads that change their colours

std::shared_ptr<Texture> DefaultPicture(const std::string& name);

// Values that all shaders share. Those that the shared block in Common.glsl lists travel in one buffer.
class GlobalValues {
public:
    static GlobalValues& Get();
    void Set(int id, const float* numbers, size_t count);
    void Set(int id, const std::shared_ptr<Texture>& texture);
    const float* Numbers(int id) const;  // none when it was never set
    std::shared_ptr<Texture> Picture(int id) const;
    void SetKeyword(int id, bool on);
    bool Keyword(int id) const { return size_t(id) < keywords_.size() && keywords_[size_t(id)]; }

    // Learns the places of the block's members from the first program that has them.
    void Learn(GLuint program, GLuint block);
    // Binds the buffer, with all changes.
    void Bind();
    // The block's values, if any of them differ from the last ones that were noted. The time isn't among them: few
    // programs look at it.
    void Note(PictureNotes& notes);
    void NoteAllAgain() { noted_ = false; }

private:
    struct Value {
        std::vector<float> numbers;
        std::shared_ptr<Texture> texture;
        size_t offset = 0, size = 0;  // in the block; size 0: not in it
    };
    void Store(const Value& value);
    std::vector<Value> values_;
    std::vector<bool> keywords_;
    std::vector<int> members_;
    std::vector<uint8_t> block_;
    GLuint buffer_ = 0;
    uint32_t run_ = 0;
    bool changed_ = false, noted_ = false;
};

}  // namespace engine
