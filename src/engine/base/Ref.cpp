#include "engine/base/Ref.h"

#include "engine/base/Common.h"
#include "engine/base/Errors.h"
#include "engine/base/Types.h"

namespace engine {

static int64_t NextId() {
    static std::atomic<int64_t> last{0};
    return ++last;
}

Object::Object() : id_(NextId()) {}
Object::Object(std::string objectName) : name(std::move(objectName)), id_(NextId()) {}
Object::~Object() {
    EndLife();
}

const TypeInfo& Object::Type() const {
    const TypeInfo* type = TypeInfo::ByIndex(typeid(*this));
    return type ? *type : detail::NewType(typeid(*this));
}
std::string Object::TypeName() const {
    return Type().name;
}
std::string Object::FullTypeName() const {
    return Type().fullName;
}

void ThrowNoObject(const char* type) {
    throw InvalidOperationError("The object of type '" + ReadableTypeName(type) + "' has been destroyed.");
}

void Destroy(const std::shared_ptr<Asset>& asset) {
    if (!asset || !asset->Alive()) return;
    asset->Free();
    asset->EndLife();
}

}  // namespace engine
