#include "engine/ui/Button.h"

namespace engine {

void Button::Describe(TypeBuilder<Button>& type) {
    type.Base<Selectable>();
    FIELDS(onClick);
    METHODS(Click);
}

void Button::Click() {
    if (Reacts()) onClick();
}

}  // namespace engine
