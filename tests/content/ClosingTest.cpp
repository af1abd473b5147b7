// An evening of opening and closing screens. Whatever one of them leaves behind, a texture, a listener or a tween, is a
// block of memory that is never given back.

#include "engine/gpu/Graphics.h"
#include "engine/run/Tween.h"
#include "io/ResourcesManager.h"
#include "support/Allocations.h"
#include "support/GameScene.h"
#include "view-shot/Samples.h"

using namespace engine;

namespace {

struct Closing : GameScene, testing::WithParamInterface<int> {
    static constexpr int Groups = 6;  // which run side by side

    static void OpenAndClose(const std::function<void()>& open) {
        auto controller = UIViewController::Instance();
        open();
        for (Frames(3); controller->GetView<BaseView>(); Frames(100)) {  // what was to happen some seconds later
            while (auto view = controller->GetView<BaseView>()) {
                controller->CloseView(view->ViewModel(), true);
                Frames(1);
            }
        }
        WaitForBackground(60);
    }
    // But for the list of what couldn't be fetched, which is kept.
    static std::pair<int64_t, size_t> BlocksAndTweens() {
        return {heldBlocks - int64_t(ResourcesManager::Instance->DownloadList().size()), Tweens::Count()};
    }
};

}  // namespace

// The first times fill what is shared and kept: glyphs, templates, pictures. Then all is as it was before.
TEST_P(Closing, LeavesNothingBehind) {
    Graphics::Resize(108, 192);  // nobody looks
    Graphics::DrawOnDemand(true);
    int number = 0;
    for (auto& [name, open] : ViewSamples()) {
        if (number++ % Groups != GetParam()) continue;
        bool asBefore = false;
        for (int times = 0; times < 10 && !asBefore; ++times) {
            auto before = BlocksAndTweens();
            OpenAndClose(open);
            asBefore = BlocksAndTweens() == before;
        }
        EXPECT_TRUE(asBefore) << name;
    }
}
INSTANTIATE_TEST_SUITE_P(Screens, Closing, testing::Range(0, Closing::Groups));
