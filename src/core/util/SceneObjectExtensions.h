// Small steps with scene objects: finding parts of a model or a row by name, and doing something to a whole tree. Going
// through a tree visits an object before those below it, and children in their order.
#pragma once

#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/scene/SceneObject.h"

namespace CoreExtensions {

class SceneObjectExtensions {
public:
    using SceneObject = engine::SceneObject;
    using Transform = engine::Transform;

    // By the object's own flag, whatever stands above it.
    static bool IsNullOrInactive(const SceneObject* object) { return !object || !object->ActiveSelf(); }
    static bool IsActive(const SceneObject* object) { return !IsNullOrInactive(object); }
    static void ActivateAndParent(SceneObject* object);  // from the root down to the object

    static bool HasRigidbody(const SceneObject& object);
    static bool HasCharacterController(const SceneObject& object);
    static bool HasAnimation(const SceneObject& object);
    template <class T>
    static bool HasComponent(const SceneObject& object) {
        return object.GetComponent<T>() != nullptr;
    }
    // Added when there is none.
    template <class T>
    static T& DefaultComponent(SceneObject& object) {
        T* found = object.GetComponent<T>();
        return found ? *found : object.AddComponent<T>();
    }
    template <class T>
    static T* GetComponentOnObject(const SceneObject& object, bool showErrorInConsole = false) {
        return Told(object.GetComponent<T>(), "Unable to find component '{0}' on object '{1}'", object,
                    showErrorInConsole);
    }
    template <class T>
    static T* GetComponentOnObjectOrParent(const SceneObject& object, bool showErrorInConsole = false) {
        return Told(object.GetComponentInParent<T>(), "Unable to find component '{0}' on object (or parent) '{1}'",
                    object, showErrorInConsole);
    }
    // One entry for each object with the tag; none where it lacks the component.
    template <class T>
    static std::vector<T*> GetComponentsInChildrenWithTag(const SceneObject& object, std::string_view tag) {
        std::vector<T*> found;
        object.Walk([&](SceneObject& one) {
            if (one.tag == tag) found.push_back(one.GetComponent<T>());
            return true;
        });
        return found;
    }
    // Of the direct children that have one.
    template <class T>
    static std::vector<T*> GetChildrenComponent(const SceneObject& object) {
        std::vector<T*> found;
        for (Transform* child : object.GetTransform().Children()) {
            if (T* one = child->Owner().GetComponent<T>()) found.push_back(one);
        }
        return found;
    }

    // For interfaces only; a component class is refused with a line in the log.
    template <class T>
    static T* GetInterface(const SceneObject& object) {
        return IsInterface<T>() ? object.GetComponent<T>() : nullptr;
    }
    template <class T>
    static T* GetInterfaceInChildren(const SceneObject& object) {  // active ones
        return IsInterface<T>() ? object.GetComponentInChildren<T>() : nullptr;
    }
    template <class T>
    static std::vector<T*> GetInterfaces(const SceneObject& object) {
        return IsInterface<T>() ? object.GetComponents<T>() : std::vector<T*>();
    }
    template <class T>
    static std::vector<T*> GetInterfacesInChildren(const SceneObject& object) {  // inactive ones too
        return IsInterface<T>() ? object.GetComponentsInChildren<T>(true) : std::vector<T*>();
    }

    static void SetLayerRecursively(SceneObject& object, int layer);
    static void SetLayer(SceneObject& object, int layer) { SetLayerRecursively(object, layer); }
    static void SetCollisionRecursively(SceneObject& object, bool enabled);  // the first collider of each
    // A bit for each layer that `layer`, or the object's own, collides with.
    static int GetCollisionMask(const SceneObject& object, int layer = -1);

    static std::vector<Transform*> GetChildrenWithName(const SceneObject& object, std::string_view name);  // any case
    // At any depth, never the object itself: all whose name contains `query`, and the first whose name it is.
    static std::vector<SceneObject*> FindChildren(const SceneObject& object, std::string_view query);
    static Transform* FindTransform(const SceneObject& object, std::string_view query) {
        return object.GetTransform().FindDeep(query);
    }
    static SceneObject* FindChild(const SceneObject& object, std::string_view query);

    static std::vector<SceneObject*> Children(const SceneObject& object);
    static void DestroyChildren(SceneObject& object);  // at the end of the frame
    static void DestroyChildrenImmediate(SceneObject& object);

    // Around all that is drawn of the object and those below it.
    static engine::Bounds GetBounds(const SceneObject& object);
    static std::string ToStringParentHierarchy(const SceneObject* object);  // "HUD > Coins > Icon"

private:
    template <class T>
    static T* Told(T* found, const char* message, const SceneObject& object, bool tell) {
        if (!found && tell) engine::Log::Error(engine::Format(message, engine::TypeOf<T>().name, object.name));
        return found;
    }
    template <class T>
    static bool IsInterface() {
        constexpr bool is = !std::is_base_of_v<engine::Object, T>;
        if (!is) engine::Log::Error(engine::TypeOf<T>().fullName + " is not an interface");
        return is;
    }
};

}  // namespace CoreExtensions
