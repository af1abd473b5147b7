// The layers of one composition, for trials in a scene: see TattooRenderer::RenderAndAssign.
#pragma once

#include "engine/gpu/Texture.h"
#include "engine/scene/Component.h"

// One picture that is laid over the skin: where, how large, in which colour.
struct LayerProperties {
    std::shared_ptr<engine::Texture> Texture;
    std::shared_ptr<engine::Texture> TextureAlpha;  // of its own, or none
    engine::Color Color;
    engine::Vec2 Tiling{1}, Offset{0};
    float RotDegrees = 0;
};

class LayerRenderer : public engine::Component {
public:
    std::vector<LayerProperties> Layers;
    void ClearAllLayers() { Layers.clear(); }
};
