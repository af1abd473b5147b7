// Marks a grid of elements in a template; it does nothing by itself.
#pragma once

#include "engine/scene/Component.h"

class ElementGridAdapter : public engine::Component {};
