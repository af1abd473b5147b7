// An evening of opening and closing screens. Whatever one of them leaves behind, a texture, a listener or a tween, is a
// block of memory that is never given back.

#include "engine/gpu/Graphics.h"
#include "engine/run/Tween.h"
#include "support/Allocations.h"
#include "support/GameScene.h"
#include "view-shot/Samples.h"

using namespace engine;

TEST_F(GameScene, ScreensThatAreClosedLeaveNothingBehind) {
    constexpr int Times = 100;
    Graphics::Resize(108, 192);  // nobody looks
    Graphics::DrawOnDemand(true);
    auto controller = UIViewController::Instance();
    auto openAndClose = [&](const std::function<void()>& open, int times) {
        for (; times > 0; --times) {
            open();
            Frames(3);
            while (auto view = controller->GetView<BaseView>()) {
                controller->CloseView(view->ViewModel(), true);
                Frames(1);
            }
        }
        Frames(200);  // what was to happen some seconds later
    };
    for (auto& [name, open] : ViewSamples()) {
        openAndClose(open, 5);  // what is kept on purpose is there from now on
        size_t tweens = Tweens::Count();
        int64_t memory = heldBlocks;
        openAndClose(open, Times);
        EXPECT_EQ(Tweens::Count(), tweens) << name;
        EXPECT_LT(heldBlocks - memory, Times) << name;
    }
}
