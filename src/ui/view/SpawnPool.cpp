/*
 * Hands out view objects by name, taking a pooled one before it creates another from the template.
 * DeSpawn files an object under the name that Spawn gave it. Apart from that, CachObjects queues
 * templates to be read ahead, and OnLateUpdate opens one per frame and reports it to the loader.
 */
#include "ui/view/SpawnPool.h"

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "ui/view/StartLoader.h"

using namespace engine;

void SpawnPool::OnCreated() {
    if (!Instance) {
        Instance = this;
    } else if (Instance.Get() != this) {
        // A second pool removes its whole object; the first stays in charge.
        Destroy(&Owner());
    }
}

SceneObject& SpawnPool::Spawn(const std::string& name, Transform* parent, const std::string& path) {
    SceneObject* object = nullptr;
    auto& waiting = pools_[name];
    // Waiting objects may have been destroyed in the meantime; their empty references are dropped
    // until a live one turns up.
    while (!object && !waiting.empty()) {
        object = waiting.front();
        waiting.erase(waiting.begin());
        if (object) object->GetTransform().SetParent(nullptr, false);
    }
    if (object) {
        object->SetActive(true);
    } else {
        object = GetLoadedObject(name, path).Create();
        if (!object) throw InvalidOperationError("The template " + path + " has no object");
    }
    object->name = name;
    if (parent) {
        object->GetTransform().SetParent(parent);
        object->layer = parent->Owner().layer;
    }
    object->GetTransform().SetLocalPosition(Vec3(0));
    return *object;
}

void SpawnPool::DeSpawn(SceneObject& object, bool cache) {
    if (!cache) return DestroyNow(&object);
    // The name is the key, so an object renamed since Spawn would land in another pool.
    pools_[object.name].push_back(&object);
    object.GetTransform().SetParent(&GetTransform());
    object.SetActive(false);
}

const Template& SpawnPool::GetLoadedObject(const std::string&, const std::string& path) {
    return Template::Open(path + ".xml");
}

void SpawnPool::CachObjects(const OrderedMap<std::string, std::string>& pathsById, std::shared_ptr<StartLoader> loader,
                            float givenMaxValue) {
    requestList_ = pathsById;
    loader_ = std::move(loader);
    for (auto& [id, path] : pathsById) {
        // The task has no action because OnLateUpdate does the work and reports it. A
        // givenMaxValue of 0.6 over three templates gives each 0.2 of the bar.
        loader_->Add(id, std::make_shared<LoadObject>(nullptr, givenMaxValue / float(pathsById.size())));
    }
}

void SpawnPool::OnLateUpdate() {
    if (requestList_.empty()) return;
    // Copied out, because the entry is removed before its values are used. Removing it first also
    // means a template that fails is not tried again.
    auto [id, path] = *requestList_.begin();
    requestList_.Remove(id);
    // A template that can't be read is reported when its view opens; the loading screen must not wait for it.
    Guarded([&] { GetLoadedObject(id, path); });
    loader_->FinishTask(id);
    if (requestList_.empty()) loader_ = nullptr;
}
