#include "platform/Installation.h"

#include "engine/device/Device.h"

engine::Task<std::string> Installation::GetId() {
    engine::TaskSource<std::string> id;
    id.Complete(engine::Device::UniqueIdentifier());
    return id.Task();
}
