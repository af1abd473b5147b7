/*
 * Owns the scene's objects and takes their components through life: created, enabled, started,
 * called each frame, disabled and destroyed. All of it works on one shared World. Waking a
 * component queues its start, and only RunStarts puts it on the frame lists that the update passes
 * go through. Destroy merely marks and queues; RunDestruction calls the last hooks and then frees
 * the memory. Since any hook may create, disable or destroy others, the code holds Refs, moves
 * queues out before going through them and checks the flags again after each hook.
 */
#include "engine/scene/Scene.h"

#include "engine/base/Common.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/scene/Template.h"

namespace engine {

namespace {

// Components in the order in which they asked for frames. A leaving one makes a hole, so that a running pass goes on.
struct FrameList {
    std::vector<Component*> entries;
    bool holes = false;

    void Add(Component& component, int& slot) {
        if (slot >= 0) return;
        slot = int(entries.size());
        entries.push_back(&component);
    }
    // Erasing the entry would shift the others, and their slots are indices into this list. Pass
    // closes the holes when it is done.
    void Remove(int& slot) {
        if (slot < 0) return;
        entries[size_t(slot)] = nullptr;
        slot = -1;
        holes = true;
    }
};

struct World {
    std::vector<std::unique_ptr<SceneObject>> objects;
    std::vector<Transform*> roots;
    FrameList updates, lates;
    std::vector<Ref<Component>> starts, pendingWake;
    std::vector<Ref<Object>> doomed;
    // Objects whose life has ended but whose memory must last, as a hook or loop further up may
    // still be using them. RunDestruction frees them.
    std::vector<std::unique_ptr<Object>> graveyard;
    std::function<void()> nextScene;
    int building = 0;
    bool ending = false;
    std::array<std::string, 32> layers{"Default"};
};
World& TheWorld() {
    static World* world = new World;  // destructors of static objects may still look for it
    return *world;
}

}  // namespace

std::vector<Transform*>& SceneRoots() {
    return TheWorld().roots;
}

// The stored index lets Remove find the object without a search.
void Scene::Adopt(std::unique_ptr<SceneObject> object) {
    auto& objects = TheWorld().objects;
    object->sceneIndex_ = objects.size();
    objects.push_back(std::move(object));
}

Scene::Building::Building() {
    ++TheWorld().building;
}
// Only the outermost Building wakes what was gathered, so that hooks see a finished tree. The list
// is moved out first because a hook may open a Building of its own, which fills and empties
// pendingWake again.
Scene::Building::~Building() {
    World& world = TheWorld();
    if (--world.building > 0) return;
    auto components = std::move(world.pendingWake);
    world.pendingWake.clear();
    Guarded([&] { Scene::Wake(components); });
}

Component& SceneObject::Add(std::unique_ptr<Component> added) {
    Component& component = *added;
    component.owner_ = this;
    components_.push_back(std::move(added));
    // On an inactive object nothing is called yet; RefreshActive wakes the component once the
    // object becomes active.
    if (active_) {
        if (TheWorld().building) {
            TheWorld().pendingWake.emplace_back(&component);
        } else {
            Ref<Component> one = &component;
            Scene::Wake({&one, 1});
        }
    }
    return component;
}

// First every created hook, then every enabled hook: an enabled one finds all its neighbours created.
void Scene::Wake(std::span<const Ref<Component>> components) {
    for (auto& component : components) WakeOne(component.Get(), true);
    for (auto& component : components) WakeOne(component.Get(), false);
}

void Scene::WakeOne(Component* component, bool create) {
    // Checked for every call, since a hook earlier in the same Wake may have destroyed the
    // component or deactivated its object.
    if (!component || !component->owner_->Active()) return;
    if (create) {
        if (component->created_) return;
        // Set before the hook, so that a nested wake can't call it twice. A hook that throws still
        // counts as done.
        component->created_ = true;
        Guarded([&] { component->OnCreated(); });
    } else if (component->created_ && component->enabled_) {
        Enable(*component);
    }
}

void Scene::Enable(Component& component) {
    if (component.onEnabledCalled_) return;
    component.onEnabledCalled_ = true;
    Ref<Component> held = &component;
    Guarded([&] { component.OnEnabled(); });
    // OnEnabled may have destroyed, doomed or disabled the component, and then it mustn't be
    // queued or listed.
    if (!held || !component.onEnabledCalled_ || component.doomed_) return;
    World& world = TheWorld();
    // The first enabling queues the start, and awaitsStart_ prevents a second entry if the
    // component is switched off and on before its turn. One that has started goes straight back to
    // the frame lists.
    if (!component.started_ && !component.awaitsStart_) {
        component.awaitsStart_ = true;
        world.starts.push_back(held);
    }
    if (component.started_) {
        if (component.wantsUpdate_) world.updates.Add(component, component.updateSlot_);
        if (component.wantsLate_) world.lates.Add(component, component.lateSlot_);
    }
}

void Scene::StopUpdates(Component& component) {
    TheWorld().updates.Remove(component.updateSlot_);
}
void Scene::StopLateUpdates(Component& component) {
    TheWorld().lates.Remove(component.lateSlot_);
}
void Scene::StopFrames(Component& component) {
    StopUpdates(component);
    StopLateUpdates(component);
}

void Scene::Disable(Component& component) {
    // Pairs the hooks: OnDisabled follows only an OnEnabled, and since the flag is cleared first,
    // a hook that disables again changes nothing.
    if (!component.onEnabledCalled_) return;
    component.onEnabledCalled_ = false;
    StopFrames(component);
    Guarded([&] { component.OnDisabled(); });
}

void SceneObject::SetActive(bool active) {
    if (activeSelf_ == active) return;
    activeSelf_ = active;
    RefreshActive();
}

// Updates the cached active_ of the whole subtree before any hook runs, so that hooks see one
// consistent state. Components are gathered as Refs, as the hooks may destroy some of them.
void SceneObject::RefreshActive() {
    std::vector<Ref<Component>> changed;
    std::function<void(SceneObject&)> refresh = [&](SceneObject& object) {
        Transform* parent = object.transform_->Parent();
        bool now = object.activeSelf_ && (!parent || parent->Owner().active_);
        // Children depend on this object only through active_, so when that stays the same the
        // subtree below needs no visit.
        if (now == object.active_) return;
        object.active_ = now;
        for (auto& component : object.components_) changed.emplace_back(component.get());
        for (Transform* child : object.transform_->Children()) refresh(child->Owner());
    };
    bool before = active_;
    refresh(*this);
    if (active_ == before) return;
    if (active_) {
        if (TheWorld().building) {
            auto& pending = TheWorld().pendingWake;
            pending.insert(pending.end(), changed.begin(), changed.end());
        } else {
            Scene::Wake(changed);
        }
        return;
    }
    for (auto& component : changed) {
        // An earlier OnDisabled may have activated the object again; its components are then left
        // alone.
        if (!component || component->owner_->Active()) continue;
        Routines::StopAll(component);
        Scene::Disable(*component);
    }
}

void Scene::RunStarts() {
    World& world = TheWorld();
    // Repeats until the queue stays empty, so what an OnStart creates and enables is started
    // within the same call.
    while (!world.starts.empty()) {
        auto now = std::move(world.starts);
        world.starts.clear();
        // Starts go by instance id, not by the order of enabling. Refs that have become empty sort
        // as 0 and are skipped below.
        std::stable_sort(now.begin(), now.end(), [](const Ref<Component>& a, const Ref<Component>& b) {
            return (a ? a->InstanceId() : 0) < (b ? b->InstanceId() : 0);
        });
        for (auto& component : now) {
            if (!component) continue;
            // Cleared before the checks: a component that is disabled now misses this turn, and a
            // later Enable can queue it again.
            component->awaitsStart_ = false;
            if (!component->onEnabledCalled_ || component->started_ || component->doomed_) continue;
            component->started_ = true;
            Guarded([&] { component->OnStart(); });
            // OnStart may have disabled or destroyed its own component, which then must not get
            // frames.
            if (!component || !component->onEnabledCalled_ || component->doomed_) continue;
            if (component->wantsUpdate_) world.updates.Add(*component, component->updateSlot_);
            if (component->wantsLate_) world.lates.Add(*component, component->lateSlot_);
        }
    }
}

// One pass over a list. Who came during it waits for the next one.
template <class Slot>
static void Pass(FrameList& list, void (Component::*hook)(), Slot slot) {
    // The count is taken once, so newcomers wait. Access by index stays valid when a hook adds
    // entries and the vector moves. An exception leaves the inner loop with i still at the
    // thrower; the handler steps past it and the pass resumes.
    for (size_t i = 0, count = list.entries.size(); i < count;) {
        try {
            for (; i < count; ++i) {
                if (Component* component = list.entries[i]) (component->*hook)();
            }
        } catch (...) {
            LogCaughtException();
            ++i;
        }
    }
    if (!list.holes) return;
    // Closing holes moves entries, so slots are written anew: in [A, null, C], C goes from slot 2
    // to 1.
    std::erase(list.entries, nullptr);
    for (size_t i = 0; i < list.entries.size(); ++i) slot(*list.entries[i]) = int(i);
    list.holes = false;
}

void Scene::RunUpdates() {
    Pass(TheWorld().updates, &Component::OnUpdate, [](Component& c) -> int& { return c.updateSlot_; });
}

void Scene::RunLateUpdates() {
    Pass(TheWorld().lates, &Component::OnLateUpdate, [](Component& c) -> int& { return c.lateSlot_; });
}

// Marks the whole subtree and stops its frames at once, while OnDisabled and OnDestroyed wait for
// RunDestruction. Objects below are marked too, so a later Destroy on one of them queues nothing.
void Scene::Doom(SceneObject* object) {
    if (!object || !object->Alive() || object->doomed_) return;
    object->Walk([](SceneObject& one) {
        one.doomed_ = true;
        for (auto& component : one.components_) {
            component->doomed_ = true;
            Scene::StopFrames(*component);
        }
        return true;
    });
    TheWorld().doomed.emplace_back(object);
}

void Scene::Doom(Component* component) {
    if (!component || !component->Alive() || component->doomed_) return;
    component->doomed_ = true;
    Scene::StopFrames(*component);
    TheWorld().doomed.emplace_back(component);
}

// Works at once, in stages: hooks for the whole subtree, then detaching, then the end of each
// life. The destroying_ flag makes a call from inside one of those hooks return without effect.
void Scene::Remove(SceneObject* object) {
    if (!object || !object->Alive() || object->destroying_) return;
    World& world = TheWorld();
    std::vector<SceneObject*> all;
    // A hook may still make objects below this one; they go too.
    for (bool more = true; more;) {
        // Each round handles only what the walk has newly found, from index `known` on. The loop
        // ends when a round finds nothing.
        size_t known = all.size();
        object->Walk([&](SceneObject& one) {
            if (!one.destroying_) all.push_back(&one);
            one.destroying_ = true;
            return true;
        });
        more = all.size() > known;
        auto each = [&](auto&& call) {
            for (size_t i = known; i < all.size(); ++i) {
                // Goes by index because a hook may add components to the vector that is being
                // read.
                for (size_t k = 0; k < all[i]->components_.size(); ++k) call(*all[i]->components_[k]);
            }
        };
        // All are disabled before the first OnDestroyed, so no component is destroyed while a
        // neighbour found in the same round is still enabled.
        each([](Component& component) { Scene::Disable(component); });
        each([](Component& component) {
            if (component.destroyedCalled_) return;
            component.destroyedCalled_ = true;
            Guarded([&] { component.OnDestroyed(); });
        });
    }
    object->transform_->Detach();
    for (SceneObject* one : all) {
        for (auto& component : one->components_) {
            Routines::StopAll(component.get());
            Scene::StopFrames(*component);
            component->EndLife();
        }
        one->EndLife();
        size_t at = one->sceneIndex_;
        world.graveyard.push_back(std::move(world.objects[at]));
        // Fills the gap with the last object instead of shifting the rest: with five objects and
        // `at` 1, object 4 moves to 1 and its sceneIndex_ becomes 1. If the removed one is last,
        // it is just popped.
        if (at + 1 < world.objects.size()) {
            world.objects[at] = std::move(world.objects.back());
            world.objects[at]->sceneIndex_ = at;
        }
        world.objects.pop_back();
    }
}

void Scene::Remove(Component* component) {
    if (!component || !component->Alive() || component->destroyedCalled_) return;
    SceneObject& owner = component->Owner();
    // The object reaches its parent and children through its transform, so the two can only go
    // together.
    if (component == &owner.GetTransform()) {
        Log::Error("The transform of '" + owner.name + "' can't be destroyed alone.");
        return;
    }
    Scene::Disable(*component);
    component->destroyedCalled_ = true;
    Guarded([&] { component->OnDestroyed(); });
    Routines::StopAll(component);
    Scene::StopFrames(*component);
    component->EndLife();
    auto& components = owner.components_;
    // Looked up after the hooks, which may have added or removed other components of this owner.
    auto at = std::find_if(components.begin(), components.end(), [&](auto& one) { return one.get() == component; });
    TheWorld().graveyard.push_back(std::move(*at));
    components.erase(at);
}

void Destroy(SceneObject* object) {
    Scene::Doom(object);
}
void Destroy(Component* component) {
    Scene::Doom(component);
}
void DestroyNow(SceneObject* object) {
    Scene::Remove(object);
}
void DestroyNow(Component* component) {
    Scene::Remove(component);
}

void Scene::RunDestruction() {
    World& world = TheWorld();
    // An OnDestroyed may doom more, so this goes on until nothing is queued. A Ref that has become
    // empty in the meantime fails the cast and ends as a null DestroyNow, which returns at once.
    while (!world.doomed.empty()) {
        auto now = std::move(world.doomed);
        world.doomed.clear();
        for (auto& object : now) {
            if (auto* whole = dynamic_cast<SceneObject*>(object.Get())) {
                DestroyNow(whole);
            } else {
                DestroyNow(static_cast<Component*>(object.Get()));
            }
        }
    }
    // Moved out before freeing, so a destructor that sends more to the graveyard doesn't change
    // the vector being cleared.
    while (!world.graveyard.empty()) {
        auto gone = std::move(world.graveyard);
        world.graveyard.clear();
        gone.clear();
    }
}

// Only remembers the builder, and a later call replaces an earlier one. SwitchScene does the work,
// outside the hook that asked.
void Scene::Load(std::function<void()> build) {
    TheWorld().nextScene = std::move(build);
}

void Scene::LoadFile(std::string_view file) {
    // The result isn't used; opening the file here lets an error come out at the caller and not
    // later at the switch.
    Template::Open(file);
    Load([name = std::string(file)] { Template::Open(name).Create(); });
}

void Scene::SwitchScene() {
    // Emptied before building, so a Load made during the build is kept for the next SwitchScene.
    if (auto build = std::exchange(TheWorld().nextScene, nullptr)) LoadNow(build);
}

void Scene::LoadNow(const std::function<void()>& build) {
    TheWorld().ending = true;
    // Roots returns a copy, which stays unchanged while roots are removed. A root that another's
    // hook has already destroyed can still be read from the graveyard, and DestroyNow then ignores
    // it.
    for (SceneObject* root : Roots()) {
        if (!root->keepAcrossScenes) DestroyNow(root);
    }
    RunDestruction();
    TheWorld().ending = false;
    // Holds back the hooks until the whole scene is built; they run when this leaves scope.
    Building building;
    build();
}

std::vector<SceneObject*> Scene::Roots() {
    std::vector<SceneObject*> roots;
    for (Transform* root : SceneRoots()) roots.push_back(&root->Owner());
    return roots;
}

// The first name may match at any depth, and the rest is looked up below it: "Menu/Play" splits at
// 4 into "Menu" and "Play". Without a slash the rest is empty, and the inner min keeps substr
// within range. If the rest isn't found, the search goes on among the children. Inactive objects
// hide all that is below them.
SceneObject* Scene::Find(std::string_view path) {
    size_t end = std::min(path.find('/'), path.size());
    std::function<SceneObject*(SceneObject&)> search = [&](SceneObject& object) -> SceneObject* {
        if (!object.Active()) return nullptr;
        if (object.name == path.substr(0, end)) {
            Transform* found = object.GetTransform().Find(path.substr(std::min(end + 1, path.size())));
            if (found && found->Owner().Active()) return &found->Owner();
        }
        for (Transform* child : object.GetTransform().Children()) {
            if (SceneObject* found = search(child->Owner())) return found;
        }
        return nullptr;
    };
    for (SceneObject* root : Roots()) {
        if (SceneObject* found = search(*root)) return found;
    }
    return nullptr;
}

SceneObject* Scene::FindWithTag(std::string_view tag) {
    SceneObject* found = nullptr;
    for (SceneObject* root : Roots()) {
        root->Walk([&](SceneObject& object) {
            if (!found && object.Active() && object.tag == tag) found = &object;
            return !found && object.Active();
        });
        if (found) break;
    }
    return found;
}

size_t Scene::ObjectCount() {
    return TheWorld().objects.size();
}

int Scene::LayerByName(std::string_view name) {
    auto& layers = TheWorld().layers;
    auto found = std::find(layers.begin(), layers.end(), name);
    // Layers without a name hold empty strings, so an empty name would otherwise match the first
    // of those.
    return name.empty() || found == layers.end() ? -1 : int(found - layers.begin());
}
void Scene::NameLayer(int layer, std::string name) {
    // at() throws std::out_of_range outside 0 to 31; a negative layer turns into a huge index and
    // throws as well.
    TheWorld().layers.at(size_t(layer)) = std::move(name);
}
std::string Scene::LayerName(int layer) {
    return TheWorld().layers.at(size_t(layer));
}
uint32_t Scene::LayerMask(std::initializer_list<std::string_view> names) {
    uint32_t mask = 0;
    for (auto name : names) {
        int layer = LayerByName(name);
        // Unknown names add nothing to the mask; "Default" alone gives 1, as long as layer 0 keeps
        // that name.
        if (layer >= 0) mask |= 1u << layer;
    }
    return mask;
}

// Gathers Refs to all components first, so hooks may create or destroy freely: newcomers aren't
// told, and those gone are skipped. Each call is guarded on its own, so that one exception doesn't
// keep the others from hearing.
template <class Hook>
static void TellAll(Hook hook) {
    std::vector<Ref<Component>> all;
    for (SceneObject* root : Scene::Roots()) {
        for (Component* component : root->GetComponentsInChildren<Component>()) all.emplace_back(component);
    }
    for (auto& component : all) {
        Guarded([&] {
            if (component) hook(*component);
        });
    }
}
void Scene::Pause(bool paused) {
    TellAll([paused](Component& component) { component.OnPause(paused); });
}
void Scene::Quit() {
    TellAll([](Component& component) { component.OnQuit(); });
}

// Drops a waiting scene and removes every root, including those with keepAcrossScenes. The first
// root is fetched anew each time, because a removal and its hooks change the list.
void Scene::Clear() {
    TheWorld().nextScene = nullptr;
    TheWorld().ending = true;
    while (!SceneRoots().empty()) DestroyNow(&SceneRoots().front()->Owner());
    RunDestruction();
    TheWorld().ending = false;
}
bool Scene::Ending() {
    return TheWorld().ending;
}

}  // namespace engine
