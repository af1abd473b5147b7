// Hands the tasks of the loading screen's view-model over to its runner.
#pragma once

#include "core/binding/ICustomBinding.h"
#include "ui/view/StartLoader.h"

class StartLoaderBindAction : public ControlBinding<StartLoader> {
public:
    using ControlBinding::OnValueChanged;
    void OnValueChanged(StartLoader& loader, engine::Value value, const ValueShown&) override {
        const LoadObjects* tasks = Held<LoadObjects>(value);
        if (!tasks) throw engine::InvalidOperationError("The loading screen's runner takes tasks only.");
        for (auto& [id, task] : LoadObjects(*tasks)) loader.Add(id, task);
    }
};
