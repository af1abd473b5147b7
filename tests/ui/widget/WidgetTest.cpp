/*
 * Opens widgets from their template files inside a game scene and checks what a player would see:
 * texts, sprites, colours, sizes and which parts are active. The fixture gathers every log line
 * that isn't a plain one, and some tests expect that text to be empty or to hold one certain
 * message. Layout, effects and pictures need time, so the tests run Frames before they look, and
 * also wait for the pool where a picture is read from a file.
 */
#include "data/MainUIAtlas.h"
#include "data/Product.h"
#include "engine/base/Log.h"
#include "engine/gpu/PictureFiles.h"
#include "io/ResourcesManager.h"
#include "support/GameScene.h"
#include "ui/effect/UIEffectManager.h"
#include "ui/widget/BasicIconElementView.h"
#include "ui/widget/BubbleAlertView.h"
#include "ui/widget/BubbleText.h"
#include "ui/widget/CategoryHighlightViewModel.h"
#include "ui/widget/ChosenColors.h"
#include "ui/widget/CurrencyDisplayView.h"
#include "ui/widget/IndicatorView.h"
#include "ui/widget/SelectButton.h"

using namespace engine;

namespace {

// The widgets come from their own files.
struct WidgetTest : GameScene {
    WidgetTest() { Log::AddMainListener(listener); }
    // The listener holds a pointer to this test, so it has to be gone before the test is.
    ~WidgetTest() override { Log::RemoveMainListener(listener); }
    template <class T>
    T& Open(const char* file) {
        auto& layer = UIViewController::Instance()->UICamera().GetTransform();
        // The file has to contain a T, since the result is used without a check. The scene owns
        // the widget, not the caller.
        return *Template::Open(file).Create(&layer)->GetComponentInChildren<T>();
    }
    static bool Seen(const Component& part) { return part.Owner().Active(); }

    std::string log;
    Log::Listener listener = [this](const std::string& text, const std::string&, LogType type) {
        if (type != LogType::Log) log += text + "\n";
    };
};

struct IconTest : WidgetTest {
    // Opened after the base constructor has added the log listener, so complaints about the
    // template are caught too.
    BasicIconElementView& view = Open<BasicIconElementView>("views/widgets/BasicIconElementView.xml");

    // The screen may be null; then no tutorial highlight can reach the icon.
    static std::shared_ptr<BasicIconElementViewModel> Icon(int id, std::string iconName, BaseViewModel* screen) {
        auto icon = std::make_shared<BasicIconElementViewModel>();
        icon->Tag = FilterTag::Category;
        icon->Id = id;
        icon->IconName = std::move(iconName);
        icon->ParentViewModel = screen;
        return icon;
    }
};

}  // namespace

TEST_F(IconTest, ShowsASpriteAtOnceAndAFileWhenItIsThereInItsOwnShape) {
    // 200 by 100 pixels of four bytes each, so the shape to be kept is two to one.
    auto file = WritePng(200, 100, std::vector<uint8_t>(200 * 100 * 4, 200), true);
    Files::Write(Files::Join(ResourcesManager::Instance->SavePath, "Images/brand.png"), file);
    auto brand = Icon(3, "Images/brand.png", nullptr), category = Icon(4, MainUIAtlas::CategoryLips, nullptr);
    category->ItemName = "Lips";
    category->Selected = true;

    view.SetItemData(brand, 0);
    // The picture is still being read, and the icon stays invisible rather than showing an empty
    // box.
    EXPECT_EQ(view.Icon->Alpha(), 0);
    // Replaces the item while the brand's picture is on its way.
    view.SetItemData(category, 1);
    EXPECT_TRUE(view.Icon->GetSprite());
    EXPECT_EQ(view.Icon->Alpha(), 1);
    EXPECT_EQ(view.Name->GetText(), "Lips");
    EXPECT_TRUE(Seen(*view.SelectedImage));
    auto sprite = view.Icon->GetSprite();
    // Gives the late picture twenty chances to arrive and wrongly replace the sprite.
    for (int i = 0; i < 20; ++i) {
        Frames(1);
        WaitForPool();
    }
    EXPECT_EQ(view.Icon->GetSprite(), sprite);  // the brand's picture came too late

    view.SetItemData(brand, 0);
    EXPECT_FALSE(Seen(*view.SelectedImage));
    // Set on the model after it was handed over; the view has to follow without another
    // SetItemData.
    brand->SetSelected(true);
    EXPECT_TRUE(Seen(*view.SelectedImage));
    // Stops as soon as the sprite is there. After 500 rounds it gives up, and the size checks
    // below fail instead of the test hanging.
    for (int i = 0; i < 500 && !view.Icon->GetSprite(); ++i) {
        Frames(1);
        WaitForPool();
    }
    // The height keeps the default length and the width follows the picture: 200 / 100 makes it
    // twice the height.
    float height = view.DefaultLengthTarget->Height();
    EXPECT_FLOAT_EQ(view.Icon->GetRect().Height(), height);
    EXPECT_FLOAT_EQ(view.Icon->GetRect().Width(), 2 * height);
}

TEST_F(IconTest, TheTutorialFramesTheCategoryThatIsNext) {
    auto& effects = *UIEffectManager::Instance;
    auto screen = std::make_shared<CategoryHighlightViewModel>();
    using Screen = CategoryHighlightViewModel;
    struct Case {
        int id;
        // A pointer to the setter, so that each row can raise a different highlight.
        void (Screen::*raise)(bool);
        bool framed;
    };
    // Only the first entry needs to name its type. The last row raises the dress highlight for id
    // 2, which must stay without a frame.
    for (const Case& c : {Case{1, &Screen::SetHighlightDressCategory, true},
                          {5, &Screen::SetHighlightShoeCategory, true},
                          {17, &Screen::SetHighlightHairCategory, true},
                          {19, &Screen::SetHighlightPoseCategory, true},
                          {2, &Screen::SetHighlightDressCategory, false}}) {
        SCOPED_TRACE(c.id);
        ((*screen).*c.raise)(true);
        // Comes after the first raise on purpose: an icon hears only what is raised while it has
        // its item.
        view.SetItemData(Icon(c.id, MainUIAtlas::Dot, screen.get()), 0);
        EXPECT_FALSE(effects.IsHightlightTarget(view.HighlightTarget));  // what was raised before doesn't count
        ((*screen).*c.raise)(true);
        EXPECT_EQ(effects.IsHightlightTarget(view.HighlightTarget), c.framed);
    }
    auto brand = Icon(1, MainUIAtlas::Dot, screen.get());
    // The id matches the dress category, but a brand with the same number must not be framed.
    brand->Tag = FilterTag::Brand;
    view.SetItemData(brand, 0);
    screen->SetHighlightDressCategory(true);
    EXPECT_FALSE(effects.IsHightlightTarget(view.HighlightTarget));

    view.SetItemData(Icon(1, MainUIAtlas::Dot, screen.get()), 0);
    screen->SetHighlightDressCategory(true);
    EXPECT_TRUE(effects.IsHightlightTarget(view.HighlightTarget));
    // The icon is destroyed while framed, which must not leave a complaint in the log. The view
    // can't be used after this.
    DestroyNow(&view.Owner());
    EXPECT_EQ(log, "");
}

TEST_F(IconTest, ATapTellsTheScreenUntilTheIconIsHidden) {
    auto icon = Icon(1, MainUIAtlas::Dot, nullptr);
    int taps = 0;
    icon->OnBtnClicked = [&](BasicIconElementViewModel& tapped) {
        EXPECT_EQ(&tapped, icon.get());
        ++taps;
        // An exception from the callback has to end up in the log and not reach the caller of
        // Click.
        throw InvalidOperationError("no such category");
    };
    view.SetItemData(icon, 0);
    // Framed by hand first, to show that a tap takes the frame away even though the callback
    // throws.
    UIEffectManager::Instance->Highlight(view.HighlightTarget, false);
    view.Btn->Click();
    EXPECT_EQ(taps, 1);
    EXPECT_NE(log.find("no such category"), std::string::npos);
    EXPECT_FALSE(UIEffectManager::Instance->IsHightlightTarget(view.HighlightTarget));

    view.Owner().SetActive(false);
    // Hiding lets go of the model, and showing the widget again doesn't bring it back, so the next
    // click tells nobody.
    EXPECT_FALSE(view.ViewModel());
    view.Owner().SetActive(true);
    view.Btn->Click();
    EXPECT_EQ(taps, 1);
}

TEST_F(WidgetTest, TheSamplePageFindsAllWidgets) {
    auto& header = Open<BasicHeaderView>("style/Widgets.xml");
    BasicHeaderViewModel brands;
    brands.Title = "Brands";
    header.SetItemData(brands);
    EXPECT_EQ(header.Title->GetText(), "Brands");
    // Each page is hung below the header; whatever one of them fails to find shows up in the log.
    for (const char* page : {"Panels", "Cards", "Popup"}) {
        Template::Open("style/" + std::string(page) + ".xml").Create(&header.RectTransform());
    }
    Frames(2);
    EXPECT_EQ(log, "");
}

// Also after a screen has taken all its own listeners off the toggle.
TEST_F(WidgetTest, TheWordsOfATabAreLightWhileItIsChosen) {
    auto& tab = Open<Toggle>("views/widgets/ScreenTab.xml");
    auto& words = *tab.Owner().GetComponentInChildren<Text>();
    // The exact colour the words must return to when the tab is off again.
    Color before = words.GetColor();
    tab.onValueChanged.Clear();
    tab.SetIsOn(true);
    EXPECT_FALSE(words.GetColor() == before);
    tab.SetIsOn(false);
    EXPECT_TRUE(words.GetColor() == before);
}

TEST_F(WidgetTest, ABadgeShowsItsNumberOrIsADotOrNothing) {
    auto& badge = Open<IndicatorView>("views/widgets/IndicatorView.xml");
    Frames(1);
    // A number that may not be shown leaves a bare dot, and zero hides everything. The last row
    // follows one with both parts visible, so it also checks that they are switched off.
    for (auto [count, canDisplay, image, text] : {std::tuple{0, false, false, false},
                                                  {3, false, true, false},
                                                  {3, true, true, true},
                                                  {0, true, false, false}}) {
        badge.SetCanDisplayText(canDisplay);
        badge.SetCount(count);
        EXPECT_EQ(Seen(*badge.IndicatorImage), image) << count;
        EXPECT_EQ(Seen(*badge.CountText), text) << count;
    }
    // Text is still allowed from the last row above, so these numbers are shown and the badge has
    // to widen for four digits.
    badge.SetCount(9);
    float narrow = badge.IndicatorImage->GetRect().Width();
    badge.SetCount(1204);
    EXPECT_EQ(badge.CountText->GetText(), "1204");
    EXPECT_GT(badge.IndicatorImage->GetRect().Width(), narrow);
}

TEST_F(WidgetTest, APriceIsStruckThroughWhenThereIsADiscount) {
    auto& price = Open<CurrencyDisplayView>("views/widgets/CurrencyDisplayView.xml");
    DB::Product product;
    product.Amount = 1200;
    product.DiscountedCost = 840;
    product.CurrencyTypeString = "Gems";
    // In the second round the discount parts are still on from the first, so SetProduct has to
    // switch them off itself.
    for (int i = 0; i < 2; ++i) {
        price.SetProduct(product);
        EXPECT_FALSE(Seen(*price.MidLine) || Seen(*price.ProductDiscountCost));
        price.EnableDiscountUI(true);
        EXPECT_TRUE(Seen(*price.MidLine) && Seen(*price.ProductDiscountCost));
    }
    EXPECT_EQ(price.ProductNormalCost->GetText() + " " + price.ProductDiscountCost->GetText(), "1200 840");
    EXPECT_TRUE(price.NormalCostCurrencyIcon->GetSprite() && price.DiscountCostCurrencyIcon->GetSprite());
}

TEST_F(WidgetTest, ABubbleGoesWithItsTickAndCanComeBackMeanwhile) {
    auto& bubble = Open<BubbleText>("views/widgets/BubbleText.xml");
    bubble.SetActive(false, false);
    // Hiding a bubble that is already hidden must not bring it back for the sake of the effect.
    bubble.SetActive(false, true);
    EXPECT_FALSE(bubble.IsActive());
    bubble.SetActive(true, true);
    Frames(10);
    bubble.SetActive(false, true);
    // Hiding takes a while, and until then the bubble and its tick both stay active.
    EXPECT_TRUE(bubble.IsActive() && bubble.BubbleTick->Active());
    Frames(12);
    // Shown again in the middle of hiding. The 30 frames that follow are enough for a full hiding,
    // so an old effect that wasn't stopped would switch the bubble off.
    bubble.SetActive(true, true);
    Frames(30);
    EXPECT_TRUE(bubble.IsActive());
    // The shrinking had begun, so the scale has to be back at exactly 1.
    EXPECT_EQ(bubble.GetTransform().LocalScale(), Vec3(1));
    bubble.SetActive(false, true);
    Frames(30);
    EXPECT_FALSE(bubble.IsActive());
}

TEST_F(WidgetTest, ABubbleGrowsWithItsWordsUntilItIsFull) {
    auto& bubble = Open<BubbleText>("views/widgets/BubbleText.xml");
    auto size = [&](const char* text) {
        bubble.SetText(text);
        // The new size is there only after the layout has run.
        Frames(2);
        return bubble.Text->GetRect().Size();
    };
    Vec2 small = size("Zoom in"), more = size("Zoom in and turn"),
         full = size("Zoom in and turn, and then look at both shoes");
    EXPECT_LT(small.x, more.x);
    EXPECT_EQ(small.y, more.y);
    // The width stops at 84 less than the bubble's own rect; from there on longer text adds lines,
    // so the height grows.
    EXPECT_EQ(full.x, RectOf(bubble).Width() - 84);
    EXPECT_GT(full.y, more.y);
    // The size isn't a high-water mark: short words shrink the bubble again.
    EXPECT_EQ(size("Zoom in"), small);
}

TEST_F(WidgetTest, AMessageGoesByItself) {
    UIViewController::Instance()->LoadView<BubbleAlertView, BubbleAlertViewModel>(
        [](auto&, BubbleAlertViewModel& alert) { alert.Init("\"vote\" sent"); });
    // After 20 frames the message still stands; 40 more and it has closed without a tap.
    Frames(20);
    auto view = UIViewController::Instance()->GetView<BubbleAlertView>();
    EXPECT_EQ(view->Msg->GetText(), "\"vote\" sent");
    Frames(40);
    EXPECT_FALSE(view);
}

TEST_F(WidgetTest, AnAnswerIsChosenAndTakenBackByTaps) {
    auto& answer = Open<SelectButton>("views/widgets/SelectButton.xml");
    std::string told;
    answer.Init("A long dress", "", [&](SelectButton& tapped) { told += tapped.IsSelected ? "yes " : "no "; });
    // A second Init is refused with a log line and must change neither the words nor the callback,
    // which would be null here.
    answer.Init("Another", "", nullptr);
    EXPECT_EQ(log, "Select button already initialized\n");
    EXPECT_EQ(answer.Text->GetText(), "A long dress");
    // The first click selects and the second takes it back, so the colours are expected in this
    // order.
    for (const Color& color : {answer.BackgroundSelectedColor, answer.BackgroundUnselectedColor}) {
        answer.Btn->Click();
        Frames(1);
        EXPECT_EQ(answer.Background->GetColor(), color);
    }
    // Set changes the look without calling back, so told still ends with the two clicks.
    answer.Set(true);
    Frames(1);
    EXPECT_EQ(answer.Background->GetColor(), answer.BackgroundSelectedColor);
    EXPECT_EQ(told, "yes no ");
}
