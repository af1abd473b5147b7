/*
 * Moves and scales the picture behind the avatar to match the zoom and pan levels it is told. Init
 * keeps the resting edges, which OnZoom needs to return from a close-up, and FinishInit settles
 * which picture is followed. OnZoom and OnPan only choose target values, and both hand them to
 * MoveTo, which owns the single running animation.
 */
#include "screens/dressup/DressupBackgroundView.h"

#include "character/CharacterManager.h"
#include "character/import/CharacterComponent.h"

using namespace engine;

void DressupBackgroundView::Describe(TypeBuilder<DressupBackgroundView>& type) {
    type.Base<UIView<DressupBackgroundViewModel>>();
    FIELDS(ZoomObject, Background, DragDetector, StudioPath);
}

void DressupBackgroundView::Init() {
    UIView::Init();
    _startPosition = {ZoomObject->OffsetMax().y, ZoomObject->OffsetMin().y};
}

void DressupBackgroundView::FinishInit() {
    UIView::FinishInit();
    FacePlayer();
    auto model = ViewModel();
    // The fallback is written into the model, so the binding below has one path to follow. With
    // both paths empty the background is left as it is.
    if (model->ImagePath.empty()) model->ImagePath = StudioPath;
    if (model->ImagePath.empty()) return;
    Background->SetTexture(nullptr);
    Follow(MEMBER(*model, ImagePath), MEMBER(*this, Background), true);
}

// However she was turned when she was last looked at.
void DressupBackgroundView::FacePlayer() {
    auto her = CharacterManager::Instance ? CharacterManager::Instance->MainCharacter() : nullptr;
    if (her && her->CharacterComponent) her->CharacterComponent->GetTransform().SetLocalEuler({0, 180, 0});
}

void DressupBackgroundView::OnZoom(int level, SceneObject*, float duration) {
    const float scale = level == 1 ? 2.2f : level == 2 ? 4.f : 1.f;
    // A single number fills both parts, so level 1 sends the upper and the lower edge to -240.
    // Other levels than 1 and 2 go back to the edges kept by Init, at scale 1.
    const Vec2 edges = level == 1 ? Vec2(-240) : level == 2 ? Vec2(-512) : _startPosition;
    MoveTo(edges.x, edges.y, &scale, duration);
}

void DressupBackgroundView::OnPan(int zoomLevel, int panLevel, SceneObject*, float duration) {
    if (zoomLevel != 1) return;
    // An unknown pan level takes the current height as its target for both edges.
    const float at = panLevel == 0   ? -124.f
                     : panLevel == 1 ? 0.f
                     : panLevel == 2 ? 240.f
                                     : ZoomObject->LocalPosition().y;
    // No scale is given, so the 2.2 set by the zoom stays.
    MoveTo(at, at, nullptr, duration);
}

// One movement at a time: the last one jumps to its end first.
void DressupBackgroundView::MoveTo(float top, float bottom, const float* scale, float duration) {
    // The member is emptied before the old sequence completes, so it no longer holds that sequence
    // while its end is being applied.
    if (auto running = std::exchange(_sequence, std::nullopt)) running->Complete();
    auto* picture = ZoomObject.Get();
    _sequence.emplace();
    _sequence->Target(picture)
        .Insert(0, Tween::To([picture] { return picture->OffsetMax().y; },
                             [picture](float y) {
                                 // The horizontal part is read afresh at each step, so the tween
                                 // changes the vertical edge alone.
                                 picture->SetOffsetMax({picture->OffsetMax().x, y});
                             },
                             top, duration))
        .Insert(0, Tween::To([picture] { return picture->OffsetMin().y; },
                             [picture](float y) {
                                 picture->SetOffsetMin({picture->OffsetMin().x, y});
                             },
                             bottom, duration));
    if (!scale) return;
    // Inserted at 0 like the two edges, so size and position change together. The value is copied
    // here, which is why OnZoom may pass the address of a local.
    _sequence->Insert(0, Tween::To([picture] { return picture->LocalScale(); },
                                   [picture](Vec3 size) { picture->SetLocalScale(size); }, Vec3(*scale), duration));
}
