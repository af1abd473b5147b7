// Anything visible in the user interface: pictures, texts and shapes. It paints itself into its layer when something
// has changed, and catches touches for the control that it belongs to.
#pragma once

#include "engine/gpu/QuadBatch.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Layout.h"

namespace engine {

// What a graphic gets to paint with. The quads are already placed and clipped: paint in own coordinates.
struct Painter {
    QuadBatch& quads;
    float alpha = 1;           // of the groups above
    bool grey = false;         // an effect above takes the colour out
    float scale = 1;           // screen pixels for one canvas unit
    Mat4 toLayer{1};           // from own coordinates to units of the layer
    Vec2 origin{0};            // the pixel at the layer's own 0, 0
    std::optional<Rect> clip;  // in units of the layer
    // Also cuts what follows to a part of the own rectangle; SetClip(clip) ends it.
    void Clip(const Rect& own) const;
};

class Graphic : public Component, public LayoutPart {
    DESCRIBED(Graphic)
public:
    const Color& GetColor() const { return color_; }
    void SetColor(const Color& color);
    float Alpha() const { return color_.a; }
    void SetAlpha(float alpha) { SetColor(color_.WithAlpha(alpha)); }
    // Takes the colour out: what is locked or switched off.
    bool Grey() const { return grey_; }
    void SetGrey(bool grey);
    // Touches stop here, whatever the colour. What only decorates lets them through.
    bool pointerTarget = true;

    // A second colour that controls lay over the first one while they are pressed or switched off.
    const Color& Tint() const { return tint_; }
    void SetTint(const Color& tint);

    RectTransform& GetRect() const { return RectOf(*this); }
    virtual void Paint(const Painter& painter) const = 0;
    // The position in own coordinates; it lies inside the rectangle.
    virtual bool Catches(Vec2 /*position*/) const { return true; }

    void OnEnabled() override;
    void OnDisabled() override;

protected:
    void Repaint() const;
    // Also when the size that it asks for may have changed.
    void ContentChanged() const;
    Color Shown(const Painter& painter) const;
    QuadEffect Effect(const Painter& painter) const { return {grey_ || painter.grey ? 1.f : 0.f, 0, 0}; }

private:
    Color color_, tint_;
    bool grey_ = false;
};

// Takes the colour out of everything on and below its object while it is enabled: what is locked, sold out or over.
class GrayEffect : public Component {
public:
    void OnEnabled() override;
    void OnDisabled() override;
};

}  // namespace engine
