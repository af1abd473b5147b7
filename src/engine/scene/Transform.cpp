/*
 * Keeps the tree of transforms and works out world placements on demand. Setters change the local
 * values and call MarkMoved, which makes the cached matrices of the whole subtree invalid;
 * LocalToWorld rebuilds them when next asked. World setters convert into the parent's space and go
 * through the local ones. An object without a parent stands in the list of SceneRoots, so sibling
 * operations work alike at the top.
 */
#include "engine/scene/Transform.h"

#include "engine/base/Common.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/scene/Scene.h"

namespace engine {

void Transform::Describe(TypeBuilder<Transform>& type) {
    type.Base<Component>();
    PROPERTIES(LocalPosition, LocalEuler, LocalScale);
}

Transform::~Transform() = default;

// The top of the scene is a list of siblings like any other; Scene keeps it.
std::vector<Transform*>& SceneRoots();

// Leaves parent_ as it is; the caller has to set the new one.
void Transform::Detach() {
    auto& siblings = parent_ ? parent_->children_ : SceneRoots();
    std::erase(siblings, this);
    if (parent_) parent_->OnChildrenChanged();
}

void Transform::SetParent(Transform* parent, bool keepWorld) {
    if (parent == parent_) return;
    // IsChildOf is true for the object itself, so this also stops a transform from becoming its
    // own parent. A circle would make the walks up and down the tree endless.
    if (parent && parent->IsChildOf(this)) {
        Log::Error("'" + Owner().name + "' can't be put below itself.");
        return;
    }
    // Read while the old parent still counts. The matrix is copied, since LocalToWorld returns the
    // cache that is about to be rebuilt.
    Vec3 position = Position();
    Quat rotation = Rotation();
    Mat4 world = LocalToWorld();
    Detach();
    parent_ = parent;
    (parent ? parent->children_ : SceneRoots()).push_back(this);
    ++treeVersion_;
    if (parent) parent->OnChildrenChanged();
    // Needed without keepWorld too: the cached matrix still comes from the old parent.
    MarkMoved();
    if (keepWorld) {
        auto lengths = [](const Mat4& m) {
            return Vec3(glm::length(Vec3(m[0])), glm::length(Vec3(m[1])), glm::length(Vec3(m[2])));
        };
        Vec3 above = parent ? lengths(parent->LocalToWorld()) : Vec3(1), own = lengths(world);
        // A world scale of 2 below a parent scaled by 4 becomes 0.5 locally. Where the parent's
        // scale is 0, the local scale stays.
        for (int i = 0; i < 3; ++i) own[i] = above[i] != 0 ? own[i] / above[i] : scale_[i];
        // Lengths are never negative, so a mirrored axis gets its sign back from the old local
        // scale.
        for (int i = 0; i < 3; ++i) own[i] = std::copysign(own[i], scale_[i]);
        SetLocalScale(own);
        SetRotation(rotation);
        SetPosition(position);
    }
    // Last, so that the hook sees the new parent and the final placement.
    OnParentChanged();
    Owner().RefreshActive();
}

Transform* Transform::Child(int index) const {
    if (index < 0 || index >= ChildCount()) throw OutOfRangeError("Transform child out of bounds");
    return children_[size_t(index)];
}

int Transform::SiblingIndex() const {
    auto& siblings = parent_ ? parent_->children_ : SceneRoots();
    return int(std::find(siblings.begin(), siblings.end(), this) - siblings.begin());
}

void Transform::SetSiblingIndex(int index) {
    auto& siblings = parent_ ? parent_->children_ : SceneRoots();
    // The index counts the list without this one: in A, B, C, moving A to 1 gives B, A, C.
    std::erase(siblings, this);
    siblings.insert(siblings.begin() + std::clamp<int>(index, 0, int(siblings.size())), this);
    if (parent_) parent_->OnChildrenChanged();
}

bool Transform::IsChildOf(const Transform* other) const {
    for (const Transform* at = this; at; at = at->parent_) {
        if (at == other) return true;
    }
    return false;
}

Transform* Transform::Find(std::string_view path) const {
    const Transform* at = this;
    while (!path.empty()) {
        size_t end = std::min(path.find('/'), path.size());
        std::string_view step = path.substr(0, end);
        path.remove_prefix(std::min(end + 1, path.size()));
        const Transform* next = nullptr;
        // The first child of that name is taken without turning back, so a second "Panel" beside
        // it isn't searched. An empty path gives this transform.
        for (Transform* child : at->children_) {
            if (child->Owner().name == step) {
                next = child;
                break;
            }
        }
        if (!next) return nullptr;
        at = next;
    }
    return const_cast<Transform*>(at);
}

Transform* Transform::FindDeep(std::string_view name) const {
    // Depth first: a match below the first child comes before a second child of that name.
    for (Transform* child : children_) {
        if (child->Owner().name == name) return child;
        if (Transform* found = child->FindDeep(name)) return found;
    }
    return nullptr;
}

void Transform::SetLocalPosition(Vec3 position) {
    position_ = position;
    MarkMoved();
}
void Transform::SetLocalRotation(const Quat& rotation) {
    rotation_ = glm::normalize(rotation);
    eulerKnown_ = false;
    MarkMoved();
}
void Transform::SetLocalEuler(Vec3 degrees) {
    euler_ = degrees;
    eulerKnown_ = true;
    rotation_ = FromEuler(degrees);
    MarkMoved();
}
void Transform::SetLocalScale(Vec3 scale) {
    scale_ = scale;
    MarkMoved();
}

const Mat4& Transform::LocalToWorld() const {
    if (!worldValid_) {
        // LocalPosition is virtual, so a subclass may compute it; it must call MarkMoved when the
        // result changes.
        Mat4 local = TRS(LocalPosition(), rotation_, scale_);
        world_ = parent_ ? parent_->LocalToWorld() * local : local;
        worldValid_ = true;
    }
    return world_;
}

void Transform::MarkMoved() {
    // With false, so that OnMoved runs once here, after the whole subtree is marked.
    Spread(false);
    OnMoved();
}
void Transform::Spread(bool watched) {
    ++version_;
    worldValid_ = false;
    for (Transform* child : children_) child->Spread(child->watched_);
    if (watched) OnMoved();
}

void Transform::SetPosition(Vec3 world) {
    SetLocalPosition(parent_ ? MultiplyPoint(parent_->WorldToLocal(), world) : world);
}
Quat Transform::Rotation() const {
    return parent_ ? parent_->Rotation() * rotation_ : rotation_;
}
void Transform::SetRotation(const Quat& world) {
    // World is parent times local, so local is the parent's inverse times world.
    SetLocalRotation(parent_ ? glm::inverse(parent_->Rotation()) * world : world);
}
void Transform::Translate(Vec3 v) {
    SetPosition(Position() + Rotation() * v);
}
void Transform::Rotate(Vec3 euler) {
    // Multiplied from the right to turn about its own axes; from the left it would be the
    // parent's.
    SetLocalRotation(rotation_ * FromEuler(euler));
}
void Transform::LookAt(Vec3 point, Vec3 up) {
    SetRotation(LookRotation(point - Position(), up));
}

}  // namespace engine
