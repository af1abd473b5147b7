// Supporting tables of the catalogue: the animations behind poses and expressions, the layers of the avatar's body, and
// the game's configuration values.
#pragma once

#include "core/database/DataAccessObject.h"

// Keys of the configuration values, each equal to its name.
struct GeneralConfigTag {
// clang-format off
#define TAG(Name) static constexpr const char* Name = #Name;
    TAG(GemToCashRate) TAG(BeautyToGem) TAG(USDToGem)
    TAG(PresetItems) TAG(DefaultItems)  // JSON arrays of product ids
    TAG(InitialGem) TAG(InitialCash) TAG(InitialTicket) TAG(TicketLimit)
    TAG(WatchVideoGemAmount) TAG(WatchVideoCashAmount) TAG(WatchVideoTicketAmount)
    TAG(VoteRoundForReward) TAG(WatchVideoExtraChallengeReward) TAG(WatchVideoDiscountChallengeAward)
    TAG(AwardGemFactor) TAG(BaseCostFactor)
    TAG(PracticeToUnlockChallenge) TAG(PracticeToUnlockHUD) TAG(ChallengeToUnlockVote)
    TAG(XPperCashSpent) TAG(XPperGemSpent)  // decimal numbers
    TAG(Wardrobe)  // the folder of her body, her poses and her clothes on the asset host
    TAG(DailyBonusGem) TAG(DailyBonusCash) TAG(DailyBonusTicket)
// clang-format on
#undef TAG
};

namespace Kovrel::KVS::DB {

class GeneralConfig : public Data::Row<GeneralConfig> {
    DESCRIBED(GeneralConfig)
public:
    int GeneralConfigId = 0;
    std::string Key, Value;
};

class Animation : public Data::Row<Animation> {
    DESCRIBED(Animation)
public:
    int AnimationId = 0;
    int AssetLibraryAnimationId = 0;  // of the animation package
    std::string AnimationName;
};

// Things on layer 1 push away what lies on layer 2.
class AppLibrary3dLayerConflicts : public Data::Row<AppLibrary3dLayerConflicts> {
    DESCRIBED(AppLibrary3dLayerConflicts)
public:
    int AppLibrary3dLayerConflictId = 0, AppLibrary3dLayer1Id = 0, AppLibrary3dLayer2Id = 0;
};

// The next three are only known while the catalogue is built; their content ends up in the items.
class AppLibrary3dLayerList : public Data::Row<AppLibrary3dLayerList> {
    DESCRIBED(AppLibrary3dLayerList)
public:
    int AppLibrary3dLayerId = 0;
    std::string LayerName;
    int RenderQueue = 0;
};
class AppLibrary3dTemplateLayer : public Data::Row<AppLibrary3dTemplateLayer> {
    DESCRIBED(AppLibrary3dTemplateLayer)
public:
    int AppLibrary3dTemplateLayerId = 0, AppLibrary3dTemplateId = 0, AppLibrary3dLayerId = 0;
};
class AppLibrary3dTextureLayer : public Data::Row<AppLibrary3dTextureLayer> {
    DESCRIBED(AppLibrary3dTextureLayer)
public:
    int AppLibrary3dTextureLayerId = 0, AppLibrary3dTextureId = 0, AppLibrary3dLayerId = 0;
};

}  // namespace Kovrel::KVS::DB
