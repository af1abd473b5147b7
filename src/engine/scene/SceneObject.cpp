/*
 * Makes objects and links them into the scene tree, walks and calls them, and copies whole trees.
 * Create gives the scene ownership of the object and the object ownership of its transform, which
 * becomes its first component. Instantiate builds the copied tree through Create and Add and fills
 * in the members afterwards, while a Scene::Building keeps the new objects from waking half
 * filled.
 */
#include "engine/scene/SceneObject.h"

#include "engine/base/Common.h"
#include "engine/base/Log.h"
#include "engine/scene/Scene.h"

namespace engine {

SceneObject::SceneObject() = default;
SceneObject::~SceneObject() = default;

std::vector<Transform*>& SceneRoots();

SceneObject& SceneObject::Create(std::string name, Transform* parent) {
    return CreateWith<Transform>(std::move(name), parent);
}

// `transform` must not be null. The raw pointer is kept in transform_ while the ownership moves on
// into Add, so the transform is component 0; Instantiate and the templates count on that.
SceneObject& SceneObject::Create(std::string name, Transform* parent, std::unique_ptr<Transform> transform) {
    auto made = std::make_unique<SceneObject>();
    SceneObject& object = *made;
    object.name = std::move(name);
    object.transform_ = transform.get();
    object.components_.reserve(3);
    transform->wantsUpdate_ = transform->wantsLate_ = false;
    transform->parent_ = parent;
    (parent ? parent->children_ : SceneRoots()).push_back(transform.get());
    ++Transform::treeVersion_;
    // Set before Add, so the transform joins an object that already knows its place and state.
    // Below an inactive parent active_ is false although activeSelf_ stays true.
    object.active_ = !parent || parent->Owner().Active();
    Scene::Adopt(std::move(made));
    object.Add(std::move(transform));
    object.transform_->OnParentChanged();
    if (parent) parent->OnChildrenChanged();
    return object;
}

void SceneObject::Walk(const std::function<bool(SceneObject&)>& visit) const {
    if (!visit(const_cast<SceneObject&>(*this))) return;
    auto children = transform_->Children();  // the visit may move things
    for (Transform* child : children) child->Owner().Walk(visit);
}

bool SceneObject::SendMessage(std::string_view method, const Value& argument) {
    bool heard = false;
    std::vector<Ref<Component>> all;
    for (auto& component : components_) all.emplace_back(component.get());
    for (auto& component : all) {
        Guarded([&] {
            // Call stands left of ||, so a component is called even when an earlier one has heard;
            // the other way round the first hit would silence the rest. The Ref reads as none once
            // an earlier call has destroyed the component.
            if (component)
                heard = component->Type().Call(dynamic_cast<void*>(component.Get()), method, argument) || heard;
        });
    }
    return heard;
}

SceneObject& Instantiate(const SceneObject& source, Transform* parent) {
    Scene::Building building;
    std::unordered_map<const Object*, Object*> copies;
    std::vector<std::pair<const Component*, Component*>> pairs;

    std::function<SceneObject&(const SceneObject&, Transform*)> copy = [&](const SceneObject& from,
                                                                           Transform* below) -> SceneObject& {
        SceneObject* to = nullptr;
        for (auto& component : from.Components()) {
            if (!component->Alive()) continue;
            const TypeInfo& type = component->Type();
            if (!type.create) {
                Log::Error("A copy of '" + from.name + "' goes without its " + type.name +
                           ", which has no description.");
                continue;
            }
            std::unique_ptr<Component> made(static_cast<Component*>(type.create().release()));
            Component* own = made.get();
            if (!to) {  // the transform stands first
                to = &SceneObject::Create(from.name, below,
                                          std::unique_ptr<Transform>(static_cast<Transform*>(made.release())));
                to->tag = from.tag;
                to->layer = from.layer;
                to->hideFlags = from.hideFlags;
                if (!from.ActiveSelf()) to->SetActive(false);
            } else {
                to->Add(std::move(made));
            }
            own->name = component->name;
            own->enabled_ = component->enabled_;
            copies[component.get()] = own;
            pairs.emplace_back(component.get(), own);
        }
        copies[&from] = to;
        for (Transform* child : from.GetTransform().Children()) copy(child->Owner(), &to->GetTransform());
        return *to;
    };
    SceneObject& made = copy(source, parent);

    // Null and objects outside the copied tree come back unchanged: a member that points to a
    // sibling of `source` still points to that sibling in the copy.
    auto map = [&](Object* object) {
        auto found = copies.find(object);
        return found == copies.end() ? object : found->second;
    };
    for (auto [from, to] : pairs) {
        Guarded([from = from] { const_cast<Component*>(from)->OnBeforeSerialize(); });
        std::vector<void*> owners;
        const TypeInfo& type = from->Type();
        // Each hands out one object's members at a time, so the owners in the copy are listed
        // first; the second run goes through the same type in the same order, and `at` pairs the
        // two.
        type.Each(dynamic_cast<void*>(to), [&](const MemberInfo&, void* owner) { owners.push_back(owner); });
        size_t at = 0;
        type.Each(dynamic_cast<void*>(const_cast<Component*>(from)), [&](const MemberInfo& member, void* owner) {
            void* own = owners[at++];
            if (!member.address) {
                if (member.set) member.set(own, member.get(owner));
            } else if (member.valueType->copy) {
                member.valueType->copy(member.address(own), member.address(owner));
                // copy has brought over pointers into the old tree; remap then exchanges those
                // that `copies` knows.
                if (member.valueType->remap) member.valueType->remap(member.address(own), map);
            }
        });
        for (auto& wire : from->wires_) {
            if (wire.target)
                to->Wire(wire.event, *static_cast<Component*>(map(wire.target.Get())), wire.method, wire.argument);
        }
        Guarded([to = to] { to->OnAfterDeserialize(); });
    }
    return made;
}

}  // namespace engine
