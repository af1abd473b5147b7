#include "ui/binding/BindingManager.h"

#include "engine/base/Common.h"
#include "ui/binding/ControlBindings.h"

using namespace engine;

BindingManager& BindingManager::Instance() {
    static BindingManager instance;
    return instance;
}

void BindingManager::Init() {
    CustomBindingDict.clear();
    Add<Toggle>(std::make_shared<ToggleBindAction>());
    Add<Text>(std::make_shared<TextBindAction>());
    Add<Button>(std::make_shared<ButtonBindAction>());
}
