// The kinds of control that bindings can show values in. Each is known by exactly its own class.
#pragma once

#include "core/binding/ICustomBinding.h"

class BindingManager {
public:
    static BindingManager& Instance();

    // The controls that every screen uses, and no others. Called before the first screen; what only one screen has,
    // such as the loader of the loading screen, is added after it.
    void Init();
    inline static void (*AddControls)(BindingManager& bindings) = nullptr;  // set by whoever owns the controls
    template <class Control>
    void Add(std::shared_ptr<ControlBinding<Control>> binding) {
        CustomBindingDict.Set(typeid(Control), std::move(binding));
    }
    std::shared_ptr<ICustomBinding> Find(std::type_index control) const {
        auto* found = CustomBindingDict.Find(control);
        return found ? *found : nullptr;
    }

    engine::OrderedMap<std::type_index, std::shared_ptr<ICustomBinding>> CustomBindingDict;
};
