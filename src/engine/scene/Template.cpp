/*
 * Turns the text of a scene, view or node into a plan, and makes trees of objects from that plan
 * as often as asked. Parse reads the elements, and Compiler goes over them twice: AddNode lays
 * down nodes and components, then Finish works out fields, references and wires, which may point
 * to nodes further down. Create also takes two passes, first the objects and then their values,
 * through Builder. Plans refer to nodes and components by index, so both sides must keep the same
 * order. Mistakes in the text are reported in Parse; Open keeps the parsed files.
 */
#include "engine/scene/Template.h"

#include "engine/base/Common.h"
#include "engine/base/Errors.h"
#include "engine/base/Text.h"
#include "engine/file/Content.h"
#include "engine/file/Files.h"
#include "engine/scene/Placement.h"
#include "engine/scene/Scene.h"
#include "engine/scene/TemplateSource.h"

namespace engine {

namespace {

// How text is turned into a value of one type by name. With `fresh` the lookup is repeated for
// each new tree; otherwise the value found in Parse is kept and copied.
struct Names {
    std::function<bool(const std::string&, void*)> find;
    bool fresh;
};
// Made at first use, so AddNames also works from the static initialiser of another source file.
// Fillings keep pointers to the entries, which an unordered_map doesn't move when it grows.
std::unordered_map<std::type_index, Names>& AllNames() {
    static std::unordered_map<std::type_index, Names> names;
    return names;
}

struct Field;

// How one value comes into being for each new tree.
struct Filling {
    // Ready copies `ready`, Named looks `name` up again in `names`, Points refers to an object or
    // component of the new tree, and Parts is put together from `parts`.
    enum class Kind { Ready, Named, Points, Parts };
    Kind kind = Kind::Ready;
    const ValueType* type = nullptr;
    std::shared_ptr<void> ready;
    std::string name;
    const Names* names = nullptr;
    int node = 0, component = 0;  // what a reference points to; component -1 is the object itself
    std::vector<Field> parts;     // the items of a list, or the members of a record
};

struct Field {
    const MemberInfo* member = nullptr;  // none for an item of a list
    int level = 0;                       // how many bases up the member is declared
    Filling value;
};

struct WirePlan {
    std::string event;
    int node, component;
    std::string method;
    Value argument;
};

struct ComponentPlan {
    const TypeInfo* type = nullptr;
    bool enabled = true;
    std::vector<Field> fields;
    std::vector<WirePlan> wires;
};

struct NodePlan {
    std::string name, tag;
    int layer = 0, parent = -1;
    bool active = true, view = false;
    const TemplateScope* scope = nullptr;
    std::vector<ComponentPlan> components;  // the transform first
    std::vector<int> children;
};

// Casts an object upwards as far as its description goes.
struct Levels {
    // at[0] is the object as its own class, at[1] as its base, and so on, since a base may lie at
    // another address than the whole object. Field::level is the index here; levels beyond the
    // 24th are left out and entries from `count` on hold nothing.
    Levels(const TypeInfo* type, void* object) {
        for (; type && count < int(std::size(at)); type = type->base) {
            at[count++] = object;
            if (type->base) object = type->toBase(object);
        }
    }
    void* at[24];
    int count = 0;
};

struct FoundMember {
    const MemberInfo* member = nullptr;
    int level = 0;
};
// The search starts at the class itself and goes up, so a member hides one of the same name in a
// base. A member declared two bases up comes back with level 2; without a match `member` is null.
FoundMember FindMember(const TypeInfo& type, std::string_view name) {
    int level = 0;
    for (const TypeInfo* at = &type; at; at = at->base, ++level) {
        for (const MemberInfo& one : at->members) {
            if (one.name == name) return {&one, level};
        }
    }
    return {};
}

}  // namespace

struct Template::Plan {
    std::vector<NodePlan> nodes;  // parents before their children, in the order of the file
    std::vector<std::pair<int, std::string>> layers;
    std::vector<std::unique_ptr<TemplateScope>> scopes;
};

namespace {

// Turns elements into plans. References may point to nodes that come later, so the fields wait until all nodes stand.
class Compiler {
public:
    explicit Compiler(std::vector<NodePlan>& nodes) : nodes_(nodes) {}

    void AddNode(const TemplateElement& element, int parent, int layer);
    void Finish();

private:
    struct Waiting {
        int node;
        size_t component;
        TemplateElement element;
        bool byName;  // members find the nodes that are named like them
    };

    size_t AddComponent(int node, const TypeInfo& type) {
        nodes_[size_t(node)].components.push_back({&type});
        return nodes_[size_t(node)].components.size() - 1;
    }
    const TypeInfo& ComponentType(const TemplateElement& element, const std::string& name) const;
    void PlaceNode(NodePlan& node, const TemplateElement& element, bool rectangle);

    std::vector<Field> Members(const TypeInfo& type, const TemplateElement& element, int node,
                               std::vector<WirePlan>* wires);
    Filling FromText(const ValueType& type, const std::string& text, const TemplateElement::Attribute& at, int node);
    Filling FromElements(const ValueType& type, const std::vector<const TemplateElement*>& elements, int node);
    Filling Reference(const ValueType& type, const TemplateElement::Attribute& at, const std::string& path, int node);
    WirePlan Wire(const TemplateElement::Attribute& at, int node);
    void ConnectByName(int node, ComponentPlan& component, const TemplateElement& element);

    std::optional<int> NodeAt(const TemplateScope& scope, std::string_view path, int self) const;
    const std::vector<int>& Children(int node) const { return node < 0 ? top_ : nodes_[size_t(node)].children; }
    std::optional<int> Below(int node, std::string_view path) const;
    std::optional<int> Deep(int node, std::string_view name, bool intoViews) const;

    std::vector<NodePlan>& nodes_;
    std::vector<int> top_;
    std::vector<Waiting> waiting_;
};

const TypeInfo& Compiler::ComponentType(const TemplateElement& element, const std::string& name) const {
    const TypeInfo* type = TypeInfo::ByName(name);
    if (!type || !type->create || !type->Is<Component>() || type->Is<Transform>()) {
        FailAt(*element.scope, element.line, "there is no component \"" + name + "\"");
    }
    return *type;
}

bool Flag(const TemplateElement::Attribute* attribute, bool otherwise) {
    if (!attribute) return otherwise;
    if (attribute->value == "true") return true;
    if (attribute->value == "false") return false;
    FailAt(*attribute->scope, attribute->line, attribute->name + " is true or false, not \"" + attribute->value + "\"");
}

void Compiler::AddNode(const TemplateElement& element, int parent, int layer) {
    int index = int(nodes_.size());
    // A root below -1 is still unset, so the first node of a scope becomes what "#" means there.
    // For a scene Parse has already put -1, the level above the top nodes, and that stays.
    if (element.scope->root < -1) element.scope->root = index;
    // This reference holds until the recursion at the end adds more nodes and may move the vector;
    // what comes after that must go by `index`.
    NodePlan& node = nodes_.emplace_back();
    node.parent = parent;
    node.scope = element.scope;
    node.view = element.name == "view";
    node.name = element.Get("name");
    node.tag = element.Get("tag");
    node.active = Flag(element.Find("active"), true);
    node.layer = layer;
    // Without a layer of its own a node takes the one handed down, so layer="5" on a panel reaches
    // the nodes below it until one names another. A number is tried before a name; an unknown name
    // gives -1 and fails like 32.
    if (const auto* named = element.Find("layer")) {
        auto number = ReadInt(named->value);
        node.layer = number ? int(*number) : Scene::LayerByName(named->value);
        if (node.layer < 0 || node.layer > 31) {
            FailAt(*named->scope, named->line, "there is no layer \"" + named->value + "\"");
        }
    }
    layer = node.layer;
    (parent < 0 ? top_ : nodes_[size_t(parent)].children).push_back(index);

    const TypeInfo* viewType = nullptr;
    if (node.view) {
        const auto* named = element.Find("class");
        if (!named) FailAt(*element.scope, element.line, "view needs a class");
        viewType = &ComponentType(element, named->value);
        if (node.name.empty()) node.name = named->value;
    }

    static constexpr std::string_view NodeWords[] = {"name", "tag", "active", "layer", "class"};
    TemplateElement viewFields{element.name, "", {}, {}, element.line, element.scope};
    bool rectangle = node.view;
    for (const auto& attribute : element.attributes) {
        if (std::ranges::find(NodeWords, attribute.name) != std::end(NodeWords)) continue;
        rectangle = rectangle || IsRectangleWord(attribute.name);
        if (IsPlacementWord(attribute.name)) continue;
        if (!node.view) FailAt(*attribute.scope, attribute.line, "a node has no \"" + attribute.name + "\"");
        viewFields.attributes.push_back(attribute);
    }

    // Gathered before anything is added: one of them may need a rectangle, and the transform has
    // to be chosen and stand first before the others get their index.
    std::vector<std::pair<const TypeInfo*, const TemplateElement*>> components;
    for (const auto& child : element.children) {
        if (child.IsNode()) continue;
        const TypeInfo& type = ComponentType(child, child.name);
        if (&type == viewType) {  // more of the view's own fields
            viewFields.attributes.insert(viewFields.attributes.end(), child.attributes.begin(), child.attributes.end());
            viewFields.children.insert(viewFields.children.end(), child.children.begin(), child.children.end());
            continue;
        }
        components.emplace_back(&type, &child);
        rectangle = rectangle || type.Is<NeedsRectangle>();
    }
    PlaceNode(nodes_[size_t(index)], element, rectangle);
    // The view's own component takes index 1, right after the transform, and the others follow in
    // the order of the file. The children come last, so that a parent's index is below theirs.
    if (viewType) waiting_.push_back({index, AddComponent(index, *viewType), std::move(viewFields), true});
    for (auto [type, child] : components) waiting_.push_back({index, AddComponent(index, *type), *child, false});
    for (const auto& child : element.children) {
        if (child.IsNode()) AddNode(child, index, layer);
    }
}

// A place that isn't given makes no field, so the transform keeps its default. `name` must be a
// described member of the transform and T exactly its type, for the value travels on as a bare
// pointer.
template <class T>
void SetPlace(ComponentPlan& transform, const char* name, const std::optional<T>& value) {
    if (!value) return;
    FoundMember found = FindMember(*transform.type, name);
    Filling filling;
    filling.type = found.member->valueType;
    filling.ready = std::make_shared<T>(*value);
    transform.fields.push_back({found.member, found.level, std::move(filling)});
}

// Below a rectangle everything is one; without the user interface everything is a plain transform.
void Compiler::PlaceNode(NodePlan& node, const TemplateElement& element, bool rectangle) {
    static const TypeInfo& plain = TypeOf<Transform>();
    // A node starts with its parent's kind of transform. Under a plain parent a rectangle word, a
    // view or a component that needs one switches to RectTransform from here down, while the
    // parent stays plain. If no RectTransform is described, the node stays plain and the
    // rectangle's fields are skipped.
    const TypeInfo* type = node.parent >= 0 ? nodes_[size_t(node.parent)].components[0].type : &plain;
    if (rectangle && type == &plain) {
        const TypeInfo* rect = TypeInfo::ByName("RectTransform");
        type = rect ? rect : &plain;
    }
    ComponentPlan& transform = node.components.emplace_back();
    transform.type = type;
    if (type != &plain) {
        RectanglePlace place = ReadRectangle(element, node.view && node.parent < 0);
        SetPlace(transform, "anchorMin", place.anchorMin);
        SetPlace(transform, "anchorMax", place.anchorMax);
        SetPlace(transform, "pivot", place.pivot);
        SetPlace(transform, "sizeDelta", place.sizeDelta);
        SetPlace(transform, "anchoredPosition", place.anchoredPosition);
    }
    PlainPlace place = ReadPlace(element, type != &plain);
    SetPlace(transform, "localPosition", place.position);
    SetPlace(transform, "localEuler", place.euler);
    SetPlace(transform, "localScale", place.scale);
}

// Runs once, after the last AddNode: references need the complete tree, and `component` stays
// valid because no node or component is added any more.
void Compiler::Finish() {
    for (Waiting& one : waiting_) {
        ComponentPlan& component = nodes_[size_t(one.node)].components[one.component];
        const auto* enabled = one.element.Find("enabled");
        // `enabled` is the component's own switch unless its class describes a member of that
        // name, which then gets it like any other field. As a switch it is taken out of the
        // attributes, or Members would fail on it.
        if (enabled && !FindMember(*component.type, "enabled").member) {
            component.enabled = Flag(enabled, true);
            std::erase_if(one.element.attributes, [](const auto& attribute) { return attribute.name == "enabled"; });
        }
        component.fields = Members(*component.type, one.element, one.node, &component.wires);
        if (one.byName) ConnectByName(one.node, component, one.element);
    }
}

// Attributes give fields first, child elements after them, and Builder fills in this order.
// `wires` is null for a record inside a component, so an event there isn't turned into a wire.
std::vector<Field> Compiler::Members(const TypeInfo& type, const TemplateElement& element, int node,
                                     std::vector<WirePlan>* wires) {
    std::vector<Field> fields;
    auto find = [&](const std::string& name, const TemplateScope& scope, int line) {
        FoundMember found = FindMember(type, name);
        if (!found.member) FailAt(scope, line, type.name + " has no \"" + name + "\"");
        return found;
    };
    for (const auto& attribute : element.attributes) {
        FoundMember found = find(attribute.name, *attribute.scope, attribute.line);
        if (found.member->valueType->wire && wires) {
            wires->push_back(Wire(attribute, node));
            continue;
        }
        if (!found.member->assign) {
            FailAt(*attribute.scope, attribute.line, type.name + "." + attribute.name + " can't be set");
        }
        fields.push_back(
            {found.member, found.level, FromText(*found.member->valueType, attribute.value, attribute, node)});
    }
    for (size_t i = 0; i < element.children.size(); ++i) {
        const TemplateElement& child = element.children[i];
        auto same = [&](const TemplateElement& other) { return other.name == child.name; };
        // Elements of one name form one field, made at the first of them. For item, title, item
        // this gives `item` with two elements and `title` with one; the third element is passed
        // over.
        if (std::any_of(element.children.begin(), element.children.begin() + std::ptrdiff_t(i), same)) continue;
        FoundMember found = find(child.name, *child.scope, child.line);
        if (!found.member->assign) FailAt(*child.scope, child.line, type.name + "." + child.name + " can't be set");
        std::vector<const TemplateElement*> all;
        for (const auto& other : element.children) {
            if (same(other)) all.push_back(&other);
        }
        fields.push_back({found.member, found.level, FromElements(*found.member->valueType, all, node)});
    }
    return fields;
}

// Tries in turn a reference, a registered name, a conversion of the whole text and, for a list,
// the words one by one. When the conversion refuses "4 8" for a list of numbers, the words become
// two parts with the values 4 and 8, appended for each tree.
Filling Compiler::FromText(const ValueType& type, const std::string& text, const TemplateElement::Attribute& at,
                           int node) {
    if (type.point) return Reference(type, at, text, node);
    Filling filling;
    filling.type = &type;
    filling.ready = type.make ? type.make() : nullptr;
    if (filling.ready) {
        auto names = AllNames().find(*type.type);
        if (names != AllNames().end() && names->second.find(text, filling.ready.get())) {
            // The lookup has shown that the name exists, so a typing mistake fails in Parse; a
            // fresh value is dropped here and looked up again in Fill.
            if (names->second.fresh) {
                filling.kind = Filling::Kind::Named;
                filling.name = text;
                filling.names = &names->second;
                filling.ready = nullptr;
            }
            return filling;
        }
        if (type.fromValue(filling.ready.get(), Value(text))) return filling;
        if (type.items) {
            filling.kind = Filling::Kind::Parts;
            for (const std::string& word : Split(text, " ", true)) {
                filling.parts.push_back({nullptr, 0, FromText(*type.items(), word, at, node)});
            }
            return filling;
        }
    }
    FailAt(*at.scope, at.line, "\"" + text + "\" is no value for " + at.name);
}

Filling Compiler::FromElements(const ValueType& type, const std::vector<const TemplateElement*>& elements, int node) {
    Filling filling;
    filling.type = &type;
    filling.kind = Filling::Kind::Parts;
    const TemplateElement& first = *elements.front();
    if (type.items) {
        filling.ready = type.make();
        for (const TemplateElement* one : elements) {
            filling.parts.push_back({nullptr, 0, FromElements(*type.items(), {one}, node)});
        }
        return filling;
    }
    if (elements.size() > 1) {
        FailAt(*elements[1]->scope, elements[1]->line, first.name + " stands twice and holds one value");
    }
    // An element with attributes or without text is read member by member. A record with text
    // alone goes on to FromText, where an element `size` holding 3 counts like size="3".
    if (type.record && (first.text.empty() || !first.attributes.empty())) {
        filling.ready = type.make ? type.make() : nullptr;
        filling.parts = Members(type.record(), first, node, nullptr);
        return filling;
    }
    return FromText(type, first.text, {first.name, first.text, first.line, first.scope}, node);
}

// An empty path gives `node` itself, and -1 stands above the top nodes. "Panel/Title" drops six
// characters in the first round and five in the second. The first child of a name is taken and not
// given up again if the rest of the path fails below it.
std::optional<int> Compiler::Below(int node, std::string_view path) const {
    while (!path.empty()) {
        size_t end = std::min(path.find('/'), path.size());
        auto& children = Children(node);
        auto next = std::ranges::find_if(children,
                                         [&](int child) { return nodes_[size_t(child)].name == path.substr(0, end); });
        if (next == children.end()) return std::nullopt;
        node = *next;
        path.remove_prefix(std::min(end + 1, path.size()));
    }
    return node;
}

// Nearest first. What belongs to a view inside is only seen from there.
std::optional<int> Compiler::Deep(int node, std::string_view name, bool intoViews) const {
    // A queue goes through the tree level by level, without comparing the start itself. With
    // `intoViews` off a nested view can be found by its own name, but its children aren't
    // searched.
    std::deque<int> level{node};
    while (!level.empty()) {
        int at = level.front();
        level.pop_front();
        for (int child : Children(at)) {
            if (nodes_[size_t(child)].name == name) return child;
            if (intoViews || !nodes_[size_t(child)].view) level.push_back(child);
        }
    }
    return std::nullopt;
}

// "#Panel/Title" from the top of the file, "#Title" also at any depth, "#" the top itself, "#." this node.
std::optional<int> Compiler::NodeAt(const TemplateScope& scope, std::string_view path, int self) const {
    if (path.starts_with('#')) path.remove_prefix(1);
    if (path == ".") return self;
    if (path.starts_with("./")) return Below(self, path.substr(2));
    // The exact path from the root comes first. If it fails, the first name may lie at any depth:
    // "#Title/Icon" finds the nearest Title and then wants an Icon right below it; a Title further
    // away isn't tried.
    auto found = Below(scope.root, path);
    if (!found) {
        size_t end = std::min(path.find('/'), path.size());
        found = Deep(scope.root, path.substr(0, end), true);
        if (found) found = Below(*found, path.substr(std::min(end + 1, path.size())));
    }
    return found && *found >= 0 ? found : std::nullopt;
}

// Gives the index of the first component that fits, -1 for the object itself and -2 when nothing
// fits, which is why callers test for less than -1.
int FitFor(const ValueType& type, const NodePlan& node) {
    if (*type.target == typeid(SceneObject) || *type.target == typeid(Object)) return -1;
    for (size_t i = 0; i < node.components.size(); ++i) {
        if (node.components[i].type->Is(*type.target)) return int(i);
    }
    return -2;
}

std::string TargetName(const ValueType& type) {
    const TypeInfo* known = TypeInfo::ByIndex(*type.target);
    return known ? known->name : ReadableTypeName(type.target->name());
}

Filling Compiler::Reference(const ValueType& type, const TemplateElement::Attribute& at, const std::string& path,
                            int node) {
    Filling filling;
    filling.type = &type;
    filling.kind = Filling::Kind::Points;
    auto found = NodeAt(*at.scope, path, node);
    if (!found) FailAt(*at.scope, at.line, at.name + ": there is no node \"" + path + "\"");
    filling.node = *found;
    filling.component = FitFor(type, nodes_[size_t(filling.node)]);
    if (filling.component < -1) {
        FailAt(*at.scope, at.line, at.name + ": the node \"" + path + "\" has no " + TargetName(type));
    }
    return filling;
}

// Connects the reference members of a view that the file didn't set: `title_` looks for a node
// named `title` below the view, in the same letter case and not inside nested views. Members of
// bases count too, with their level.
void Compiler::ConnectByName(int node, ComponentPlan& component, const TemplateElement& element) {
    int level = 0;
    for (const TypeInfo* type = component.type; type; type = type->base, ++level) {
        for (const MemberInfo& member : type->members) {
            if (!member.valueType->point || !member.assign) continue;
            if (std::ranges::any_of(component.fields, [&](const Field& field) { return field.member == &member; })) {
                continue;
            }
            std::string_view name = member.name;
            if (name.ends_with('_')) name.remove_suffix(1);
            auto found = Deep(node, name, false);
            if (!found) {
                const MemberMarks& marks = member.marks;
                // neededWith names another member, and this one is required only if that one has a
                // field by now, written in the file or connected earlier in this loop. An optional
                // member, or one whose companion has no field, is left as its class sets it.
                bool with = !marks.neededWith.empty() && std::ranges::any_of(component.fields, [&](const Field& field) {
                    return field.member && field.member->name == marks.neededWith;
                });
                if (marks.optional || (!marks.neededWith.empty() && !with)) continue;
                FailAt(*element.scope, element.line,
                       component.type->name + "." + member.name + " finds no node of its name");
            }
            Filling filling;
            filling.type = member.valueType;
            filling.kind = Filling::Kind::Points;
            filling.node = *found;
            filling.component = FitFor(*member.valueType, nodes_[size_t(*found)]);
            // A node of the right name but the wrong kind is an error even for an optional member.
            if (filling.component < -1) {
                FailAt(*element.scope, element.line,
                       component.type->name + "." + member.name + " needs a " + TargetName(*member.valueType) +
                           ", which the node of that name lacks");
            }
            component.fields.push_back({&member, level, std::move(filling)});
        }
    }
}

// `component` must equal the class name of the component itself, while the method may come from a
// base. With `component` empty the first component that has the method is taken.
int WithMethod(const NodePlan& node, std::string_view component, std::string_view method) {
    for (size_t i = 0; i < node.components.size(); ++i) {
        const TypeInfo* own = node.components[i].type;
        if (!component.empty() && own->name != component) continue;
        for (const TypeInfo* type = own; type; type = type->base) {
            for (const MethodInfo& one : type->methods) {
                if (one.name == method) return int(i);
            }
        }
    }
    return -1;
}

// onClick="OnYes" calls the view around it, onClick="#Mask:Hide" or "#Tabs:TabBar.Select(2)" another node.
WirePlan Compiler::Wire(const TemplateElement::Attribute& at, int node) {
    std::string_view text = at.value, path, component;
    WirePlan wire;
    wire.event = at.name;
    // The argument is cut off first, so a colon or dot inside the brackets doesn't split the text.
    // "#Tabs:TabBar.Select(2)" gives argument 2, then path #Tabs, component TabBar and method
    // Select.
    if (size_t open = text.find('('); open != std::string_view::npos && text.ends_with(')')) {
        wire.argument = Value(text.substr(open + 1, text.size() - open - 2));
        text = text.substr(0, open);
    }
    if (size_t colon = text.rfind(':'); colon != std::string_view::npos) {
        path = text.substr(0, colon);
        text.remove_prefix(colon + 1);
    }
    if (size_t dot = text.find('.'); dot != std::string_view::npos) {
        component = text.substr(0, dot);
        text.remove_prefix(dot + 1);
    }
    wire.method = text;
    if (!path.empty()) {
        auto found = NodeAt(*at.scope, path, node);
        if (!found) FailAt(*at.scope, at.line, at.name + ": there is no node \"" + std::string(path) + "\"");
        wire.node = *found;
        wire.component = WithMethod(nodes_[size_t(wire.node)], component, wire.method);
    } else {
        // The nearest view of the same file; for a widget's file without one, the view that includes it.
        for (bool sameFile : {true, false}) {
            // Climbs from the node itself to the top and ends at -1 if no view fits. The second
            // round drops the condition on the scope, so any view above will do.
            for (wire.node = node; wire.node >= 0; wire.node = nodes_[size_t(wire.node)].parent) {
                const NodePlan& one = nodes_[size_t(wire.node)];
                if (one.view && (!sameFile || one.scope == at.scope)) break;
            }
            if (wire.node >= 0) break;
        }
        wire.component = wire.node < 0 ? -1 : WithMethod(nodes_[size_t(wire.node)], component, wire.method);
    }
    if (wire.component < 0) {
        FailAt(*at.scope, at.line, at.name + ": there is no operation \"" + wire.method + "\" to call");
    }
    return wire;
}

// The other half: objects from plans.
struct Builder {
    const std::vector<NodePlan>& nodes;
    std::vector<SceneObject*> objects;

    Object* Target(const Filling& filling) const {
        SceneObject* object = objects[size_t(filling.node)];
        return filling.component < 0 ? static_cast<Object*>(object)
                                     : object->Components()[size_t(filling.component)].get();
    }
    void Fill(const Filling& filling, void* value) const {
        switch (filling.kind) {
            case Filling::Kind::Ready:
                filling.type->copy(value, filling.ready.get());
                break;
            case Filling::Kind::Named:
                filling.names->find(filling.name, value);
                break;
            case Filling::Kind::Points:
                filling.type->point(value, Target(filling));
                break;
            case Filling::Kind::Parts:
                if (filling.type->items) {
                    filling.type->copy(value, filling.ready.get());
                    // A new item is filled before the next append, which may move the items
                    // already there.
                    for (const Field& item : filling.parts) Fill(item.value, filling.type->append(value));
                } else {
                    FillMembers(filling.type->record(), value, filling.parts);
                }
        }
    }
    void FillMembers(const TypeInfo& type, void* object, const std::vector<Field>& fields) const {
        if (fields.empty()) return;
        Levels levels(&type, object);
        for (const Field& field : fields) {
            void* owner = levels.at[field.level];
            if (field.value.kind == Filling::Kind::Ready) {
                // A finished value goes through the member's assign even when it has an address.
                // Others are built in place if there is one, or else in a temporary that is then
                // assigned.
                field.member->assign(owner, field.value.ready.get());
            } else if (field.member->address) {
                Fill(field.value, field.member->address(owner));
            } else {
                auto value = field.value.type->make();
                Fill(field.value, value.get());
                field.member->assign(owner, value.get());
            }
        }
    }
};

std::unordered_map<std::string, std::unique_ptr<Template>>& OpenFiles() {
    static std::unordered_map<std::string, std::unique_ptr<Template>> files;
    return files;
}

}  // namespace

Template::Template(std::unique_ptr<Plan> plan) : plan_(std::move(plan)) {}
Template::Template(Template&&) noexcept = default;
Template& Template::operator=(Template&&) noexcept = default;
Template::~Template() = default;

void Template::AddNames(std::type_index type, std::function<bool(const std::string&, void*)> find, bool fresh) {
    AllNames()[type] = {std::move(find), fresh};
}

// The key is the name as given, and an entry is made only after Parse has succeeded, so a file
// with a mistake is read again at the next call.
const Template& Template::Open(std::string_view file) {
    auto& files = OpenFiles();
    std::string key(file);
    auto known = files.find(key);
    if (known != files.end()) return *known->second;
    std::string path = Content::File(file);
    Template read = Parse(Files::ReadText(path), path);
    return *files.emplace(std::move(key), std::make_unique<Template>(std::move(read))).first->second;
}

// Ends the life of the templates that Open gave out, so no reference from it may be used
// afterwards.
void Template::ForgetAll() {
    OpenFiles().clear();
}

Template Template::Parse(std::string text, std::string name) {
    XmlDocument document = XmlDocument::Parse(std::move(text), std::move(name));
    auto plan = std::make_unique<Plan>();
    TemplateElement root = ReadTemplateSource(document, plan->scopes);
    Compiler compiler(plan->nodes);
    if (root.IsNode()) {
        compiler.AddNode(root, -1, 0);
    } else if (root.name == "scene") {
        root.scope->root = -1;
        for (const TemplateElement& child : root.children) {
            if (child.IsNode()) {
                compiler.AddNode(child, -1, 0);
            } else if (child.name == "layer") {
                auto number = ReadInt(child.Get("number"));
                if (!number || *number < 0 || *number > 31) FailAt(*child.scope, child.line, "layers are 0 to 31");
                // Takes effect at once, so a node can use the name if its layer element stands
                // above it. The name is set beyond this template and stays if a later element
                // fails.
                Scene::NameLayer(int(*number), child.Get("name"));
            } else {
                FailAt(*child.scope, child.line, "a scene holds nodes and layers, no \"" + child.name + "\"");
            }
        }
    } else {
        FailAt(*root.scope, root.line, "this is a scene, a view or a node, not \"" + root.name + "\"");
    }
    compiler.Finish();
    return Template(std::move(plan));
}

// Gives the first top node, also when the plan has several, and null for a scene without nodes.
// `building` lives until the return, so no object wakes before its fields and wires are in place.
SceneObject* Template::Create(Transform* parent) const {
    const auto& nodes = plan_->nodes;
    if (nodes.empty()) return nullptr;
    Scene::Building building;
    Builder builder{nodes, {}};
    builder.objects.reserve(nodes.size());
    auto make = [](const TypeInfo& type) {
        return std::unique_ptr<Component>(static_cast<Component*>(type.create().release()));
    };
    // Parents stand before their children in the plan, so the object above is already in the list.
    // The transform goes in through Create, and the loop over the rest starts at 1.
    for (const NodePlan& node : nodes) {
        Transform* above = node.parent < 0 ? parent : &builder.objects[size_t(node.parent)]->GetTransform();
        auto transform = make(*node.components[0].type);
        SceneObject& object = SceneObject::Create(
            node.name, above, std::unique_ptr<Transform>(static_cast<Transform*>(transform.release())));
        object.tag = node.tag;
        object.layer = node.layer;
        if (!node.active) object.SetActive(false);
        for (size_t i = 1; i < node.components.size(); ++i) object.Add(make(*node.components[i].type));
        builder.objects.push_back(&object);
    }
    // A second pass, because a reference or wire may point to a node that comes later in the plan.
    for (size_t i = 0; i < nodes.size(); ++i) {
        const auto& components = builder.objects[i]->Components();
        for (size_t k = 0; k < nodes[i].components.size(); ++k) {
            const ComponentPlan& plan = nodes[i].components[k];
            Component& component = *components[k];
            if (!plan.enabled) component.SetEnabled(false);
            builder.FillMembers(*plan.type, dynamic_cast<void*>(&component), plan.fields);
            for (const WirePlan& wire : plan.wires) {
                Component& target = *builder.objects[size_t(wire.node)]->Components()[size_t(wire.component)];
                component.Wire(wire.event, target, wire.method, wire.argument);
            }
        }
    }
    return builder.objects.front();
}

}  // namespace engine
