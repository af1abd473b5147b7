// Makes the scene objects of views from their templates, and keeps those that are handed back for the next view of the
// kind. One stands in the first scene.
#pragma once

#include "engine/base/OrderedMap.h"
#include "engine/scene/Template.h"

class StartLoader;

class SpawnPool : public engine::Component {
public:
    inline static engine::Ref<SpawnPool> Instance;

    // Wakes the view before it returns. Without a parent it stands alone until its layer takes it.
    engine::SceneObject& Spawn(const std::string& name, engine::Transform* parent, const std::string& path);
    // With `cache` the object waits here as it is; otherwise it is gone inside the call.
    void DeSpawn(engine::SceneObject& object, bool cache);
    const engine::Template& GetLoadedObject(const std::string& objName, const std::string& path);
    // Reads templates ahead, one a frame. Each is a task of the loading screen with its share of `givenMaxValue`.
    void CachObjects(const engine::OrderedMap<std::string, std::string>& pathsById, std::shared_ptr<StartLoader> loader,
                     float givenMaxValue);

    void OnCreated() override;
    void OnLateUpdate() override;

private:
    std::unordered_map<std::string, std::vector<engine::Ref<engine::SceneObject>>> pools_;  // the oldest first
    engine::OrderedMap<std::string, std::string> requestList_;
    std::shared_ptr<StartLoader> loader_;
};
