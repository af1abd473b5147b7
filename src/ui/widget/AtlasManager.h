// The atlases and the shared colours of the screens: one component of the first scene, where designers set them.
#pragma once

#include "engine/gpu/Sprite.h"
#include "engine/scene/Component.h"

class AtlasManager : public engine::Component {
    DESCRIBED(AtlasManager)
public:
    inline static engine::Ref<AtlasManager> Instance;

    engine::Color LikeOnColor, LikeOffColor;  // the heart of a product
    engine::Color FlagTop10Color, FlagDiscountColor, FlagNewColor;
    engine::Color NormalColor, LightGrey, PositiveColor, NegativeColor, ReadyColor, RedLockColor;
    engine::Color DarkTextColor, LightTextColor;
    // Icons and frames; their names are in MainUIAtlas.h.
    std::shared_ptr<engine::SpriteAtlas> MainUIAtlas;
    std::shared_ptr<engine::SpriteAtlas> BrandAtlas;

    void OnCreated() override;
};
