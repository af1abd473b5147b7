/*
 * Reads and writes the look of a surface: fixed colours first, then optional sub-blocks for
 * textures, flags and blend layers. The layers lie in the file as a flat list of numbered nodes,
 * followed by the links that join them into trees, so the node list has to come before the shader
 * list in both directions. Writing numbers the nodes in one walk and repeats the same walk for the
 * links.
 */
#include "assets/fob/MaterialBlock.h"

#include "assets/fob/FileNameExtensionMethods.h"
#include "assets/fob/FobLoader.h"
#include "assets/fob/FobWriter.h"
#include "engine/base/Common.h"

using namespace engine;

namespace Kovrel::Fob {

// --- How textures lie

void TextureParameter::SetParameters(const Parameters& all) {
    // Only parameters that are present change anything; the rest keep the values they had. A
    // filter of 2 means Point and any other number Trilinear, so Bilinear stays only where the
    // parameter is missing.
    if (auto* filter = Find<uint8_t>(all, "filterType")) {
        filterMode = *filter == 2 ? FilterMode::Point : FilterMode::Trilinear;
    }
    auto* tile = Find<uint8_t>(all, "uTile");
    // Both axes share one wrap mode. uTile decides, and vTile counts only when uTile is missing.
    if (!tile) tile = Find<uint8_t>(all, "vTile");
    if (tile) wrapMode = *tile == 0 ? WrapMode::Clamp : WrapMode::Repeat;
    if (auto* flag = Find<uint8_t>(all, "uMirror")) uMirror = *flag != 0;
    if (auto* flag = Find<uint8_t>(all, "vMirror")) vMirror = *flag != 0;
    if (auto* number = Find<float>(all, "uTiling")) uvScale.x = *number;
    if (auto* number = Find<float>(all, "vTiling")) uvScale.y = *number;
    if (auto* number = Find<float>(all, "uOffset")) _uvOffset.x = *number;
    if (auto* number = Find<float>(all, "vOffset")) _uvOffset.y = *number;
    // This must follow the reading of scale and offset, since it needs both. The shift is 0.5 - 1
    // / (2 * scale): none for a scale of 1, 0.25 for 2 and -0.5 for 0.5. A scale of 0 gets no
    // shift, which avoids the division.
    for (int axis : {0, 1}) {
        uvOffset[axis] = _uvOffset[axis];
        if (uvScale[axis] != 0) uvOffset[axis] += 0.5f - 1 / (2 * uvScale[axis]);
    }
}

// Gives back the offset as the file has it, not the shifted uvOffset; otherwise SetParameters
// would add the shift again on the next reading.
Parameters TextureParameter::GetParameters() const {
    Parameters all{{"uTile", uint8_t(wrapMode == WrapMode::Repeat)},
                   {"uMirror", uint8_t(uMirror)},
                   {"vMirror", uint8_t(vMirror)},
                   {"uTiling", uvScale.x},
                   {"vTiling", uvScale.y},
                   {"uOffset", _uvOffset.x},
                   {"vOffset", _uvOffset.y}};
    // Bilinear has no number of its own, so it is expressed by leaving the parameter out.
    if (filterMode != FilterMode::Bilinear) all.Set("filterType", uint8_t(filterMode == FilterMode::Point ? 2 : 1));
    return all;
}

UVTransform TextureParameter::ToUVTransform() const {
    const bool tile = wrapMode == WrapMode::Repeat;
    return {uvScale, uvOffset, tile, tile, uMirror, vMirror};
}

std::string MaterialBlock::TextureSlotToTextureName(uint8_t slot) {
    switch (TextureSlot(slot)) {
        case TextureSlot::Diffuse:
            return TextureNameDiffuse;
        case TextureSlot::Specular:
            return TextureNameSpecular;
        case TextureSlot::Bump:
            return TextureNameBump;
        case TextureSlot::DiffuseOpacity:
            return TextureNameDiffuseOpacity;
        default:
            // Slots without a case are named by their number, so 5 gives unknown_slot_5.
            return "unknown_slot_" + std::to_string(slot);
    }
}

// --- Reading

void MaterialBlock::DeserializeCore(FobReader& reader) {
    BlockResource::DeserializeCore(reader);
    m_resourceName = reader.ReadString();
    ambient = reader.ReadRgba();
    diffuse = reader.ReadRgba();
    specular = reader.ReadRgba();
    shininess = reader.Read<float>();
    // Empty until a node list has been read, which tells a missing list from one without nodes.
    std::optional<Slots> slots;
    reader.EachSubBlock([&](const BlockHeader& header, FobReader& body) {
        switch (header.m_blockType) {
            case SUBTYPE_TEXTURE_LIST:
                ReadTextureList(body);
                return true;
            case SUBTYPE_MATERIAL_NODE_LIST:
                slots = ReadNodes(body);
                return true;
            case SUBTYPE_MATERIAL_SHADER_LIST:
                if (slots) {
                    ReadTrees(body, *slots);
                } else {
                    FobLoader::Error("Blend nodes not available");
                    // Without nodes the links mean nothing. The material is still read, but
                    // without trees.
                    body.Skip(header.m_blockSize);
                }
                return true;
            // The rectangle is read for the trace alone and not kept.
            case SUBTYPE_MATERIAL_BLENDRECT: {
                const std::vector<float> r = body.ReadSingleArray(4);
                FobLoader::Trace("Blend rectangle={0},{1},{2},{3}", r[0], r[1], r[2], r[3]);
                return true;
            }
            case SUBTYPE_PARAMETER_BLOCK:
                ReadMaterialParameters(body);
                return true;
            case SUBTYPE_TEXTURE_PARAMS:
                ReadTextureParams(body);
                return true;
            default:
                return false;
        }
    });
}

void MaterialBlock::ReadTextureList(FobReader& reader) {
    for (int left = reader.Read<uint8_t>(); left > 0; --left) {
        const uint8_t slot = reader.Read<uint8_t>();
        // Keys are stored without the image extension, and SerializeCore writes them back that
        // way.
        std::string key = FileNameExtensionMethods::GetPathWithoutImageExtension(reader.ReadString());
        if (!textureFileNames.Add(slot, std::move(key))) {
            throw FormatError("The material " + m_resourceName + " fills a texture slot twice.");
        }
    }
}

void MaterialBlock::ReadTextureParams(FobReader& reader) {
    // Replaces whatever an earlier block of this kind has left.
    textureParams.assign(reader.Read<uint8_t>(), {});
    for (TextureParameter& parameter : textureParams) {
        parameter.texSlot = reader.Read<uint8_t>();
        parameter.texName = TextureSlotToTextureName(parameter.texSlot);
        const BlockHeader header = reader.DeserializeHeader();
        if (header.m_blockType == SUBTYPE_PARAMETER_BLOCK) {
            // Parameters carry no count, so the limited reader marks where those of this texture
            // end and the next slot begins.
            parameter.SetParameters(reader.GetLimitedReader(header.m_blockSize).ReadParameters());
        } else {
            reader.SkipUnknown(header);
        }
    }
}

void MaterialBlock::ReadMaterialParameters(FobReader& reader) {
    const Parameters all = reader.ReadParameters();
    if (auto* flag = Find<uint8_t>(all, "isTwoSided")) isTwoSided = *flag != 0;
    if (auto* flag = Find<uint8_t>(all, "selfIlluminationColorOn")) isSelfIllumin = *flag != 0;
    if (auto* color = Find<std::vector<float>>(all, "selfIlluminationColor")) {
        if (color->size() < 3) {
            FobLoader::Error("selfIlluminationColor ele less than 3");
        } else {
            // The file gives three channels; alpha keeps its value.
            selfIlluminColor = {(*color)[0], (*color)[1], (*color)[2], selfIlluminColor.a};
        }
    }
    auto* percent = Find<uint8_t>(all, "selfIllumination_pct");
    // The percentage is a fallback for when the colour is not switched on, and it replaces any
    // colour read above. 50 gives a grey of 0.5 and turns the light on; 0 gives black and leaves
    // it off. SerializeCore later writes such a light as a colour, not as a percentage.
    if (percent && !isSelfIllumin) {
        const float light = float(*percent) * 0.01f;
        selfIlluminColor = {light, light, light, selfIlluminColor.a};
        isSelfIllumin = *percent != 0;
    }
}

// The result is indexed by block id, not by the order in the file. Ids without a block stay null,
// and ReadTrees rejects them where they are used as a child.
MaterialBlock::Slots MaterialBlock::ReadNodes(FobReader& reader) const {
    Slots slots(reader.Read<uint8_t>());
    while (reader.HasNextBlockResource()) {
        const BlockHeader header = reader.DeserializeHeader();
        auto node = BlendNode::CreateBlendNode(header.m_blockType, "");
        // An id must lie below the count at the head of the list, or the write into slots would
        // run past its end.
        if (!node || header.m_blockID >= slots.size()) {
            throw FormatError("A layer of the material " + m_resourceName + " is of no known kind or has no place.");
        }
        node->m_blockID = header.m_blockID;
        node->SetMaterialName(m_resourceName);
        FobReader body = reader.GetLimitedReader(header.m_blockSize);
        node->Deserialize(body, m_version);
        slots[header.m_blockID] = node;
    }
    return slots;
}

void MaterialBlock::ReadTrees(FobReader& reader, const Slots& slots) {
    // Reads the number of children, then for each child its slot followed by its own children in
    // the same form. The parent's slot has been read by the caller.
    auto build = [&](auto&& self, const BlendNode::Node& parent) -> void {
        for (int left = reader.Read<uint16_t>(); left > 0; --left) {
            const auto& child = slots.at(reader.Read<uint16_t>());
            if (!parent || !child) throw FormatError("A layer of " + m_resourceName + " is missing.");
            parent->AddChild(child);
            // The child has to name this parent after AddChild. The test stands before the
            // recursion, so the walk never goes down into a child that does not.
            if (child->Parent() != parent) throw FormatError("A layer of " + m_resourceName + " lies below itself.");
            self(self, child);
        }
    };
    // This byte is read only to get past it; SerializeCore writes 0 in its place.
    reader.Read<uint8_t>();
    blendTrees.assign(reader.Read<uint8_t>(), nullptr);
    size_t next = 0;
    reader.EachSubBlock([&](const BlockHeader& header, FobReader& body) {
        if (header.m_blockType != SUBTYPE_MATERIAL_SHADER) return false;
        const std::string shader = body.ReadString();
        FobLoader::Trace("  {0}", shader);
        const auto& root = slots.at(body.Read<uint16_t>());
        build(build, root);
        // More trees than announced make at() throw; fewer leave null entries, which SerializeCore
        // refuses.
        blendTrees.at(next++) = root;
        return true;
    });
}

// --- Writing

void MaterialBlock::SerializeCore(FobWriter& writer) const {
    writer.WriteString(m_resourceName);
    writer.WriteRgba(ambient);
    writer.WriteRgba(diffuse);
    writer.WriteRgba(specular);
    writer.Write(shininess);
    if (!textureFileNames.empty()) {
        writer.WriteBlock(0, SUBTYPE_TEXTURE_LIST, [&] {
            writer.WriteCount<uint8_t>(textureFileNames.size());
            for (auto& [slot, key] : textureFileNames) {
                writer.Write(slot);
                writer.WriteString(key);
            }
        });
    }
    if (!textureParams.empty()) {
        writer.WriteBlock(0, SUBTYPE_TEXTURE_PARAMS, [&] {
            writer.WriteCount<uint8_t>(textureParams.size());
            for (const TextureParameter& parameter : textureParams) {
                writer.Write(parameter.texSlot);
                writer.WriteBlock(0, SUBTYPE_PARAMETER_BLOCK,
                                  [&] { writer.WriteParameters(parameter.GetParameters()); });
            }
        });
    }
    // With both flags off the block is left out, and a reader's defaults stand for it. The colour
    // is then not kept.
    if (isTwoSided || isSelfIllumin) {
        const Color& light = selfIlluminColor;
        writer.WriteBlock(0, SUBTYPE_PARAMETER_BLOCK, [&] {
            writer.WriteParameters({{"isTwoSided", uint8_t(isTwoSided)},
                                    {"selfIlluminationColorOn", uint8_t(isSelfIllumin)},
                                    {"selfIlluminationColor", std::vector<float>{light.r, light.g, light.b}}});
        });
    }
    if (blendTrees.empty()) return;

    std::vector<const BlendNode*> nodes;
    // Lists a node before its children, and a node's place in the list becomes its slot. A node
    // found at two places is listed, and written, twice.
    auto collect = [&](auto&& self, const BlendNode& node) -> void {
        nodes.push_back(&node);
        for (int32_t i = 0; i < node.ChildCount(); ++i) self(self, *node.GetChild(i));
    };
    for (auto& tree : blendTrees) {
        // Tested before the node list is begun, because the walk follows the pointer.
        if (!tree) throw ArgumentError("A tree of the material " + m_resourceName + " is missing.", "blendTrees");
        collect(collect, *tree);
    }
    writer.WriteBlock(0, SUBTYPE_MATERIAL_NODE_LIST, [&] {
        // The count is one byte, so all trees of a material together have room for 255 nodes.
        writer.WriteCount<uint8_t>(nodes.size());
        for (size_t i = 0; i < nodes.size(); ++i) {
            writer.WriteBlock(uint16_t(i), uint16_t(nodes[i]->m_blockType()), [&] { nodes[i]->SerializeCore(writer); });
        }
    });
    uint16_t next = 0;  // slots were given in the order in which the trees are walked again
    // Must visit nodes exactly as collect does, or the slots name the wrong layers. For a root
    // with children A and C, where A holds B, the slots are 0, 1, 3 and 2, and this writes 0 2, 1
    // 1, 2 0, 3 0 as pairs of slot and child count. next runs on from tree to tree.
    auto link = [&](auto&& self, const BlendNode& node) -> void {
        writer.Write(next++);
        writer.WriteCount<uint16_t>(size_t(node.ChildCount()));
        for (int32_t i = 0; i < node.ChildCount(); ++i) self(self, *node.GetChild(i));
    };
    writer.WriteBlock(0, SUBTYPE_MATERIAL_SHADER_LIST, [&] {
        writer.Write(uint8_t(0));
        writer.WriteCount<uint8_t>(blendTrees.size());
        for (auto& tree : blendTrees) {
            writer.WriteBlock(0, SUBTYPE_MATERIAL_SHADER, [&] {
                writer.WriteString(tree->Name());
                link(link, *tree);
            });
        }
    });
}

}  // namespace Kovrel::Fob
