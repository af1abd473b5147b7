// All objects that live now. Loads scenes, finds objects and runs the component hooks of a frame.
#pragma once

#include <functional>
#include <span>
#include <string>
#include <vector>

#include "engine/scene/SceneObject.h"

namespace engine {

class Scene {
public:
    // Replaces the scene at the next frame boundary: every object that isn't kept is destroyed, hooks included, before
    // `build` makes the first new one. All objects of `build` are created before any of them starts.
    static void Load(std::function<void()> build);
    static void LoadNow(const std::function<void()>& build);
    // A scene file of the game's content. A mistake in it throws here, with the old scene still in place.
    static void LoadFile(std::string_view file);

    static std::vector<SceneObject*> Roots();
    static SceneObject* Find(std::string_view path);  // "HUD/Coins"; active objects only
    static SceneObject* FindWithTag(std::string_view tag);
    // A component of the class, base or interface on any active object.
    template <class T>
    static T* FindComponent(bool includeInactive = false) {
        for (SceneObject* root : Roots()) {
            if (T* found = root->GetComponentInChildren<T>(includeInactive)) return found;
        }
        return nullptr;
    }
    static size_t ObjectCount();

    // While one of these lives, new objects wait with their created hooks; the outermost one wakes them, parents first,
    // in order of creation. Templates and scene files are built like that.
    class Building {
    public:
        Building();
        ~Building();
        Building(const Building&) = delete;
    };

    // Names of the 32 layers; unknown names give -1.
    static int LayerByName(std::string_view name);
    static void NameLayer(int layer, std::string name);
    static std::string LayerName(int layer);
    static uint32_t LayerMask(std::initializer_list<std::string_view> names);

    // The steps of a frame, called by the loop.
    static void SwitchScene();
    static void RunStarts();
    static void RunUpdates();
    static void RunLateUpdates();
    static void RunDestruction();
    static void Pause(bool paused);
    static void Quit();
    // Destroys everything; for the end of the program and of tests.
    static void Clear();
    // All objects are on their way out: one that goes must not call on its neighbours, nor make others in its place.
    static bool Ending();

private:
    friend class SceneObject;
    friend class Component;
    friend void Destroy(SceneObject*);
    friend void Destroy(Component*);
    friend void DestroyNow(SceneObject*);
    friend void DestroyNow(Component*);
    static void Doom(SceneObject* object);
    static void Doom(Component* component);
    static void Remove(SceneObject* object);
    static void Remove(Component* component);
    static void Wake(std::span<const Ref<Component>> components);
    static void WakeOne(Component* component, bool create);
    static void Enable(Component& component);
    static void Disable(Component& component);
    static void StopFrames(Component& component);
    static void StopUpdates(Component& component);
    static void StopLateUpdates(Component& component);
    static void Adopt(std::unique_ptr<SceneObject> object);
};

}  // namespace engine
