/*
 * Switches toggles and, within a group, turns the others off when one goes on. Toggles stand in
 * the group's list only while they run, but remember their group when disabled, so that they can
 * join again. A toggle turns on through SetIsOn alone: it sets the state, lets the group switch
 * off the others, then shows its own mark and calls its handlers.
 */
#include "engine/ui/Toggle.h"

#include "engine/base/Common.h"

namespace engine {

void Toggle::Describe(TypeBuilder<Toggle>& type) {
    type.Base<Selectable>()
        .Property<&Toggle::GroupRef, &Toggle::SetGroup>("group")
        .Property<&Toggle::IsOn, &Toggle::SetIsOn>("isOn");
    FIELDS(onValueChanged, graphic);
}
void ToggleGroup::Describe(TypeBuilder<ToggleGroup>& type) {
    type.Base<Component>();
    FIELDS(allowSwitchOff);
}

void Toggle::SetGroup(Ref<ToggleGroup> group) {
    // It leaves the list first, so OnEnabled can call this with the same group and the toggle is
    // still listed once.
    if (group_) std::erase(group_->toggles_, this);
    group_ = group;
    if (group_ && Running()) group_->toggles_.emplace_back(this);
}

void Toggle::SetIsOn(bool on) {
    if (on == on_) return;
    ToggleGroup* group = Running() ? group_.Get() : nullptr;
    if (!on && group && !group->allowSwitchOff && group->Active() == this) return;
    on_ = on;
    // Handlers of the others run inside NotifyOn and may destroy this toggle; the Ref tells
    // whether it is still there.
    Ref<Toggle> held = this;
    if (on && group) group->NotifyOn(*this);
    if (!held || on_ != on) return;  // a handler of the others decided otherwise
    Change(on);
}
void Toggle::Change(bool on) {
    ShowMark();
    onValueChanged(on);
}
void Toggle::ShowMark() {
    if (graphic) graphic->SetEnabled(on_);
}
void Toggle::OnPointerClick(const Touch&) {
    if (!Reacts()) return;
    bool stays = on_ && group_ && !group_->allowSwitchOff;
    stays ? onTappedAgain() : SetIsOn(!on_);
}
void Toggle::OnEnabled() {
    Selectable::OnEnabled();
    SetGroup(group_);
    ShowMark();
}
void Toggle::OnDisabled() {
    Selectable::OnDisabled();
    if (group_) std::erase(group_->toggles_, this);
}

Toggle* ToggleGroup::Active() const {
    for (auto& toggle : toggles_) {
        if (toggle && toggle->on_) return toggle;
    }
    return nullptr;
}
void ToggleGroup::NotifyOn(Toggle& toggle) {
    auto all = toggles_;  // handlers may add and remove some
    for (auto& other : all) {
        if (!other || other.Get() == &toggle || !other->on_) continue;
        other->on_ = false;
        other->Change(false);
    }
}
void ToggleGroup::EnsureOne() {
    if (allowSwitchOff || Active()) return;
    Toggle* first = nullptr;
    for (auto& toggle : toggles_) {
        // The list follows the order in which toggles joined, which changes when one is disabled
        // and enabled, so the lowest InstanceId decides.
        bool earlier = toggle && (!first || toggle->InstanceId() < first->InstanceId());
        if (earlier) first = toggle;
    }
    if (first) first->SetIsOn(true);
}
// When the group is shown again its toggles come after it, so the check waits for the next start or frame.
void ToggleGroup::OnEnabled() {
    if (shown_)
        StartRoutine([](Ref<ToggleGroup> self) -> Routine {
            co_await NextFrame();
            if (self) self->EnsureOne();
        }(this));
}
void ToggleGroup::OnStart() {
    shown_ = true;
    EnsureOne();
}

}  // namespace engine
