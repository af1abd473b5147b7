/*
 * Fits canvases to the screen, paints their trees into quads and finds what lies under a touch.
 * UpdateAll first fits each running canvas, then settles the layout, then repaints those that
 * changed or whose glyphs are outdated. Paint goes from parent to child and passes down alpha,
 * grey and clip; Hit walks the same tree backwards, so what is drawn last is found first. Groups
 * and masks enter themselves in their rectangle while enabled, where both walks look them up.
 */
#include "engine/ui/Canvas.h"

#include "engine/base/Common.h"
#include "engine/gpu/Camera.h"
#include "engine/gpu/Graphics.h"
#include "engine/gpu/Renderer.h"
#include "engine/run/Loop.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Glyphs.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Pointers.h"

namespace engine {

void Canvas::Describe(TypeBuilder<Canvas>& type) {
    type.Base<Component>();
    PROPERTIES(Depth);
}
void CanvasGroup::Describe(TypeBuilder<CanvasGroup>& type) {
    type.Base<Component>();
    PROPERTIES(Alpha);
    FIELDS(interactable, blocksPointer, ignoreParentGroups);
}
static std::vector<Canvas*> running;  // the lowest first
static std::vector<Canvas*> created;  // a scene creates all of its canvases before the first one runs

const std::vector<Canvas*>& Canvas::All() {
    return running;
}
static void SortCanvases() {
    // Stable, so a canvas just added comes after those of equal depth and lies above them.
    std::stable_sort(running.begin(), running.end(), [](Canvas* a, Canvas* b) { return a->Depth() < b->Depth(); });
}

Vec2 Canvas::ScreenSize() {
    // Without graphics the reference size stands in, which gives a scale of 1 and lets the layout
    // run all the same.
    return Graphics::Ready() ? Vec2(float(Graphics::Width()), float(Graphics::Height())) : ReferenceSize;
}

void Canvas::SetDepth(float depth) {
    depth_ = depth;
    // The depth may be set before OnCreated has found the camera; OnCreated then hands it over.
    if (camera_) camera_->depth = depth;
    SortCanvases();
}

void Canvas::OnCreated() {
    Loop::Add(Phase::Layout, "Canvas", UpdateAll);
    Pointers::Start();
    // Its camera sees this layer only.
    auto taken = [&](int layer) {
        return layer == 0 || std::any_of(created.begin(), created.end(),
                                         [&](Canvas* other) { return other->Owner().layer == layer; });
    };
    // Layer 0 counts as taken, so a canvas left there moves to the highest layer that is unnamed
    // and unused: the first gets 31, the next 30, if neither has a name. The loop ends once its
    // own layer is free.
    for (int layer = 31; taken(Owner().layer) && layer > 0; --layer) {
        if (!taken(layer) && Scene::LayerName(layer).empty()) Owner().layer = layer;
    }
    // Only after the search, or the canvas would find its own layer taken by itself.
    created.push_back(this);
    renderer_ = GetComponent<QuadRenderer>();
    if (!renderer_) renderer_ = &Owner().AddComponent<QuadRenderer>();
    camera_ = GetComponent<Camera>();
    if (!camera_) camera_ = &Owner().AddComponent<Camera>();
    // Has to follow the choice of the layer above.
    camera_->cullingMask = 1u << Owner().layer;
    camera_->orthographic = true;
    camera_->nearPlane = -1000;
    camera_->farPlane = 1000;
    camera_->depth = depth_;
    // Panels throw no shadows on the avatar, and many samples would show them no better.
    renderer_->castShadows = renderer_->receiveShadows = false;
    camera_->allowMSAA = false;
}
Canvas::~Canvas() {
    // Disabled canvases stay in this list, so their layers remain reserved until they are
    // destroyed.
    std::erase(created, this);
}
void Canvas::OnEnabled() {
    RectTransform* rect = RectTransform::From(*this);
    if (!rect) return;
    rect->canvas_ = this;
    running.push_back(this);
    SortCanvases();
    FitScreen();
    changed_ = true;
}
void Canvas::OnDisabled() {
    if (RectTransform* rect = RectTransform::From(*this)) rect->canvas_ = nullptr;
    std::erase(running, this);
}

void Canvas::FitScreen() {
    Vec2 screen = ScreenSize(), fit = screen / ReferenceSize;
    // The smaller ratio, so the reference size fits both ways. A screen 2 times as wide and 1.5
    // times as high gives 1.5: the canvas keeps the reference height and becomes a third wider.
    scale_ = std::min(fit.x, fit.y);
    RectTransform& rect = GetRect();
    rect.SetPivot(Vec2(0.5f));
    rect.SetSizeDelta(screen / scale_);
    rect.SetAnchoredPosition(screen / 2.f);
    // This runs on every update, and SetLocalScale would mark the whole tree as moved even for an
    // equal value.
    if (rect.LocalScale() != Vec3(scale_)) rect.SetLocalScale(Vec3(scale_));
    camera_->orthographicSize = screen.y / 2;
    // Whoever draws first begins the picture.
    bool first = Camera::All().front() == camera_.Get();
    camera_->clear = first ? CameraClear::SolidColor : CameraClear::Nothing;
    if (const Color* background = FindColor("background")) camera_->backgroundColor = *background;
}

void Canvas::UpdateAll() {
    // Sizes come first, because the layout settles within them.
    for (Canvas* canvas : running) canvas->FitScreen();
    Layout::Settle();
    if (!Graphics::Ready()) return;
    // A second round where the letters' texture was begun anew on the way.
    for (int round = 0; round < 2; ++round) {
        for (Canvas* canvas : running) {
            // If a later canvas makes the glyphs begin anew, the ones painted before it hold an
            // old generation and are painted again in the second round.
            if (!canvas->changed_ && canvas->glyphs_ == Glyphs::Generation()) continue;
            // Cleared before painting, so that a mark set during Paint isn't lost.
            canvas->changed_ = false;
            canvas->glyphs_ = Glyphs::Generation();  // it may begin anew between two texts of this canvas, too
            canvas->Paint(canvas->renderer_->quads);
        }
    }
}

namespace {

// Handed down by value: what a rectangle changes holds for those below it, not for its siblings.
// No clip means unclipped.
struct Place {
    float alpha = 1;
    bool grey = false;
    std::optional<Rect> clip;
};

}  // namespace

// From a child's coordinates to its parent's, as it is drawn.
static Mat4 DrawnPlace(const RectTransform& rect) {
    // Give counts for drawing only; LocalToWorld doesn't contain it.
    Vec3 scale = rect.LocalScale() * rect.Give(), at = rect.LocalPosition();
    if (rect.LocalEuler() != Vec3(0)) return TRS(at, rect.LocalRotation(), scale);
    // Without rotation the matrix is just scale and offset: with scale 2 at (10, 5), the point (1,
    // 1) lands on (12, 7). The last column also overwrites the corner that the constructor filled
    // with scale.x.
    Mat4 place(scale.x);
    place[1][1] = scale.y;
    place[2][2] = scale.z;
    place[3] = Vec4(at, 1);
    return place;
}

void Canvas::Paint(QuadBatch& quads) const {
    Layout::Settle();
    quads.Clear();
    Vec2 origin = ScreenSize() / 2.f;
    auto paint = [&](auto&& self, const RectTransform& rect, const Mat4& toLayer, Place place) -> void {
        if (rect.group_) place.alpha *= rect.group_->Alpha();
        // Leaves out everything below as well. Hit doesn't ask for alpha; a faded group lets
        // touches through by blocksPointer.
        if (place.alpha <= 0.002f) return;
        place.grey = place.grey || rect.grey_;
        if (!rect.graphics_.empty()) {
            Painter painter{quads, place.alpha, place.grey, scale_, toLayer, origin, place.clip};
            quads.SetTransform(toLayer);
            quads.SetClip(place.clip);
            for (Graphic* graphic : rect.graphics_) graphic->Paint(painter);
        }
        if (rect.mask_) {
            // After the rectangle's own graphics, so a mask clips its children but not itself.
            // Nested masks only narrow the clip: 0 to 100 and 60 to 160 leave 60 to 100.
            Rect own = BoxAround(toLayer, rect.LocalRect());
            place.clip = place.clip ? place.clip->Intersect(own) : own;
            if (place.clip->width <= 0 || place.clip->height <= 0) return;
        }
        for (Transform* child : rect.Children()) {
            RectTransform* below = RectTransform::From(child);
            if (below && below->Owner().Active()) self(self, *below, toLayer * DrawnPlace(*below), place);
        }
    };
    // Starts without the canvas's own placement; the painter gets scale and origin separately.
    if (GetRect().Owner().Active()) paint(paint, GetRect(), Mat4(1), {});
}

Graphic* Canvas::Hit(Vec2 position) const {
    // Topmost first: the last child's last child. Groups further in may let touches through.
    auto search = [&](auto&& self, RectTransform& rect, bool blocks) -> Graphic* {
        if (!rect.Owner().Active()) return nullptr;
        // A group can't restore what one above it has switched off, unless it ignores parent
        // groups. The search goes on below even when blocks is false, since such a group may
        // follow.
        if (rect.group_) blocks = rect.group_->blocksPointer && (blocks || rect.group_->ignoreParentGroups);
        if (rect.mask_ && !rect.Contains(position)) return nullptr;
        for (size_t i = rect.Children().size(); i-- > 0;) {
            RectTransform* below = RectTransform::From(rect.Children()[i]);
            if (Graphic* found = below ? self(self, *below, blocks) : nullptr) return found;
        }
        if (!blocks || rect.graphics_.empty()) return nullptr;
        Vec2 own = rect.FromScreen(position);
        // Tested after the children, which may reach beyond their parent; only a mask cuts them
        // off.
        if (!rect.LocalRect().Contains(own)) return nullptr;
        for (size_t i = rect.graphics_.size(); i-- > 0;) {
            if (rect.graphics_[i]->pointerTarget && rect.graphics_[i]->Catches(own)) return rect.graphics_[i];
        }
        return nullptr;
    };
    return search(search, GetRect(), true);
}
Graphic* Canvas::HitAll(Vec2 position) {
    for (size_t i = running.size(); i-- > 0;) {
        if (Graphic* found = running[i]->Hit(position)) return found;
    }
    return nullptr;
}

void CanvasGroup::SetAlpha(float alpha) {
    if (alpha == alpha_) return;
    alpha_ = alpha;
    auto* rect = RectTransform::From(*this);
    // A group that isn't running has no effect on the picture, and OnEnabled repaints anyway.
    if (rect && Running()) rect->Repaint();
}
bool CanvasGroup::Reacts(const RectTransform& rect) {
    for (const RectTransform* at = &rect; at; at = at->ParentRect()) {
        if (!at->group_) continue;
        // Asked before ignoreParentGroups: a group that ignores its parents can still forbid
        // reacting itself, but once it allows it, a locked group further up no longer matters.
        if (!at->group_->interactable) return false;
        if (at->group_->ignoreParentGroups) return true;
    }
    return true;
}
void CanvasGroup::OnEnabled() {
    if (auto* rect = RectTransform::From(*this)) rect->group_ = this, rect->Repaint();
}
void CanvasGroup::OnDisabled() {
    if (auto* rect = RectTransform::From(*this)) rect->group_ = nullptr, rect->Repaint();
}

void Mask::OnEnabled() {
    // Paint and Hit see the mask through this pointer alone, so disabling it lifts both the
    // clipping and the limit on touches.
    if (auto* rect = RectTransform::From(*this)) rect->mask_ = this, rect->Repaint();
}
void Mask::OnDisabled() {
    if (auto* rect = RectTransform::From(*this)) rect->mask_ = nullptr, rect->Repaint();
}

}  // namespace engine
