// The base of components that one scene makes and all later ones keep using. Whoever asks first gets the one of the
// scene, or a hidden new one.
#pragma once

#include "engine/scene/Scene.h"

template <class T>
class PersistentSingleton : public engine::Component {
public:
    static T& Instance() {
        if (!instance_) instance_ = engine::Scene::FindComponent<T>();
        if (!instance_) {
            auto& object = engine::SceneObject::Create(engine::TypeOf<T>().name);
            object.hideFlags = 61;  // neither seen in tools nor saved
            instance_ = &object.template AddComponent<T>();
        }
        return *instance_;
    }
    void OnCreated() override {
        Owner().keepAcrossScenes = true;
        if (!instance_) instance_ = static_cast<T*>(this);
    }

private:
    inline static engine::Ref<T> instance_;
};
