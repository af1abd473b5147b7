/*
 * Turns a text into a list of steps and plays them one after another by pushing touches, text and
 * keys into Input. Advance resumes the routine of the current step, made by Play, until it waits
 * for a frame; taps and drags go on into Touch. Names are looked up in the live scene by Collect,
 * and Reach decides whether a finger at an object's middle would get through to it. Run and Tap
 * step the loop themselves, while a caller of Advance has to run the frames in between.
 */
#include "engine/play/ScriptPlayer.h"

#include "engine/base/Common.h"
#include "engine/base/Errors.h"
#include "engine/base/Text.h"
#include "engine/device/Input.h"
#include "engine/file/Files.h"
#include "engine/gpu/Camera.h"
#include "engine/gpu/Graphics.h"
#include "engine/gpu/Texture.h"
#include "engine/run/Loop.h"
#include "engine/run/Threads.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Pointers.h"

namespace engine {

namespace {

// Fixed, however long a frame really takes: under Run, "wait 1.5" lasts about 90 frames on a fast
// computer and on a slow one.
constexpr double FrameSeconds = 1.0 / 60;

// One part of a path: "Card", or "Card[2]" for the second one.
struct PathPart {
    // Without a proper index the brackets stay in the name: "Card[2]" becomes "Card" and 2, but
    // "Card[0]" is looked for literally, with index 0.
    explicit PathPart(std::string_view text) : name(text) {
        size_t open = text.rfind('[');
        if (open == std::string_view::npos || !text.ends_with(']')) return;
        auto number = ReadInt(text.substr(open + 1, text.size() - open - 2));
        if (!number || *number < 1) return;
        name = text.substr(0, open);
        index = int(*number);
    }
    // Points into the text of the path, which has to outlive the part.
    std::string_view name;
    int index = 0;  // 0: all
};

// Resolves the first part of the path among `from` and what is below, then calls itself with the
// children of each match for the rest. An index counts anew under each match: "Shop/Card[2]" means
// the second Card of every Shop.
void Collect(const std::vector<SceneObject*>& from, std::string_view path, std::vector<SceneObject*>& found) {
    size_t end = std::min(path.find('/'), path.size());
    PathPart part(path.substr(0, end));
    // Without a slash `end` is the whole length, and the limit keeps substr from starting past the
    // end, which would throw.
    std::string_view rest = path.substr(std::min(end + 1, path.size()));
    std::vector<SceneObject*> here;
    for (SceneObject* top : from) {
        top->Walk([&](SceneObject& object) {
            if (object.Active() && object.name == part.name) here.push_back(&object);
            return object.Active();
        });
    }
    if (part.index > 0) {
        // Asking for the third of two is no error here; it just adds nothing, so that a step can
        // go on waiting.
        if (size_t(part.index) > here.size()) return;
        here = {here[size_t(part.index - 1)]};
    }
    for (SceneObject* object : here) {
        if (!rest.empty()) {
            std::vector<SceneObject*> children;
            for (Transform* child : object->GetTransform().Children()) children.push_back(&child->Owner());
            Collect(children, rest, found);
        } else if (std::ranges::find(found, object) == found.end()) {
            // One object can be reached twice: with a Shop inside a Shop, the inner Buy is found
            // from both for "Shop/Buy".
            found.push_back(object);
        }
    }
}

// Either `place` is set and `reason` is empty, or the other way round.
struct Reached {
    std::optional<Vec2> place;  // on the screen
    std::string reason;         // why not
};

// What a tap on the object is meant for: itself, or the button around it.
const Component* TappedWith(const Transform* at) {
    for (; at; at = at->Parent()) {
        for (auto& component : at->Owner().Components()) {
            auto* handler = dynamic_cast<PointerHandler*>(component.get());
            // The nearest one wins, so for a button inside another button it is the inner one.
            if (handler && handler->PointerKinds() & PointerHandler::Click) return component.get();
        }
    }
    return nullptr;
}

// Where a finger touches the object, if it can.
Reached Reach(const SceneObject& object, const std::string& name) {
    Vec2 middle;
    const RectTransform* rect = RectTransform::From(object);
    if (rect) {
        Rect area = rect->ScreenRect();
        middle = area.Center();
    } else {
        Camera* seenBy = nullptr;
        for (Camera* camera : Camera::All()) {
            // Tests the bit of the object's layer: layer 5 needs bit 5 of the mask. A camera that
            // draws into a texture doesn't count, as its picture has no place of its own on the
            // screen. If several fit, the last one is taken.
            if (camera->cullingMask >> object.layer & 1 && !camera->targetTexture) seenBy = camera;
        }
        if (!seenBy) return {{}, "no camera sees " + name};
        Vec3 seen = seenBy->WorldToScreen(object.GetTransform().Position());
        // Has to come before x and y are used: a point behind the camera can still project to a
        // place within the screen.
        if (seen.z <= 0) return {{}, name + " is behind the camera"};
        middle = Vec2(seen);
    }
    Vec2 screen = Canvas::ScreenSize();
    // The far edges are already outside: on a screen 1280 wide, x may be 0 but not 1280.
    if (middle.x < 0 || middle.y < 0 || middle.x >= screen.x || middle.y >= screen.y) {
        return {{}, name + " is outside of the screen"};
    }
    // For an object without a RectTransform, being on the screen is enough; what the canvas draws
    // over it isn't looked at.
    if (!rect) return {middle, {}};
    // A label is as good as the button around it, and as what makes that button easier to touch.
    const Graphic* hit = Canvas::HitAll(middle);
    if (!hit) return {{}, name + " doesn't take touches"};
    const Component* tapped = TappedWith(&hit->GetTransform());
    // The hit passes if it lies below the object, above it, or leads up to the same taker of
    // clicks, as an icon beside the label of one button does. `tapped` must not be null, or two
    // objects without any button would count as sharing one.
    if (!hit->GetTransform().IsChildOf(rect) && !rect->IsChildOf(&hit->GetTransform()) &&
        !(tapped && tapped == TappedWith(rect))) {
        return {{}, name + " is covered by " + hit->Owner().name};
    }
    return {middle, {}};
}

// Pixels for one unit of the canvas.
float ScaleAt(const SceneObject& object) {
    const RectTransform* rect = RectTransform::From(object);
    Canvas* canvas = rect ? rect->GetCanvas() : nullptr;
    // Stands in where there is no canvas: a screen of twice the reference width and 1.5 times its
    // height gives 1.5.
    Vec2 fit = Canvas::ScreenSize() / Canvas::ReferenceSize;
    return canvas ? canvas->Scale() : std::min(fit.x, fit.y);
}

void Push(PointerEvent::Phase phase, Vec2 position) {
    constexpr int Finger = 1;
    Input::Push(PointerEvent{phase, Finger, position});
}

}  // namespace

void WriteScreenshot(const std::string& file) {
    Texture2D picture(Graphics::Width(), Graphics::Height());
    picture.ReadPixels({0, 0, float(Graphics::Width()), float(Graphics::Height())});
    Files::Write(file, picture.EncodeToPng());
}

std::vector<SceneObject*> ScriptPlayer::FindAll(std::string_view path) {
    std::vector<SceneObject*> found;
    Collect(Scene::Roots(), path, found);
    return found;
}

bool ScriptPlayer::CanTap(std::string_view path) {
    // A single look, without the wait of Touch and without its test that the object stands still.
    return std::ranges::any_of(FindAll(path),
                               [&](auto* one) { return Reach(*one, std::string(path)).place.has_value(); });
}

std::vector<std::pair<SceneObject*, Vec2>> ScriptPlayer::Tappable() {
    // A sheet that closes a popup is covered by the popup, but not at its edges.
    constexpr Vec2 Places[] = {{0.5f, 0.5f}, {0.5f, 0.98f}, {0.5f, 0.02f}, {0.02f, 0.5f}, {0.98f, 0.5f}};
    const Vec2 size = Canvas::ScreenSize();
    const Rect screen{0, 0, size.x, size.y};
    std::vector<std::pair<SceneObject*, Vec2>> found;
    auto visit = [&](SceneObject& object) {
        const RectTransform* rect = RectTransform::From(object);
        auto* handler = object.Active() && rect ? object.GetComponent<PointerHandler>() : nullptr;
        if (!handler || !(handler->PointerKinds() & PointerHandler::Click)) return object.Active();
        Rect area = rect->ScreenRect();
        for (Vec2 share : Places) {
            // For an area at (10, 20) of size 200 by 100, the share (0.5, 0.98) is the place (110,
            // 118).
            Vec2 place = area.Position() + area.Size() * share;
            Component* hears = nullptr;
            if (screen.Contains(place)) Pointers::HandlerAt(Canvas::HitAll(place), PointerHandler::Click, &hears);
            // The click must end at this very object, not at a child or at something on top;
            // otherwise the next place is tried.
            if (!hears || &hears->Owner() != &object) continue;
            found.emplace_back(&object, place);
            break;
        }
        return true;
    };
    for (SceneObject* top : Scene::Roots()) top->Walk(visit);
    return found;
}

void ScriptPlayer::Tap(Vec2 place) {
    // Each phase gets a frame of its own, so that the press has been handled before the release
    // arrives.
    for (auto phase : {PointerEvent::Phase::Down, PointerEvent::Phase::Up}) {
        Push(phase, place);
        Loop::Step(FrameSeconds);
        WaitForBackground(FrameSeconds);
    }
}

ScriptPlayer::Line ScriptPlayer::Read(std::string_view text, int number) {
    size_t end = std::min(text.find_first_of(" \t"), text.size());
    std::string_view word = text.substr(0, end);
    Line line{number, Kind::Tap, std::string(Trim(text.substr(end)))};
    struct {
        std::string_view word, needs;
        Kind kind;
    } const known[] = {{"tap", "a name", Kind::Tap},     {"drag", "a name and two distances", Kind::Drag},
                       {"type", "a text", Kind::Type},   {"wait", "a number of seconds", Kind::Wait},
                       {"until", "a name", Kind::Until}, {"shot", "a file", Kind::Shot}};
    auto found = std::ranges::find(known, word, [](auto& one) { return one.word; });
    if (found == std::end(known)) throw FormatError("there is no step \"" + std::string(word) + "\"");
    line.kind = found->kind;
    // Enough for the steps that take just a text; wait and drag replace it with tests of their
    // own.
    bool complete = !line.text.empty();
    if (line.kind == Kind::Wait) {
        auto seconds = ReadFloat(line.text);
        complete = seconds && *seconds >= 0;
        line.seconds = seconds.value_or(0);
    } else if (line.kind == Kind::Drag) {
        // The distances are the last two words, so a name may contain blanks: "Big Card 0 400"
        // leaves "Big Card" and the way (0, 400). Fewer than three words would leave no name.
        auto words = Split(line.text, " ", true);
        auto x = words.size() > 2 ? ReadFloat(words[words.size() - 2]) : std::nullopt;
        auto y = words.size() > 2 ? ReadFloat(words.back()) : std::nullopt;
        complete = x && y;
        if (complete) {
            line.way = {float(*x), float(*y)};
            words.resize(words.size() - 2);
            line.text = Join(words, " ");
        }
    }
    if (!complete) throw FormatError(std::string(word) + " needs " + std::string(found->needs));
    return line;
}

ScriptPlayer::ScriptPlayer(std::string_view text, std::string name) : name_(std::move(name)) {
    int number = 0;
    for (const std::string& one : Split(text, "\n")) {
        // Counts blank lines and remarks too, so that messages give the line of the file.
        ++number;
        std::string_view step = Trim(one);
        if (step.empty() || step.starts_with('#')) continue;
        try {
            lines_.push_back(Read(step, number));
        } catch (const FormatError& e) {
            throw FormatError(name_ + ":" + std::to_string(number) + ": " + e.what());
        }
    }
}

ScriptPlayer ScriptPlayer::Open(const std::string& file) {
    return {Files::ReadText(file), file};
}

std::string ScriptPlayer::Place() const {
    // After the last step `at_` is one past the end, so the place stays at that step; 0 stands for
    // a script without steps.
    return name_ + ":" + std::to_string(lines_.empty() ? 0 : lines_[std::min(at_, lines_.size() - 1)].number);
}

bool ScriptPlayer::Advance() {
    try {
        // Steps that don't wait follow each other within one call: after a shot, an "until" whose
        // object is already there is done in the same frame. `at_` moves on only after the routine
        // has ended, so an error names the step that caused it.
        while (at_ < lines_.size()) {
            if (!step_) step_ = Play();
            if (step_.Advance()) return true;
            step_ = {};
            ++at_;
        }
        return false;
    } catch (const std::exception& e) {
        throw Error(Place() + ": " + e.what());
    }
}

void ScriptPlayer::Run() {
    while (Advance()) {
        Loop::Step(FrameSeconds);
        WaitForBackground(FrameSeconds);
    }
}

void ScriptPlayer::Check(double since, const std::string& reason) const {
    // Unscaled time goes on when the game sets its time scale to 0, so a step can't hang there
    // forever.
    if (Time::Unscaled() - since > patience) throw Error(reason);
}

// One step. Each wait ends at the end of the next frame, with its picture drawn.
Routine ScriptPlayer::Play() {
    const Line& line = lines_[at_];
    double since = Time::Unscaled();
    switch (line.kind) {
        case Kind::Until:
            while (FindAll(line.text).empty()) {
                Check(since, "there is no active " + line.text);
                co_await NextFrame();
            }
            break;
        case Kind::Wait:
            while (Time::Unscaled() - since < line.seconds) co_await NextFrame();
            break;
        case Kind::Shot:
            // Waits for no frame, so the picture is of what has been drawn last.
            WriteScreenshot(line.text);
            break;
        case Kind::Type: {
            // The script holds a backslash and an n, two characters: of the five in "Zoe\n" the
            // first three are typed.
            bool enter = line.text.ends_with("\\n");
            Input::PushText(line.text.substr(0, line.text.size() - (enter ? 2 : 0)));
            for (bool down : {true, false}) {
                if (enter) Input::Push(KeyEvent{down, KeyCode::Enter});
            }
            co_await NextFrame();
            break;
        }
        case Kind::Tap:
        case Kind::Drag: {
            // Advanced by hand, so that each wait inside Touch becomes a wait of this step.
            Routine touch = Touch(line);
            while (touch.Advance()) co_await NextFrame();
        }
    }
}

Routine ScriptPlayer::Touch(const Line& line) {
    double since = Time::Unscaled();
    Vec2 from{0};
    float scale = 1;
    // What is on its way is touched where it comes to rest.
    for (std::optional<Vec2> before;;) {
        std::string reason = "there is no active " + line.text;
        std::optional<Vec2> place;
        // Looked up again in each frame, because objects may come, go or be replaced while the
        // step waits.
        for (SceneObject* object : FindAll(line.text)) {
            Reached reached = Reach(*object, line.text);
            reason = reached.reason;
            scale = ScaleAt(*object);
            if ((place = reached.place)) break;
        }
        // Needs two looks in a row less than half a pixel apart: x at 100 and then 100.3 is at
        // rest, 100 and then 101 is not. If the object can't be reached in between, `before` is
        // emptied and the count starts over.
        if (place && before && glm::distance(*place, *before) < 0.5f) {
            from = *place;
            break;
        }
        Check(since, place ? line.text + " doesn't stand still" : reason);
        before = place;
        co_await NextFrame();
    }
    Push(PointerEvent::Phase::Down, from);
    co_await NextFrame();
    // A tap has a way of zero and is lifted where it went down; "drag View 0 400" at scale 1.5
    // ends 600 pixels higher.
    Vec2 to = from + line.way * scale;
    if (line.kind == Kind::Drag) {
        // At rest before it is lifted, so that nothing slides on.
        constexpr int Moving = 15, Resting = 20;
        // The finger is a third of the way at 5 and arrives at 15; the limit of 1 then holds it
        // there for 20 more frames.
        for (int i = 1; i <= Moving + Resting; ++i) {
            Push(PointerEvent::Phase::Move, glm::mix(from, to, std::min(1.f, float(i) / Moving)));
            co_await NextFrame();
        }
    }
    Push(PointerEvent::Phase::Up, to);
    // Gives the release its frame before the next step begins.
    co_await NextFrame();
}

}  // namespace engine
