/*
 * Makes each view template, opens each sample screen and compares one popup with a stored picture,
 * all inside a room that the fixture opens on a temporary player folder and closes again. Warnings
 * and errors gather in one string, which a test takes and empties after each template or sample,
 * so that a failure names the one that caused it. The last test needs no room: it holds the
 * guide's example against the real files.
 */
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/file/Content.h"
#include "engine/file/Files.h"
#include "engine/gpu/Graphics.h"
#include "engine/run/Loop.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Template.h"
#include "engine/ui/Pointers.h"
#include "engine/ui/Selectable.h"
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
        // Added after the room is open, so that messages from opening it aren't blamed on the
        // first view.
        Log::AddMainListener(listener);
    }
    ~Views() override {
        CloseRoom();
        Log::RemoveMainListener(listener);
    }
    // Hands over the text and leaves it empty, so that the next call tells only what came since.
    std::string Complaints() { return std::exchange(complaints, {}); }
    // Controls that a finger reaches, but nowhere with all of a square of that side. What is half scrolled out can
    // come.
    static std::string TooSmallToTouch(float side) {
        std::string names;
        auto check = [&](SceneObject& object) {
            auto* control = object.GetComponent<Selectable>();
            if (!object.Active() || !control || !control->Running()) return object.Active();
            Rect area = control->GetRect().ScreenRect();
            for (auto* at = control->GetRect().ParentRect(); at; at = at->ParentRect()) {
                Rect seen = area.Intersect(at->ScreenRect());
                // Only a mask or the outermost rectangle hides what lies beyond it. A control that
                // loses more than a tenth of a pixel to one of them is passed over.
                bool cuts = at->GetComponent<Mask>() || !at->ParentRect();
                if (cuts && (seen.width < area.width - 0.1f || seen.height < area.height - 0.1f)) return true;
            }
            auto isHit = [&](Vec2 place) {
                Component* hit = nullptr;
                // A control that takes clicks is tried with a click, another with a drag. If the
                // handler found belongs to a different object, the place counts as missed.
                auto kind =
                    control->PointerKinds() & PointerHandler::Click ? PointerHandler::Click : PointerHandler::Drag;
                Pointers::HandlerAt(Canvas::HitAll(place), kind, &hit);
                return hit == control;
            };
            // The side is in canvas units and is scaled to the screen here. For 84 the corners lie
            // 84 / 2 - 1 = 41 units from the centre, one unit inside the square.
            float unit = control->GetRect().GetCanvas()->Scale(), reach = (side / 2 - 1) * unit;
            bool isReached = false;
            // A control 100 units wide has its middle at 50, and 50 mod 24 is 2, so the columns
            // are at 2, 26, 50, 74 and 98.
            Vec2 step(24 * unit), rest = glm::mod(area.Size() / 2.f, step);  // so that one is the middle
            for (float x = area.x + rest.x; x < area.XMax(); x += step.x) {
                for (float y = area.y + rest.y; y < area.YMax(); y += step.y) {
                    if (!isHit({x, y})) continue;
                    isReached = true;
                    if (isHit({x - reach, y - reach}) && isHit({x - reach, y + reach}) &&
                        isHit({x + reach, y - reach}) && isHit({x + reach, y + reach}))
                        return true;
                }
            }
            // A control that was hit nowhere, for instance because another covers it, isn't named.
            if (isReached) names += object.GetTransform().Parent()->Owner().name + "/" + object.name + "\n";
            return true;
        };
        for (Canvas* canvas : Canvas::All()) canvas->Owner().Walk(check);
        return names;
    }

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
    // Keeps the test from passing when the folder is empty or has moved.
    EXPECT_GT(count, 10);
}

// Popups queue, and open in their layer, only when their description says so too.
TEST_F(Views, TheirDescriptionsTellTheirKind) {
    for (const TypeInfo* type : TypeInfo::All()) {
        // Types without a create function can't be made here, so there is no object to compare.
        if (!type->create || !type->Is<BaseView>()) continue;
        auto view = type->create();
        // The cast asks the C++ class, Is asks the registered description. A base that is missing
        // from the description makes the two differ.
        EXPECT_EQ(dynamic_cast<IPopupView*>(view.get()) != nullptr, type->Is<IPopupView>()) << type->name;
        EXPECT_EQ(dynamic_cast<IHUDView*>(view.get()) != nullptr, type->Is<IHUDView>()) << type->name;
        EXPECT_EQ(dynamic_cast<IDebugView*>(view.get()) != nullptr, type->Is<IDebugView>()) << type->name;
    }
}

TEST_F(Views, EverySampleOpensWithoutAComplaintAndCanBeTouched) {
    Graphics::Resize(108, 192);  // nobody looks at them here
    for (auto& [name, open] : ViewSamples()) {
        open();
        // One second of game time in ten frames, so that the screen can settle before it is
        // measured.
        for (int frame = 0; frame < 10; ++frame) Loop::Step(0.1);
        EXPECT_TRUE(UIViewController::Instance()->GetView<BaseView>()) << name;
        EXPECT_EQ(TooSmallToTouch(84), "") << name;
        for (auto& open : UIViewController::Instance()->GetViewList<BaseView>()) {
            if (open) UIViewController::Instance()->CloseView(open->ViewModel(), true);
        }
        for (int frame = 0; frame < 10; ++frame) Loop::Step(0.1);
        // Read after closing, so that complaints from opening, running and closing all count
        // against this sample.
        EXPECT_EQ(Complaints(), "") << name;
    }
}

TEST_F(Views, APopupLooksAsItWasDrawn) {
    ViewSamples().at("PopupView")();
    for (int frame = 0; frame < 10; ++frame) Loop::Step(0.1);
    // The picture belongs to the fixture's size of 540 by 960; another size there needs a new
    // picture.
    EXPECT_TRUE(LooksLike(*ReadScreen(), "tests/content/pictures/popup.png"));
}

// Who follows the guide writes what works.
TEST(Guide, ShowsTheExampleAsItIs) {
    std::string guide = Files::ReadText(ProjectFile("content/README.md"));
    for (const char* file :
         {"content/views/ExampleView.xml", "src/screens/shell/ExampleView.h", "src/screens/shell/ExampleView.cpp"}) {
        for (auto& line : Split(Files::ReadText(ProjectFile(file)), "\n")) {
            // Comments and directives are skipped only at the start of a line; an indented comment
            // must be in the guide too. Each line is sought by itself with four spaces before it,
            // so the order isn't checked.
            if (line.empty() || line.starts_with("//") || line.starts_with("#") || line.starts_with("<!--")) continue;
            EXPECT_NE(guide.find("    " + line + "\n"), std::string::npos) << line;
        }
    }
}
