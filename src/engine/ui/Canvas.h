// A layer of the user interface: everything below its object is drawn in one go, later siblings on top. The game has
// five; the one with the highest depth lies on top and hears touches first. All layers share the screen's pixels as
// their world, so places can be compared and copied between them.
#pragma once

#include "engine/ui/RectTransform.h"

namespace engine {

class Camera;
class QuadBatch;
class QuadRenderer;

class Canvas : public Component {
    DESCRIBED(Canvas)
public:
    // What screens are designed for. A wider or longer window shows more units, never less.
    static constexpr Vec2 ReferenceSize{1080, 1920};
    static Vec2 ScreenSize();  // in pixels

    float Depth() const { return depth_; }
    void SetDepth(float depth);
    // Pixels for one unit.
    float Scale() const { return scale_; }
    Vec2 Size() const { return ScreenSize() / scale_; }
    RectTransform& GetRect() const { return RectOf(*this); }

    // Running ones, the lowest first.
    static const std::vector<Canvas*>& All();
    // What lies uppermost under a point of the screen and wants touches; none over an empty place.
    static Graphic* HitAll(Vec2 screenPosition);
    Graphic* Hit(Vec2 screenPosition) const;

    // Something looks different: the layer is collected anew before the next picture.
    void Repaint() { changed_ = true; }
    void Paint(QuadBatch& quads) const;

    ~Canvas() override;
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    // Follows the window, settles the layout and collects what changed; the loop calls it once a frame.
    static void UpdateAll();

private:
    void FitScreen();
    float depth_ = 0, scale_ = 1;
    bool changed_ = true;
    uint32_t glyphs_ = 0;  // the state of the letters' texture that the quads were made for
    Ref<QuadRenderer> renderer_;
    Ref<Camera> camera_;
};

// Fades, switches off or lets through everything below its object.
class CanvasGroup : public Component {
    DESCRIBED(CanvasGroup)
public:
    float Alpha() const { return alpha_; }
    void SetAlpha(float alpha);
    // Off: nothing below reacts, but it still lies in the way of what is underneath.
    bool interactable = true;
    // Off: touches go through to what is underneath.
    bool blocksPointer = true;
    // What groups above say about touches doesn't count here.
    bool ignoreParentGroups = false;

    // Whether the groups above let a control react.
    static bool Reacts(const RectTransform& rect);

    void OnEnabled() override;
    void OnDisabled() override;

private:
    float alpha_ = 1;
};

// Shows what is below its object only inside its rectangle, and takes touches only there.
class Mask : public Component {
public:
    void OnEnabled() override;
    void OnDisabled() override;
};

}  // namespace engine
