#include "services/ServiceManager.h"

#include "core/GameManager.h"

static std::shared_ptr<ServiceManager> instance;

std::shared_ptr<ServiceManager> ServiceManager::Instance() {
    if (!instance) {
        instance = std::make_shared<ServiceManager>();
        DataServices::Use(instance);
    }
    return instance;
}
bool ServiceManager::Exists() {
    return instance != nullptr;
}
void ServiceManager::Clear() {
    instance = nullptr;
}
bool ServiceManager::DebugMode() {
    return GameManager::Instance && GameManager::Instance->DebugMode;
}
