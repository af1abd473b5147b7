/*
 * Searches, changes and describes trees of scene objects. Work on a whole tree goes through Walk,
 * while steps on direct children read the transform's child list, and the two that go upwards call
 * themselves on the parent. No state is kept here, and the pointers handed out don't own their
 * objects, so they are of no use once an object is destroyed.
 */
#include "core/util/SceneObjectExtensions.h"

#include "engine/anim/Player.h"
#include "engine/gpu/Renderer.h"
#include "engine/scene/Bodies.h"

using namespace engine;

namespace CoreExtensions {

void SceneObjectExtensions::ActivateAndParent(SceneObject* object) {
    if (!object) return;
    // The parent's own call climbs further before anything is switched on, and a root without a
    // parent ends the climb.
    if (Transform* parent = object->GetTransform().Parent()) ActivateAndParent(&parent->Owner());
    object->SetActive(true);
}

bool SceneObjectExtensions::HasRigidbody(const SceneObject& object) {
    return HasComponent<RigidBody>(object);
}
bool SceneObjectExtensions::HasCharacterController(const SceneObject& object) {
    return HasComponent<CharacterController>(object);
}
bool SceneObjectExtensions::HasAnimation(const SceneObject& object) {
    return HasComponent<AnimationPlayer>(object);
}

void SceneObjectExtensions::SetLayerRecursively(SceneObject& object, int layer) {
    object.Walk([&](SceneObject& one) {
        one.layer = layer;
        return true;
    });
}
void SceneObjectExtensions::SetCollisionRecursively(SceneObject& object, bool enabled) {
    object.Walk([&](SceneObject& one) {
        // Objects without a collider are passed over, but those below them are still visited.
        if (auto* collider = one.GetComponent<Collider>()) collider->SetEnabled(enabled);
        return true;
    });
}
int SceneObjectExtensions::GetCollisionMask(const SceneObject& object, int layer) {
    uint32_t mask = 0;
    // One bit for each of 32 layers: colliding with layers 0 and 3 gives 1 + 8 = 9. Bit 31 makes
    // the returned int negative, so test bits and not the sign.
    for (int other = 0; other < 32; ++other) {
        if (LayerCollisions::Get(layer == -1 ? object.layer : layer, other)) mask |= 1u << other;
    }
    return int(mask);
}

std::vector<Transform*> SceneObjectExtensions::GetChildrenWithName(const SceneObject& object, std::string_view name) {
    std::vector<Transform*> found;
    for (Transform* child : object.GetTransform().Children()) {
        // Compares the whole name and looks at direct children only, unlike FindChildren, which
        // takes a part of the name at any depth and minds the case.
        if (EqualsIgnoreCase(child->Owner().name, name)) found.push_back(child);
    }
    return found;
}
std::vector<SceneObject*> SceneObjectExtensions::FindChildren(const SceneObject& object, std::string_view query) {
    std::vector<SceneObject*> found;
    object.Walk([&](SceneObject& one) {
        // The walk starts at the object itself, which must be left out of its own children.
        if (&one != &object && one.name.find(query) != std::string::npos) found.push_back(&one);
        return true;
    });
    return found;
}
SceneObject* SceneObjectExtensions::FindChild(const SceneObject& object, std::string_view query) {
    Transform* found = FindTransform(object, query);
    return found ? &found->Owner() : nullptr;
}

std::vector<SceneObject*> SceneObjectExtensions::Children(const SceneObject& object) {
    std::vector<SceneObject*> children;
    for (Transform* child : object.GetTransform().Children()) children.push_back(&child->Owner());
    return children;
}
void SceneObjectExtensions::DestroyChildren(SceneObject& object) {
    for (SceneObject* child : Children(object)) Destroy(child);
}
void SceneObjectExtensions::DestroyChildrenImmediate(SceneObject& object) {
    // Children gives a list of its own, so objects that leave the tree during the loop don't
    // disturb it.
    for (SceneObject* child : Children(object)) DestroyNow(child);
}

Bounds SceneObjectExtensions::GetBounds(const SceneObject& object) {
    // Empty until the first renderer is met; starting from a default Bounds would mix that box
    // into the result. With no running renderer the default is what comes back.
    std::optional<Bounds> all;
    for (Renderer* renderer : object.GetComponentsInChildren<Renderer>()) {
        if (!renderer->Running()) continue;
        Bounds one = renderer->WorldBounds();
        all ? all->Include(one) : void(all = one);
    }
    return all.value_or(Bounds());
}

std::string SceneObjectExtensions::ToStringParentHierarchy(const SceneObject* object) {
    if (!object) return "";
    Transform* parent = object->GetTransform().Parent();
    // The parent's path is built first, so the root's name stands leftmost.
    return parent ? ToStringParentHierarchy(&parent->Owner()) + " > " + object->name : object->name;
}

}  // namespace CoreExtensions
