#include "engine/gpu/Graphics.h"
#include "engine/run/Tween.h"
#include "support/GameScene.h"
#include "view-shot/Samples.h"

using namespace engine;

// A screen that still lives after it was closed goes on counting, loading and paying.
TEST_F(GameScene, ContestScreensAreGoneOnceTheyAreClosed) {
    Graphics::Resize(135, 240);
    ViewSampleMap samples;
    AddContestSamples(samples);
    auto controller = UIViewController::Instance();
    Frames(100);
    size_t tweens = Tweens::Count();
    for (auto& [name, open] : samples) {
        open();
        Frames(30);
        std::vector<std::weak_ptr<BaseViewModel>> closed;
        while (auto view = controller->GetView<BaseView>()) {
            closed.push_back(view->ViewModel());
            controller->CloseView(view->ViewModel(), true);
            Frames(20);
        }
        Frames(100);  // what was to happen some seconds later
        EXPECT_FALSE(closed.empty()) << name;
        for (auto& one : closed) EXPECT_TRUE(one.expired()) << name;
        EXPECT_EQ(Tweens::Count(), tweens) << name;
    }
}
