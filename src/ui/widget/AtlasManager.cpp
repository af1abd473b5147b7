/*
 * Makes the first AtlasManager created the shared Instance and describes its colours and atlases
 * as fields.
 */
#include "ui/widget/AtlasManager.h"

#include "engine/base/Common.h"
#include "engine/scene/SceneObject.h"

using namespace engine;

void AtlasManager::Describe(TypeBuilder<AtlasManager>& type) {
    type.Base<Component>();
    FIELDS(LikeOnColor, LikeOffColor, FlagTop10Color, FlagDiscountColor, FlagNewColor, NormalColor, LightGrey,
           PositiveColor, NegativeColor, ReadyColor, RedLockColor, DarkTextColor, LightTextColor, MainUIAtlas,
           BrandAtlas);
}

void AtlasManager::OnCreated() {
    if (!Instance) {
        Instance = this;
    } else if (Instance.Get() != this) {
        // A later one removes its whole object, not just this component.
        Destroy(&Owner());
    }
}
