/*
 * Checks that what code and content call by name can really be found: the styles of a sample page,
 * the icons, a title font for each language and the sounds. The fixture registers the types and
 * loads the style before a test opens a template. Meanwhile it gathers every main-thread message
 * that is more than a plain log line, and a test fails at its end if there was one, even when its
 * own expectations held.
 */
#include "core/SoundManager.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/file/Content.h"
#include "engine/file/Files.h"
#include "engine/gpu/Sprite.h"
#include "engine/run/Loop.h"
#include "engine/scene/Template.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Style.h"
#include "engine/ui/Ui.h"
#include "support/Testing.h"
#include "ui/FontManager.h"

using namespace engine;

namespace {

struct Look : testing::Test {
    void SetUp() override {
        // Listens before anything is loaded, so that a complaint about the style sheet itself
        // fails the test too.
        Log::AddMainListener(listener);
        RegisterUiTypes();
        RegisterTypes<FontManager, SoundManager, AudioSource>();
        Style::Load(Content::File("style/style.xml"));
    }
    void TearDown() override {
        // The reset comes first, so that what it complains of is still gathered. The listener
        // holds a pointer to this fixture and must be gone before the fixture is.
        Loop::Reset();
        Log::RemoveMainListener(listener);
        EXPECT_EQ(complaints, "");
    }
    std::string complaints;
    Log::Listener listener = [this](const std::string& text, const std::string&, LogType type) {
        if (type != LogType::Log) complaints += text + "\n";
    };
};

}  // namespace

TEST_F(Look, TheSamplePageFindsItsColoursLettersSpritesAndWidgets) {
    auto& canvas = SceneObject::CreateWith<RectTransform>("Canvas").AddComponent<Canvas>();
    // Nothing is expected here directly: a name that can't be found shows up as a complaint, which
    // TearDown turns into a failure.
    Template::Open("style/Sample.xml").Create(&canvas.GetRect());
    Loop::Step(0.02);
}

TEST_F(Look, EveryIconThatCodeNamesIsDrawn) {
    std::string names = Files::ReadText(ProjectFile("src/data/MainUIAtlas.h"));
    auto atlas = SpriteAtlas::ByName("main");
    int count = 0;
    for (auto& line : Split(names, "\n")) {
        // A line with one quoted name falls into three parts: what is before it, the name, and
        // what follows. Lines without quotes give one part and are passed over.
        auto parts = Split(line, "\"");
        if (parts.size() != 3) continue;
        EXPECT_TRUE(atlas->GetSprite(parts[1])) << parts[1];
        ++count;
    }
    // Without a fixed number the test would also pass if no line was recognised. Whoever adds or
    // removes an icon changes it here too.
    EXPECT_EQ(count, 70);
}

TEST_F(Look, EveryLanguageHasItsOwnLetters) {
    Template::Open("style/Managers.xml").Create();
    // Holds the fonts themselves, not their names. Two languages that share one title font leave a
    // single entry, and the sizes at the end differ.
    std::set<std::shared_ptr<Font>> titles;
    for (auto& language : Kovrel::KVS::Localization::LocalizationService::SupportLanguages()) {
        FontManager::SetLanguage(language.SystemLanguage);
        const FontInfo& set = FontManager::Instance->SelectedFont;
        ASSERT_TRUE(set.DefaultText && set.BoldText && set.TitleText);
        EXPECT_NE(set.BoldText->name.find("Bold"), std::string::npos);
        EXPECT_NE(set.TitleText->name.find("Title"), std::string::npos);
        titles.insert(set.TitleText);
    }
    EXPECT_EQ(titles.size(), Kovrel::KVS::Localization::LocalizationService::SupportLanguages().size());
}

TEST_F(Look, EverySoundThatTheGameNamesCanBePlayed) {
    SoundManager::Instance()->Play(SoundTag::Tick);  // before there is a scene
    Template::Open("style/Managers.xml").Create();
    SoundManager& sounds = *SoundManager::Instance();
    const char* tags[] = {SoundTag::CheckedOneRequirement,
                          SoundTag::CheckedAllRequirements,
                          SoundTag::SnapShotBtn,
                          SoundTag::BuyWithCash,
                          SoundTag::BuyWithGem,
                          SoundTag::Cash,
                          SoundTag::Cross,
                          SoundTag::Gem,
                          SoundTag::GoodChallenge,
                          SoundTag::GreatChallenge,
                          SoundTag::Item,
                          SoundTag::ParticipantChallenge,
                          SoundTag::Ticket,
                          SoundTag::TutorialComplete,
                          SoundTag::Tick,
                          SoundTag::VoteCorrect,
                          SoundTag::VoteInCorrect,
                          SoundTag::WonChallenge,
                          SoundTag::AfterVideo,
                          SoundTag::IncrementCoin,
                          SoundTag::IncrementScore,
                          SoundTag::PageButton,
                          SoundTag::NavigationButton,
                          SoundTag::NormalButton,
                          SoundTag::BgMusic,
                          SoundTag::LevelUp,
                          SoundTag::LevelUpReward,
                          SoundTag::NameChanged,
                          SoundTag::CurrencyBar,
                          SoundTag::ReviewButton,
                          SoundTag::SelectChallenge,
                          SoundTag::SelectShopItem};
    sounds.Play(SoundTag::Tick);
    // A manager fresh from the template is silent until CanPlaySound is set.
    EXPECT_FALSE(sounds.Source->IsPlaying());
    sounds.CanPlaySound = true;
    for (const char* tag : tags) {
        sounds.Play(tag, /*forcePlay*/ false);
        EXPECT_TRUE(sounds.Source->IsPlaying()) << tag;
        // Otherwise the next tag could pass on the sound of this one.
        sounds.Source->Stop();
    }
    sounds.PlayBackgroundMusic();
    EXPECT_TRUE(sounds.BgMusicSource->IsPlaying());
    sounds.CanPlaySound = false;
    // With sound switched off, the same call has to stop the music that is already running.
    sounds.PlayBackgroundMusic();
    EXPECT_FALSE(sounds.BgMusicSource->IsPlaying());
}
