#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/file/Content.h"
#include "engine/file/Files.h"
#include "engine/gpu/Graphics.h"
#include "engine/run/Loop.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Template.h"
#include "services/ServiceManager.h"
#include "support/Pictures.h"
#include "ui/view/UIViewController.h"
#include "view-shot/Room.h"
#include "view-shot/Samples.h"

using namespace engine;

namespace {

struct Views : testing::Test {
    Views() {
        Graphics::Resize(540, 960);
        OpenRoom(folder.File("player"));
        Log::AddMainListener(listener);
    }
    ~Views() override {
        CloseRoom();
        Log::RemoveMainListener(listener);
    }
    std::string Complaints() { return std::exchange(complaints, {}); }

    TestFolder folder;
    std::string complaints;
    Log::Listener listener = [this](const std::string& text, const std::string&, LogType type) {
        if (type != LogType::Log) complaints += text + "\n";
    };
};

}  // namespace

// A member, sprite, colour, font or file that a designer misspelt is told with its file and line.
TEST_F(Views, EveryTemplateCanBeMade) {
    SceneObject& hidden = SceneObject::CreateWith<RectTransform>("Hidden");
    hidden.SetActive(false);
    std::filesystem::path views = Content::File("views");
    int count = 0;
    for (auto& file : std::filesystem::recursive_directory_iterator(views)) {
        if (file.path().extension() != ".xml") continue;
        std::string name = "views/" + std::filesystem::relative(file.path(), views).generic_string();
        EXPECT_NO_THROW(Template::Open(name).Create(&hidden.GetTransform())) << name;
        EXPECT_EQ(Complaints(), "") << name;
        ++count;
    }
    EXPECT_GT(count, 10);
}

// Popups queue, and open in their layer, only when their description says so too.
TEST_F(Views, TheirDescriptionsTellTheirKind) {
    for (const TypeInfo* type : TypeInfo::All()) {
        if (!type->create || !type->Is<BaseView>()) continue;
        auto view = type->create();
        EXPECT_EQ(dynamic_cast<IPopupView*>(view.get()) != nullptr, type->Is<IPopupView>()) << type->name;
        EXPECT_EQ(dynamic_cast<IHUDView*>(view.get()) != nullptr, type->Is<IHUDView>()) << type->name;
        EXPECT_EQ(dynamic_cast<IDebugView*>(view.get()) != nullptr, type->Is<IDebugView>()) << type->name;
    }
}

TEST_F(Views, EverySampleOpensWithoutAComplaint) {
    Graphics::Resize(108, 192);  // nobody looks at them here
    for (auto& [name, open] : ViewSamples()) {
        open();
        for (int frame = 0; frame < 10; ++frame) Loop::Step(0.1);
        auto view = UIViewController::Instance()->GetView<BaseView>();
        ASSERT_TRUE(view) << name;
        UIViewController::Instance()->CloseView(view->ViewModel(), true);
        for (int frame = 0; frame < 10; ++frame) Loop::Step(0.1);
        EXPECT_EQ(Complaints(), "") << name;
    }
}

TEST_F(Views, APopupLooksAsItWasDrawn) {
    ViewSamples().at("PopupView")();
    for (int frame = 0; frame < 10; ++frame) Loop::Step(0.1);
    EXPECT_TRUE(LooksLike(*ReadScreen(), "tests/content/pictures/popup.png"));
}

// Who follows the guide writes what works.
TEST(Guide, ShowsTheExampleAsItIs) {
    std::string guide = Files::ReadText(ProjectFile("content/README.md"));
    for (const char* file :
         {"content/views/ExampleView.xml", "src/screens/shell/ExampleView.h", "src/screens/shell/ExampleView.cpp"}) {
        for (auto& line : Split(Files::ReadText(ProjectFile(file)), "\n")) {
            if (line.empty() || line.starts_with("//") || line.starts_with("#") || line.starts_with("<!--")) continue;
            EXPECT_NE(guide.find("    " + line + "\n"), std::string::npos) << line;
        }
    }
}
