// A picture from the atlas, or a plain rectangle in its colour where it has none: icons, panels, bars, backgrounds.
#pragma once

#include "engine/gpu/Sprite.h"
#include "engine/ui/Graphic.h"

namespace engine {

class Tween;

enum class FillMethod { None, Horizontal, Vertical, Radial };

// What pictures of both kinds share.
class PictureGraphic : public Graphic {
    DESCRIBED(PictureGraphic)
public:
    // The largest part of the rectangle that keeps the picture's shape.
    bool PreserveAspect() const { return preserveAspect_; }
    void SetPreserveAspect(bool on);
    // Rounds the corners of a plain rectangle or a photo; half the height makes a circle of a square.
    float CornerRadius() const { return cornerRadius_; }
    void SetCornerRadius(float radius);
    // Gives the rectangle the size of the picture.
    void SetNativeSize();
    virtual Vec2 NativeSize() const = 0;
    // A band of light on its way across the picture, 0 to 1; below 0 there is none. See ShineEffect.
    void SetShine(float way, float width = 0.3f, float strength = 0.7f);

protected:
    void Measure(Axis axis, LayoutSize& size) const override;
    Rect Fitted() const;
    void PaintShine(const Painter& painter, const std::shared_ptr<Texture>& texture, const Rect& whole,
                    const SpritePart* parts, int count) const;

private:
    bool preserveAspect_ = false;
    float cornerRadius_ = 0;
    float shine_ = -1, shineWidth_ = 0, shineStrength_ = 0;
};

class Image : public PictureGraphic {
    DESCRIBED(Image)
public:
    const std::shared_ptr<Sprite>& GetSprite() const { return sprite_; }
    void SetSprite(std::shared_ptr<Sprite> sprite);
    // How much of it is shown, 0 to 1, from the left, from the bottom, or clockwise from the top.
    float FillAmount() const { return fillAmount_; }
    void SetFillAmount(float amount);
    FillMethod GetFillMethod() const { return fillMethod_; }
    void SetFillMethod(FillMethod method);
    // A second colour at the lower edge.
    const Color& LowerColor() const { return lowerColor_; }
    void SetLowerColor(const Color& color);

    Vec2 NativeSize() const override;
    void Paint(const Painter& painter) const override;

private:
    void PaintRadial(const Painter& painter, const Rect& rect, const Rect& uv, const Color& color) const;
    std::shared_ptr<Sprite> sprite_;
    float fillAmount_ = 1;
    FillMethod fillMethod_ = FillMethod::None;
    Color lowerColor_ = Color::White;
};

// A texture of its own: photos, snapshots, downloaded pictures, videos.
class RawImage : public PictureGraphic {
    DESCRIBED(RawImage)
public:
    const std::shared_ptr<Texture>& GetTexture() const { return texture_; }
    void SetTexture(std::shared_ptr<Texture> texture);
    // The part that is shown, in shares of the texture.
    const Rect& UvRect() const { return uv_; }
    void SetUvRect(const Rect& uv);

    Vec2 NativeSize() const override;
    void Paint(const Painter& painter) const override;

private:
    std::shared_ptr<Texture> texture_;
    Rect uv_{0, 0, 1, 1};
};

// Sends a band of light across the picture on the same object.
class ShineEffect : public Component {
    DESCRIBED(ShineEffect)
public:
    float duration = 0.9f, delay = 0, width = 0.3f, strength = 0.7f;
    float pause = -1;  // seconds until it comes again; below 0 it comes once
    bool playOnEnable = false;
    void Play();  // from the beginning
    void Stop();
    void OnEnabled() override;
    void OnDisabled() override;

private:
    RoutineHandle running_;
};

// Lets a bar grow or shrink to that amount; it ends with the image.
Tween FillTo(const Ref<Image>& image, float amount, float seconds);

}  // namespace engine
