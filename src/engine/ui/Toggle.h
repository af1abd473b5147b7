// A control that is on or off, and the group in which only one is on: tabs, filters, answers.
#pragma once

#include "engine/ui/Selectable.h"

namespace engine {

class ToggleGroup;

class Toggle : public Selectable {
    DESCRIBED(Toggle)
public:
    bool IsOn() const { return on_; }
    // Reports a change only. In a group the toggle that was on reports "off" before this one reports "on"; the last one
    // that is on stays on where the group wants one.
    void SetIsOn(bool on);
    Event<bool> onValueChanged;
    Event<> onTappedAgain;  // it is on, and its group wants it to stay so

    // Shown while it is on: the tick, the mark of the chosen tab.
    Ref<Graphic> graphic;
    ToggleGroup* Group() const { return group_; }
    void SetGroup(Ref<ToggleGroup> group);

    uint32_t PointerKinds() const override { return Press | Click; }
    void OnPointerClick(const Touch&) override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    friend class ToggleGroup;
    Ref<ToggleGroup> GroupRef() const { return group_; }
    void Change(bool on);
    void ShowMark();
    Ref<ToggleGroup> group_;
    bool on_ = false;
};

class ToggleGroup : public Component {
    DESCRIBED(ToggleGroup)
public:
    // Off: one is always on; the first one turns itself on, with its event, when the group is shown.
    bool allowSwitchOff = false;

    Toggle* Active() const;  // the one that is on, or none
    // Turns the others off; the toggle calls it.
    void NotifyOn(Toggle& toggle);

    void OnEnabled() override;
    void OnStart() override;

private:
    friend class Toggle;
    void EnsureOne();
    std::vector<Ref<Toggle>> toggles_;
    bool shown_ = false;
};

}  // namespace engine
