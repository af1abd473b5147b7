// The pictures, letters and panels of one user interface layer, as tinted quads in the order of painting. Quads that
// share a texture are drawn together wherever nothing lies between them, so a screen takes a handful of draws.
//
//   quads.Clear();
//   quads.SetClip(viewport);                         // cut on the way in: costs no draw
//   quads.AddSprite(*panel, rect, surfaceColor);     // nine-slice when the sprite has a border
//   quads.Add(glyphs, glyphRect, glyphUv, textColor);
//
// A QuadRenderer on the layer's object shows the batch through the cameras that see the object. Positions are in the
// object's own space, usually canvas units. What was added stays until Clear(), and costs nothing while it stays.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "engine/base/Math.h"
#include "engine/gpu/Sprite.h"
#include "engine/gpu/Texture.h"

namespace engine {

class Material;

struct QuadVertex {
    Vec2 position;
    Vec2 uv;
    uint32_t color = 0xffffffff;  // see PackColor
    uint32_t effect = 0;
};

uint32_t PackColor(const Color& color);

// How the colours of the quads that follow are changed; each from 0 to 1.
struct QuadEffect {
    float grey = 0;   // takes the colour out of what is disabled
    float white = 0;  // turns towards white: flashes and shines
    float glow = 0;   // adds light in place of covering
};

// The parts of a sprite in a rectangle: nine where it has a border, which keeps its size, else one.
struct SpritePart {
    Rect rect, uv;
};
int PartsOf(const Sprite& sprite, const Rect& rect, SpritePart parts[9]);

class QuadBatch {
public:
    void Clear();

    // State of the quads that follow.
    void SetTransform(const Mat4& transform);  // from the positions given to the layer's space; identity after Clear()
    void SetClip(std::optional<Rect> clip);    // in the layer's space
    void SetEffect(const QuadEffect& effect);
    // Another shader than the layer's own; none goes back to it. The quad's texture arrives as "_MainTex".
    void SetMaterial(std::shared_ptr<Material> material);

    // No texture gives plain colour; a destroyed texture as well.
    void Add(const std::shared_ptr<Texture>& texture, const Rect& rect, const Rect& uv, const Color& color);
    // Corners in turn around the quad, each with its own colour.
    void Add(const std::shared_ptr<Texture>& texture, const QuadVertex corners[4]);
    void AddSprite(const Sprite& sprite, const Rect& rect, const Color& color);
    // A panel with round corners and smooth edges; `texture` fills it where there is one.
    void AddRounded(const Rect& rect, float radius, const Color& color,
                    const std::shared_ptr<Texture>& texture = nullptr, const Rect& uv = {0, 0, 1, 1});

    // A white spot of a texture that most layers use anyway. Quads without a texture take their colour from there, so a
    // panel and the words on it are one draw.
    static void ShareWhite(std::shared_ptr<Texture> texture, Vec2 uv);

    size_t QuadCount() const;
    size_t DrawCount() const { return used_; }
    bool Empty() const { return used_ == 0; }
    // Around everything that was added.
    Rect Area() const;

private:
    friend class Drawing;
    static constexpr int Rows = 64;

    // Quads with one texture and material. `cells` marks the places of a coarse grid that they touch.
    struct Draw {
        std::shared_ptr<Texture> texture;
        std::shared_ptr<Material> material;
        std::vector<QuadVertex> vertices;
        uint32_t cells[Rows];
        bool effects = false;  // any of its quads has one
    };
    Draw& DrawFor(const std::shared_ptr<Texture>& texture, Vec2 min, Vec2 max);
    void AddClipped(const std::shared_ptr<Texture>& texture, const QuadVertex corners[4]);

    std::vector<Draw> draws_;  // the first used_ are in use; the others keep their memory
    size_t used_ = 0;
    std::shared_ptr<Material> material_;
    std::optional<Mat4> transform_;
    std::optional<Rect> clip_;
    uint32_t effect_ = 0;
    Vec2 min_{0}, max_{0};
    uint32_t version_ = 0;  // grows with every change, so that the device's copy is renewed only then
};

}  // namespace engine
