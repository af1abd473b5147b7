// The wall behind the avatar while she is dressed. Whoever opens it tells it each zoom and pan of her camera, so that
// it seems to stay where it is; fingers on it turn her.
#pragma once

#include "engine/run/Tween.h"
#include "engine/ui/Image.h"
#include "screens/dressup/DressupBackgroundViewModel.h"
#include "ui/touch/UIDragDetector.h"
#include "ui/view/UIView.h"

class DressupBackgroundView : public UIView<DressupBackgroundViewModel> {
    DESCRIBED(DressupBackgroundView)
public:
    engine::Ref<engine::RectTransform> ZoomObject;
    engine::Ref<engine::RawImage> Background;
    engine::Ref<UIDragDetector> DragDetector;
    std::string StudioPath;  // shown when no other picture is asked for

    void OnZoom(int level, engine::SceneObject* go, float duration);
    void OnPan(int zoomLevel, int panLevel, engine::SceneObject* go, float duration);

    void Init() override;
    void FinishInit() override;

private:
    static void FacePlayer();
    void MoveTo(float top, float bottom, const float* scale, float duration);

    std::optional<engine::Sequence> _sequence;
    engine::Vec2 _startPosition{0};  // of the upper and the lower edge
};
