// A piece of behaviour on a scene object. The engine calls the hooks below in the order that Loop.h tells; an exception
// that leaves a hook ends that call only.
#pragma once

#include <string>
#include <vector>

#include "engine/base/Types.h"
#include "engine/run/Routine.h"

namespace engine {

class SceneObject;
class Transform;

class Component : public Object {
public:
    using Described = Component;
    // Once, inside the call that creates or first activates it; a whole template is created parent first.
    virtual void OnCreated() {}
    virtual void OnEnabled() {}
    // Before its first frame, never inside the call that created it.
    virtual void OnStart() {}
    virtual void OnUpdate();      // each frame; not calling the base is what asks for it
    virtual void OnLateUpdate();  // after all updates and the animations
    virtual void OnDisabled() {}
    // Also when a parent is destroyed, and when it was never active. The component still counts as alive inside.
    virtual void OnDestroyed() {}
    virtual void OnPause(bool /*paused*/) {}
    virtual void OnQuit() {}
    // Around a copy: the first on the source, the second on the copy.
    virtual void OnBeforeSerialize() {}
    virtual void OnAfterDeserialize() {}

    SceneObject& Owner() const { return *owner_; }
    Transform& GetTransform() const;
    bool Enabled() const { return enabled_; }
    void SetEnabled(bool enabled);
    // Enabled on an object that is active in the scene.
    bool Running() const;

    template <class T>
    T* GetComponent() const;

    // Calls `method` of `target` whenever this component raises its event of that name. Files wire controls like this;
    // a copy of the object is wired to the copies. Throws ArgumentError when a name is unknown.
    void Wire(const std::string& event, Component& target, const std::string& method, const Value& argument = {});

    // The first step runs inside the call. The routine ends with the component, or when its object is deactivated.
    RoutineHandle StartRoutine(Routine routine);
    void StopRoutine(const RoutineHandle& handle);

private:
    friend class SceneObject;
    friend class Scene;
    friend SceneObject& Instantiate(const SceneObject&, Transform*);
    struct WiredEvent {
        std::string event;
        Ref<Component> target;
        std::string method;
        Value argument;
    };
    std::vector<WiredEvent> wires_;
    SceneObject* owner_ = nullptr;
    int updateSlot_ = -1, lateSlot_ = -1;  // in the lists of Scene; -1 when not in them
    bool enabled_ = true;
    bool created_ = false, onEnabledCalled_ = false, started_ = false, awaitsStart_ = false;
    bool wantsUpdate_ = true, wantsLate_ = true;
    bool doomed_ = false, destroyedCalled_ = false;
};

}  // namespace engine
