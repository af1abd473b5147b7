/*
 * Creates the shared manager on first use; Init empties its table and refills it through
 * AddControls.
 */
#include "core/binding/BindingManager.h"

#include "engine/base/Common.h"

using namespace engine;

BindingManager& BindingManager::Instance() {
    static BindingManager instance;
    return instance;
}

void BindingManager::Init() {
    CustomBindingDict.clear();
    if (AddControls) AddControls(*this);
}
