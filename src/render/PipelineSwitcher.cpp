/*
 * Lets components in a scene choose the render pipeline and set its lamps, and registers both for
 * use by name. PipelineSwitcher keeps the wanted type: OnEnabled installs the matching asset and
 * passes the type on to the materials, and OnStart sets ambient light and default materials. The
 * installed pipeline is one global setting, so this switcher and RenderPipelineEnabler overwrite
 * each other and the last to run wins.
 */
#include "render/PipelineSwitcher.h"

#include "character/PostProcessLayer.h"
#include "character/material/MaterialSwitcher.h"
#include "engine/base/Log.h"
#include "render/CustomRenderPipelineAsset.h"
#include "render/GroundShadow.h"
#include "render/OtherPipelines.h"

using namespace engine;

void PipelineSwitcher::Describe(TypeBuilder<PipelineSwitcher>& type) {
    type.Base<Component>();
    FIELDS(MaterialSwitcher, LightWeightPipeline, CustomPipeline, pipelineType);
}

void PipelineSwitcher::UpdateMaterialShaders() {
    if (!MaterialSwitcher) return;
    MaterialSwitcher->SetAvatarDefaultMaterials(pipelineType);
    MaterialSwitcher->SwitchAvatarMaterials(pipelineType);
}

void PipelineSwitcher::UpdatePipeline(PipelineType type) {
    // Compares with the stored type, not with what is installed. A type other than the three below
    // is stored but installs nothing.
    if (type == pipelineType) return;
    pipelineType = type;
    if (type == PipelineType::None) Rendering::SetPipeline(nullptr);
    if (type == PipelineType::LightWeight) Rendering::SetPipeline(LightWeightPipeline);
    if (type == PipelineType::Custom) Rendering::SetPipeline(CustomPipeline);
}

void PipelineSwitcher::OnEnabled() {
    if (pipelineType < PipelineType::None || pipelineType > PipelineType::Custom) return;
    const auto wanted = pipelineType == PipelineType::LightWeight ? LightWeightPipeline
                        : pipelineType == PipelineType::Custom    ? CustomPipeline
                                                                  : nullptr;
    // When the wanted pipeline is already in place, the materials are left alone too.
    if (Rendering::Pipeline() == wanted) return;
    Rendering::SetPipeline(wanted);
    UpdateMaterialShaders();
}

void PipelineSwitcher::OnStart() {
    if (!MaterialSwitcher) return;
    Log::Line(std::string(41, '*'));
    // Ambient light is stronger without a pipeline of our own. An undefined type leaves it
    // unchanged.
    if (pipelineType == PipelineType::None) {
        Rendering::ambientIntensity = 0.82f;
    } else if (pipelineType != PipelineType::Undefined) {
        Rendering::ambientIntensity = 0.5f;
    }
    MaterialSwitcher->SetAvatarDefaultMaterials(pipelineType);
}

void RenderPipelineEnabler::Describe(TypeBuilder<RenderPipelineEnabler>& type) {
    type.Base<Component>();
    FIELDS(renderPipelineAsset, EnablePipeline);
}
void RenderPipelineEnabler::OnEnabled() {
    // Switched off, it removes whatever pipeline is installed, even one that another component has
    // set.
    Rendering::SetPipeline(EnablePipeline ? renderPipelineAsset : nullptr);
}

void IntensityMultiplier::Describe(TypeBuilder<IntensityMultiplier>& type) {
    type.Base<Component>();
    FIELDS(LightGroup, Multiplier);
}
void IntensityMultiplier::OnStart() {
    if (!LightGroup) return;
    // Both lists are filled together, so that one index means the same lamp in each.
    Lights.clear(), Intensity.clear();
    for (Light* light : LightGroup->GetComponentsInChildren<Light>()) {
        Lights.push_back(light);
        Intensity.push_back(light->intensity);
    }
}
void IntensityMultiplier::SetMultiplier() {
    for (size_t i = 0; i < Lights.size(); ++i) {
        // Starts from the remembered strength, so repeated calls don't add up: 2 with a multiplier
        // of 1.5 stays 3. Lamps that are gone are skipped.
        if (Lights[i]) Lights[i]->intensity = Intensity[i] * Multiplier;
    }
}

void LightHarnessTweaker::Describe(TypeBuilder<LightHarnessTweaker>& type) {
    type.Base<Component>();
    FIELDS(SpotIntensity, SpotAngle, SpotsLights);
}
void LightHarnessTweaker::OnValidate() {
    // Searches only while the list is empty. A list filled by hand is kept, and spots added later
    // are not picked up.
    if (SpotsLights.empty()) {
        for (Light* light : Owner().GetComponentsInChildren<Light>()) {
            if (light->type == LightType::Spot) SpotsLights.push_back(light);
        }
    }
    for (auto& light : SpotsLights) {
        if (!light) continue;
        light->intensity = SpotIntensity;
        light->spotAngle = SpotAngle;
    }
}

void RegisterRenderTypes() {
    RegisterTypes<PipelineSwitcher, MaterialSwitcher, RenderPipelineEnabler, CustomPipelineCamera>();
    RegisterTypes<IntensityMultiplier, LightHarnessTweaker, AvatarRenderer, RendererManager, PostProcessLayer,
                  GroundShadow>();
    // Straight into the screen: phones pay dearly for every picture in between.
    auto stage = std::make_shared<CustomRenderPipelineAsset>();
    stage->name = "Stage";
    stage->WhichPipeline = CustomRenderPipelineAsset::PipeLineName::Custom;
    PipelineAsset::Share(stage);
    // For scenes that want less.
    auto share = [](auto other, const char* name) {
        other->name = name;
        PipelineAsset::Share(other);
    };
    // These three keep the default settings of their classes.
    share(std::make_shared<CustomLWRPAsset>(), "LightWeight");
    share(std::make_shared<SuperPipelineAsset>(), "Super");
    share(std::make_shared<SimplePipelineAsset>(), "Simple");
}
