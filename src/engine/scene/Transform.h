// Where an object stands, and its place in the tree. Every scene object has one.
#pragma once

#include <vector>

#include "engine/base/Math.h"
#include "engine/scene/Component.h"

namespace engine {

class Transform : public Component {
    DESCRIBED(Transform)
public:
    ~Transform() override;

    Transform* Parent() const { return parent_; }
    // With keepWorld the object stays where it is seen; without, it keeps its local placement.
    void SetParent(Transform* parent, bool keepWorld = true);
    const std::vector<Transform*>& Children() const { return children_; }
    int ChildCount() const { return int(children_.size()); }
    Transform* Child(int index) const;  // throws OutOfRangeError
    int SiblingIndex() const;
    void SetSiblingIndex(int index);  // clamped
    void SetAsFirstSibling() { SetSiblingIndex(0); }
    void SetAsLastSibling() { SetSiblingIndex(INT32_MAX); }
    bool IsChildOf(const Transform* other) const;  // true for itself
    // "Panel/Title" from here; none when there is no such child. Inactive ones are found too.
    Transform* Find(std::string_view path) const;
    // The first object of that name below, at any depth.
    Transform* FindDeep(std::string_view name) const;

    virtual Vec3 LocalPosition() const { return position_; }
    virtual void SetLocalPosition(Vec3 position);
    const Quat& LocalRotation() const { return rotation_; }
    void SetLocalRotation(const Quat& rotation);
    // Degrees as set, also beyond 360.
    Vec3 LocalEuler() const {
        if (!eulerKnown_) euler_ = ToEuler(rotation_);
        eulerKnown_ = true;
        return euler_;
    }
    void SetLocalEuler(Vec3 degrees);
    Vec3 LocalScale() const { return scale_; }
    void SetLocalScale(Vec3 scale);

    const Mat4& LocalToWorld() const;
    Mat4 WorldToLocal() const { return glm::inverse(LocalToWorld()); }
    Vec3 Position() const { return Vec3(LocalToWorld()[3]); }
    void SetPosition(Vec3 world);
    Quat Rotation() const;
    void SetRotation(const Quat& world);
    Vec3 Right() const { return Rotation() * Vec3(1, 0, 0); }
    Vec3 Up() const { return Rotation() * Vec3(0, 1, 0); }
    Vec3 Forward() const { return Rotation() * Vec3(0, 0, 1); }
    void Translate(Vec3 inOwnAxes);
    void Rotate(Vec3 eulerInOwnAxes);
    void LookAt(Vec3 point, Vec3 up = {0, 1, 0});

    // Grows with every change of the placement in the world, of this transform or of one above it.
    uint32_t Version() const { return version_; }
    // Grows whenever any object gets another parent or a new one appears: what was found by its path may stand
    // elsewhere.
    static uint32_t TreeVersion() { return treeVersion_; }

protected:
    // The placement, or what it is computed from, has changed.
    void MarkMoved();
    virtual void OnParentChanged() {}
    // This transform was moved, or one above it was and this one is watched.
    virtual void OnMoved() {}
    // A child came, went or changed its place among the others.
    virtual void OnChildrenChanged() {}
    bool watched_ = false;

private:
    friend class SceneObject;
    friend class Scene;
    void Detach();
    void Spread(bool watched);

    Transform* parent_ = nullptr;
    std::vector<Transform*> children_;
    Vec3 position_{0}, scale_{1};
    mutable Vec3 euler_{0};  // worked out when it is asked for: poses set rotations all the time
    mutable bool eulerKnown_ = true;
    Quat rotation_{1, 0, 0, 0};
    mutable Mat4 world_{1};
    mutable bool worldValid_ = false;
    uint32_t version_ = 0;
    static inline uint32_t treeVersion_ = 1;
};

}  // namespace engine
