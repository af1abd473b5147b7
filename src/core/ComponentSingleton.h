// The base of components that must exist once and stay when the scene changes. Whoever asks first makes one when the
// scene has none.
//
//   class Weather : public ComponentSingleton<Weather> { ... };
//   Weather::Instance()->Rain();
#pragma once

#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/scene/Scene.h"

// Holds one shared reference for each T and has two ways to fill it: Instance(), which searches
// the scene and creates a component when none is found, and OnCreated(), where a component
// registers itself. Both lead to Start(), so Init() runs once whichever comes first, until
// OnQuit() resets the flag.
template <class T>
class ComponentSingleton : public engine::Component {
public:
    static T* Instance() {
        if (!instance_) instance_ = engine::Scene::FindComponent<T>();
        if (!instance_) {
            const std::string& name = engine::TypeOf<T>().name;
            engine::Log::Warning(engine::Format("No instance of {0}, a temporary one is created.", name));
            isTemporaryInstance_ = true;
            instance_ = &engine::SceneObject::Create("_" + name).template AddComponent<T>();
        }
        instance_->Start();
        return instance_;
    }
    static void SetInstance(engine::Ref<T> instance) { instance_ = instance; }
    static bool IsTemporaryInstance() { return isTemporaryInstance_; }
    static bool IsInitialized() { return instance_ && instance_->initialized_; }

    void OnCreated() override {
        if (!instance_) instance_ = static_cast<T*>(this);
        // A duplicate returns here, before it is kept across scenes or started. The component that
        // holds the reference stays as it is.
        if (instance_.Get() != this) {
            engine::Log::Error(engine::Format("Another instance of {0} is already exist! Destroying self...",
                                              engine::TypeOf<T>().name));
            return DestroyNow(this);
        }
        Owner().keepAcrossScenes = true;
        Start();
    }
    void OnQuit() override {
        instance_ = nullptr;
        initialized_ = false;
    }

protected:
    virtual void Init() {}  // once

private:
    void Start() {
        // The flag is set before Init() runs, so an Init() that itself calls Instance() gets this
        // component back instead of entering Init() again.
        if (!std::exchange(initialized_, true)) Init();
    }
    inline static engine::Ref<T> instance_;
    inline static bool isTemporaryInstance_ = false;
    bool initialized_ = false;
};
