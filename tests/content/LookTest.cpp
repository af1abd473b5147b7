#include "engine/base/Log.h"
#include "engine/file/Content.h"
#include "engine/run/Loop.h"
#include "engine/scene/Template.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Style.h"
#include "engine/ui/Ui.h"
#include "support/Testing.h"

using namespace engine;

TEST(Look, TheSamplePageFindsItsColoursLettersSpritesAndWidgets) {
    std::string complaints;
    Log::Listener listener = [&](const std::string& text, const std::string&, LogType type) {
        if (type != LogType::Log) complaints += text + "\n";
    };
    Log::AddMainListener(listener);
    RegisterUiTypes();
    Style::Load(Content::File("style/style.xml"));
    auto& canvas = SceneObject::CreateWith<RectTransform>("Canvas").AddComponent<Canvas>();
    Template::Open("style/Sample.xml").Create(&canvas.GetRect());
    Loop::Step(0.02);
    Loop::Reset();
    Log::RemoveMainListener(listener);
    EXPECT_EQ(complaints, "");
}
