/*
 * Turns a pipeline type into a table of shaders and applies that table in two ways.
 * SetAvatarDefaultMaterials writes shader names into the static defaults of EfaLoader and cut-offs
 * into EfaAssetImporter, while SwitchAvatarMaterials puts the shaders on the materials found under
 * AvatarRoot. Only the first records the type in PipeType, and OnValidate runs both again from
 * that record.
 */
#include "character/material/MaterialSwitcher.h"

#include "character/import/EfaAssetImporter.h"
#include "character/import/EfaLoader.h"
#include "engine/base/Log.h"
#include "engine/scene/SceneObject.h"

using namespace engine;
using Kovrel::Efa::EfaAssetImporter;
using Kovrel::Efa::EfaLoader;
using Kovrel::Efa::EFAMaterialType;

void MaterialSwitcher::Describe(TypeBuilder<MaterialSwitcher>& type) {
    type.Base<Component>();
    FIELDS(AvatarRoot, DefaultPipelineShaders, CustomPipelineShaders, LightweightPipelineShaders,
           CustomPipelineDebugShaders, Enable, UseDebugShaders);
}

// Null for Undefined, which both callers take as leaving the shaders alone. UseDebugShaders counts
// for the Custom pipeline only.
const MaterialSwitcher::ShaderTable* MaterialSwitcher::TableFor(PipelineType type) const {
    return type == PipelineType::None          ? &DefaultPipelineShaders
           : type == PipelineType::LightWeight ? &LightweightPipelineShaders
           : type != PipelineType::Custom      ? nullptr
           : UseDebugShaders                   ? &CustomPipelineDebugShaders
                                               : &CustomPipelineShaders;
}

void MaterialSwitcher::SetAvatarDefaultMaterials(PipelineType pipeType) {
    // Returns before PipeType is written, so an undefined type doesn't wipe out the last real one.
    if (pipeType == PipelineType::Undefined) return;
    PipeType = pipeType;
    const ShaderTable* table = TableFor(pipeType);
    if (!table) return;
    auto write = [&](EFAMaterialType kind, std::initializer_list<std::string*> names) {
        const size_t at = size_t(kind);
        // An empty entry also leaves the loader's name as it was. With a table of three entries,
        // indices 0 to 2, hair (1) is written but skin (3) is not.
        if (at >= table->size() || !(*table)[at]) return;  // a shorter table changes what it has
        for (std::string* name : names) *name = (*table)[at]->name;
    };
    using enum EFAMaterialType;
    write(EFA_EyeMaterial, {&EfaLoader::DefaultEyeShader});
    write(EFA_EyeLashMaterial, {&EfaLoader::DefaultEyeLashShader});
    // One skin entry serves the face, the limbs and the rest of the skin.
    write(EFA_SkinMaterial, {&EfaLoader::DefaultFaceShader, &EfaLoader::DefaultLowerLimbsShader,
                             &EfaLoader::DefaultSkinShader, &EfaLoader::DefaultUpperLimbsShader});
    write(EFA_HairMaterial, {&EfaLoader::DefaultHairShader});
    write(EFA_DefaultMaterial, {&EfaLoader::DefaultShader});
    // The lightweight pipeline keeps whatever cut-offs were set before it.
    if (pipeType == PipelineType::LightWeight) return;
    const bool none = pipeType == PipelineType::None;
    EfaAssetImporter::DefaultAlphaCutOff = none ? 0.5f : 0;
    EfaAssetImporter::DefaultAlphaCutOffB = none ? 0.25f : 0;
}

void MaterialSwitcher::SwitchAvatarMaterials(PipelineType pipeType) {
    if (!Enable || !AvatarRoot) return;
    const auto components = AvatarRoot->GetComponentsInChildren<MaterialComponent>();
    Log::Line("Found " + std::to_string(components.size()) + " AvatarMaterials");
    const ShaderTable* table = TableFor(pipeType);
    for (MaterialComponent* component : components) {
        const size_t kind = size_t(component->EfaMaterialType);
        // A component without a table, an entry or a live material keeps its shader, but its
        // render queue is still applied below.
        if (table && kind < table->size() && (*table)[kind] && Live(component->Material)) {
            Material& material = *component->Material;
            material.SetShader((*table)[kind]);
            const bool cloth = component->EfaMaterialType == EFAMaterialType::EFA_DefaultMaterial ||
                               component->EfaMaterialType == EFAMaterialType::EFA_HairMaterial;
            if (pipeType == PipelineType::Custom && cloth && material.HasProperty("_Clipping")) {
                material.SetFloat("_Clipping", 1);
                material.EnableKeyword("_CLIPPING_ON");
            }
        }
        component->ApplyRenderQueue();
    }
}

// While PipeType is Undefined the first call does nothing and the second finds no table, so at
// most the render queues are applied again.
void MaterialSwitcher::OnValidate() {
    SetAvatarDefaultMaterials(PipeType);
    SwitchAvatarMaterials(PipeType);
}
