#include "engine/base/Errors.h"
#include "engine/file/Files.h"
#include "engine/gpu/Texture.h"
#include "engine/play/ScriptPlayer.h"
#include "engine/run/Loop.h"
#include "engine/run/Tween.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/Ui.h"
#include "support/Screen.h"

using namespace engine;

namespace {

struct ScriptPlayerTest : ScreenTest {
    static std::string FailureOf(const std::string& script) {
        try {
            ScriptPlayer player(script, "steps");
            player.patience = 0.5;
            player.Run();
        } catch (const Error& e) {
            return e.what();
        }
        return "none";
    }
};

}  // namespace

TEST_F(ScriptPlayerTest, TapsTypesAndDragsAsAPlayerWould) {
    TestFolder folder;
    std::string heard;
    for (int i = 0; i < 3; ++i) {
        auto& card = Control<Button>("Card", {float(i) * 200, 0, 150, 150});
        Control<Button>("Buy", {10, 10, 100, 50}, &card.GetRect()).onClick +=
            [&heard, i] { heard += std::to_string(i); };
    }
    // It comes in from the side, and only then opens what the next step is about.
    Button& shop = Control<Button>("Shop", {-900, 400, 200, 100});
    InputField& name = Control<InputField>("Name", {0, 600, 400, 100});
    name.Owner().SetActive(false);
    shop.onClick += [&] { name.Owner().SetActive(true); };
    Tween::To([&] { return shop.GetRect().AnchoredPosition(); },
              [&](Vec2 at) { shop.GetRect().SetAnchoredPosition(at); }, Vec2(100, 400), 1);

    ScrollRect& list = Control<ScrollRect>("List", {500, 400, 400, 600});
    RectTransform& content = Control<Button>("Clothes", {0, -1000, 400, 1600}, &list.GetRect()).GetRect();
    list.content = &content;

    ScriptPlayer player(
        "# a visit\n"
        "tap Card[2]/Buy\n"
        "  tap Canvas/Card[3]\n"
        "\n"
        "tap Shop\r\n"
        "until Name\n"
        "tap Name\n"
        "type Zoe and Ann\\n\n"
        "drag List 0 300\n"
        "wait 0.5\n"
        "shot " +
            folder.File("new/screen.png"),
        "steps");
    player.Run();
    EXPECT_EQ(heard, "1");
    EXPECT_EQ(name.GetText(), "Zoe and Ann");
    EXPECT_FALSE(name.Focused());
    EXPECT_NEAR(content.AnchoredPosition().y, -700, 5);
    EXPECT_TRUE(Files::Exists(folder.File("new/screen.png")));
}

TEST_F(ScriptPlayerTest, TellsTheLineOfWhatCannotBeDone) {
    Control<Button>("Under", {0, 0, 100, 100});
    Control<Button>("Over", {0, 0, 500, 500});
    Control<Button>("Away", {5000, 0, 100, 100});
    Control<Button>("Hidden", {0, 0, 100, 100}).Owner().SetActive(false);
    const struct {
        const char *script, *failure;
    } cases[] = {{"wait 0\n\njump Over", "steps:3: there is no step \"jump\""},
                 {"tap", "steps:1: tap needs a name"},
                 {"wait long", "steps:1: wait needs a number of seconds"},
                 {"drag Over 10", "steps:1: drag needs a name and two distances"},
                 {"tap Over\ntap Under", "steps:2: Under is covered by Over"},
                 {"tap Away", "steps:1: Away is outside of the screen"},
                 {"until Hidden", "steps:1: there is no active Hidden"},
                 {"tap Over[2]", "steps:1: there is no active Over[2]"},
                 {"shot /dev/null/x.png", "steps:1: "}};
    for (auto& one : cases) EXPECT_TRUE(FailureOf(one.script).starts_with(one.failure)) << FailureOf(one.script);
}
