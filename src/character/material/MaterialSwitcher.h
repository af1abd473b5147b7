// Keeps the avatar's shaders in line with the pipeline that draws her: one table of shaders for each, set in the scene
// and read by the kind of material. Driven by the PipelineSwitcher.
#pragma once

#include "character/PipelineType.h"
#include "character/material/MaterialComponent.h"

class MaterialSwitcher : public engine::Component {
    DESCRIBED(MaterialSwitcher)
public:
    using PipelineType = PipelineTypes::PipelineType;
    using ShaderTable = std::vector<std::shared_ptr<engine::Shader>>;  // by EFAMaterialType

    engine::Ref<engine::SceneObject> AvatarRoot;
    ShaderTable DefaultPipelineShaders, CustomPipelineShaders, LightweightPipelineShaders, CustomPipelineDebugShaders;
    bool Enable = false;  // changes what is there already; new materials follow in any case
    bool UseDebugShaders = false;
    PipelineType PipeType = PipelineType::Undefined;

    // For materials that are made from now on.
    void SetAvatarDefaultMaterials(PipelineType pipeType);
    // For those that the avatar has.
    void SwitchAvatarMaterials(PipelineType pipeType);
    // After a change of the fields above.
    void OnValidate();

private:
    const ShaderTable* TableFor(PipelineType type) const;
};
