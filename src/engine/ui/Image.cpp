/*
 * Paints pictures from sprites and from single textures, with part fills, round corners and a
 * passing band of light. Both Paint methods fit the rectangle first, draw the picture under its
 * effect, set the effect back and end with PaintShine. The band itself is only state in
 * PictureGraphic: the Shine routine moves it through SetShine frame by frame, and -1 puts it away.
 * Most setters just store a value and ask for a repaint.
 */
#include "engine/ui/Image.h"

#include "engine/base/Common.h"
#include "engine/run/Loop.h"
#include "engine/run/Tween.h"

namespace engine {

void PictureGraphic::Describe(TypeBuilder<PictureGraphic>& type) {
    type.Base<Graphic>();
    PROPERTIES(PreserveAspect, CornerRadius);
    METHODS(SetNativeSize);
}
void Image::Describe(TypeBuilder<Image>& type) {
    type.Base<PictureGraphic>()
        .Property<&Image::GetSprite, &Image::SetSprite>("sprite")
        .Property<&Image::GetFillMethod, &Image::SetFillMethod>("fillMethod")
        .Property<&Image::FillAmount, &Image::SetFillAmount>("fillAmount")
        .Property<&Image::LowerColor, &Image::SetLowerColor>("lowerColor");
}
void RawImage::Describe(TypeBuilder<RawImage>& type) {
    type.Base<PictureGraphic>()
        .Property<&RawImage::GetTexture, &RawImage::SetTexture>("texture")
        .Property<&RawImage::UvRect, &RawImage::SetUvRect>("uvRect");
}
void ShineEffect::Describe(TypeBuilder<ShineEffect>& type) {
    type.Base<Component>();
    FIELDS(duration, delay, width, strength, pause, playOnEnable);
    METHODS(Play, Stop);
}

void PictureGraphic::SetPreserveAspect(bool on) {
    preserveAspect_ = on;
    Repaint();
}
void PictureGraphic::SetCornerRadius(float radius) {
    cornerRadius_ = radius;
    Repaint();
}
void PictureGraphic::SetNativeSize() {
    // Without a live picture NativeSize is zero, and the rectangle keeps the size it has.
    if (Vec2 size = NativeSize(); size != Vec2(0)) GetRect().SetSize(size);
}
void PictureGraphic::SetShine(float way, float width, float strength) {
    shine_ = way;
    shineWidth_ = width;
    shineStrength_ = strength;
    Repaint();
}
void PictureGraphic::Measure(Axis axis, LayoutSize& size) const {
    // Only ever raises the preferred size, so a larger wish that is already there stays.
    size.preferred = std::max(size.preferred, NativeSize()[int(axis)]);
}
Rect PictureGraphic::Fitted() const {
    Rect rect = GetRect().LocalRect();
    Vec2 own = NativeSize();
    if (!preserveAspect_ || own.x <= 0 || own.y <= 0) return rect;
    // The smaller of the two ratios lets both sides fit: a picture of 200 by 100 in a square of
    // 100 is scaled by 0.5 to 100 by 50, and centred with 25 free above and below.
    Vec2 size = own * std::min(rect.width / own.x, rect.height / own.y), corner = rect.Center() - size / 2.f;
    return {corner.x, corner.y, size.x, size.y};
}

// The band leans to the right. It is brightest in its middle, and cut to the picture: by the picture's own
// transparency, and by the round corners.
void PictureGraphic::PaintShine(const Painter& painter, const std::shared_ptr<Texture>& texture, const Rect& whole,
                                const SpritePart* parts, int count) const {
    if (shine_ < 0 || shine_ > 1 || whole.width <= 0 || whole.height <= 0) return;
    float lean = whole.height * 0.35f, band = whole.width * shineWidth_;
    // At 0 the whole band, lean included, lies left of the picture, and at 1 right of it, so it
    // neither pops up nor vanishes in sight. For a square of 100 and a width of 0.3, band is 30
    // and lean 35, and left runs from -65 to 100.
    float left = whole.x - band - lean + (whole.width + band + lean) * shine_;
    float radius = std::min(cornerRadius_, std::min(whole.width, whole.height) / 2), strength = shineStrength_;
    strength *= Shown(painter).a;
    auto start = [&](float y) { return left + lean * (y - whole.y) / whole.height; };
    auto corner = [&](float y) {  // how far the outline stands in from the side
        // Above 0 only within the radius of the lower or upper edge. With a radius of 10, a point
        // 2 above the lower edge has 8 here, and the outline stands in by 10 - 6 = 4.
        float into = radius - std::min(y - whole.y, whole.YMax() - y);
        return into > 0 ? radius - std::sqrt(std::max(0.f, radius * radius - into * into)) : 0;
    };
    painter.quads.SetEffect({0, 1, 0});
    // Each part has its own piece of the texture, so the band must be cut and mapped part by part
    // to meet the transparency of the picture as it is drawn.
    for (const SpritePart* part = parts; part < parts + count; ++part) {
        const Rect &rect = part->rect, &uv = part->uv;
        // About 24 rows for the full height, shared out by the height of the part, and at least
        // one. The sides of a quad are straight, so many low rows are needed to follow the lean
        // and the round corners.
        int rows = std::max(1, int(24 * rect.height / whole.height));
        for (int row = 0; row < rows; ++row) {
            float y[2] = {rect.y + rect.height * float(row) / float(rows),
                          rect.y + rect.height * float(row + 1) / float(rows)};
            // The left half grows from dark to bright, the right half fades again.
            for (int half = 0; half < 2; ++half) {
                QuadVertex corners[4];  // lower left, upper left, upper right, lower right
                bool seen = false;
                for (int i = 0; i < 2; ++i) {
                    float from = start(y[i]) + band / 2 * float(half), inset = corner(y[i]);
                    float low = std::max(rect.x, whole.x + inset), high = std::min(rect.XMax(), whole.XMax() - inset);
                    // std::clamp needs its lower bound not above the upper one. Where nothing of
                    // the row is left, both ends fall on `low` and the row has no width.
                    float ends[2] = {std::clamp(from, low, std::max(low, high)),
                                     std::clamp(from + band / 2, low, std::max(low, high))};
                    seen = seen || ends[1] > ends[0];
                    for (int side = 0; side < 2; ++side) {
                        // Measured from the uncut start, so that cutting doesn't shift the light:
                        // a half 15 wide that loses its first 5 begins with a glow of 1/3.
                        float x = ends[side], glow = Clamp01((x - from) / (band / 2));
                        Vec2 share = (Vec2(x, y[i]) - rect.Position()) / rect.Size();
                        Color light = Color::White.WithAlpha(strength * (half ? 1 - glow : glow));
                        // Side 0 fills corners 0 and 1 going up, side 1 fills 3 and 2, which keeps
                        // the order around the quad.
                        corners[side ? 3 - i : i] = {{x, y[i]}, uv.Position() + share * uv.Size(), PackColor(light)};
                    }
                }
                if (seen) painter.quads.Add(texture, corners);
            }
        }
    }
    painter.quads.SetEffect({});
}

void Image::SetSprite(std::shared_ptr<Sprite> sprite) {
    if (sprite == sprite_) return;
    sprite_ = std::move(sprite);
    ContentChanged();
}
void Image::SetFillAmount(float amount) {
    // Clamped before the comparison, so a full bar that is set to 1.5 isn't painted again.
    amount = Clamp01(amount);
    if (amount == fillAmount_) return;
    fillAmount_ = amount;
    Repaint();
}
void Image::SetFillMethod(FillMethod method) {
    fillMethod_ = method;
    Repaint();
}
void Image::SetLowerColor(const Color& color) {
    lowerColor_ = color;
    Repaint();
}
Vec2 Image::NativeSize() const {
    return Live(sprite_) ? sprite_->Size() : Vec2(0);
}

void Image::Paint(const Painter& painter) const {
    Rect rect = Fitted();
    Color color = Shown(painter);
    if (rect.width <= 0 || rect.height <= 0 || color.a <= 0.002f) return;
    Sprite* sprite = Live(sprite_);
    std::shared_ptr<Texture> texture = sprite ? sprite->GetTexture() : nullptr;
    Rect uv = sprite ? sprite->Uv() : Rect{0, 0, 1, 1};
    painter.quads.SetEffect(Effect(painter));
    // A full amount counts as no part at all and needs neither clip nor wedges.
    bool part = fillMethod_ != FillMethod::None && fillAmount_ < 1;
    if (part && fillAmount_ <= 0) {
        painter.quads.SetEffect({});
        return;
    }
    if (part && fillMethod_ == FillMethod::Radial) {
        PaintRadial(painter, rect, uv, color);
    } else {
        if (part) {
            // The clip is narrowed, not the picture, which is therefore cut and not squeezed: at
            // 0.25 a width of 200 shows its left 50.
            Rect shown = rect;
            (fillMethod_ == FillMethod::Horizontal ? shown.width : shown.height) *= fillAmount_;
            painter.Clip(shown);
        }
        // The first case that fits wins: with round corners the lower colour has no effect, and
        // with a lower colour the sprite is drawn as one plain quad instead of through AddSprite.
        if (CornerRadius() > 0) {
            painter.quads.AddRounded(rect, CornerRadius(), color, texture, uv);
        } else if (lowerColor_ != Color::White) {
            uint32_t upper = PackColor(color), lower = PackColor(color * lowerColor_);
            const QuadVertex corners[4] = {{{rect.x, rect.y}, {uv.x, uv.y}, lower},
                                           {{rect.x, rect.YMax()}, {uv.x, uv.YMax()}, upper},
                                           {{rect.XMax(), rect.YMax()}, {uv.XMax(), uv.YMax()}, upper},
                                           {{rect.XMax(), rect.y}, {uv.XMax(), uv.y}, lower}};
            painter.quads.Add(texture, corners);
        } else if (sprite) {
            painter.quads.AddSprite(*sprite, rect, color);
        } else {
            painter.quads.Add(nullptr, rect, uv, color);
        }
        // Back to the painter's own clip, or the shine and whatever is drawn next would be cut to
        // the filled part.
        if (part) painter.quads.SetClip(painter.clip);
    }
    painter.quads.SetEffect({});
    // The whole picture is the one part, unless a sprite with square corners supplies its own
    // through PartsOf, to match what AddSprite was given.
    SpritePart parts[9] = {{rect, uv}};
    PaintShine(painter, texture, rect, parts, sprite && CornerRadius() <= 0 ? PartsOf(*sprite, rect, parts) : 1);
}

// Wedges from the middle, clockwise from the top; a wedge ends at each corner that it passes.
void Image::PaintRadial(const Painter& painter, const Rect& rect, const Rect& uv, const Color& color) const {
    constexpr float Turn = 6.2831853f;
    Vec2 half = rect.Size() / 2.f;
    uint32_t packed = PackColor(color);
    auto vertex = [&](Vec2 fromCenter) {
        Vec2 share = fromCenter / rect.Size() + 0.5f;
        return QuadVertex{rect.Center() + fromCenter, {uv.x + uv.width * share.x, uv.y + uv.height * share.y}, packed};
    };
    auto edge = [&](float angle) {
        // Sine for x and cosine for y: angle 0 points up, and growing angles go clockwise.
        Vec2 way{std::sin(angle), std::cos(angle)};
        // The side that is met first ends the ray. The small minimum avoids a division by zero
        // when the ray runs straight along an axis.
        float reach = std::min(half.x / std::max(1e-6f, std::abs(way.x)), half.y / std::max(1e-6f, std::abs(way.y)));
        return way * reach;
    };
    float corner = std::atan2(half.x, half.y), end = fillAmount_ * Turn;
    // The angles of the four corners, then the full turn; in a square 45, 135, 225, 315 and 360
    // degrees. Half a fill ends at 180 and gives wedges to 45, 135 and 180; at the next stop
    // nothing is left and the loop breaks.
    const float stops[] = {corner, Turn / 2 - corner, Turn / 2 + corner, Turn - corner, Turn};
    float from = 0;
    for (float stop : stops) {
        float to = std::min(stop, end);
        if (to <= from) break;
        // The middle stands at both ends, which makes the quad a triangle.
        const QuadVertex wedge[4] = {vertex(Vec2(0)), vertex(edge(from)), vertex(edge(to)), vertex(Vec2(0))};
        painter.quads.Add(Live(sprite_) ? sprite_->GetTexture() : nullptr, wedge);
        from = to;
    }
}

void RawImage::SetTexture(std::shared_ptr<Texture> texture) {
    if (texture == texture_) return;
    texture_ = std::move(texture);
    ContentChanged();
}
void RawImage::SetUvRect(const Rect& uv) {
    uv_ = uv;
    Repaint();
}
Vec2 RawImage::NativeSize() const {
    // Only the shown part counts: half the width of a texture of 512 by 256 is 256 by 256.
    return Live(texture_) ? Vec2(float(texture_->Width()), float(texture_->Height())) * uv_.Size() : Vec2(0);
}
void RawImage::Paint(const Painter& painter) const {
    Rect rect = Fitted();
    Color color = Shown(painter);
    if (rect.width <= 0 || rect.height <= 0 || color.a <= 0.002f) return;
    std::shared_ptr<Texture> texture = Live(texture_) ? texture_ : nullptr;
    // Half a pixel less on each side, or a repeating texture lets its other side shine through at the edge.
    Rect uv = uv_;
    // Coordinates outside 0 to 1 ask for repetition and stay as they are. Inside, a texture 100
    // pixels wide is read from 0.005 to 0.995.
    if (texture && uv.x >= 0 && uv.y >= 0 && uv.XMax() <= 1 && uv.YMax() <= 1) {
        Vec2 pixel = 1.f / Vec2(float(texture->Width()), float(texture->Height()));
        uv = {uv.x + pixel.x / 2, uv.y + pixel.y / 2, uv.width - pixel.x, uv.height - pixel.y};
    }
    painter.quads.SetEffect(Effect(painter));
    if (CornerRadius() > 0) {
        painter.quads.AddRounded(rect, CornerRadius(), color, texture, uv);
    } else {
        painter.quads.Add(texture, rect, uv, color);
    }
    painter.quads.SetEffect({});
    SpritePart whole{rect, uv};
    PaintShine(painter, texture, rect, &whole, 1);
}

// The effect may be destroyed during any wait, so the reference is tested after each one before it
// is used again. On a repeat both waits add up: a pause of 2 and a delay of 1 leave 3 seconds
// between two bands.
static Routine Shine(Ref<ShineEffect> effect) {
    do {
        co_await Seconds(effect->delay);
        // The least duration of 0.05 seconds keeps a zero from dividing. The last step may pass 1,
        // which ends the loop.
        for (float way = 0; effect && way <= 1; way += Time::Delta() / std::max(0.05f, effect->duration)) {
            if (auto* picture = effect->GetComponent<PictureGraphic>()) {
                picture->SetShine(Evaluate(Ease::InOutQuad, way), effect->width, effect->strength);
            }
            co_await NextFrame();
        }
        if (!effect) co_return;
        if (auto* picture = effect->GetComponent<PictureGraphic>()) picture->SetShine(-1);
        if (effect->pause >= 0) co_await Seconds(effect->pause);
    } while (effect && effect->pause >= 0);
}
void ShineEffect::Play() {
    // Ends a routine that is still under way, or two would move the same band.
    Stop();
    if (Running()) running_ = StartRoutine(Shine(this));
}
void ShineEffect::Stop() {
    StopRoutine(running_);
    // A routine that is stopped midway leaves its band standing on the picture, so it is cleared
    // here.
    if (auto* picture = GetComponent<PictureGraphic>()) picture->SetShine(-1);
}
void ShineEffect::OnEnabled() {
    if (playOnEnable) Play();
}
void ShineEffect::OnDisabled() {
    Stop();
}

Tween FillTo(const Ref<Image>& image, float amount, float seconds) {
    // Both functions use the image without a test and rely on the tween ending with its target.
    return Tween::To([image] { return image->FillAmount(); }, [image](float to) { image->SetFillAmount(to); }, amount,
                     seconds)
        .Target(image.Get());
}

}  // namespace engine
