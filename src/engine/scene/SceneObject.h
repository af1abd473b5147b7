// A named thing in the scene: a place in the tree and the components that make it behave. The scene owns all objects;
// keep them as Ref<SceneObject>.
#pragma once

#include <memory>
#include <vector>

#include "engine/scene/Transform.h"

namespace engine {

class SceneObject final : public Object {
public:
    // New, active, at the top of the scene or below `parent`.
    static SceneObject& Create(std::string name, Transform* parent = nullptr);
    // With a transform of another kind (a rectangle of the UI).
    template <class T>
    static SceneObject& CreateWith(std::string name, Transform* parent = nullptr) {
        TypeOf<T>();
        return Create(std::move(name), parent, std::make_unique<T>());
    }
    static SceneObject& Create(std::string name, Transform* parent, std::unique_ptr<Transform> transform);

    Transform& GetTransform() const { return *transform_; }
    // The object's own flag; it is active in the scene when all above it are too.
    bool ActiveSelf() const { return activeSelf_; }
    bool Active() const { return active_; }
    void SetActive(bool active);

    std::string tag;
    int layer = 0;  // 0 to 31, not inherited
    bool keepAcrossScenes = false;
    int hideFlags = 0;

    template <class T>
    T& AddComponent() {
        TypeOf<T>();
        auto component = std::make_unique<T>();
        T& added = *component;
        Add(std::move(component));
        return added;
    }
    Component& Add(std::unique_ptr<Component> component);
    // By class, base class or interface; none when there is no such component.
    template <class T>
    T* GetComponent() const {
        for (auto& component : components_) {
            if (T* found = dynamic_cast<T*>(component.get()); found && component->Alive()) return found;
        }
        return nullptr;
    }
    template <class T>
    std::vector<T*> GetComponents() const {
        std::vector<T*> found;
        for (auto& component : components_) {
            if (T* one = dynamic_cast<T*>(component.get()); one && component->Alive()) found.push_back(one);
        }
        return found;
    }
    // Itself first, then depth first, siblings in order.
    template <class T>
    std::vector<T*> GetComponentsInChildren(bool includeInactive = false) const {
        std::vector<T*> found;
        Walk([&](SceneObject& object) {
            if (!includeInactive && !object.Active()) return false;
            for (T* one : object.GetComponents<T>()) found.push_back(one);
            return true;
        });
        return found;
    }
    template <class T>
    T* GetComponentInChildren(bool includeInactive = false) const {
        auto found = GetComponentsInChildren<T>(includeInactive);
        return found.empty() ? nullptr : found.front();
    }
    template <class T>
    T* GetComponentInParent() const {
        for (Transform* at = transform_; at; at = at->Parent()) {
            if (T* found = at->Owner().GetComponent<T>()) return found;
        }
        return nullptr;
    }
    const std::vector<std::unique_ptr<Component>>& Components() const { return components_; }
    // Visits this object and all below it; `visit` returns false to skip what is below.
    void Walk(const std::function<bool(SceneObject&)>& visit) const;

    // Calls the operation of that name on every component that has one; false when none has.
    bool SendMessage(std::string_view method, const Value& argument = {});

    SceneObject();
    ~SceneObject() override;

private:
    friend class Scene;
    friend class Component;
    friend class Transform;
    void RefreshActive();

    Transform* transform_ = nullptr;
    std::vector<std::unique_ptr<Component>> components_;
    size_t sceneIndex_ = 0;
    bool activeSelf_ = true, active_ = false;
    bool doomed_ = false, destroying_ = false;
};

// Acts at the end of the frame; until then the object is alive, but gets no start or frame hook any more.
void Destroy(SceneObject* object);
void Destroy(Component* component);
// Acts inside the call: the destroy hooks of the object and of all below it run, then every Ref reads as none.
// The memory goes at the end of the frame, so a method that destroyed its own object can finish.
void DestroyNow(SceneObject* object);
void DestroyNow(Component* component);

// An independent copy of the object and all below it; references inside the tree point to the copies. Wakes like a new
// object when its place is active.
SceneObject& Instantiate(const SceneObject& source, Transform* parent = nullptr);

template <class T>
T* Component::GetComponent() const {
    return owner_->GetComponent<T>();
}

}  // namespace engine
