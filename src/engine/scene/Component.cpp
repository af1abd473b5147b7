/*
 * Gives components their on and off switch, event wiring and routines, and leaves the actual work
 * to Scene and Routines. The flags changed here are what Scene reads later when it decides which
 * hooks to call.
 */
#include "engine/scene/Component.h"

#include "engine/base/Common.h"
#include "engine/base/Errors.h"
#include "engine/scene/Scene.h"

namespace engine {

// Reached when a subclass doesn't override the hook, or calls it. The cleared flag keeps Scene
// from listing the component again when it is next enabled.
void Component::OnUpdate() {
    wantsUpdate_ = false;
    Scene::StopUpdates(*this);
}
void Component::OnLateUpdate() {
    wantsLate_ = false;
    Scene::StopLateUpdates(*this);
}

Transform& Component::GetTransform() const {
    return owner_->GetTransform();
}
bool Component::Running() const {
    return enabled_ && owner_ && owner_->Active();
}

// Before creation or on an inactive object only the flag changes; Scene::WakeOne reads it when the
// object wakes.
void Component::SetEnabled(bool enabled) {
    if (enabled_ == enabled) return;
    enabled_ = enabled;
    if (!created_ || !owner_->Active()) return;
    if (enabled) {
        Scene::Enable(*this);
    } else {
        Scene::Disable(*this);
    }
}

void Component::Wire(const std::string& event, Component& target, const std::string& method, const Value& argument) {
    const MemberInfo* member = nullptr;
    void* address = nullptr;
    Type().Each(dynamic_cast<void*>(this), [&](const MemberInfo& one, void* owner) {
        if (one.name != event || !one.address || !one.valueType->wire) return;
        member = &one;
        address = one.address(owner);
    });
    if (!member) throw ArgumentError(TypeName() + " has no event '" + event + "'");
    bool known = false;
    for (const TypeInfo* type = &target.Type(); type; type = type->base) {
        for (const MethodInfo& one : type->methods) known = known || one.name == method;
    }
    if (!known) throw ArgumentError(target.TypeName() + " has no operation '" + method + "'");
    Ref<Component> held = &target;
    // The target is held by Ref, so an event raised after its end does nothing. An argument given
    // to Wire replaces the raised one.
    member->valueType->wire(address, [held, method, argument](const Value& raised) {
        Component* alive = held.Get();
        if (alive) alive->Type().Call(dynamic_cast<void*>(alive), method, argument.IsNone() ? raised : argument);
    });
    wires_.push_back({event, held, method, argument});
}

RoutineHandle Component::StartRoutine(Routine routine) {
    return Routines::Start(std::move(routine), this);
}
void Component::StopRoutine(const RoutineHandle& handle) {
    Routines::Stop(handle);
}

}  // namespace engine
