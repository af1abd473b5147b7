/*
 * Checks that XML templates become working objects and that mistakes in them are reported with
 * their place. The fixture registers the component types, adds name lookups for colours and paints
 * and writes a small view that other files can include. The first test follows one screen from its
 * file through creation, wired events and a step to its destruction. The second opens one faulty
 * file after another and compares the messages. References between nodes are filled before the
 * hooks run, so OnCreated can already use them.
 */
#include "engine/base/Errors.h"
#include "engine/run/Loop.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Template.h"
#include "support/Testing.h"

using namespace engine;

namespace {

struct Paint {
    std::string name;
};
enum class Mood { Calm, Loud };

struct Step {
    float time = 0;
    Color color;
    Ref<SceneObject> at;
    std::vector<int> beats;
    static void Describe(TypeBuilder<Step>& type) {
        using Described = Step;
        FIELDS(time, color, at, beats);
    }
};

std::string trace;

struct Label : Component {
    DESCRIBED(Label)
    std::string text;
    Color color;
    Mood mood = Mood::Calm;
    std::shared_ptr<Paint> paint;
    std::vector<Step> steps;
    std::vector<Ref<Label>> friends;
    void OnCreated() override { trace += Owner().name + "(" + text + ") "; }
};
struct Knob : Component {
    DESCRIBED(Knob)
    Event<> pressed;
};
struct Card : Component {
    DESCRIBED(Card)
    Ref<Label> Title, Missing;
    Ref<SceneObject> Row;
    Ref<Transform> target;
    int chosen = 0, size_ = 0;
    int Size() const { return size_; }
    // The factor shows how the value came in: Size="4" must end as 40. Written straight into the
    // field it would be 4, and read back and set again it would be 400.
    void SetSize(int size) { size_ = size * 10; }
    void OnCreated() override { trace += "Card(" + (Title ? Title->text : "none") + ") "; }
    void OnStart() override { trace += "started "; }
    void OnDestroyed() override { trace += "gone "; }
    void Choose(int which) { chosen = which; }
    void Close() {
        // Destroys the view that holds this component while its own method is still running. What
        // follows touches only the global trace.
        DestroyNow(&Owner());
        trace += "closed ";
    }
};

struct Sheet : Component {
    DESCRIBED(Sheet)
    Ref<Label> Body;
};
void Sheet::Describe(TypeBuilder<Sheet>& type) {
    type.Base<Component>();
    // Unlike Card's optional references, this one has to find a node of its name, or opening the
    // template fails.
    FIELDS(Body);
}

void Label::Describe(TypeBuilder<Label>& type) {
    type.Base<Component>();
    FIELDS(text, color, mood, paint, steps, friends);
}
void Knob::Describe(TypeBuilder<Knob>& type) {
    type.Base<Component>();
    FIELDS(pressed);
}
void Card::Describe(TypeBuilder<Card>& type) {
    type.Base<Component>().Property<&Card::Size, &Card::SetSize>("Size");
    FIELDS(chosen);
    // Optional means that the node may be absent, as for Missing. A node of that name without the
    // right component is still a mistake, as the case with Card.Title shows.
    OPTIONAL_FIELDS(Title, Missing, Row, target);
    METHODS(Choose, Close);
}

struct TemplateTest : testing::Test {
    TestFolder folder;
    void SetUp() override {
        trace.clear();
        RegisterTypes<Label, Knob, Card, Sheet>();
        // An empty result means that the name is unknown here. Other notations still work:
        // "#ff000080" is read as a colour, while "pinkish" is refused.
        Template::AddNames<Color>(
            [](const std::string& name) { return name == "accent" ? std::optional(Color(1, 0, 0)) : std::nullopt; });
        Template::AddNames<std::shared_ptr<Paint>>(
            [](const std::string& name) -> std::optional<std::shared_ptr<Paint>> {
                if (name != "gloss") return std::nullopt;
                // Each call makes a new Paint. The test compares the pointers of two screens and
                // expects them to differ, so one result must not serve both.
                return std::make_shared<Paint>(Paint{name});
            },
            true);
        Write("widgets/Badge.xml", R"xml(<view class="Card" name="Badge">
  <node name="Title"><Label text="new"/></node>
  <node name="Button"><Knob pressed="Choose(1)"/></node>
</view>)xml");
    }
    void TearDown() override { Loop::Reset(); }
    void Write(const std::string& name, const std::string& text) {
        // A file stream doesn't create folders, and "widgets" has to exist first. The stream below
        // is a temporary, so the text is written out and closed before anyone opens the template.
        std::filesystem::create_directories(std::filesystem::path(folder.File(name)).parent_path());
        std::ofstream(folder.File(name)) << text;
    }
};

}  // namespace

TEST_F(TemplateTest, AScreenLivesFromItsFileToItsEnd) {
    // The include takes a whole view and changes it: the nested Title doesn't add a node but gives
    // the Label already there a colour. A plain operation such as Choose(1) or Close goes to the
    // view around the knob, while "#First:" sends it to another node.
    Write("Screen.xml", R"xml(<view class="Card" target="Panel" Size="4">
  <include file="widgets/Badge" name="First" x="5">
    <node name="Title"><Label color="accent"/></node>
  </include>
  <node name="Panel" layer="3" pos="1 2 3" scale="2">
    <node name="Title" tag="head"><Label text="Hello" mood="Loud" paint="gloss" friends="#First/Title #Title">
      <steps time="0.5" color="#ff000080" at="#Panel" beats="1 2"/>
      <steps time="1"/>
    </Label></node>
    <node name="Done"><Knob pressed="Close"/></node>
    <node name="Pick"><Knob pressed="#First:Choose(7)" enabled="false"/></node>
  </node>
  <node name="Row" active="false"><Label text="template"/></node>
</view>)xml");
    const Template& file = Template::Open(folder.File("Screen.xml"));
    SceneObject& screen = *file.Create();
    // Both cards already know their titles when they are created, and each parent comes before its
    // children. The Label in the inactive Row is silent.
    EXPECT_EQ(trace, "Card(Hello) Card(new) Title(new) Title(Hello) ");

    Ref<Card> card = screen.GetComponent<Card>();
    Label& title = *card->Title;
    EXPECT_EQ(title.Owner().tag, "head");
    // The layer was given to Panel only, and the nodes inside take it over.
    EXPECT_EQ(title.Owner().layer, 3);
    EXPECT_EQ(card->target->LocalPosition(), Vec3(1, 2, 3));
    EXPECT_EQ(card->size_, 40) << "set once, through its setter";
    EXPECT_FALSE(card->Missing);
    EXPECT_FALSE(card->Row->Active());
    EXPECT_EQ(title.mood, Mood::Loud);
    ASSERT_EQ(title.steps.size(), 2u);
    // Each steps element adds one entry to the vector, in the order of the file.
    EXPECT_EQ(title.steps[0].at.Get(), &card->target->Owner());
    EXPECT_EQ(title.steps[0].beats, (std::vector{1, 2}));
    EXPECT_EQ(title.steps[0].color, Color::Bytes(255, 0, 0, 128));
    ASSERT_EQ(title.friends.size(), 2u);
    EXPECT_EQ(title.friends[0]->text, "new");
    EXPECT_EQ(title.friends[0]->color, Color(1, 0, 0));

    Card& badge = *screen.GetTransform().Find("First")->GetComponent<Card>();
    EXPECT_EQ(badge.Title->text, "new") << "a view inside has its own parts";
    screen.GetTransform().FindDeep("Button")->GetComponent<Knob>()->pressed();
    EXPECT_EQ(badge.chosen, 1);
    Knob& pick = *screen.GetTransform().FindDeep("Pick")->GetComponent<Knob>();
    EXPECT_FALSE(pick.Enabled());
    // Calling the event directly works although the knob is disabled, as Enabled is not asked on
    // this way.
    pick.pressed();
    EXPECT_EQ(badge.chosen, 7);

    SceneObject& second = *file.Create();
    EXPECT_NE(second.GetComponent<Card>()->Title->paint, title.paint) << "each screen has pictures of its own";
    // Destroyed before the first step, so its two cards never start. The two "started" below
    // belong to the screen and its badge.
    DestroyNow(&second);

    trace.clear();
    Loop::Step(0.1);
    EXPECT_EQ(trace, "started started ");
    trace.clear();
    screen.GetTransform().FindDeep("Done")->GetComponent<Knob>()->pressed();
    // Both cards are destroyed inside DestroyNow, before Close goes on to its last line.
    EXPECT_EQ(trace, "gone gone closed ");
    EXPECT_FALSE(card);
    Template::ForgetAll();
}

TEST_F(TemplateTest, AMistakeIsNamedWithFileLineAndReason) {
    struct {
        const char *text, *reason;
    } cases[] = {
        {"<view class='Card'>\n<node", "a.xml:2: "},
        {"<view class='Nobody'/>", "a.xml:1: there is no component \"Nobody\""},
        {"<view class='Card'>\n <node><Label texd='x'/></node></view>", "a.xml:2: Label has no \"texd\""},
        {"<node>\n<Label color='pinkish'/></node>", "a.xml:2: \"pinkish\" is no value for color"},
        {"<node><Label>\n<steps when='1'/></Label></node>", "a.xml:2: Step has no \"when\""},
        {"<view class='Card' target='#Nowhere'/>", "a.xml:1: target: there is no node \"#Nowhere\""},
        {"<view class='Card' Title='#'/>", "a.xml:1: Title: the node \"#\" has no Label"},
        {"<view class='Card'><node name='Title'/></view>", "a.xml:1: Card.Title needs a Label"},
        {"<view class='Sheet'><node name='Boddy'/></view>", "a.xml:1: Sheet.Body finds no node of its name"},
        {"<node><Knob pressed='Close'/></node>", "a.xml:1: pressed: there is no operation \"Close\" to call"},
        {"<node pos='1 b'/>", "a.xml:1: pos=\"1 b\" can't be read"},
        {"<node colour='1'/>", "a.xml:1: a node has no \"colour\""},
        {"<scene><node layer='Sky'/></scene>", "a.xml:1: there is no layer \"Sky\""},
        {"<node>\n<include file='a'/></node>", "a.xml includes itself"},
        {"<node>\n<include file='b'/></node>", "a.xml:2: there is no file "},
    };
    for (auto& one : cases) {
        // The same file is overwritten for each case, so Open has to read it anew after a failure.
        Write("a.xml", one.text);
        try {
            Template::Open(folder.File("a.xml"));
            // Reached only if Open accepted the text: mistakes must come out here, even wrong
            // references, and not wait for Create.
            ADD_FAILURE() << one.text;
        } catch (const FormatError& e) {
            EXPECT_TRUE(std::string(e.what()).find(one.reason) != std::string::npos) << e.what() << "\n" << one.text;
            EXPECT_EQ(std::string(e.what()).find('\n'), std::string::npos);
        }
    }
}
