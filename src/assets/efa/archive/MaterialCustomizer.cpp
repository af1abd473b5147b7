#include "assets/efa/archive/MaterialCustomizer.h"

#include "engine/base/Common.h"
#include "engine/base/Errors.h"
#include "engine/base/Text.h"
#include "engine/gpu/Texture.h"

using namespace engine;

namespace Kovrel::Efa {

std::string MaterialCustomItem::ToString() const {
    auto name = [](const std::shared_ptr<Texture>& one) { return one ? one->name : std::string("none"); };
    return Format("{0}.{1}.{2}:{3}={4} [{5},{6}][{7},{8}]", matName, target, parameter, type, value, name(texture),
                  name(texture2), name(undo_tex), name(undo_tex2));
}

void MaterialCustomizer::AddItem(MaterialCustomItem item) {
    if (item.type == "Float" && item.parameter == "opacity_percent") {
        item.type = "Int";
        item.parameter = "opacity";
        item.value = std::to_string(int32_t(std::clamp(StringToFloat(item.value) * 255 / 100, 0.f, 255.f)));
    }
    items.push_back(std::move(item));
}

MaterialCustomizer& MaterialCustomizer::AddColor(const std::string& jsonType, const Color& color) {
    struct Place {
        std::string_view jsonType;
        const char *matName, *target;
    };
    static constexpr Place Places[] = {
        {"skin_color", "UpperLimbs", ".Skin_Color"},
        {"skin_color", "LowerLimbs", ".Skin_Color"},
        {"skin_color", "body", ".Skin_Color"},
        {"skin_color", "head_Material", ".Skin_Color"},
        {"lip_color", "head_Material", ".Lips_Color"},
        {"eyelash_color", "head_Material", ".Eyelash_Color"},
        {"eye_color", "eye_color_L", ".Eye_Color"},
        {"eye_color", "eye_color_R", ".Eye_Color"},
        {"eyebrow_color", "head_Material", ".Eyebrow_Color"},
    };
    bool known = false;
    for (const Place& place : Places) {
        if (place.jsonType != jsonType) continue;
        known = true;
        MaterialCustomItem item;
        item.operation = "Color";
        item.matName = place.matName;
        item.target = place.target;
        item.parameter = "color";
        item.color_val = color;
        item.value = FloatToString(color.r) + "," + FloatToString(color.g) + "," + FloatToString(color.b);
        AddItem(std::move(item));
    }
    if (!known) throw ArgumentError(jsonType + " is not a valid color type", "jsonType");
    return *this;
}

std::shared_ptr<MaterialCustomizer> MaterialCustomizer::Clone() const {
    auto copy = std::make_shared<MaterialCustomizer>(*this);
    copy->UndoItems.clear();
    return copy;
}

std::string MaterialCustomizer::ToString() const {
    std::vector<std::string> lines;
    for (const MaterialCustomItem& item : items) lines.push_back(Format("{0}:{1}", lines.size(), item.ToString()));
    return AssetId + "\n" + Join(lines, "\n");
}

// --- Numbers

// What no float holds is none.
static std::optional<float> ReadSingle(const std::string& text) {
    const auto number = ReadFloat(text);
    return number && std::isfinite(float(*number)) ? std::optional(float(*number)) : std::nullopt;
}

float MaterialCustomizer::StringToFloat(const std::string& text, float fallback) {
    return ReadSingle(text).value_or(fallback);
}
int32_t MaterialCustomizer::StringToInt(const std::string& text, int32_t fallback) {
    auto value = ReadInt(text);
    return value && *value == int32_t(*value) ? int32_t(*value) : fallback;
}
std::string MaterialCustomizer::FloatToString(float value) {
    return Format7(value);
}
float MaterialCustomizer::ParseFloat(const std::string& text) {
    auto value = ReadSingle(text);
    if (!value) throw FormatError("\"" + text + "\" is no number.");
    return StringToFloat(FloatToString(*value));
}

// All numbers of a list, or none when one can't be read or fewer than `least` are there.
static std::vector<float> Numbers(const std::string& text, size_t least, size_t most) {
    std::vector<std::string> parts = Split(text, ",");
    std::vector<float> numbers;
    if (parts.size() < least) return {};
    for (size_t i = 0; i < std::min(parts.size(), most); ++i) {
        if (!ReadSingle(parts[i])) return {};
        numbers.push_back(MaterialCustomizer::ParseFloat(parts[i]));
    }
    return numbers;
}
Color MaterialCustomizer::StringToColor(const std::string& text) {
    auto n = Numbers(text, 3, 4);
    return n.empty() ? Color::White : Color(n[0], n[1], n[2], n.size() > 3 ? n[3] : 1);
}
Vec2 MaterialCustomizer::StringToVector2(const std::string& text) {
    auto n = Numbers(text, 2, 2);
    return n.empty() ? Vec2(0) : Vec2(n[0], n[1]);
}

int32_t MaterialCustomizer::HashString(const std::string& text) {
    // In 32 bits that wrap; the shifts to the right keep the sign.
    uint32_t h = 0;
    auto mix = [&](int bits) { h ^= uint32_t(int32_t(h) >> bits); };
    auto add = [&](uint32_t unit) {
        h = (h + unit) * 1025;
        mix(6);
    };
    for (size_t at = 0; at < text.size();) {
        const char32_t c = NextCodePoint(text, at);
        if (c < 0x10000) {
            add(c);
        } else {  // two units, as texts had them when the hash was made
            add(0xD800 + ((c - 0x10000) >> 10));
            add(0xDC00 + ((c - 0x10000) & 0x3FF));
        }
    }
    h *= 9;
    mix(11);
    return int32_t(h * 32769);
}

void MaterialCustomizer::SplitTargetString(const std::string& paramName, std::string& matName, std::string& target,
                                           std::string& parameter) {
    std::vector<std::string> parts = Split(paramName, ".");
    matName = parts[0];
    target = parameter = "";
    if (parts.size() == 2) {
        target = parts[1];
        parameter = "filename";
    } else if (parts.size() > 2) {
        parameter = parts.back();
        target = Join({parts.begin() + 1, parts.end() - 1}, ".");
    }
}

}  // namespace Kovrel::Efa
