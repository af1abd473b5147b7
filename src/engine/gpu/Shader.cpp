/*
 * Turns shader text files into GL programs and keeps the values that all programs share.
 * Shader::All reads the .shader files once into sources with passes; a program is made only when
 * Source::Program is asked for a pass and a variant, by way of Code, Link and FindUniforms. Names
 * become numbers through PropertyId, and these numbers index the tables of GlobalValues. The first
 * program with a "Globals" block teaches GlobalValues where each value lies; from then on Set
 * writes into a copy of that block and Bind uploads it when it has changed. Programs and the
 * buffer belong to one device run and are made again after a new one.
 */
#include "engine/gpu/Shader.h"

#include "engine/base/Common.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/OrderedMap.h"
#include "engine/base/Text.h"
#include "engine/file/Content.h"
#include "engine/file/Files.h"
#include "engine/gpu/ShaderProgram.h"

namespace engine {

namespace {

struct Names {
    std::unordered_map<std::string, int, TextHash, std::equal_to<>> ids;
    // The place in this list is the number in ids. A deque doesn't move its elements when it grows
    // at the end, so the references that PropertyId::Name returns stay good.
    std::deque<std::string> names;
};
// Made at the first call and never destroyed, so destructors that run at the end of the program
// can still ask for names.
Names& KnownNames() {
    static auto& names = *new Names;
    return names;
}

// One after the other: words, and texts in quotes.
std::vector<std::string> Words(std::string_view line) {
    std::vector<std::string> words;
    for (size_t at = 0; at < line.size();) {
        char c = line[at];
        if (c == ' ' || c == '\t' || c == '\r') {
            ++at;
            continue;
        }
        // Starts a comment only where a word would begin: "a#b" is one word.
        if (c == '#') break;
        // A quote that isn't closed takes the rest of the line. For "ab" in quotes at place 0, end
        // is 3, the two letters between are cut out and reading goes on at 4.
        size_t end = c == '"' ? line.find('"', at + 1) : line.find_first_of(" \t\r", at);
        end = std::min(end, line.size());
        words.emplace_back(line.substr(c == '"' ? at + 1 : at, end - at - (c == '"')));
        at = end + 1;
    }
    return words;
}

// The spelling must match exactly. The error ends the reading of the file, and Library::Read logs
// it with its line.
GLenum BlendFactor(std::string_view name) {
    static constexpr std::pair<std::string_view, GLenum> factors[] = {
        {"Zero", GL_ZERO},          {"One", GL_ONE},
        {"SrcAlpha", GL_SRC_ALPHA}, {"OneMinusSrcAlpha", GL_ONE_MINUS_SRC_ALPHA},
        {"SrcColor", GL_SRC_COLOR}, {"OneMinusSrcColor", GL_ONE_MINUS_SRC_COLOR},
        {"DstColor", GL_DST_COLOR}, {"DstAlpha", GL_DST_ALPHA},
    };
    for (auto& [known, factor] : factors) {
        if (known == name) return factor;
    }
    throw FormatError("there is no blend factor \"" + std::string(name) + "\"");
}

GLenum DepthTest(std::string_view name) {
    static constexpr std::pair<std::string_view, GLenum> tests[] = {
        {"lequal", GL_LEQUAL}, {"less", GL_LESS},     {"equal", GL_EQUAL},
        {"gequal", GL_GEQUAL}, {"always", GL_ALWAYS}, {"greater", GL_GREATER},
    };
    for (auto& [known, test] : tests) {
        if (known == name) return test;
    }
    throw FormatError("there is no depth test \"" + std::string(name) + "\"");
}

// A line without a name throws from at(1), which Library::Read reports like any other error.
void AddProperty(std::vector<ShaderProperty>& properties, const std::vector<std::string>& words) {
    ShaderProperty property{PropertyId(words.at(1)).value, PropertyKind::Number, "vec4"};
    if (words[0] == "texture" || words[0] == "shadowmap") {
        property.kind = PropertyKind::Texture;
        property.type = words[0] == "texture" ? "sampler2D" : "sampler2DShadow";
        property.picture = words.size() > 2 ? words[2] : "white";
        properties.push_back(property);
        // Each texture brings a second property: "texture _Skin" also declares _Skin_ST, which
        // starts at 1, 1, 0, 0. Code makes uniforms of both, so a pass mustn't declare them again.
        properties.push_back(
            {PropertyId(words[1] + "_ST").value, PropertyKind::Number, "vec4", {1, 1, 0, 0}, "", true});
        return;
    }
    if (words[0] == "float") property.type = "float";
    // Takes four numbers at most. "color _Tint 1 0.5" sets the first two and leaves the others as
    // ShaderProperty starts them.
    for (size_t i = 2; i < words.size() && i < 6; ++i) {
        auto number = ReadFloat(words[i]);
        if (!number) throw FormatError("\"" + words[i] + "\" is no number");
        property.value[int(i) - 2] = float(*number);
    }
    properties.push_back(property);
}

void ReadState(ShaderPass& pass, const std::vector<std::string>& words) {
    RenderState& state = pass.state;
    // A word with a leading underscore names a property: the pass then keeps its number, and the
    // state isn't fixed here.
    auto isProperty = [](const std::string& word) { return word.starts_with('_'); };
    const std::string &what = words[0], &value = words.at(1);
    if (what == "cull") {
        // Any word but "off" and "front" means back.
        state.cull = value == "off" ? GL_NONE : value == "front" ? GL_FRONT : GL_BACK;
    } else if (what == "ztest") {
        state.depthTest = DepthTest(value);
    } else if (what == "zwrite") {
        if (isProperty(value)) {
            pass.depthWrite = PropertyId(value).value;
        } else {
            state.depthWrite = value == "on";
        }
    } else if (what == "colormask") {
        state.colorWrite = value == "on";
    } else if (what == "offset") {
        // A word that is no number counts as 0, but a missing second word is an error.
        state.offsetFactor = float(ReadFloat(value).value_or(0));
        state.offsetUnits = float(ReadFloat(words.at(2)).value_or(0));
    } else if (what != "blend") {
        throw FormatError("\"" + what + "\" is unknown");
    } else if (isProperty(value)) {
        // Both factors are properties or neither is: the first word decides how the second is
        // read.
        pass.blendSource = PropertyId(value).value;
        pass.blendTarget = PropertyId(words.at(2)).value;
    } else {
        state.blendSource = BlendFactor(value), state.blendTarget = BlendFactor(words.at(2));
        // Alpha gathers what covers the picture, whatever its colours are multiplied with.
        state.alphaSource = GL_ONE;
        // With "blend SrcAlpha One", alpha 0.5 drawn over alpha 0.5 gives 0.5 + 0.5 * 0.5 = 0.75.
        // A target factor of Zero replaces the old alpha as it does the colour.
        state.alphaTarget = state.blendTarget == GL_ZERO ? GL_ZERO : GL_ONE_MINUS_SRC_ALPHA;
    }
}

// Each file is read once, so later changes on disk aren't seen. The map doesn't move its elements,
// and the reference stays good while more files are added.
const std::string& SharedCode(const std::string& file) {
    static std::unordered_map<std::string, std::string> read;
    auto at = read.find(file);
    if (at == read.end()) at = read.emplace(file, Files::ReadText(Content::File("shaders/" + file))).first;
    return at->second;
}

// Appends to errors and returns the shader even when it failed, so that the caller can delete it.
GLuint Compile(GLenum kind, const std::string& code, std::string& errors) {
    GLuint shader = glCreateShader(kind);
    const char* text = code.c_str();
    glShaderSource(shader, 1, &text, nullptr);
    glCompileShader(shader);
    GLint good = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &good);
    if (!good) {
        char log[4096] = {};
        glGetShaderInfoLog(shader, sizeof log, nullptr, log);
        errors += log;
    }
    return shader;
}

}  // namespace

// Numbers are given out from 0 in the order in which names are first met. They can differ from one
// start of the program to the next, so store names and not numbers.
PropertyId::PropertyId(std::string_view name) {
    Names& known = KnownNames();
    auto at = known.ids.find(name);
    if (at == known.ids.end()) {
        at = known.ids.emplace(std::string(name), int(known.names.size())).first;
        known.names.emplace_back(name);
    }
    value = at->second;
}
const std::string& PropertyId::Name() const {
    return KnownNames().names.at(size_t(value));
}

// Unknown names become white as well.
std::shared_ptr<Texture> DefaultPicture(const std::string& name) {
    return name == "black"  ? Texture2D::Black()
           : name == "grey" ? Texture2D::Grey()
           : name == "flat" ? Texture2D::Flat()
                            : Texture2D::White();
}

struct Shader::Library {
    OrderedMap<std::string, std::shared_ptr<Shader>> shaders;
    // Names that Find has already warned about, so that a search in every frame fills no log.
    std::set<std::string, std::less<>> reported;

    // Goes line by line, and each line belongs to the shader and pass opened last, so "shader"
    // must come first and "pass" before its states and code. An error ends the file there, but the
    // shaders found up to that point are still added, the last one perhaps incomplete.
    void Read(const std::string& file) {
        std::string text = Files::ReadText(Content::File("shaders/" + file));
        std::vector<std::unique_ptr<Shader::Source>> found;
        int number = 0;
        try {
            for (size_t at = 0; at < text.size();) {
                size_t end = std::min(text.find('\n', at), text.size());
                auto words = Words(std::string_view(text).substr(at, end - at));
                at = end + 1;
                ++number;
                if (words.empty()) continue;
                const std::string& what = words[0];
                if (what == "shader") {
                    found.push_back(std::make_unique<Shader::Source>());
                    found.back()->name = words.at(1);
                    continue;
                }
                if (found.empty()) throw FormatError("the file doesn't begin with a shader");
                Shader::Source& shader = *found.back();
                if (what == "queue") {
                    shader.queue = int(ReadInt(words.at(1)).value_or(2000));
                } else if (what == "keywords") {
                    for (size_t i = 1; i < words.size(); ++i) shader.keywords.push_back(PropertyId(words[i]).value);
                    // Variant gives each keyword a bit, from 0 to 29 at most. That leaves two of
                    // the 32 bits, as SkinnedVariant and EffectsVariant are joined into the same
                    // number.
                    if (shader.keywords.size() > 30) throw FormatError("there are more than 30 keywords");
                } else if (what == "texture" || what == "shadowmap" || what == "float" || what == "color" ||
                           what == "vector") {
                    AddProperty(shader.properties, words);
                } else if (what == "pass") {
                    shader.passes.emplace_back();
                    shader.passes.back().tag = words.at(1);
                    shader.passes.back().tagId = PropertyId(words[1]).value;
                    shader.passes.back().file = file;
                } else if (shader.passes.empty()) {
                    throw FormatError("\"" + what + "\" stands outside a pass");
                } else if (what == "code" && words.size() > 1) {
                    shader.passes.back().file = words[1];
                    // The second number of #line tells the driver's messages apart: with "code
                    // A.glsl B.glsl" an error in B is reported for source 2. Pieces are joined
                    // without a break, so each file must end with a new line.
                    for (size_t i = 1; i < words.size(); ++i)
                        shader.passes.back().code += Format("#line 1 {0}\n", i) + SharedCode(words[i]);
                } else if (what == "code") {
                    // The first line that begins with "end" closes the code, so no line of the
                    // code itself may begin that way.
                    size_t close = text.find("\nend", at - 1);
                    if (close == std::string::npos) throw FormatError("the code has no \"end\"");
                    shader.passes.back().code =
                        "#line " + std::to_string(number + 1) + "\n" + text.substr(at, close + 1 - at);
                    number +=
                        int(std::count(text.begin() + std::ptrdiff_t(at), text.begin() + std::ptrdiff_t(close), '\n')) +
                        2;
                    at = std::min(text.find('\n', close + 1), text.size()) + 1;
                } else if (what == "warm") {
                    // Each "warm" line is one variant for WarmupAll; without further words it
                    // stands for the plain one.
                    shader.passes.back().warm.emplace_back(words.begin() + 1, words.end());
                } else if (what == "define") {
                    // Only one word is taken, so a name with a value needs quotes: "X 2" becomes
                    // #define X 2.
                    shader.passes.back().defines.push_back(words.at(1));
                } else {
                    ReadState(shader.passes.back(), words);
                }
            }
        } catch (const std::exception& e) {
            Log::Error(Format("The shader file {0} can't be read at line {1}: {2}", file, number, e.what()));
        }
        for (auto& content : found) {
            std::string name = content->name;
            auto shader = std::shared_ptr<Shader>(new Shader(std::move(content)));
            if (!shaders.Add(name, shader)) Log::Error(Format("Two files have a shader \"{0}\".", name));
        }
    }
};

// The first call reads the files, which needs no graphics device. The library is never destroyed,
// and its shaders live as long as the program.
Shader::Library& Shader::All() {
    static Library& library = *[] {
        auto* made = new Library;
        auto files = Files::List(Content::File("shaders"));
        if (files.empty()) Log::Error(Format("There are no shaders in {0}.", Content::File("shaders")));
        for (const std::string& file : files) {
            // Read fetches the text outside its own try, so an exception from there ends up in
            // Guarded.
            if (file.ends_with(".shader")) Guarded([&] { made->Read(file); });
        }
        return made;
    }();
    return library;
}

// The base is set up before source_, so the name is read before the content is moved away.
Shader::Shader(std::unique_ptr<Source> content) : Asset(content->name), source_(std::move(content)) {}
Shader::~Shader() {
    for (auto& pass : source_->passes) {
        for (auto& [variant, program] : pass.programs)
            GraphicsDevice::Free(GpuKind::Program, program->handle, program->run);
    }
}

std::shared_ptr<Shader> Shader::Find(std::string_view name) {
    Library& library = All();
    if (auto* found = library.shaders.Find(name)) return *found;
    if (library.reported.emplace(name).second) Log::Warning(Format("There is no shader \"{0}\".", std::string(name)));
    return nullptr;
}

// Makes the programs named in "warm" lines ahead of time, so that the first picture needn't wait
// for the driver. Variant also counts global keywords that are on at this moment, so switch them
// as they will be for drawing.
void Shader::WarmupAll() {
    if (!GraphicsDevice::Running()) return;
    for (auto& [name, shader] : All().shaders) {
        Source& source = *shader->source_;
        for (auto& pass : source.passes) {
            for (auto& words : pass.warm) {
                uint32_t extra = 0;
                std::vector<int> on;
                for (const std::string& word : words) {
                    if (word == "SKINNED") {
                        extra |= SkinnedVariant;
                    } else if (word == "EFFECTS") {
                        extra |= EffectsVariant;
                    } else {
                        // SKINNED and EFFECTS are bits of their own; other words count only when
                        // the shader lists them as keywords, since Variant passes over the rest.
                        on.push_back(PropertyId(word).value);
                    }
                }
                source.Program(pass, source.Variant(on) | extra);
            }
        }
    }
}
// Tries the two ends and not every mix: no switch at all, then all keywords together with SKINNED.
// A shader without keywords gets only the first. Failures show up in the log through Program.
void Shader::CheckAll() {
    for (auto& [name, shader] : All().shaders) {
        Source& source = *shader->source_;
        for (auto& pass : source.passes) {
            source.Program(pass, 0);
            if (!source.keywords.empty()) source.Program(pass, source.Variant(source.keywords) | SkinnedVariant);
        }
    }
}

// Counts attempts: programs that fail and those made again after a new device run are included.
static int programsMade = 0;
int Shader::ProgramsMade() {
    return programsMade;
}

int Shader::RenderQueue() const {
    return source_->queue;
}
bool Shader::HasProperty(PropertyId property) const {
    return source_->Find(property.value) != nullptr;
}

// Bit i stands for keywords[i], on when it is set globally or by the material. With keywords A, B,
// C, a global A and a material's C give 1 + 4 = 5. Keywords unknown to this shader change nothing,
// so they cause no further programs.
uint32_t Shader::Source::Variant(const std::vector<int>& materialKeywords) const {
    uint32_t variant = 0;
    for (size_t i = 0; i < keywords.size(); ++i) {
        bool on = GlobalValues::Get().Keyword(keywords[i]) ||
                  std::find(materialKeywords.begin(), materialKeywords.end(), keywords[i]) != materialKeywords.end();
        if (on) variant |= 1u << i;
    }
    return variant;
}

// What both halves of a program are made of: its switches, the shared code, the properties and the pass itself.
std::string Shader::Source::Code(const ShaderPass& pass, uint32_t variant) const {
    std::string code;
    for (size_t i = 0; i < keywords.size(); ++i) {
        // The shift binds tighter than the &, so this tests bit i. These lines must stand before
        // the shared code, or its #if branches wouldn't see the switches.
        if (variant & 1u << i) code += "#define " + PropertyId(keywords[i]).Name() + "\n";
    }
    if (variant & SkinnedVariant) code += "#define SKINNED\n";
    if (variant & EffectsVariant) code += "#define EFFECTS\n";
    for (const std::string& define : pass.defines) code += "#define " + define + "\n";
    code += SharedCode("Common.glsl");
    for (const ShaderProperty& property : properties) {
        code += "uniform " + property.type + " " + PropertyId(property.id).Name() + ";\n";
    }
    // Code read by Library::Read brings its own #line. Without one, the numbers would go on
    // counting from the shared code and the uniforms above.
    if (!pass.code.starts_with("#line")) code += "#line 1\n";
    return code + pass.code;
}

// 0 when the driver refuses the code, and `errors` says why.
static GLuint Link(const std::string& code, std::string& errors) {
    // GLSL wants #version on the very first line, so it can't be part of the common code. errors
    // must come in empty: whether it still is decides each step below.
    const std::string head = "#version 300 es\n";
    GLuint vertex = Compile(GL_VERTEX_SHADER, head + "#define VERTEX\n" + code, errors);
    GLuint fragment = errors.empty() ? Compile(GL_FRAGMENT_SHADER, head + "#define FRAGMENT\n" + code, errors) : 0;
    GLuint handle = errors.empty() ? glCreateProgram() : 0;
    if (handle) {
        glAttachShader(handle, vertex);
        glAttachShader(handle, fragment);
        glLinkProgram(handle);
        GLint good = 0;
        glGetProgramiv(handle, GL_LINK_STATUS, &good);
        if (!good) {
            char log[4096] = {};
            glGetProgramInfoLog(handle, sizeof log, nullptr, log);
            errors = std::string("it can't be linked: ") + log;
            // Sets handle to 0 while deleting, so the caller gets 0 for a failed link.
            glDeleteProgram(std::exchange(handle, 0));
        }
    }
    // Shaders that are attached live on until their program is deleted, and GL ignores a 0 here.
    glDeleteShader(vertex);
    glDeleteShader(fragment);
    return handle;
}

// Where the program takes its values. The program is in use.
static void FindUniforms(ShaderProgram& program) {
    const GLuint handle = program.handle;
    GLuint block = glGetUniformBlockIndex(handle, "Globals");
    if (block != GL_INVALID_INDEX) {
        // GLSL ES 3.00 can't name the binding point in the code, so it is set here: 0 for
        // "Globals", where GlobalValues::Bind puts its buffer, and 1 for "Bones".
        glUniformBlockBinding(handle, block, 0);
        GlobalValues::Get().Learn(handle, block);
    }
    block = glGetUniformBlockIndex(handle, "Bones");
    if (block != GL_INVALID_INDEX) glUniformBlockBinding(handle, block, 1);

    GLint count = 0;
    glGetProgramiv(handle, GL_ACTIVE_UNIFORMS, &count);
    int unit = 0;
    for (GLint i = 0; i < count; ++i) {
        char text[256];
        ShaderProgram::Uniform uniform{};
        glGetActiveUniform(handle, GLuint(i), sizeof text, nullptr, &uniform.count, &uniform.type, text);
        uniform.location = glGetUniformLocation(handle, text);
        if (uniform.location < 0) continue;  // in a block
        std::string_view name = text;
        // GL reports an array as "Name[0]"; the property is known without the brackets.
        name = name.substr(0, name.find('['));
        if (name == "ObjectToWorld") {
            program.objectToWorld = uniform.location;
        } else if (name == "ObjectToClip") {
            program.objectToClip = uniform.location;
        } else if (name == "ObjectLightData") {
            program.lightData = uniform.location;
        } else if (name == "ObjectLightList") {
            program.lightList = uniform.location;
        } else {
            uniform.id = PropertyId(name).value;
            // Starts at a number that no ordinary value equals.
            uniform.last = Vec4(std::numeric_limits<float>::max());
            uniform.unit = -1;
            if (uniform.type == GL_SAMPLER_2D || uniform.type == GL_SAMPLER_2D_SHADOW) {
                // Samplers get units 0, 1, 2 and so on in the order GL lists them. The unit is
                // stored in the program, so telling it once is enough.
                uniform.unit = unit++;
                glUniform1i(uniform.location, uniform.unit);
            }
            program.uniforms.push_back(uniform);
        }
    }
}

// Finds the program of a variant or makes it. Each one has its own allocation, so the reference
// outlives growth of the list, but not a rebuild after a new device run: ask again for each use
// rather than keeping it.
ShaderProgram& Shader::Source::Program(ShaderPass& pass, uint32_t variant) {
    auto& device = GraphicsDevice::Get();
    for (auto& [known, program] : pass.programs) {
        if (known != variant) continue;
        if (program->run == device.Run()) return *program;
        // The old handle belongs to a run that is over, so it is dropped without a call to GL. The
        // erase spoils the loop's iterators, hence the break right after it.
        std::erase_if(pass.programs, [&](auto& one) { return one.first == variant; });
        break;
    }
    // Entered before it is compiled: a program that fails stays in the list with handle 0, so the
    // error is logged once in a device run and not at every draw. Callers must expect that 0.
    auto& program = *pass.programs.emplace_back(variant, std::make_unique<ShaderProgram>()).second;
    program.run = device.Run();
    ++programsMade;

    std::string errors;
    try {
        program.handle = Link(Code(pass, variant), errors);
    } catch (const std::exception& e) {
        errors = e.what();
    }
    if (!program.handle) {
        Log::Error(Format("The shader \"{0}\" doesn't work (pass {1}, {2}): {3}", name, pass.tag, pass.file, errors));
        return program;
    }
    // glUniform1i in FindUniforms writes to the program in use, so this has to come first.
    device.UseProgram(program.handle);
    FindUniforms(program);
    // A plain search in the pass's own text: a mention in a comment counts too, and Common.glsl
    // isn't searched.
    program.looksAtTheClock =
        pass.code.find("GameTime") != std::string::npos || pass.code.find("_DitherTexture") != std::string::npos;
    return program;
}

GlobalValues& GlobalValues::Get() {
    static auto& values = *new GlobalValues;
    return values;
}

// Numbers equal to the stored ones change nothing, which spares Bind an upload.
void GlobalValues::Set(int id, const float* numbers, size_t count) {
    if (size_t(id) >= values_.size()) values_.resize(size_t(id) + 1);
    Value& value = values_[size_t(id)];
    if (value.numbers.size() == count && std::equal(numbers, numbers + count, value.numbers.begin())) return;
    value.numbers.assign(numbers, numbers + count);
    Store(value);
}

// Before Learn has met the member its size is 0, and the numbers just wait in values_. Afterwards
// the smaller size wins: three vec4 (48 bytes) for a member of two fill only its 32 bytes, and a
// shorter value leaves the rest as it was.
void GlobalValues::Store(const Value& value) {
    if (!value.size || value.numbers.empty()) return;
    std::memcpy(&block_[value.offset], value.numbers.data(), std::min(value.size, value.numbers.size() * 4));
    changed_ = true;
    noted_ = false;
}

void GlobalValues::Set(int id, const std::shared_ptr<Texture>& texture) {
    if (size_t(id) >= values_.size()) values_.resize(size_t(id) + 1);
    values_[size_t(id)].texture = texture;
}
// The pointer leads into the stored numbers, so don't keep it beyond the next Set of this id.
const float* GlobalValues::Numbers(int id) const {
    return size_t(id) < values_.size() && !values_[size_t(id)].numbers.empty() ? values_[size_t(id)].numbers.data()
                                                                               : nullptr;
}
std::shared_ptr<Texture> GlobalValues::Picture(int id) const {
    return size_t(id) < values_.size() ? values_[size_t(id)].texture : nullptr;
}
// Makes no program by itself; Variant picks the change up the next time it is asked.
void GlobalValues::SetKeyword(int id, bool on) {
    if (size_t(id) >= keywords_.size()) keywords_.resize(size_t(id) + 1);
    keywords_[size_t(id)] = on;
}

// Takes the layout from the first program that has the block and keeps it, even over a new device
// run. All programs must therefore lay the block out alike. Values that were set earlier are
// written in here.
void GlobalValues::Learn(GLuint program, GLuint block) {
    if (!block_.empty()) return;
    GLint size = 0, count = 0;
    glGetActiveUniformBlockiv(program, block, GL_UNIFORM_BLOCK_DATA_SIZE, &size);
    glGetActiveUniformBlockiv(program, block, GL_UNIFORM_BLOCK_ACTIVE_UNIFORMS, &count);
    std::vector<GLint> members(size_t(std::max(count, 0)));
    glGetActiveUniformBlockiv(program, block, GL_UNIFORM_BLOCK_ACTIVE_UNIFORM_INDICES, members.data());
    block_.resize(size_t(size));
    members_.clear();
    for (GLint member : members) {
        GLuint index = GLuint(member);
        char text[256];
        GLint length = 0, offset = 0;
        GLenum type = 0;
        glGetActiveUniform(program, index, sizeof text, nullptr, &length, &type, text);
        glGetActiveUniformsiv(program, 1, &index, GL_UNIFORM_OFFSET, &offset);
        std::string_view memberName = text;
        int id = PropertyId(memberName.substr(0, memberName.find('['))).value;
        if (size_t(id) >= values_.size()) values_.resize(size_t(id) + 1);
        Value& value = values_[size_t(id)];
        value.offset = size_t(offset);
        // A vec4 array of 8 takes 8 * 16 = 128 bytes; length is 1 for a member that is no array.
        value.size = size_t(length) * (type == GL_FLOAT_MAT4 ? 64 : type == GL_FLOAT_VEC4 ? 16 : 4);
        Store(value);
        members_.push_back(id);
    }
    changed_ = true;
    noted_ = false;
}

void GlobalValues::Note(PictureNotes& notes) {
    static const int time = PropertyId("GameTime").value, grain = PropertyId("_DitherTexture_ST").value;
    // Once after each change is enough: Store and Learn take the mark away.
    if (std::exchange(noted_, true)) return;
    for (int id : members_) {
        const auto& numbers = values_[size_t(id)].numbers;
        // Skips the two values that a program with looksAtTheClock may follow, so their changes
        // alone don't alter the notes.
        if (id != time && id != grain) notes.Numbers(numbers.data(), numbers.size());
    }
}

void GlobalValues::Bind() {
    uint32_t run = GraphicsDevice::Get().Run();
    // A buffer name from an earlier run is worthless. A new one is empty, so it is filled even if
    // no value has changed.
    bool fresh = run_ != run;
    if (fresh) {
        glGenBuffers(1, &buffer_);
        run_ = run;
    }
    // An unchanged block isn't bound again, which relies on binding point 0 being left alone by
    // others.
    if ((!changed_ && !fresh) || block_.empty()) return;
    glBindBufferBase(GL_UNIFORM_BUFFER, 0, buffer_);
    // Replaces the whole storage instead of writing into it, so the driver needn't wait for draws
    // that still read the old numbers.
    glBufferData(GL_UNIFORM_BUFFER, GLsizeiptr(block_.size()), block_.data(), GL_DYNAMIC_DRAW);
    changed_ = false;
}

void Shader::SetGlobalFloat(PropertyId id, float value) {
    GlobalValues::Get().Set(id.value, &value, 1);
}
void Shader::SetGlobalVector(PropertyId id, const Vec4& value) {
    GlobalValues::Get().Set(id.value, &value.x, 4);
}
void Shader::SetGlobalMatrix(PropertyId id, const Mat4& value) {
    // The columns lie one after the other in memory, so the 16 numbers can be read from the first
    // one on.
    GlobalValues::Get().Set(id.value, &value[0].x, 16);
}
void Shader::SetGlobalVectorArray(PropertyId id, std::span<const Vec4> values) {
    // An empty span has no first element to point at, so the old values stay.
    if (!values.empty()) GlobalValues::Get().Set(id.value, &values[0].x, values.size() * 4);
}
void Shader::SetGlobalMatrixArray(PropertyId id, std::span<const Mat4> values) {
    if (!values.empty()) GlobalValues::Get().Set(id.value, &values[0][0].x, values.size() * 16);
}
void Shader::SetGlobalTexture(PropertyId id, const std::shared_ptr<Texture>& texture) {
    GlobalValues::Get().Set(id.value, texture);
}
// Switches the keyword on for every shader that lists it, whatever the materials say.
void Shader::EnableKeyword(PropertyId keyword) {
    GlobalValues::Get().SetKeyword(keyword.value, true);
}
void Shader::DisableKeyword(PropertyId keyword) {
    // Takes away only the global switch: a material that has the keyword itself still turns it on.
    GlobalValues::Get().SetKeyword(keyword.value, false);
}
bool Shader::IsKeywordEnabled(PropertyId keyword) {
    return GlobalValues::Get().Keyword(keyword.value);
}

}  // namespace engine
