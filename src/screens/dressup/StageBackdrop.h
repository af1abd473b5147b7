// Hangs the picture beside it also on the avatar's stage, behind her and at the same place of the screen: photos show
// it, and effects over the stage keep it.
#pragma once

#include "engine/gpu/Camera.h"
#include "engine/gpu/Renderer.h"
#include "engine/ui/Image.h"

class OrthographicCameraSetup;

class StageBackdrop : public engine::Component {
public:
    void OnLateUpdate() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    void Hang(engine::Camera& camera);

    engine::Ref<OrthographicCameraSetup> stage_;
    engine::Ref<engine::SceneObject> canvas_;
    std::shared_ptr<engine::Material> paint_;
};
