// The definition of a character archive: which bone the piece hangs on, how high a shoe lifts the feet, and what it
// changes on the avatar's materials. For example
//
//   <asset parentNode="Bip01 Head"> <Color mtl="head_Material" field=".Lips_Color" value="0.8,0.2,0.3"/> </asset>
#pragma once

#include "assets/efa/archive/MaterialCustomizer.h"
#include "assets/efa/archive/XMLParser.h"

namespace Kovrel::Efa {

class AssetXMLParser : public XMLParser {
public:
    std::string DisplayObject, ParentNode, Layer;
    float HeelHeight = 0, ShoeHeight = 0;
    bool HasHeelHeight = false, HasShoeHeight = false;
    bool SmoothTangents = false;
    std::shared_ptr<Efa::MaterialCustomizer> MaterialCustomizer = std::make_shared<Efa::MaterialCustomizer>();
    std::vector<std::string> TextureMaterial;  // the material of each replaced texture
    bool SkipRest = false;                     // a layer of make-up is all that its file does

    void StartElement(const std::string& name, const Attributes& attributes) override;

private:
    void ReadRoot(const Attributes& attributes);
};

}  // namespace Kovrel::Efa
