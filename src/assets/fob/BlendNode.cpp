/*
 * Keeps a tree of picture layers whose settings lie in maps by name, one map for each kind of
 * value. Changing the tree keeps three things in step: the parent's list, the child's weak link
 * upwards and the cancel state that a tree shares. Setters raise that state's flag when they
 * succeed, so a change to one node is seen through all nodes sharing it. Output size, alpha and
 * readiness are worked out from the root whichever node is asked. Nodes must live in a shared_ptr,
 * since searches and walks hand out shared_from_this.
 */
#include "assets/fob/BlendNode.h"

#include "assets/fob/BlendNodes.h"
#include "assets/fob/FobLoader.h"
#include "assets/fob/FobWriter.h"
#include "engine/base/Common.h"
#include "engine/base/ValueTypes.h"

using namespace engine;

namespace Kovrel::Fob {

using Node = BlendNode::Node;

// --- Making

BlendNode::BlendNode(const std::string& name) {
    // Puts in the values that hold until a file or a setter replaces them. Vectors of two numbers
    // are kept as four, the rest being 0.
    m_resourceName = name;
    vectorParams = {{"uvScale", Vec4(1, 1, 0, 0)}, {"uvOffset", Vec4(0)}};
    boolParams = {{"enabled", true}, {"uTile", false}, {"vTile", false}, {"uMirror", false}, {"vMirror", false}};
    intParams = {{"opacity", 255}, {"blendType", int32_t(Fob::BlendOperation::normal)}};
}

// Copies the settings and the output size but neither children nor parent, so the copy stands
// alone and must be put into a tree by the caller.
BlendNode::BlendNode(const BlendNode& source)
    : BlockResource(),
      std::enable_shared_from_this<BlendNode>(),
      colorParams(source.colorParams),
      vectorParams(source.vectorParams),
      floatParams(source.floatParams),
      boolParams(source.boolParams),
      stringParams(source.stringParams),
      intParams(source.intParams),
      m_outputWidth(source.m_outputWidth),
      m_outputHeight(source.m_outputHeight) {
    m_resourceName = source.m_resourceName;
    // Copies the flag's value and not the pointer; otherwise changes to the copy would raise the
    // flag of the source's tree.
    canceled->Value = source.canceled->Value.load();
}

// Makes the class that belongs to the type. A number without a class gives null, which callers
// must expect.
Node BlendNode::CreateBlendNode(int32_t type, const std::string& name) {
    switch (Fob::BlendNodeType(type)) {
        case Fob::BlendNodeType::generic:
            return std::make_shared<GenericBlendNode>(name);
        case Fob::BlendNodeType::bitmap:
            return std::make_shared<BitmapNode>(name);
        case Fob::BlendNodeType::mask_blend:
            return std::make_shared<MaskBlendNode>(name);
        case Fob::BlendNodeType::gradient:
            return std::make_shared<GradientNode>(name);
        case Fob::BlendNodeType::mask:
            return std::make_shared<MaskNode>(name);
    }
    return nullptr;
}
Node BlendNode::CreateBlendNode(const std::string& typeName, const std::string& name) {
    Fob::BlendNodeType type;
    return StrToBlendNodeType(typeName, type) ? CreateBlendNode(int32_t(type), name) : nullptr;
}

template <class E>
static bool FromName(std::string_view text, E& value, E fallback) {
    // Set first, so the value is defined even when the name is unknown and the result is false.
    // Names must match exactly, case included.
    value = fallback;
    for (const EnumName& one : EnumNames<E>) {
        if (one.name == text) return value = E(one.value), true;
    }
    return false;
}
bool BlendNode::StrToBlendNodeType(std::string_view text, Fob::BlendNodeType& type) {
    return FromName(text, type, Fob::BlendNodeType::generic);
}
bool BlendNode::StrToBlendType(std::string_view text, Fob::BlendOperation& operation) {
    return FromName(text, operation, Fob::BlendOperation::normal);
}

// --- The tree

Node BlendNode::Root() const {
    // Needs an owning shared_ptr and so can't be used in a constructor. The cast lets const
    // methods share this way to the root.
    auto node = std::const_pointer_cast<BlendNode>(shared_from_this());
    while (Node above = node->Parent()) node = above;
    return node;
}

// Joins the names from the root down to this node, as in "diffuse.layer.mask".
std::string BlendNode::FullPath() const {
    std::string path = m_resourceName;
    for (Node above = Parent(); above; above = above->Parent()) path = above->m_resourceName + "." + path;
    return path;
}

Node BlendNode::GetChild(int32_t index) const {
    return index >= 0 && index < ChildCount() ? m_children[size_t(index)] : nullptr;
}
std::vector<Node> BlendNode::GetEnabledChildren() const {
    std::vector<Node> enabled;
    for (auto& child : m_children) {
        if (child->Enabled()) enabled.push_back(child);
    }
    return enabled;
}

// Goes from this node up to the root. Meeting the child there would mean closing a ring, on which
// every walk upwards would run forever.
bool BlendNode::Accepts(const Node& child) {
    for (Node above = shared_from_this(); above; above = above->Parent()) {
        if (above != child) continue;
        FobLoader::Error("{0} can't lie below itself", child->FullPath());
        return false;
    }
    return true;
}

void BlendNode::AddChild(const Node& child) {
    if (!Accepts(child)) return;
    // The old link must go first, because RemoveChild clears m_parent. A node that is already a
    // child here moves to the end.
    if (Node before = child->Parent()) before->RemoveChild(child);
    m_children.push_back(child);
    child->m_parent = weak_from_this();
    // The whole subtree must join this tree's state, or changes in it would raise another flag.
    child->SetSharedCancelState(canceled);
}

// Puts the child before the reference for 0, behind it for 1. The reference must be a direct
// child; if it isn't, or the child is refused, nothing has changed yet.
bool BlendNode::Insert(const Node& child, const Node& reference, size_t after) {
    auto found = std::find(m_children.begin(), m_children.end(), reference);
    if (found == m_children.end() || !Accepts(child)) return false;
    size_t position = size_t(found - m_children.begin()) + after;
    if (Node before = child->Parent()) before->RemoveChild(child);
    position = std::min(position, m_children.size());  // the child may have been the one before it
    m_children.insert(m_children.begin() + std::ptrdiff_t(position), child);
    child->m_parent = weak_from_this();
    child->SetSharedCancelState(canceled);
    return true;
}
bool BlendNode::InsertChildAt(const Node& child, const Node& reference) {
    return Insert(child, reference, 0);
}
bool BlendNode::InsertChildAfter(const Node& child, const Node& reference) {
    return Insert(child, reference, 1);
}

// False for anything but a direct child. Only the link upwards is cleared: the node keeps its own
// children and its cancel state.
bool BlendNode::RemoveChild(const Node& child) {
    auto found = std::find(m_children.begin(), m_children.end(), child);
    if (found == m_children.end()) return false;
    Node held = child;  // the argument may be the entry itself
    m_children.erase(found);
    held->m_parent.reset();
    return true;
}

void BlendNode::SetSharedCancelState(std::shared_ptr<SharedCancelStateObject> state) {
    // Null gives a fresh state, so canceled never becomes null here and the setters can use it
    // unchecked.
    canceled = state ? std::move(state) : std::make_shared<SharedCancelStateObject>();
    for (auto& child : m_children) child->SetSharedCancelState(canceled);
}

// --- Searches

template <class F>
Node BlendNode::FindFirst(F&& matches) {
    // The node comes before its children, and the children in their order, so the first hit is the
    // topmost of its branch. A test that never agrees makes this a visit to every node.
    if (matches(*this)) return shared_from_this();
    for (auto& child : m_children) {
        if (Node hit = child->FindFirst(matches)) return hit;
    }
    return nullptr;
}

// Depth limits the levels below this node: 0 looks at this node alone, 1 also at its children.
Node BlendNode::FindNode(std::string_view name, int32_t depth) {
    if (EqualsIgnoreCase(m_resourceName, name)) return shared_from_this();
    for (size_t i = 0; depth > 0 && i < m_children.size(); ++i) {
        if (Node hit = m_children[i]->FindNode(name, depth - 1)) return hit;
    }
    return nullptr;
}
// Paths count from the root of the tree even when the search starts further down, so a path
// relative to this node finds nothing unless this is the root.
Node BlendNode::FindNodeByFullPath(std::string_view path) {
    return FindFirst([&](const BlendNode& node) { return EqualsIgnoreCase(node.FullPath(), path); });
}

// Takes one part off the path at each node whose name fits and passes it on unchanged elsewhere.
// "diffuse.layer.mask" becomes "layer.mask" at diffuse and "mask" at layer, where the child mask
// is a hit. Levels may therefore be left out: "diffuse.mask" finds the same node.
void BlendNode::CollectMatches(std::string_view path, std::vector<Node>& hits, bool onlyOne) {
    if (EqualsIgnoreCase(path, m_resourceName)) {
        hits.push_back(shared_from_this());
        // Nodes below a hit aren't searched, so one of the same name further down isn't listed.
        return;
    }
    const size_t dot = path.find('.');
    // A dot at the very end isn't split off, so the path can't become empty.
    if (dot != std::string_view::npos && dot + 1 < path.size() &&
        EqualsIgnoreCase(path.substr(0, dot), m_resourceName)) {
        path = path.substr(dot + 1);
    }
    for (auto& child : m_children) {
        child->CollectMatches(path, hits, onlyOne);
        // Stops the loops on all levels once there is one hit.
        if (onlyOne && !hits.empty()) return;
    }
}
Node BlendNode::FindNodeByFirstMatch(std::string_view path) {
    std::vector<Node> hits;
    CollectMatches(path, hits, true);
    return hits.empty() ? nullptr : hits[0];
}
std::vector<Node> BlendNode::FindAllMatchedNodes(std::string_view path) {
    std::vector<Node> hits;
    CollectMatches(path, hits, false);
    return hits;
}

Node BlendNode::FindNodeByFirstMatchType(Fob::BlendNodeType type) {
    return FindFirst([&](const BlendNode& node) { return node.BlendNodeType() == type; });
}
std::vector<Node> BlendNode::FindAllMatchedNodesByType(Fob::BlendNodeType type) {
    std::vector<Node> hits;
    FindFirst([&](BlendNode& node) {
        if (node.BlendNodeType() == type) hits.push_back(node.shared_from_this());
        // Never agreeing keeps FindFirst going through the whole subtree.
        return false;
    });
    return hits;
}

// --- Parameters

bool BlendNode::Changed(bool done, const char* what, const std::string& parameter) {
    // The flag is shared, so one successful setter marks the whole tree. A refused value leaves it
    // alone and is only reported.
    if (done) {
        canceled->Value = true;
    } else if (std::string_view(what) == "string") {
        FobLoader::Error("cannot set string {0}.{1}", FullPath(), parameter);
    } else {
        FobLoader::Error("{0}: cannot set {1} {2}.{3}", FullTypeName(), what, FullPath(), parameter);
    }
    return done;
}
// Finds the node for the setters that take a path. Null has been reported already, so they just
// return false.
Node BlendNode::At(const std::string& fullpath, const char* operation) {
    Node node = FindNodeByFullPath(fullpath);
    if (!node && std::string_view(operation) == "SetString") {
        FobLoader::Error("cannot find blend node {0}", fullpath);
    } else if (!node) {
        FobLoader::Error("{0}: {1}() cannot find blend node {2}", FullTypeName(), operation, fullpath);
    }
    return node;
}

// Each use makes two setters. The first calls the Core function and lets Changed raise the flag or
// report; the second finds the node by its full path and calls the first on it, so that both
// behave alike.
#define TYPED_PARAMETER(Operation, Type, what)                                                         \
    bool BlendNode::Operation(const std::string& parameter, Type value) {                              \
        return Changed(Operation##Core(parameter, value), what, parameter);                            \
    }                                                                                                  \
    bool BlendNode::Operation(const std::string& fullpath, const std::string& parameter, Type value) { \
        Node node = At(fullpath, #Operation);                                                          \
        return node && node->Operation(parameter, value);                                              \
    }
TYPED_PARAMETER(SetColor, const Color&, "color")
TYPED_PARAMETER(SetVector2, const Vec2&, "vector2")
TYPED_PARAMETER(SetVector3, const Vec3&, "vector3")
TYPED_PARAMETER(SetVector4, const Vec4&, "vector4")
TYPED_PARAMETER(SetFloat, float, "float")
TYPED_PARAMETER(SetInt, int32_t, "int")
TYPED_PARAMETER(SetBool, bool, "bool")
TYPED_PARAMETER(SetString, const std::string&, "string")
#undef TYPED_PARAMETER

bool BlendNode::SetTexture(const std::string& filename, const Picture& data) {
    // Stored with the Core function, so the name alone doesn't raise the flag. It stays even when
    // the picture is then refused.
    SetStringCore("filename", filename);
    if (SetTextureCore(filename, data)) return canceled->Value = true;
    FobLoader::Error("cannot set texture {0} {1}", FullPath(), filename);
    return false;
}
bool BlendNode::SetTexture(const std::string& fullpath, const std::string& filename, const Picture& data) {
    Node node = At(fullpath, "SetTexture");
    return node && node->SetTexture(filename, data);
}

// Reached only by kinds of node that don't override it; those can't hold a picture, and SetTexture
// reports the failure.
bool BlendNode::SetTextureCore(const std::string&, const Picture&) {
    FobLoader::Error("DIE.....THIS SHOULD NOT BE CALLED");
    return false;
}
bool BlendNode::SetColorCore(const std::string& parameter, const Color& value) {
    return colorParams[parameter] = value, true;
}
// All vector lengths share one map. Setting (2, 3) stores (2, 3, 0, 0), so a shorter vector also
// clears the rest of a longer one under that name.
bool BlendNode::SetVector2Core(const std::string& parameter, const Vec2& value) {
    return vectorParams[parameter] = Vec4(value, 0, 0), true;
}
bool BlendNode::SetVector3Core(const std::string& parameter, const Vec3& value) {
    return vectorParams[parameter] = Vec4(value, 0), true;
}
bool BlendNode::SetVector4Core(const std::string& parameter, const Vec4& value) {
    return vectorParams[parameter] = value, true;
}
bool BlendNode::SetFloatCore(const std::string& parameter, float value) {
    return floatParams[parameter] = value, true;
}
bool BlendNode::SetIntCore(const std::string& parameter, int32_t value) {
    return intParams[parameter] = value, true;
}
bool BlendNode::SetBoolCore(const std::string& parameter, bool value) {
    return boolParams[parameter] = value, true;
}
bool BlendNode::SetStringCore(const std::string& parameter, const std::string& value) {
    return stringParams[parameter] = value, true;
}

// Looks without adding: operator[] would put an entry into the map for every name asked for, and
// can't be used on a const map.
template <class Map>
static typename Map::mapped_type Get(const Map& map, const std::string& parameter, typename Map::mapped_type fallback) {
    auto found = map.find(parameter);
    return found == map.end() ? fallback : found->second;
}
std::string BlendNode::GetColorAsString(const std::string& parameter) const {
    // A colour that isn't set reads as white, while vectors and numbers read as zero.
    return ColorToString(Get(colorParams, parameter, Color::White));
}
std::string BlendNode::GetVector2AsString(const std::string& parameter) const {
    return Vector2ToString(Get(vectorParams, parameter, Vec4(0)));
}
std::string BlendNode::GetVector3AsString(const std::string& parameter) const {
    return Vector3ToString(Get(vectorParams, parameter, Vec4(0)));
}
std::string BlendNode::GetVector4AsString(const std::string& parameter) const {
    return Vector4ToString(Get(vectorParams, parameter, Vec4(0)));
}
std::string BlendNode::GetFloatAsString(const std::string& parameter) const {
    return FloatToString(Get(floatParams, parameter, 0));
}
std::string BlendNode::GetIntAsString(const std::string& parameter) const {
    return std::to_string(Get(intParams, parameter, 0));
}
std::string BlendNode::GetBoolAsString(const std::string& parameter) const {
    return Get(boolParams, parameter, false) ? "True" : "False";
}
std::string BlendNode::GetString(const std::string& parameter) const {
    return Get(stringParams, parameter, "");
}
std::string BlendNode::FloatToString(float value) {
    return Format7(value);
}
// Gives "r,g,b,a": an opaque orange may read "1,0.5,0,1".
std::string BlendNode::ColorToString(const Color& c) {
    return Vector4ToString({c.r, c.g, c.b, c.a});
}
std::string BlendNode::Vector2ToString(const Vec2& v) {
    return FloatToString(v.x) + "," + FloatToString(v.y);
}
// Passing v on as a Vec2 drops its z, which is then added behind; the form with four numbers is
// built the same way.
std::string BlendNode::Vector3ToString(const Vec3& v) {
    return Vector2ToString(v) + "," + FloatToString(v.z);
}
std::string BlendNode::Vector4ToString(const Vec4& v) {
    return Vector3ToString(v) + "," + FloatToString(v.w);
}

Fob::UVTransform BlendNode::UVTransform() const {
    return {UVScale(), UVOffset(), UTile(), VTile(), UMirror(), VMirror()};
}
void BlendNode::SetUVTransform(const Fob::UVTransform& value) {
    SetUVScale(value.uvScale);
    SetUVOffset(value.uvOffset);
    SetUTile(value.uTile);
    SetVTile(value.vTile);
    SetUMirror(value.uMirror);
    SetVMirror(value.vMirror);
}

// --- Composing

void BlendNode::UpdateOutputSize() {
    Node root = Root();
    int32_t width = 0, height = 0;
    // The sizes start at 0 and are handed through the tree by reference for nodes to change. The
    // result then goes to every node, so all of them compose at the same size.
    root->CalculateOutputSize(width, height);
    root->SetOutputSize(width, height);
}
// This version adds nothing itself; if no kind of node below overrides it, the size stays as it
// came in.
void BlendNode::CalculateOutputSize(int32_t& width, int32_t& height) const {
    for (auto& child : m_children) child->CalculateOutputSize(width, height);
}
void BlendNode::SetOutputSize(int32_t width, int32_t height) {
    m_outputWidth = width;
    m_outputHeight = height;
    for (auto& child : m_children) child->SetOutputSize(width, height);
}

bool BlendNode::HasAlpha() const {
    Node root = Root();
    // Decided by the root's exact name: "diffuse_opacity" has alpha, other names except "diffuse"
    // don't.
    if (root->Name() != "diffuse") return root->Name() == "diffuse_opacity";
    auto& children = root->m_children;
    // For "diffuse" a mask needs something to act on, so there must be two children or more, one
    // of them an enabled mask. Masks deeper down don't count.
    return children.size() >= 2 && std::any_of(children.begin(), children.end(), [](const Node& child) {
               return child->Enabled() && child->BlendNodeType() == Fob::BlendNodeType::mask;
           });
}

template <class F>
void BlendNode::Visit(F&& visit) const {
    // Goes level by level, starting with this node, until visit returns false. The nodes come
    // without const, so a visitor may change them even from a const method.
    std::deque<Node> open{std::const_pointer_cast<BlendNode>(shared_from_this())};
    for (; !open.empty(); open.pop_front()) {
        if (!visit(*open.front())) return;
        open.insert(open.end(), open.front()->m_children.begin(), open.front()->m_children.end());
    }
}
bool BlendNode::CanProcess() const {
    bool complete = true;
    Root()->Visit([&](BlendNode& node) {
        auto* bitmap = dynamic_cast<BitmapNode*>(&node);
        // One enabled bitmap node without data is enough for false, and returning that value ends
        // the walk at once. Disabled ones may stay empty.
        return complete = !bitmap || bitmap->BitmapData || !bitmap->Enabled();
    });
    return complete;
}
// Lets go of the pictures from the given node down, not from the root of its tree. Afterwards
// CanProcess is false if one of these bitmap nodes is enabled, until it gets data again.
void BlendNode::DestroyBitmapData(const Node& root) {
    if (!root) return;
    root->Visit([](BlendNode& node) {
        if (auto* bitmap = dynamic_cast<BitmapNode*>(&node)) {
            if (FobLoader::IsTraced()) {
                FobLoader::TaggedTrace("DebugMaterial", "deleting {0} bitmap data", node.FullPath());
            }
            bitmap->BitmapData = nullptr;
        }
        return true;
    });
}

// Writes the shape of the tree with names only: diffuse with layer and mask below gives "[diffuse
// [layer ][mask ]]".
std::string BlendNode::GetFullTreeTagName() const {
    std::string tag = "[" + m_resourceName + " ";
    for (auto& child : m_children) tag += child->GetFullTreeTagName();
    return tag + "]";
}

// --- The file

void BlendNode::DeserializeCore(FobReader& reader) {
    BlockResource::DeserializeCore(reader);
    m_resourceName = reader.ReadString();
    // This byte isn't used, but must be read to reach the opacity; SerializeCore writes a 0 in its
    // place.
    reader.Read<uint8_t>();
    SetOpacity(reader.Read<uint8_t>());
    SetBlendOperation(Fob::BlendOperation(reader.Read<uint8_t>()));
    // What the kind of node stores lies between the fixed start and the parameter block, so it
    // must read exactly its own bytes, or the header below is taken from the wrong place.
    DeserializeBlendNodeSpecific(reader);
    // The parameter block may be missing; tiling and offsets then keep the constructor's values.
    if (reader.RemainingLength() < 1) return;

    const BlockHeader header = reader.DeserializeHeader();
    if (header.m_blockType != SUBTYPE_PARAMETER_BLOCK) return reader.SkipUnknown(header);
    // The limited reader keeps the parameters from being read beyond their block.
    const Parameters all = reader.GetLimitedReader(header.m_blockSize).ReadParameters();
    if (auto* flag = Find<uint8_t>(all, "uTile")) SetUTile(*flag != 0);
    if (auto* flag = Find<uint8_t>(all, "vTile")) SetVTile(*flag != 0);
    if (auto* flag = Find<uint8_t>(all, "uMirror")) SetUMirror(*flag != 0);
    if (auto* flag = Find<uint8_t>(all, "vMirror")) SetVMirror(*flag != 0);
    // The file has the two numbers apart, and either may be missing, so each one keeps its
    // partner: uTiling 2 turns (1, 1) into (2, 1).
    if (auto* number = Find<float>(all, "uTiling")) SetUVScale({*number, UVScale().y});
    if (auto* number = Find<float>(all, "vTiling")) SetUVScale({UVScale().x, *number});
    if (auto* number = Find<float>(all, "u_baseOffset")) SetUVOffset({*number, UVOffset().y});
    if (auto* number = Find<float>(all, "v_baseOffset")) SetUVOffset({UVOffset().x, *number});
}

// Must keep the order in which DeserializeCore reads. The parameter block is written even when all
// its values are the usual ones.
void BlendNode::SerializeCore(FobWriter& writer) const {
    writer.WriteString(m_resourceName);
    writer.Write(uint8_t(0));
    writer.Write(Opacity());
    writer.Write(uint8_t(BlendOperation()));
    SerializeBlendNodeSpecific(writer);
    writer.WriteBlock(0, SUBTYPE_PARAMETER_BLOCK, [&] {
        // The flags go out as bytes because reading looks for them as uint8_t, and the names must
        // be the ones asked for there.
        writer.WriteParameters({{"uTile", uint8_t(UTile())},
                                {"vTile", uint8_t(VTile())},
                                {"uMirror", uint8_t(UMirror())},
                                {"vMirror", uint8_t(VMirror())},
                                {"uTiling", UVScale().x},
                                {"vTiling", UVScale().y},
                                {"u_baseOffset", UVOffset().x},
                                {"v_baseOffset", UVOffset().y}});
    });
}

}  // namespace Kovrel::Fob
