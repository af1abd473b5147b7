// How the scene says by what it is drawn: PipelineSwitcher installs a pipeline and has the avatar's shaders follow,
// RenderPipelineEnabler only installs one. The others are small helpers for whoever sets up the stage's lamps.
#pragma once

#include "character/PipelineType.h"
#include "engine/gpu/RenderPipeline.h"

class MaterialSwitcher;

class PipelineSwitcher : public engine::Component, public PipelineTypes {
    DESCRIBED(PipelineSwitcher)
public:
    engine::Ref<::MaterialSwitcher> MaterialSwitcher;
    std::shared_ptr<engine::PipelineAsset> LightWeightPipeline, CustomPipeline;
    PipelineType pipelineType = PipelineType::None;

    PipelineType GetPipeline() const { return pipelineType; }
    void UpdateMaterialShaders();
    // Another pipeline while the game runs; shaders and light stay as they are.
    void UpdatePipeline(PipelineType type);

    void OnEnabled() override;
    void OnStart() override;
    void OnValidate() { OnEnabled(); }
};

class RenderPipelineEnabler : public engine::Component {
    DESCRIBED(RenderPipelineEnabler)
public:
    std::shared_ptr<engine::PipelineAsset> renderPipelineAsset;
    bool EnablePipeline = false;

    void OnEnabled() override;
    void OnValidate() { OnEnabled(); }
};

// Makes all lamps below one object brighter or darker together.
class IntensityMultiplier : public engine::Component {
    DESCRIBED(IntensityMultiplier)
public:
    engine::Ref<engine::SceneObject> LightGroup;
    float Multiplier = 1;
    std::vector<engine::Ref<engine::Light>> Lights;
    std::vector<float> Intensity;  // as they were at the start

    void SetMultiplier();
    void OnStart() override;
};

// One strength and one angle for all spots below it.
class LightHarnessTweaker : public engine::Component {
    DESCRIBED(LightHarnessTweaker)
public:
    float SpotIntensity = 1, SpotAngle = 30;
    std::vector<engine::Ref<engine::Light>> SpotsLights;

    void OnValidate();
};

class AvatarRenderer : public engine::Component {};
class RendererManager : public engine::Component {};

// Names the components for the scene's files, and the pipeline "Stage" that the game ships.
void RegisterRenderTypes();
