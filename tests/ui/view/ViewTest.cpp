/*
 * Runs screens through UIViewController and checks the order in which views, models and callbacks
 * hear of opening, ticking and closing, and also popup queues, child views, reading ahead and time
 * texts. The fixture builds the layers and managers in a small scene and puts hidden templates of
 * the test's own views in the pool. The trace types write each event into one shared text, which
 * is emptied whenever it is read, so an expectation covers just what happened since the last
 * reading. Parts of opening and closing wait for a Loop::Step, so the steps between expectations
 * matter.
 */
#include "core/ProjectPath.h"
#include "core/Settings.h"
#include "core/binding/BindingManager.h"
#include "data/LocalizationService.h"
#include "engine/file/Content.h"
#include "engine/file/Files.h"
#include "engine/run/Loop.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Pointers.h"
#include "engine/ui/Style.h"
#include "game/GameManager.h"
#include "services/ServiceManager.h"
#include "services/TimeManager.h"
#include "support/Testing.h"
#include "ui/ViewTypes.h"
#include "ui/effect/UIEffectManager.h"
#include "ui/view/LoadingView.h"
#include "ui/view/PopupView.h"
#include "ui/view/SpawnPool.h"
#include "ui/view/StartLoader.h"
#include "ui/view/UIViewController.h"

using namespace engine;
using Kovrel::KVS::Localization::LocalizationService;

namespace {

std::string said;
void Say(const std::string& what) {
    said += what + "\n";
}
// Reading empties the text, so a bare Said() drops the lines a test doesn't care about.
std::string Said() {
    return std::exchange(said, {});
}

struct TraceModel : BaseViewModel {
    void OnViewShowing() override { Say("model: showing"); }
    void OnViewShowed() override { Say("model: showed"); }
    void OnViewUpdate() override { Say("model: tick"); }
    // Logs before the base class closes anything, so this line comes ahead of all that the closing
    // sets off.
    void Close() override {
        Say("model: close");
        BaseViewModel::Close();
    }
};
struct TraceView : UIView<TraceModel> {
    void Init() override { Say("view: init"); }
    // Logs after the base class is done, so the open callbacks and finish-init actions stand
    // before "view: finished".
    void FinishInit() override {
        UIView::FinishInit();
        Say("view: finished");
    }
};
struct FadingView : TraceView {};

struct AnyModel : BaseViewModel {};
// As a singleton view it isn't opened a second time, and it closes when another one such as
// ProfileView opens.
struct HomeView : UIView<AnyModel>, ISingletonView {};
struct ProfileView : UIView<AnyModel>, ISingletonView {};
struct RewardView : UIView<AnyModel>, IPopupView {
    DESCRIBED(RewardView)
};
// The marker makes this view count as a popup, so it waits in the same queue as PopupView.
void RewardView::Describe(TypeBuilder<RewardView>& type) {
    type.Base<UIView<AnyModel>>().Marker<IPopupView>();
}

struct ViewTest : testing::Test {
    TestFolder folder;

    ViewTest() {
        ProjectPath::SetFolders(folder.File("save"), folder.File("content"));
        Settings::Open(ProjectFile("content/settings.json"));
        Files::CreateFolders(folder.File("save"));
        RegisterViewTypes();
        Style::Load(Content::File("style/style.xml"));
        BindingManager::Instance().Init();
        RegisterTypes<TraceView, FadingView, HomeView, ProfileView, RewardView>();
        // Lives to the end of the constructor, so all the objects below are made while it exists.
        Scene::Building scene;
        for (const char* tag : {"UnderlayUIRoot", "UIRoot", "AvatarUIRoot", "OverlayUIRoot", "PopupRoot"}) {
            auto& root = SceneObject::CreateWith<RectTransform>(tag);
            root.tag = tag;
            // The canvases get depths 0 to 4 in the order of the list, with PopupRoot last.
            root.AddComponent<Canvas>().SetDepth(depth++);
        }
        SceneObject::Create("Time").AddComponent<TimeManager>();
        SceneObject::Create("Views").AddComponent<SpawnPool>();
        SceneObject::Create("Effects").AddComponent<UIEffectManager>();
        SceneObject::Create("Game").AddComponent<GameManager>();
        Views().RegisterUILayer("IPopupView", UILayer::Top);
    }
    ~ViewTest() override {
        Loop::Reset();
        Pointers::Reset();
        Views().Clear();
        ServiceManager::Clear();
        ProjectPath::SetFolders("");
        // Cleared last, so that lines written while the scene goes down don't reach the next test.
        said.clear();
    }
    static UIViewController& Views() { return *UIViewController::Instance(); }
    // What the template of a test's own view would give: it wakes when it is spawned.
    template <class T>
    void Prepare(PanelTweenEffect effect = PanelTweenEffect::None) {
        SceneObject& object = SceneObject::CreateWith<RectTransform>(TypeOf<T>().name);
        // Switched off before the component is added, so that the template itself doesn't wake.
        object.SetActive(false);
        T& view = object.AddComponent<T>();
        view.PanelTweenEffect = effect;
        view.TweenTarget = &view.RectTransform();
        // From here the pool has the object, and loading a T takes it from there. Tests prepare
        // again for each further opening.
        SpawnPool::Instance->DeSpawn(object, true);
    }
    template <class T>
    void Open(std::function<void(T&, AnyModel&)> onLoaded = nullptr) {
        Prepare<T>();
        Views().LoadView<T, AnyModel>(std::move(onLoaded));
    }
    template <class T>
    void Trace(PanelTweenEffect effect) {
        Prepare<T>(effect);
        auto opened = [](BaseView*) { Say("registered open"); };
        auto closed = [](BaseView* view) {
            // Shows whether the view still has its model when it is told; in the orders expected
            // below it never does.
            Say(view->ViewModel() ? "registered close, model there" : "registered close");
        };
        Views().RegisterOnViewOpenCloseAction<T>(opened, closed);
        // The callback runs inside LoadView, after the view's Init. Finishing comes in a later
        // step, so an action added here is still in time.
        Views().LoadView<T, TraceModel>([](T& view, TraceModel& model) {
            Say("loaded");
            model.OnClosed += [] { Say("opener: closed"); };
            view.OnFinishInit.Add([] { Say("finish-init action"); });
        });
    }
    // Already 0 when the constructor body runs, although it is declared last.
    float depth = 0;
};

}  // namespace

// The whole life of a screen: everything that others rely on happens in this order.
TEST_F(ViewTest, AScreenLivesInItsFixedOrder) {
    Loop::Step(0.1);
    Trace<TraceView>(PanelTweenEffect::None);
    // No step lies between loading and this check: a view from the pool is loaded within the call.
    EXPECT_EQ(Said(), "model: showing\nview: init\nloaded\n");
    Loop::Step(0.1);
    // One registration is heard twice on opening, and three times on closing below. The counts
    // belong to the expected order.
    EXPECT_EQ(Said(), "registered open\nregistered open\nfinish-init action\nmodel: showed\nview: finished\n");
    Loop::Step(1);
    EXPECT_EQ(Said(), "model: tick\n");
    Ref<TraceView> view = Views().GetView<TraceView>();
    auto model = view->ViewModel();
    // Without an effect everything happens inside this call: the model closes, the callbacks run
    // and the view is destroyed, which empties the Ref.
    EXPECT_TRUE(Views().CloseView(model, true));
    EXPECT_EQ(Said(), "model: close\nregistered close\nregistered close\nopener: closed\nregistered close\n");
    EXPECT_FALSE(view);
    EXPECT_FALSE(Views().GetView<TraceView>());
    // The model no longer belongs to an open view, so there is nothing to close and no line is
    // written.
    EXPECT_FALSE(Views().CloseView(model, false));
    Loop::Step(1);
    EXPECT_EQ(Said(), "");
}

TEST_F(ViewTest, WithAnEffectTheScreenGoesWhenItIsOver) {
    Trace<FadingView>(PanelTweenEffect::Pop);
    Ref<FadingView> view = Views().GetView<FadingView>();
    EXPECT_EQ(view->RectTransform().LocalScale(), Vec3(1));  // its place in the layer takes back what the root lost
    Loop::Step(0.5);
    Said();
    auto model = view->ViewModel();
    Views().CloseView(model, true);
    // A second close while the effect runs reaches the model, but must not start the closing
    // again: the callbacks below still come once through.
    model->Close();
    EXPECT_EQ(Said(), "model: close\nmodel: close\n");
    EXPECT_TRUE(view);
    // The view is still there during its effect but must not take any more taps.
    EXPECT_FALSE(CanvasGroup::Reacts(view->RectTransform()));
    // Together 0.4, which is longer than the effect lasts.
    for (int i = 0; i < 4; ++i) Loop::Step(0.1);
    EXPECT_EQ(Said(), "registered close\nregistered close\nopener: closed\nregistered close\n");
    EXPECT_FALSE(view);
}

TEST_F(ViewTest, AViewThatIsDestroyedStillTellsSo) {
    Trace<TraceView>(PanelTweenEffect::None);
    Said();
    // Goes past the model, so neither "model: close" nor "opener: closed" is written; only the
    // registered callback hears of it.
    DestroyNow(&Views().GetView<TraceView>()->Owner());
    EXPECT_EQ(Said(), "registered close\nregistered close\n");
    Prepare<TraceView>();
    Views().LoadView<TraceView, TraceModel>();
    // "loaded" is absent because this time LoadView was given no callback.
    EXPECT_EQ(Said(), "model: showing\nview: init\n");
    // When the whole scene ends there is nobody to tell.
    Scene::Clear();
    EXPECT_EQ(Said(), "");
}

TEST_F(ViewTest, OneMainScreenAtATimeAndEachKindOnce) {
    int loaded = 0;
    auto count = [&](auto&, auto&) { ++loaded; };
    Open<HomeView>(count);
    Open<HomeView>(count);
    // The second request for the same kind doesn't even call its callback.
    EXPECT_EQ(loaded, 1);
    Open<ProfileView>(count);
    EXPECT_FALSE(Views().GetView<HomeView>());
    EXPECT_TRUE(Views().GetView<ProfileView>());
}

TEST_F(ViewTest, PopupsWaitForEachOtherInTheirOrder) {
    std::string order;
    auto popup = [&](const char* title) {
        // The title is captured by value, because for a popup that has to wait this callback runs
        // long after popup() has returned.
        Views().LoadView<PopupView, PopupViewModel>([&order, title](PopupView&, PopupViewModel& model) {
            model.Init(title, "", std::nullopt);
            order += title;
        });
    };
    popup("a");
    popup("b");
    Open<RewardView>([&](auto&, auto&) { order += "r"; });
    // Only the first is loaded; the other two wait, although the last is of another type.
    EXPECT_EQ(order, "a");
    auto closeFirst = [&] {
        Views().GetViewList<IPopupView>();
        auto open = Views().GetViewList<BaseView>();
        // ASSERT_EQ returns from the enclosing function, so this lambda must not return a value.
        ASSERT_EQ(open.size(), 1u);
        // Closed by its own model, as some screens do, a popup lets the next one in all the same.
        open[0]->ViewModel()->Close();
        // Half a second in all, enough for the closing to end and the next popup to load.
        for (int i = 0; i < 5; ++i) Loop::Step(0.1);
    };
    closeFirst();
    EXPECT_EQ(order, "ab");
    closeFirst();
    EXPECT_EQ(order, "abr");

    // Those that wait when the game starts over don't come back.
    popup("never");
    Ref<BaseView> open = Views().GetView<RewardView>();
    // Empties the queue first; otherwise destroying the open popup would let "never" in.
    Views().Clear();
    DestroyNow(&open->Owner());
    EXPECT_EQ(order, "abr");

    // Nor do those that wait when it ends.
    Open<RewardView>();
    popup("never");
    Loop::Reset();
    EXPECT_EQ(order, "abr");
}

TEST_F(ViewTest, TheLoadingScreenWaitsForTemplatesThatAreReadAhead) {
    auto loader = std::make_shared<StartLoader>(nullptr);
    SpawnPool::Instance->CachObjects(
        {{"Loading", "views/LoadingView"}, {"Missing", "views/Missing"}, {"Popup", "views/PopupView"}}, loader, 0.3f);
    // The share of 0.3 is split evenly over the three objects, 0.1 each.
    EXPECT_FLOAT_EQ((*loader->LoadObjectList.Find("Popup"))->Value, 0.1f);
    EXPECT_EQ(loader->OpenTasks().size(), 3u);
    for (int i = 0; i < 3; ++i) Loop::Step(0.1);
    // The task called Missing has to end like the others, or the loading screen would wait for
    // good.
    EXPECT_TRUE(loader->OpenTasks().empty());

    int begun = 0;
    // Popup is finished already, so "last" waits for text and clock and begins when the second of
    // them is done.
    loader->Add("last", std::make_shared<LoadObject>([&](StartLoader&) { ++begun; }, 0.1f,
                                                     std::vector<std::string>{"Popup", "text", "clock"}));
    for (const char* need : {"text", "clock"}) {
        EXPECT_EQ(begun, 0);
        loader->Add(need, std::make_shared<LoadObject>([](StartLoader&) {}, 0.1f));
        loader->FinishTask(need);
    }
    EXPECT_EQ(begun, 1);
}

TEST_F(ViewTest, TimesAreShownInTheirTwoLargestParts) {
    std::string path = folder.File("language.db");
    // The connection is a temporary and closes at the end of this statement, before the service
    // opens the same file.
    SQLite::SQLiteConnection(path).Execute(
        "create table global_naming as select 1 as global_naming_id, 'ExpiringSoon' as tag, 'soon' as text union "
        "select 2, 'DayShort', 'd' union select 3, 'HourShort', 'h' union select 4, 'MinuteShort', 'm' union "
        "select 5, 'SecondShort', 's'");
    ServiceManager::Instance()->LocalizationService = std::make_shared<LocalizationService>(path);
    // Only neighbouring units are paired: 2 days and 59 minutes give "2d ", with the minutes
    // dropped. A blank follows days, hours and the minutes after an hour, but not seconds. Part of
    // a second rounds up, so 0.4 gives "1s", and zero or less gives the ExpiringSoon text.
    struct {
        double seconds;
        const char* shown;
    } cases[] = {
        {86400 + 3 * 3600 + 20 * 60 + 5, "1d 3h "},
        {2 * 86400 + 59 * 60, "2d "},
        {2 * 3600 + 30, "2h "},
        {3600 + 60, "1h 1m "},
        {45 * 60 + 10, "45m 10s"},
        {59, "59s"},
        {0.4, "1s"},
        {0, "soon"},
        {-90000, "soon"},
    };
    for (auto [seconds, shown] : cases) {
        EXPECT_EQ(UIViewController::GetTimeDisplay(TimeSpan::FromSeconds(seconds)), shown) << seconds;
    }
}

TEST_F(ViewTest, ChildrenCloseWithTheirParentAndWithEachOther) {
    Open<HomeView>();
    Ref<HomeView> home = Views().GetView<HomeView>();
    auto child = [&] {
        Prepare<TraceView>();
        std::shared_ptr<TraceModel> model;
        // The callback has run by the time LoadView returns, so the model is set when child()
        // hands it out.
        Views().LoadView<TraceView, TraceModel>([&](TraceView& view, TraceModel&) { model = view.ViewModel(); }, home,
                                                &home->GetTransform());
        return model;
    };
    auto first = child(), second = child();
    EXPECT_EQ(home->ChildViewList.size(), 2u);
    // Closing one child takes its sibling along but leaves the parent open.
    EXPECT_TRUE(Views().CloseView(first, true));
    EXPECT_FALSE(second->View);
    EXPECT_TRUE(home);
    auto third = child();
    Views().CloseAllView<TraceView>();  // top-level ones only
    EXPECT_TRUE(third->View);
    Views().CloseView(home->ViewModel(), true);
    EXPECT_FALSE(third->View);
}

TEST_F(ViewTest, TheLoadingIconTimesOut) {
    Open<HomeView>();
    auto model = Views().GetView<HomeView>()->ViewModel();
    int timedOut = 0;
    model->SetLoadingTimeOut(2, [&] { ++timedOut; });
    model->ShowLoadingIcon();
    model->ShowLoadingIcon();
    EXPECT_EQ(Views().GetViewList<LoadingView>().size(), 1u);
    // OnViewUpdate is called by hand instead of through the loop. With a limit of 2, two updates
    // are still within it and the third goes over.
    for (int i = 0; i < 2; ++i) model->OnViewUpdate();
    EXPECT_EQ(timedOut, 0);
    model->OnViewUpdate();
    EXPECT_EQ(timedOut, 1);
    model->CloseLoadingIcon();
    // Once the icon is closed, further updates must not report the time-out again.
    model->OnViewUpdate();
    EXPECT_EQ(timedOut, 1);
    EXPECT_FALSE(Views().GetView<LoadingView>());
}

// From its template to the last callback, with a real finger.
TEST_F(ViewTest, APopupIsAnsweredOnce) {
    int answers = 0;
    std::string order;
    Views().LoadView<PopupView, PopupViewModel>([&](PopupView&, PopupViewModel& model) {
        model.Init("Leave the contest?", "Your look stays in your wardrobe.", PopupButtonInfo{"Leave", [&](auto&) {
                                                                                                  ++answers;
                                                                                                  order += "answer ";
                                                                                              }});
        model.OnClosed += [&] { order += "closed "; };
    });
    Loop::Step(0.1);
    Loop::Step(0.5);
    Ref<PopupView> popup = Views().GetView<PopupView>();
    EXPECT_EQ(popup->Title->GetText(), "Leave the contest?");
    // No second button and no picture were given, so both parts are hidden.
    EXPECT_FALSE(popup->NoBtn->Owner().Active());
    EXPECT_FALSE(popup->Icon->Owner().Active());
    Vec2 yes = popup->YesBtn->Button->GetRect().ScreenRect().Center();
    // The second tap lands while the popup is closing and must not count as another answer.
    for (int i = 0; i < 2; ++i) {
        Pointers::Down(1, yes);
        Pointers::Up(1, yes);
    }
    EXPECT_EQ(answers, 1);
    // The answer comes at once, "closed" only after the steps below.
    EXPECT_EQ(order, "answer ");
    for (int i = 0; i < 5; ++i) Loop::Step(0.1);
    EXPECT_EQ(order, "answer closed ");
    EXPECT_FALSE(popup);
}
