// A short list that shows all of its elements at once.
#pragma once

#include "engine/scene/SceneObject.h"

class SimpleListView : public engine::Component {
    DESCRIBED(SimpleListView)
public:
    engine::Ref<engine::SceneObject> Template;  // of an item
    engine::Ref<engine::Transform> Content;     // where the items go

    void ResetListView();
};
