/*
 * Checks how a text gets its font: the language picks a set from the manager's InfoList, and the
 * name of the font the text already has picks the plain, bold or title one within it. The fonts
 * differ only by name, which is all that is compared.
 */
#include "ui/FontManager.h"

#include "engine/run/Loop.h"
#include "engine/ui/Text.h"
#include "engine/ui/Ui.h"
#include "support/Testing.h"

using namespace engine;

namespace {

std::shared_ptr<Font> Named(const std::string& name) {
    return std::make_shared<Font>(name, std::vector<std::string>{"NotoSans-Regular.ttf"});
}
// Set("Latin", ...) holds Latin, LatinBold and LatinTitle, in that order.
FontInfo Set(const std::string& name, std::vector<::SystemLanguage> languages) {
    return {std::move(languages), Named(name), Named(name + "Bold"), Named(name + "Title")};
}

}  // namespace

TEST(FontManager, TextsKeepTheirKindInTheFontsOfTheLanguage) {
    RegisterUiTypes();
    auto& manager = SceneObject::CreateWith<RectTransform>("Fonts").AddComponent<FontManager>();
    EXPECT_EQ(FontManager::Instance.Get(), &manager);
    // InfoList is still empty here, and the index has to stay at 0.
    FontManager::SetLanguage(::SystemLanguage::English);
    EXPECT_EQ(manager.SelectedLanguage, 0);
    // Two sets claim ChineseTraditional; the first one wins, so "Late" must never show up.
    manager.InfoList = {Set("Latin", {::SystemLanguage::English}),
                        Set("Chinese", {::SystemLanguage::ChineseTraditional}),
                        Set("Late", {::SystemLanguage::ChineseTraditional})};

    auto& view = SceneObject::CreateWith<RectTransform>("View");
    auto& hidden = SceneObject::CreateWith<RectTransform>("Hidden", &view.GetTransform());
    Text& own = view.AddComponent<Text>();
    Text& below = hidden.AddComponent<Text>();
    hidden.SetActive(false);
    // Title beats bold, case matters ("bold title" counts as plain), and a language in no set
    // falls back to the first set, even right after Chinese.
    struct {
        const char *own, *below;
        ::SystemLanguage language;
        const char *newOwn, *newBelow;
    } cases[] = {
        {"Any", "BoldTitle", ::SystemLanguage::ChineseTraditional, "Chinese", "ChineseTitle"},
        {"extra-Bold", "bold title", ::SystemLanguage::ChineseTraditional, "ChineseBold", "Chinese"},
        {"Title", "Bold", ::SystemLanguage::Portuguese, "LatinTitle", "LatinBold"},
    };
    for (auto& one : cases) {
        own.SetFont(Named(one.own));
        below.SetFont(Named(one.below));
        FontManager::SetLanguage(one.language);
        // Only own is passed in, yet the text on the hidden child has to have changed as well.
        FontManager::SetFont(own);
        EXPECT_EQ(own.GetFont()->name, one.newOwn);
        EXPECT_EQ(below.GetFont()->name, one.newBelow);
    }
    Loop::Reset();
}
