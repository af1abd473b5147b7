#include "engine/base/Text.h"
#include "engine/device/Input.h"
#include "engine/run/Loop.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Template.h"
#include "engine/ui/Button.h"
#include "engine/ui/Font.h"
#include "engine/ui/HoleImage.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "engine/ui/LayoutGroups.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/Slider.h"
#include "engine/ui/TextLines.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/Ui.h"
#include "support/Screen.h"

using namespace engine;

namespace {

using UiTest = ScreenTest;

}  // namespace

TEST_F(UiTest, RectanglesFollowTheirAnchorsPivotAndParent) {
    RectTransform& parent = Box("parent", {100, 200, 400, 300});
    RectTransform& child = Box("child", {0, 0, 0, 0}, &parent);
    struct Case {
        Vec2 min, max, pivot, position, delta;
        Vec2 size, local;  // expected; the parent's pivot is its lower left corner
    };
    const Case cases[] = {
        {{0.5f, 0.5f}, {0.5f, 0.5f}, {0.5f, 0.5f}, {10, -20}, {80, 40}, {80, 40}, {210, 130}},
        {{0, 0}, {1, 1}, {0.5f, 0.5f}, {0, 0}, {-40, -60}, {360, 240}, {200, 150}},
        {{0, 0}, {1, 1}, {0, 1}, {15, -5}, {0, 0}, {400, 300}, {15, 295}},
        {{0.25f, 1}, {0.75f, 1}, {2, 0}, {0, 0}, {0, 50}, {200, 50}, {500, 300}},
    };
    for (const Case& one : cases) {
        child.SetAnchors(one.min, one.max);
        child.SetPivot(one.pivot);
        child.SetSizeDelta(one.delta);
        child.SetAnchoredPosition(one.position);
        EXPECT_EQ(child.Size(), one.size);
        EXPECT_EQ(Vec2(child.LocalPosition()), one.local);
        Vec3 at = child.LocalPosition();
        child.SetLocalPosition(at + Vec3(7, 9, 1));
        EXPECT_EQ(child.AnchoredPosition(), one.position + Vec2(7, 9));
        EXPECT_EQ(child.LocalPosition(), at + Vec3(7, 9, 1));
    }

    child.Fill(10, 20, 30, 40);
    EXPECT_EQ(child.ScreenRect(), (Rect{110, 220, 360, 240}));
    EXPECT_EQ(child.OffsetMin(), Vec2(10, 20));
    EXPECT_EQ(child.OffsetMax(), Vec2(-30, -40));
    child.SetOffsetMax({-30, -100});
    EXPECT_EQ(child.ScreenRect(), (Rect{110, 220, 360, 180}));
    child.SetSizeWithAnchors(Axis::Horizontal, 100);
    EXPECT_EQ(child.Width(), 100);
    parent.SetSizeDelta({500, 300});
    EXPECT_EQ(child.Size(), Vec2(200, 180));  // still stretched
    child.SetInsetAndSize(Edge::Right, 5, 50);
    EXPECT_EQ(child.ScreenRect(), (Rect{545, 220, 50, 180}));
}

TEST_F(UiTest, TemplatesPlaceRectanglesByWords) {
    RectTransform& parent = Box("parent", {100, 200, 400, 300});
    struct Case {
        const char* words;
        Rect area;  // from the parent's lower left corner
    };
    const Case cases[] = {
        {R"(anchors="center" size="80 40")", {160, 130, 80, 40}},
        {R"(anchors="topRight" size="50" pos="-10 -20")", {340, 230, 50, 50}},
        {R"(anchors="fill" inset="10 20")", {10, 20, 380, 260}},
        {R"(anchors="fillTop" height="60" inset="10 0 30 0" y="-5")", {10, 235, 360, 60}},
        {R"(anchors="fillLeft" size="70 999")", {0, 0, 70, 300}},  // the height is its parent's
        {R"(anchors="0.25 0 0.75 0" pivot="0.5 0" size="-20 30")", {110, 0, 180, 30}},
    };
    for (const Case& one : cases) {
        Template node = Template::Parse("<node name=\"one\" " + std::string(one.words) + "/>", "test");
        auto& made = static_cast<RectTransform&>(node.Create(&parent)->GetTransform());
        EXPECT_EQ(parent.FromOther(made), one.area) << one.words;
    }
}

TEST_F(UiTest, SizesOfALayoutAreThereInTheNextStatement) {
    RectTransform& column = Box("column", {0, 0, 300, 10});
    auto& group = column.Owner().AddComponent<VerticalLayoutGroup>();
    group.SetPadding({10, 20, 30, 40});
    group.SetSpacing(5);
    group.SetExpandWidth(true);
    column.Owner().AddComponent<ContentSizeFitter>().SetVertical(ContentSizeFitter::FitMode::Preferred);
    LayoutElement* elements[3];
    for (int i = 0; i < 3; ++i) {
        elements[i] = &Box("row", {0, 0, 1, 1}, &column).Owner().AddComponent<LayoutElement>();
        elements[i]->SetPreferredHeight(float(100 + i));
    }
    EXPECT_EQ(column.Height(), 20 + 40 + 303 + 10);
    EXPECT_EQ(elements[2]->GetRect().Width(), 260);
    elements[1]->Owner().SetActive(false);
    EXPECT_EQ(column.Height(), 20 + 40 + 202 + 5);
    elements[0]->SetIgnoreLayout(true);
    EXPECT_EQ(column.Height(), 20 + 40 + 102);
    elements[2]->SetPreferredHeight(50);
    EXPECT_EQ(column.Height(), 20 + 40 + 50);
    // A row inside a column: the height of the row follows what is in it.
    RectTransform& row = Box("inner", {0, 0, 1, 1}, &column);
    row.Owner().AddComponent<HorizontalLayoutGroup>();
    auto& deep = Box("deep", {0, 0, 1, 1}, &row).Owner().AddComponent<LayoutElement>();
    deep.SetPreferredHeight(70);
    EXPECT_EQ(column.Height(), 20 + 40 + 50 + 5 + 70);
    deep.SetPreferredHeight(80);
    EXPECT_EQ(column.Height(), 20 + 40 + 50 + 5 + 80);
    EXPECT_EQ(row.ScreenRect().height, 80);
}

TEST_F(UiTest, AClickGoesToTheUppermostControlThatMayReact) {
    Button& lower = Control<Button>("lower", {100, 100, 200, 200});
    RectTransform& panel = Box("panel", {200, 200, 200, 200});
    panel.Owner().AddComponent<Image>();
    CanvasGroup& group = panel.Owner().AddComponent<CanvasGroup>();
    Button& upper = Control<Button>("upper", {0, 0, 50, 50}, &panel);
    std::string heard;
    lower.onClick += [&] { heard += "lower "; };
    upper.onClick += [&] { heard += "upper "; };
    Tap({150, 150});
    Tap({220, 220});
    Tap({280, 280});  // the panel lies over the button
    EXPECT_EQ(heard, "lower upper ");
    heard.clear();
    group.interactable = false;  // still in the way
    Tap({220, 220});
    Tap({280, 280});
    EXPECT_EQ(heard, "");
    group.blocksPointer = false;
    Tap({280, 280});
    EXPECT_EQ(heard, "lower ");
    group.blocksPointer = group.interactable = true;
    heard.clear();
    upper.SetInteractable(false);
    Tap({220, 220});
    Pointers::Down(1, {150, 150});  // lifted elsewhere
    Pointers::Up(1, {20, 20});
    EXPECT_EQ(heard, "");
    Pointers::Down(1, {150, 150});  // a popup grows, say, and takes its button along
    RectOf(lower).SetAnchoredPosition({100, 400});
    Pointers::Up(1, {150, 150});
    RectOf(lower).SetAnchoredPosition({100, 100});
    EXPECT_EQ(std::exchange(heard, {}), "lower ");
    upper.SetInteractable(true);
    for (int finger : {1, 2}) Pointers::Down(finger, finger == 1 ? Vec2(150) : Vec2(220));
    for (int finger : {2, 1}) Pointers::Up(finger, finger == 1 ? Vec2(150) : Vec2(220));
    EXPECT_EQ(std::exchange(heard, {}), "upper ");  // two at once do one thing
    for (int i = 0; i < 10; ++i) Loop::Step(0.05);
    EXPECT_EQ(upper.GetRect().Give(), 1);  // however quick the finger was, it looks untouched again
    upper.rest = 0.3f;                     // the second half of a double tap is meant for what was there before
    upper.SetEnabled(false);
    upper.SetEnabled(true);
    Tap({220, 220});
    EXPECT_EQ(heard, "");
    for (int i = 0; i < 7; ++i) Loop::Step(0.05);
    Tap({220, 220});
    EXPECT_EQ(std::exchange(heard, {}), "upper ");
    // A handler may destroy its own button.
    lower.onClick += [&] { DestroyNow(&lower.Owner()); };
    Tap({150, 150});
    Tap({150, 150});
    EXPECT_EQ(heard, "lower ");
}

TEST_F(UiTest, AGroupTurnsTheOldToggleOffBeforeTheNewOneReportsOn) {
    ToggleGroup& group = Box("group", {0, 0, 10, 10}).Owner().AddComponent<ToggleGroup>();
    std::string heard;
    Toggle* toggles[3];
    for (int i = 0; i < 3; ++i) {
        toggles[i] = &Control<Toggle>("tab", {float(i) * 100, 0, 90, 90});
        toggles[i]->SetGroup(&group);
        toggles[i]->onValueChanged += [&heard, i](bool on) { heard += std::to_string(i) + (on ? "on " : "off "); };
    }
    Loop::Step(0.1);
    EXPECT_EQ(heard, "0on ");  // one is always on
    heard.clear();
    Tap({250, 50});
    toggles[2]->SetIsOn(true);  // no change, no event
    Tap({250, 50});             // the last one stays on
    EXPECT_EQ(heard, "0off 2on ");
    EXPECT_EQ(group.Active(), toggles[2]);
}

TEST_F(UiTest, DragsScrollTheAreaOfTheirAxisAndAreNoClicks) {
    // A row of cards that scrolls sideways inside a page that scrolls up and down.
    ScrollRect& page = Control<ScrollRect>("page", {0, 0, 400, 400});
    page.content = &Box("content", {0, -600, 400, 1000}, &page.GetRect());
    ScrollRect& row = Control<ScrollRect>("row", {0, 700, 400, 200}, page.content);
    row.horizontal = true;
    row.vertical = false;
    row.content = &Box("cards", {0, 0, 1200, 200}, &row.GetRect());
    Button& card = Control<Button>("card", {0, 0, 300, 200}, row.content);
    int clicks = 0;
    card.onClick += [&] { ++clicks; };
    Loop::Step(0.02);

    auto drag = [](Vec2 from, Vec2 by) {
        Pointers::Down(1, from);
        for (int i = 1; i <= 10; ++i) {
            Pointers::Move(1, from + by * (float(i) / 10));
            Loop::Step(0.02);
        }
        for (int i = 0; i < 10; ++i) Loop::Step(0.05);  // held still: no speed is left
        Pointers::Up(1, from + by);
    };
    drag({150, 200}, {-100, 20});
    EXPECT_NEAR(row.content->AnchoredPosition().x, -100, 0.01);
    EXPECT_NEAR(page.content->AnchoredPosition().y, -600, 0.01);
    drag({150, 200}, {10, 120});
    EXPECT_NEAR(row.content->AnchoredPosition().x, -100, 0.01);
    EXPECT_NEAR(page.content->AnchoredPosition().y, -480, 0.01);
    EXPECT_EQ(clicks, 0);
    page.SetVerticalPosition(1);
    EXPECT_NEAR(page.content->AnchoredPosition().y, -600, 0.01);
    // Pulled past its end it follows less and less, and comes back.
    Pointers::Down(1, {150, 200});
    Pointers::Move(1, {150, -100});
    EXPECT_GT(page.content->AnchoredPosition().y, -600 - 200);
    EXPECT_LT(page.content->AnchoredPosition().y, -600 - 50);
    Pointers::Up(1, {150, -100});
    for (int i = 0; i < 60; ++i) Loop::Step(0.02);
    EXPECT_NEAR(page.content->AnchoredPosition().y, -600, 0.01);
}

TEST_F(UiTest, ASliderKeepsItsValueInRangeAndFollowsTheFinger) {
    Slider& slider = Control<Slider>("slider", {100, 100, 200, 40});
    float heard = -1;
    slider.onValueChanged += [&](float value) { heard = value; };
    slider.SetMaxValue(50);
    slider.SetValue(80);
    EXPECT_EQ(heard, 50);
    slider.SetMaxValue(20);
    EXPECT_EQ(heard, 20);
    Pointers::Down(1, {150, 120});
    EXPECT_EQ(slider.GetValue(), 5);
    Pointers::Move(1, {250, 120});
    EXPECT_EQ(slider.GetValue(), 15);
    Pointers::Up(1, {900, 120});
    EXPECT_EQ(slider.GetValue(), 20);
}

TEST_F(UiTest, TheTutorialsHoleLetsOnlyTheChosenControlBeTouched) {
    Button& chosen = Control<Button>("chosen", {400, 600, 200, 100});
    Button& other = Control<Button>("other", {100, 100, 200, 100});
    RectTransform& dark = Box("dark", {0, 0, 1080, 1920});
    HoleImage& image = dark.Owner().AddComponent<HoleImage>();
    Button& background = dark.Owner().AddComponent<Button>();
    image.hole = &Box("hole", {390, 590, 220, 120}, &dark);
    std::string heard;
    chosen.onClick += [&] { heard += "chosen "; };
    other.onClick += [&] { heard += "other "; };
    background.onClick += [&] { heard += "dark "; };
    Tap({500, 650});
    Tap({200, 150});
    EXPECT_EQ(heard, "chosen dark ");
    // Over a drag across the dark nothing may catch the finger; one group alone reacts.
    heard.clear();
    image.pointerTarget = false;
    CanvasGroup& root = canvas->Owner().AddComponent<CanvasGroup>();
    CanvasGroup& own = chosen.Owner().AddComponent<CanvasGroup>();
    root.interactable = false;
    own.ignoreParentGroups = true;
    Tap({500, 650});
    Tap({200, 150});
    EXPECT_EQ(heard, "chosen ");
}

TEST_F(UiTest, AFieldTakesWhatIsTypedAndGivesItBackOnEscape) {
    InputField& field = Control<InputField>("field", {100, 100, 400, 80});
    field.characterLimit = 6;
    field.SetText("Ana");
    std::string heard;
    field.onEndEdit += [&](const std::string& text) { heard += (field.WasCanceled() ? "-" : "+") + text + " "; };
    auto press = [](KeyCode key) { Input::OnKey(KeyEvent{true, key}); };
    Tap({200, 140});
    Input::OnText("Zoë\n");  // in place of the selected name, without the line break
    press(KeyCode::Left);
    press(KeyCode::Backspace);
    Input::OnText("春天春天春天");
    EXPECT_EQ(field.GetText(), "Z春天春天ë");
    press(KeyCode::Enter);
    Tap({200, 140});
    press(KeyCode::Delete);
    EXPECT_EQ(field.GetText(), "");
    press(KeyCode::Escape);
    EXPECT_EQ(field.GetText(), "Z春天春天ë");
    EXPECT_EQ(heard, "+Z春天春天ë -Z春天春天ë ");
    EXPECT_FALSE(field.Focused());
}

TEST_F(UiTest, ALongWordShrinksBeforeItIsCut) {
    Text& text = Control<Text>("name", {100, 100, 130, 90});
    text.SetFont(std::make_shared<Font>("Latin", std::vector<std::string>{"NotoSansCJK-Bold.ttc#Noto Sans CJK TC"}));
    text.SetFontSize(24);
    text.SetText("Grandmother's Pearls");
    constexpr size_t Word = 13;  // letters
    EXPECT_GT(text.PositionOf(Word), 130);
    text.SetMinSize(12);
    EXPECT_LE(text.PositionOf(Word), 130);
}

TEST_F(UiTest, ChineseLinesEndBehindAnyLetterButNotInAWordThatIsKeptTogether) {
    auto font = std::make_shared<Font>("Chinese", std::vector<std::string>{"NotoSansCJK-Bold.ttc#Noto Sans CJK TC"});
    auto firstLine = [&](const std::string& word) {
        return TextLines::Shape("洋裝、" + word, *font, false).Break(5, 0).at(0).width;
    };
    EXPECT_EQ(firstLine("連身泳裝"), 5);
    EXPECT_EQ(firstLine(KeepTogether("連身泳裝")), 3);
    EXPECT_EQ(firstLine("連身裝。"), 4);  // the last letter isn't left alone
}
