// Things that are used again in place of making new ones. What was given back first is handed out first.
#pragma once

#include <deque>
#include <memory>

#include "engine/scene/SceneObject.h"

namespace CoreExtensions {

template <class T>
class ObjectPool {
public:
    explicit ObjectPool(int count) {
        for (; count > 0; --count) freeObjects_.push_back(std::make_shared<T>());
    }
    std::shared_ptr<T> Take() {
        if (freeObjects_.empty()) return std::make_shared<T>();
        auto taken = std::move(freeObjects_.front());
        freeObjects_.pop_front();
        return taken;
    }
    void Recycle(std::shared_ptr<T> g) { freeObjects_.push_back(std::move(g)); }
    void Clear() { freeObjects_.clear(); }
    const std::shared_ptr<T>& operator[](int index) const { return freeObjects_.at(size_t(index)); }
    int Count() const { return int(freeObjects_.size()); }

private:
    std::deque<std::shared_ptr<T>> freeObjects_;
};

// The same for components, each on a scene object of its own that is inactive while it is free.
template <class T>
class ComponentPool {
public:
    explicit ComponentPool(int count) {
        for (; count > 0; --count) Recycle(Make());
    }
    engine::Ref<T> Take() {
        while (!freeObjects_.empty()) {
            engine::Ref<T> taken = freeObjects_.front();
            freeObjects_.pop_front();
            if (!taken) continue;  // went with its scene
            taken->Owner().SetActive(true);
            return taken;
        }
        return Make();
    }
    engine::Ref<T> Take(engine::Vec3 position, const engine::Quat& rotation) {
        engine::Ref<T> taken = Take();
        taken->GetTransform().SetPosition(position);
        taken->GetTransform().SetRotation(rotation);
        return taken;
    }
    void Recycle(engine::Ref<T> g) {
        g->Owner().SetActive(false);
        freeObjects_.push_back(g);
    }
    // After `d` seconds of game time. The pool has to live as long.
    void Recycle(engine::Ref<T> g, float d, std::function<void()> OnFree = nullptr) {
        g->StartRoutine(RecycleLater(g, d, std::move(OnFree)));
    }
    void Clear() { freeObjects_.clear(); }
    engine::Ref<T> operator[](int index) const { return freeObjects_.at(size_t(index)); }
    int Count() const { return int(freeObjects_.size()); }

private:
    static engine::Ref<T> Make() { return &engine::SceneObject::Create("Pooled Object").AddComponent<T>(); }
    engine::Routine RecycleLater(engine::Ref<T> g, float d, std::function<void()> onFree) {
        co_await engine::Seconds(d);
        Recycle(g);  // ends this routine with this step
        if (onFree) onFree();
    }

    std::deque<engine::Ref<T>> freeObjects_;
};

}  // namespace CoreExtensions
