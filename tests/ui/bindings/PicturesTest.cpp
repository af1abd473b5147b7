/*
 * Checks what an icon and a photo show once their bindings are given a path: a sprite from the
 * atlas, a picture fetched from a scripted server, or nothing. The fixture points the resources
 * manager at that server and at a test folder, and both bindings report into one shared string. A
 * test hands out paths, then steps the loop until widths, visibility and reports match. A served
 * picture is as wide as its path is long, so the expected numbers tell which request won.
 */
#include "core/util/ImageExtensions.h"
#include "data/MainUIAtlas.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/file/Files.h"
#include "engine/gpu/PictureFiles.h"
#include "engine/run/Loop.h"
#include "engine/ui/Ui.h"
#include "io/ResourcesManager.h"
#include "support/ScriptedServer.h"
#include "support/Testing.h"
#include "ui/binding/ImageBindAction.h"
#include "ui/binding/RawImageBindAction.h"
#include "ui/widget/AtlasManager.h"

using namespace engine;

namespace {

// As wide as its path is long, so that a picture tells where it comes from.
std::string PictureOf(const std::string& path) {
    // "Images/a.png" has 12 characters and becomes a picture 12 pixels wide and 1 high, with four
    // bytes for each pixel.
    int width = int(path.size());
    std::vector<uint8_t> pixels(path.size() * 4, 200), bytes;
    bytes = path.find(".jpg") != path.npos ? WriteJpeg(width, 1, pixels, 90) : WritePng(width, 1, pixels, true);
    return {bytes.begin(), bytes.end()};
}

struct Pictures : testing::Test {
    // The server's handler counts this down, so it is declared before the server and outlives it.
    // Only paths with "lost" reach the decrement, because && stops at the first false condition;
    // the third such request is answered.
    std::atomic<int> lost = 2;  // requests whose connection breaks
    TestFolder folder;
    ScriptedServer server{[this](const ScriptedServer::Connection& to, const std::string& path, const std::string&) {
        // The delay gives a request made later the time to overtake this one.
        if (path.find("slow") != path.npos) std::this_thread::sleep_for(std::chrono::milliseconds(40));
        if (path.find("lost") != path.npos && lost-- > 0) return false;
        if (path.find("missing") != path.npos) {
            to.Answer("404 Not Found", "", "");
        } else {
            // Dropping the leading slash makes the width match the path as a binding is given it:
            // "/Images/a.png" still yields 12. A broken picture arrives with status 200, so the
            // status alone doesn't reveal it.
            to.Answer("200 OK", "", path.find("broken") != path.npos ? "no picture" : PictureOf(path.substr(1)));
        }
        return true;
    }};
    ResourcesManager& resources = SceneObject::Create("Resources").AddComponent<ResourcesManager>();
    Image& image = SceneObject::CreateWith<RectTransform>("Icon").AddComponent<Image>();
    RawImage& photo = SceneObject::CreateWith<RectTransform>("Photo").AddComponent<RawImage>();
    ImageBindAction images;
    RawImageBindAction photos;
    std::string shown, log;
    Log::Listener listener = [this](const std::string& text, const std::string&, LogType type) {
        // Plain messages are dropped, so a text found in the log was written with another type.
        if (type != LogType::Log) log += text + "\n";
    };

    Pictures() {
        resources.SourcePath = server.Url("/");
        resources.SavePath = folder.File("save/");
        auto& atlases = SceneObject::Create("Atlases").AddComponent<AtlasManager>();
        atlases.MainUIAtlas = std::make_shared<SpriteAtlas>(Texture2D::White());
        // The only sprite is 2 wide, hence the "2" wherever a test asks for "gems".
        atlases.MainUIAtlas->Add(MainUIAtlas::Gems, {0, 0, 2, 1});
        Log::AddMainListener(listener);
    }
    ~Pictures() override {
        // The listener captures this, so it has to be off the log before the fixture goes.
        Log::RemoveMainListener(listener);
        Loop::Reset();
    }

    // Both controls append to the same string, so two reports of one path read "path;path;".
    auto Shown() {
        return [this](const Value&, const Value& path) { shown += path.ToText() + ";"; };
    }
    // Frames until both look like that and have told it, and some more in which nothing else may happen.
    void Until(const std::string& icon, const std::string& photo, const std::string& told) {
        // Matching frames are added up and need not follow each other; eight of them end the loop,
        // or 5000 frames if the match never comes. The checks behind the loop look once more, so a
        // late change or an extra report still fails. The parameter photo hides the member of that
        // name, but Photo() reads the control.
        auto done = [&] { return Icon() == icon && Photo() == photo && shown == told; };
        for (int frames = 0, after = 0; after < 8 && frames < 5000; ++frames) {
            after += done() ? 1 : 0;
            Loop::Step(0.016);
            // The step moves only the loop's time by 0.016; the server and the pool need real
            // time, which the wait and the sleep give them.
            WaitForPool();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        EXPECT_EQ(Icon(), icon);
        EXPECT_EQ(Photo(), photo);
        // Emptying the string lets the next call see new reports only.
        EXPECT_EQ(std::exchange(shown, ""), told);
    }
    // The width of the picture, and whether the control is visible.
    std::string Icon() const { return Seen(image.GetSprite() ? image.GetSprite()->Area().width : 0, image); }
    std::string Photo() const { return Seen(photo.GetTexture() ? float(photo.GetTexture()->Width()) : 0, photo); }
    // Gives texts such as "12", "none" or "none hidden": a width of 0 reads "none", and an alpha
    // of 0 adds " hidden".
    static std::string Seen(float width, const Graphic& control) {
        return (width > 0 ? std::to_string(int(width)) : "none") + (control.Alpha() > 0 ? "" : " hidden");
    }
};

TEST_F(Pictures, ComeFromTheAtlasTheAssetHostAndAddresses) {
    struct Case {
        std::string path, icon, photo, name;
        std::string shown;  // the calls of both
    };
    std::string address = server.Url("/far/look.png");
    // Each % becomes the path of its row. A picture that fails hides the icon in both formats but
    // the photo only as .jpg; the failing .png rows expect one report, the .jpg rows none. The
    // address leads to "far/look.png", which has 12 characters too.
    for (const Case& c : std::vector<Case>{
             {"", "none", "none", "", ""},
             {"gems", "2", "none", "gems", ""},
             {"nowhere", "none", "none", "", ""},
             {"Images/a.png", "12", "12", "Images/a.png", "%;%;"},
             {"Images/b.jpg", "12", "12", "Images/b.jpg", "%;%;"},
             {address, "12", "12", "/far/look.png", "%;%;"},
             {"Images/missing.png", "none hidden", "none", "", "%;"},
             {"Images/broken.png", "none hidden", "none", "", "%;"},
             {"Images/broken.jpg", "none hidden", "none hidden", "", ""},
             {"../secret.png", "none hidden", "none", "", "%;"},
             {"/etc/secret.jpg", "none hidden", "none hidden", "", ""},
         }) {
        SCOPED_TRACE(c.path);
        // A failed row leaves controls hidden, so registration and alpha are put back before the
        // next one.
        images.OnUnRegister(image);
        photos.OnUnRegister(photo);
        image.SetAlpha(1);
        photo.SetAlpha(1);
        images.OnValueChanged(image, c.path, Shown());
        photos.OnValueChanged(photo, c.path, Shown());
        Until(c.icon, c.photo, Replace(c.shown, "%", c.path));
        EXPECT_EQ(image.GetSprite() ? image.GetSprite()->name : "", c.name);
    }
    EXPECT_FALSE(resources.Exists("Images/broken.png")) << "fetched again the next time";
    // A good download is kept in the save folder under its own relative path.
    EXPECT_TRUE(Files::Exists(resources.SavePath + "Images/a.png"));
    EXPECT_NE(log.find("User Image instead of RawTexture"), log.npos);
}

// Cells of a list are told a new picture while the last one is still on its way.
TEST_F(Pictures, OnlyTheLastOneAskedForIsShown) {
    auto ask = [&](const std::string& path) {
        images.OnValueChanged(image, path, Shown());
        photos.OnValueChanged(photo, path, Shown());
    };
    // No frame runs between the two requests, and the first is answered late. "Images/22.png" has
    // 13 characters; the slow picture would show 16.
    ask("Images/slow1.png");
    ask("Images/22.png");
    Until("13", "13", "Images/22.png;Images/22.png;");

    // A slow picture, one that was fetched before and a .jpg. First "gems" replaces the request,
    // then unregistering ends it; both times the old request must neither show nor report.
    for (std::string path : {"Images/slow333.png", "Images/22.png", "Images/1.jpg"}) {
        SCOPED_TRACE(path);
        ask(path);
        ask("gems");
        Until("2", "none hidden", "");
        ask(path);
        images.OnUnRegister(image);
        photos.OnUnRegister(photo);
        Until("none hidden", "none hidden", "");
    }
}

TEST_F(Pictures, ComeOnceTheNetworkIsBack) {
    // The two broken connections may fall on either path, and no path is asked for again here, so
    // the pictures can only come from retries. The alphas add up to 2 once both controls are fully
    // visible.
    images.OnValueChanged(image, "Images/lost.png", Shown());
    photos.OnValueChanged(photo, "Images/lost2.png", Shown());
    for (int frames = 0; frames < 1000 && image.Alpha() + photo.Alpha() < 2; ++frames) {
        Loop::Step(0.016);
        WaitForPool();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    EXPECT_EQ(Icon() + " " + Photo(), "15 16");
}

TEST_F(Pictures, APhotoThatIsShownIsNotLoadedAgain) {
    photos.OnValueChanged(photo, "Images/a.png");
    Until("none", "12", "");
    auto texture = photo.GetTexture();
    // Asking for the shown path again expects no report, and an empty path leaves the photo in
    // place. Comparing the pointers proves that it is the same texture and not an equal one loaded
    // anew.
    photos.OnValueChanged(photo, "Images/a.png", Shown());
    photos.OnValueChanged(photo, "");
    Until("none", "12", "");
    EXPECT_EQ(photo.GetTexture(), texture);
}

TEST_F(Pictures, TheFirstAtlasesStay) {
    // The second manager is gone after one step, which its Ref tells by turning false, while
    // Instance stays with the one from the fixture.
    Ref<AtlasManager> first = AtlasManager::Instance,
                      second = &SceneObject::Create("More").AddComponent<AtlasManager>();
    Loop::Step(0.016);
    EXPECT_TRUE(first && AtlasManager::Instance == first);
    EXPECT_FALSE(second);
}

TEST_F(Pictures, TakeTheirOwnShape) {
    using namespace CoreExtensions;
    image.SetSprite(std::make_shared<Sprite>(Texture2D::White(), Rect{0, 0, 200, 100}));
    struct Case {
        ImageAnchor anchor;
        Vec2 size;
    };
    // The sprite is 200 x 100. A height of 50 halves it to 100 x 50, a width of 50 quarters it to
    // 50 x 25, and NONE ignores the 50.
    for (auto [anchor, size] : {Case{ImageAnchor::HEIGHT, {100, 50}}, Case{ImageAnchor::WIDTH, {50, 25}},
                                Case{ImageAnchor::NONE, {200, 100}}}) {
        ImageExtensions::SetNativeSize(image, anchor, 50);
        EXPECT_EQ(image.GetRect().Size(), size);
    }
}

}  // namespace
