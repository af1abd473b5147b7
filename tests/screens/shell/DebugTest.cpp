// What developers see in their panel.

#include <thread>

#include "engine/base/Log.h"
#include "screens/shell/DebugView.h"
#include "services/StatisticsService.h"
#include "services/UserDataService.h"
#include "support/GameScene.h"

using namespace engine;

namespace {

struct Debug : GameScene {
    Ref<DebugView> view;
    Debug() {
        Open<DebugView>();
        view = UIViewController::Instance()->GetView<DebugView>();
        Frames(3);
    }
    void Press(std::string_view label) {
        for (auto& info : std::vector(view->ViewModel()->DebugButtonInfoList)) {
            if (!info.Text.starts_with(label)) continue;
            auto* item = dynamic_cast<DebugButton*>(view->ButtonListView->GetShown(0));
            item->Label->SetText(info.Text);
            return info.Action(*item->Button);
        }
        FAIL() << label;
    }
    std::string Last() { return view->ViewModel()->Logs.empty() ? "" : view->ViewModel()->Logs.back()->Text(); }
};

}  // namespace

TEST_F(Debug, EveryLineOfTheLogIsKeptFromAnyThread) {
    Press("Clear Log");
    Log::Warning("careful");
    EXPECT_EQ(Last(), "<color=#FFEB04FF>careful</color>");
    std::thread([] { Log::Error("broken"); }).join();
    EXPECT_EQ(view->ViewModel()->Logs.size(), 1u);
    Frames(3);
    EXPECT_EQ(Last(), "<color=#FF0000FF>broken</color>");
    Press("Stop Log");
    Log::Line("unheard");
    EXPECT_EQ(view->ViewModel()->Logs.size(), 2u);
    Press("Start Log");
    for (int i = 0; i < 1100; ++i) Log::Line(std::to_string(i));
    EXPECT_EQ(Last(), "<color=#FFFFFFFF>1099</color>");
    EXPECT_LE(view->ViewModel()->Logs.size(), 1000u);
    EXPECT_LE(view->DebugElementListAdapter->Data.Count(), 1000);
}

TEST_F(Debug, EveryButtonDoesSomethingWithoutAFault) {
    ServiceManager::Instance()->StatisticsService->Init();
    for (auto& info : std::vector(view->ViewModel()->DebugButtonInfoList)) {
        // They would throw, start the game over or forget what was logged.
        std::string first = info.Text.substr(0, info.Text.find(' '));
        if (first == "Log" || info.Text.starts_with("Toggle All") || info.Text.ends_with(" Log")) continue;
        EXPECT_NO_THROW(Press(info.Text)) << info.Text;
        Frames(2);
    }
    for (auto& line : view->ViewModel()->Logs)
        EXPECT_EQ(line->Text().find("FF0000FF"), std::string::npos) << line->Text();
    EXPECT_EQ(ServiceManager::Instance()->UserDataService->UserData->InBoxObjectList.size(), 3u);
}

TEST_F(Debug, ALineOpensToItsWholeHeight) {
    auto& list = *view->DebugElementListAdapter;
    auto row = std::make_shared<LogElementViewModel>();
    row->SetText("one\ntwo\nthree\nfour\nfive\nsix\nseven\neight");
    list.SetItem({row});
    Frames(2);
    auto tap = [&] { list.GetIfVisible(0)->LogElementView->ExpandBtn->Click(); };
    float before = list.GetIfVisible(0)->root->Height();
    tap();
    Frames(1);
    EXPECT_GT(row->ExpandedAmount, 0);
    tap();  // ends the first motion at once
    EXPECT_EQ(row->ExpandedAmount, 1);
    EXPECT_GT(list.GetIfVisible(0)->root->Height(), before * 2);
    Frames(8);
    EXPECT_EQ(row->ExpandedAmount, 0);
    EXPECT_NEAR(list.GetIfVisible(0)->root->Height(), before, 0.1f);
}
