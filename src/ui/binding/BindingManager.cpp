/*
 * Keeps one bind action per control type, shared by the controls of that type; bindings look it up
 * by a member's type.
 */
#include "ui/binding/BindingManager.h"

#include "engine/base/Common.h"
#include "ui/binding/ControlBindings.h"
#include "ui/binding/ImageBindAction.h"
#include "ui/binding/RawImageBindAction.h"

using namespace engine;

BindingManager& BindingManager::Instance() {
    static BindingManager instance;
    return instance;
}

void BindingManager::Init() {
    // Cleared first, so that a second Init leaves nothing of the earlier table.
    CustomBindingDict.clear();
    Add<Toggle>(std::make_shared<ToggleBindAction>());
    Add<Text>(std::make_shared<TextBindAction>());
    Add<Button>(std::make_shared<ButtonBindAction>());
    Add<Image>(std::make_shared<ImageBindAction>());
    Add<RawImage>(std::make_shared<RawImageBindAction>());
}
