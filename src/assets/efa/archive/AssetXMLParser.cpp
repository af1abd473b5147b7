#include "assets/efa/archive/AssetXMLParser.h"

#include "assets/fob/FileNameExtensionMethods.h"
#include "engine/base/Common.h"
#include "engine/base/Text.h"

using Kovrel::Fob::FileNameExtensionMethods;

namespace Kovrel::Efa {

void AssetXMLParser::ReadRoot(const Attributes& attributes) {
    auto text = [&](const char* name) {
        const std::string* found = attributes.Find(name);
        return found ? *found : std::string();
    };
    auto height = [&](const char* name, float& value, bool& has) {
        value = Efa::MaterialCustomizer::StringToFloat(text(name), NAN);
        has = !std::isnan(value);
        if (!has) value = 0;
    };
    DisplayObject = text("display");
    ParentNode = text("parentNode");
    Layer = text("layer");
    height("heel", HeelHeight, HasHeelHeight);
    height("shoe", ShoeHeight, HasShoeHeight);
    const std::string smooth = text("smoothTangents");
    SmoothTangents = smooth.find(',') == std::string::npos && engine::ReadInt(smooth).value_or(0) != 0;
}

void AssetXMLParser::StartElement(const std::string& name, const Attributes& attributes) {
    if (IsParsingRootElement()) return ReadRoot(attributes);
    if (SkipRest) return;
    const std::string* mtl = attributes.Find("mtl");
    const std::string* field = attributes.Find("field");
    const std::string* value = attributes.Find("value");
    MaterialCustomItem item;
    item.operation = name;
    if (name == "BlendLayer") {
        const std::string* picture = attributes.Find("fname");
        if (!mtl || !picture) return;
        item.type = "Texture";
        item.parameter = "filename";
        item.value = FileNameExtensionMethods::GetPathWithoutImageExtension(*picture);
        if (auto* tiling = attributes.Find("ftiling")) {
            item.uvTiling = Efa::MaterialCustomizer::StringToVector2(*tiling);
        }
        if (auto* offset = attributes.Find("foffset")) {
            item.uvOffset = Efa::MaterialCustomizer::StringToVector2(*offset);
        }
        if (auto* turn = attributes.Find("frotdeg")) item.uvRotDeg = Efa::MaterialCustomizer::StringToFloat(*turn);
        SkipRest = true;
    } else if (name == "Tex") {
        if (!mtl || !field || !value) return;
        if (!engine::ContainsIgnoreCase(*field, "_bitmap") && !engine::ContainsIgnoreCase(*field, "_mask")) return;
        item.type = "Texture";
        item.target = *field;
        item.parameter = "filename";
        item.value = FileNameExtensionMethods::GetPathWithoutImageExtension(*value);
        TextureMaterial.push_back(*mtl);
    } else if (name == "Color") {
        if (!mtl || !field || !value) return;
        item.type = "Color";
        item.target = *field;
        item.parameter = "color";
        item.value = *value;
        item.color_val = Efa::MaterialCustomizer::StringToColor(*value);
    } else {
        return;
    }
    item.matName = *mtl;
    MaterialCustomizer->AddItem(std::move(item));
}

}  // namespace Kovrel::Efa
