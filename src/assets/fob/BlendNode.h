// The layers of a material as its artist built them: pictures, colour gradients and masks, each blended over the ones
// before it. The game takes the main texture from the first picture; tools can look up, change and copy whole trees.
// Nodes always live in a shared_ptr, since they know their parent.
#pragma once

#include <atomic>
#include <map>

#include "assets/fob/BlockResource.h"
#include "assets/fob/UVTransform.h"

namespace Kovrel::Fob {

class TextureData;

enum class BlendNodeType : int32_t { generic = 1, bitmap = 2, mask_blend = 3, gradient = 4, mask = 5 };
enum class BlendOperation : int32_t {
    normal,
    multiply,
    screen,
    additive,
    subtractive,
    stamp,
    difference,
    negation,
    exclusion,
    darken,
    lighten,
    overlay,
    hard_light,
    soft_light,
    dodge,
    burn,
    quadratic,
    interpolation,
    average,
    hue,
    saturation,
    luminance,
    color,
};

// Tells work on another thread that the tree has changed under it.
struct SharedCancelStateObject {
    std::atomic<bool> Value = false;
};

class BlendNode : public BlockResource, public std::enable_shared_from_this<BlendNode> {
public:
    using Node = std::shared_ptr<BlendNode>;
    using Picture = std::shared_ptr<TextureData>;

    // None for a type that isn't there.
    static Node CreateBlendNode(int32_t type, const std::string& name);
    static Node CreateBlendNode(const std::string& typeName, const std::string& name);
    static bool StrToBlendNodeType(std::string_view text, Fob::BlendNodeType& type);
    static bool StrToBlendType(std::string_view text, Fob::BlendOperation& operation);

    virtual Fob::BlendNodeType BlendNodeType() const = 0;
    virtual Node Clone() const = 0;  // with everything below it; pictures are shared
    int32_t m_blockType() const override { return int32_t(BlendNodeType()); }

    // --- Names
    const std::string& Name() const { return m_resourceName; }
    void SetName(const std::string& name) { m_resourceName = name; }
    std::string MaterialName() const { return Root()->materialName; }
    void SetMaterialName(const std::string& name) { Root()->materialName = name; }
    std::string FullPath() const;  // "diffuse.face.lips"

    // --- The tree
    Node Root() const;
    Node Parent() const { return m_parent.lock(); }
    int32_t ChildCount() const { return int32_t(m_children.size()); }
    Node GetChild(int32_t index) const;
    std::vector<Node> GetEnabledChildren() const;
    // Takes the child from where it was. A node that would come to lie below itself stays, with a report.
    void AddChild(const Node& child);
    bool InsertChildAt(const Node& child, const Node& reference);  // in front of it
    bool InsertChildAfter(const Node& child, const Node& reference);
    bool RemoveChild(const Node& child);

    // --- Searches, without regard to case
    Node FindNode(std::string_view name) { return FindNode(name, std::numeric_limits<int32_t>::max()); }
    Node FindNode(std::string_view name, int32_t depth);
    Node FindNodeByFullPath(std::string_view path);
    // "diffuse.lips": somewhere below a "diffuse" a "lips".
    Node FindNodeByFirstMatch(std::string_view path);
    std::vector<Node> FindAllMatchedNodes(std::string_view path);
    Node FindNodeByFirstMatchType(Fob::BlendNodeType type);
    std::vector<Node> FindAllMatchedNodesByType(Fob::BlendNodeType type);

    // --- Parameters by name, on this node or on the one at a full path. False, with a report, when it can't be set.
    bool SetColor(const std::string& parameter, const engine::Color& value);
    bool SetVector2(const std::string& parameter, const engine::Vec2& value);
    bool SetVector3(const std::string& parameter, const engine::Vec3& value);
    bool SetVector4(const std::string& parameter, const engine::Vec4& value);
    bool SetFloat(const std::string& parameter, float value);
    bool SetInt(const std::string& parameter, int32_t value);
    bool SetBool(const std::string& parameter, bool value);
    bool SetString(const std::string& parameter, const std::string& value);
    bool SetTexture(const std::string& filename, const Picture& data);
    bool SetColor(const std::string& fullpath, const std::string& parameter, const engine::Color& value);
    bool SetVector2(const std::string& fullpath, const std::string& parameter, const engine::Vec2& value);
    bool SetVector3(const std::string& fullpath, const std::string& parameter, const engine::Vec3& value);
    bool SetVector4(const std::string& fullpath, const std::string& parameter, const engine::Vec4& value);
    bool SetFloat(const std::string& fullpath, const std::string& parameter, float value);
    bool SetInt(const std::string& fullpath, const std::string& parameter, int32_t value);
    bool SetBool(const std::string& fullpath, const std::string& parameter, bool value);
    bool SetString(const std::string& fullpath, const std::string& parameter, const std::string& value);
    bool SetTexture(const std::string& fullpath, const std::string& filename, const Picture& data);

    std::string GetColorAsString(const std::string& parameter) const;
    std::string GetVector2AsString(const std::string& parameter) const;
    std::string GetVector3AsString(const std::string& parameter) const;
    std::string GetVector4AsString(const std::string& parameter) const;
    std::string GetFloatAsString(const std::string& parameter) const;
    std::string GetIntAsString(const std::string& parameter) const;
    std::string GetBoolAsString(const std::string& parameter) const;
    std::string GetString(const std::string& parameter) const;
    static std::string FloatToString(float value);
    static std::string ColorToString(const engine::Color& c);
    static std::string Vector2ToString(const engine::Vec2& v);
    static std::string Vector3ToString(const engine::Vec3& v);
    static std::string Vector4ToString(const engine::Vec4& v);

    // --- The same by their meaning
    bool Enabled() const { return boolParams.at("enabled"); }
    void SetEnabled(bool value) { SetBool("enabled", value); }
    uint8_t Opacity() const { return uint8_t(std::clamp(intParams.at("opacity"), 0, 255)); }
    void SetOpacity(uint8_t value) { SetInt("opacity", value); }
    engine::Vec2 UVScale() const { return vectorParams.at("uvScale"); }
    void SetUVScale(const engine::Vec2& value) { SetVector2("uvScale", value); }
    engine::Vec2 UVOffset() const { return vectorParams.at("uvOffset"); }
    void SetUVOffset(const engine::Vec2& value) { SetVector2("uvOffset", value); }
    bool UTile() const { return boolParams.at("uTile"); }
    void SetUTile(bool value) { SetBool("uTile", value); }
    bool VTile() const { return boolParams.at("vTile"); }
    void SetVTile(bool value) { SetBool("vTile", value); }
    bool UMirror() const { return boolParams.at("uMirror"); }
    void SetUMirror(bool value) { SetBool("uMirror", value); }
    bool VMirror() const { return boolParams.at("vMirror"); }
    void SetVMirror(bool value) { SetBool("vMirror", value); }
    Fob::BlendOperation BlendOperation() const { return Fob::BlendOperation(intParams.at("blendType")); }
    void SetBlendOperation(Fob::BlendOperation value) { SetInt("blendType", int32_t(value)); }
    Fob::UVTransform UVTransform() const;
    void SetUVTransform(const Fob::UVTransform& value);

    // --- For who composes the layers
    // The size of the largest picture, for every node of the tree.
    void UpdateOutputSize();
    int32_t OutputWidth() const { return m_outputWidth; }
    int32_t OutputHeight() const { return m_outputHeight; }
    int32_t OutputPixelCount() const { return m_outputWidth * m_outputHeight; }
    bool HasAlpha() const;
    bool CanProcess() const;  // every layer that is on has its picture
    static void DestroyBitmapData(const Node& root);
    virtual std::string GetFullTreeTagName() const;  // "[diffuse [skin:face]]"
    // Every change of a parameter sets it; all nodes of a tree share one.
    const std::shared_ptr<SharedCancelStateObject>& SharedCancelState() const { return canceled; }
    void SetSharedCancelState(std::shared_ptr<SharedCancelStateObject> state);

    void DeserializeCore(FobReader& reader) override;
    void SerializeCore(FobWriter& writer) const override;

protected:
    explicit BlendNode(const std::string& name);
    // Everything but the children, which Cloned adds.
    BlendNode(const BlendNode& source);
    BlendNode& operator=(const BlendNode&) = delete;
    template <class T>
    static Node Cloned(const T& source) {
        auto copy = std::make_shared<T>(source);
        for (auto& child : source.m_children) copy->AddChild(child->Clone());
        return copy;
    }

    // What only one kind of node has in its body.
    virtual void DeserializeBlendNodeSpecific(FobReader&) {}
    virtual void SerializeBlendNodeSpecific(FobWriter&) const {}
    virtual bool SetTextureCore(const std::string& parameter, const Picture& data);
    virtual bool SetColorCore(const std::string& parameter, const engine::Color& value);
    virtual bool SetVector2Core(const std::string& parameter, const engine::Vec2& value);
    virtual bool SetVector3Core(const std::string& parameter, const engine::Vec3& value);
    virtual bool SetVector4Core(const std::string& parameter, const engine::Vec4& value);
    virtual bool SetFloatCore(const std::string& parameter, float value);
    virtual bool SetIntCore(const std::string& parameter, int32_t value);
    virtual bool SetBoolCore(const std::string& parameter, bool value);
    virtual bool SetStringCore(const std::string& parameter, const std::string& value);
    virtual void CalculateOutputSize(int32_t& width, int32_t& height) const;
    bool Canceled() const { return canceled->Value; }

    std::map<std::string, engine::Color> colorParams;
    std::map<std::string, engine::Vec4> vectorParams;
    std::map<std::string, float> floatParams;
    std::map<std::string, bool> boolParams;
    std::map<std::string, std::string> stringParams;
    std::map<std::string, int32_t> intParams;

private:
    template <class F>
    Node FindFirst(F&& matches);  // this node first, then each child with all below it
    template <class F>
    void Visit(F&& visit) const;  // level by level
    void CollectMatches(std::string_view path, std::vector<Node>& hits, bool onlyOne);
    bool Insert(const Node& child, const Node& reference, size_t after);
    bool Accepts(const Node& child);
    bool Changed(bool done, const char* what, const std::string& parameter);
    Node At(const std::string& fullpath, const char* operation);
    void SetOutputSize(int32_t width, int32_t height);

    std::string materialName;  // on the topmost node
    int32_t m_outputWidth = 0, m_outputHeight = 0;
    std::shared_ptr<SharedCancelStateObject> canceled = std::make_shared<SharedCancelStateObject>();
    std::weak_ptr<BlendNode> m_parent;
    std::vector<Node> m_children;
};

}  // namespace Kovrel::Fob
