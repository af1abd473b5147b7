// The game's voice: screens name what happened, and the sound of that name is played. Also the music, while the player
// wants any. Stands in the first scene; the settings and the loading screen switch it.
#pragma once

#include "engine/media/Audio.h"

// The recordings by name.
struct SoundInfo {
    engine::OrderedMap<std::string, std::shared_ptr<engine::AudioClip>> InfoList;
    static void Describe(engine::TypeBuilder<SoundInfo>& type);
    // All files of a folder of the game's content, each under its own name.
    static std::shared_ptr<SoundInfo> ByName(std::string_view folder);
};

struct SoundTag {
    static constexpr const char *CheckedOneRequirement = "CheckedOneRequirement",
                                *CheckedAllRequirements = "CheckedAllRequirements", *SnapShotBtn = "SnapShotBtn",
                                *BuyWithCash = "BuyWithCash", *BuyWithGem = "BuyWithGem", *Cash = "Cash",
                                *Cross = "Cross", *Gem = "Gem", *GoodChallenge = "GoodChallenge",
                                *GreatChallenge = "GreatChallenge", *Item = "Item",
                                *ParticipantChallenge = "ParticipantChallenge", *Ticket = "Ticket",
                                *TutorialComplete = "TutorialComplete", *Tick = "Tick", *VoteCorrect = "VoteCorrect",
                                *VoteInCorrect = "VoteInCorrect", *WonChallenge = "WonChallenge",
                                *AfterVideo = "AfterVideo", *IncrementCoin = "Increment_coin",
                                *IncrementScore = "Increment_score", *PageButton = "PageButton",
                                *NavigationButton = "NavigationButton", *NormalButton = "NormalButton",
                                *BgMusic = "BackgroundMusic", *LevelUp = "LevelUp", *LevelUpReward = "LevelUpReward",
                                *NameChanged = "NameChanged", *CurrencyBar = "CurrencyBar",
                                *ReviewButton = "ReviewButton", *SelectChallenge = "SelectChallenge",
                                *SelectShopItem = "SelectShopItem";
};

class SoundManager : public engine::Component {
    DESCRIBED(SoundManager)
public:
    // The one of the scene; without a scene one that stays silent.
    static SoundManager* Instance();

    bool CanPlaySound = false;
    std::shared_ptr<::SoundInfo> SoundInfo;
    engine::Ref<engine::AudioSource> Source, BgMusicSource;
    const auto& ClipDic() const { return SoundInfo->InfoList; }

    // Over whatever sounds already; without `forcePlay` only into silence. Unknown names stay silent.
    void Play(std::string_view tag, bool forcePlay = true);
    // Starts or stops the music, as CanPlaySound says.
    void PlayBackgroundMusic();

    void OnCreated() override;
};
