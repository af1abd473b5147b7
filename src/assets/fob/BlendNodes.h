// The kinds of layers in a material's tree.
#pragma once

#include <optional>

#include "assets/fob/BlendNode.h"
#include "engine/gpu/Texture.h"

namespace Kovrel::Fob {

// A group.
class GenericBlendNode : public BlendNode {
public:
    explicit GenericBlendNode(const std::string& name) : BlendNode(name) {}
    // There is nothing to add to what the base copies, and children are left to Clone.
    GenericBlendNode(const GenericBlendNode& source) = default;
    Fob::BlendNodeType BlendNodeType() const override { return Fob::BlendNodeType::generic; }
    // Each kind has to override this with its own type, because Cloned builds the copy from the
    // static type of its argument. It then clones the children one by one, which repeats this down
    // the tree.
    Node Clone() const override { return Cloned(*this); }
};

// A picture. The node refers to its pixels and doesn't own them.
class BitmapNode : public BlendNode {
public:
    // The numbers of these three enums are kept in intParams and written to the file as bytes.
    // Reordering the names would change what existing files mean; AlphaSrc, for example, is 1 in
    // both output modes.
    enum class RgbOutMode : int32_t { ImageRGB, AlphaSrc };
    enum class AlphaOutMode : int32_t { ImageRGBAvg, AlphaSrc };
    enum class AlphaSourceMode : int32_t { ImageAlpha, ImageRGBAvg, One };

    explicit BitmapNode(const std::string& name);
    BitmapNode(const BitmapNode& source);

    // Empty until a picture is set. Clones point to the same picture, which lives as long as
    // someone holds it. Assigning here directly bypasses SetTexture, so it doesn't raise the
    // cancel flag.
    Picture BitmapData;

    // Returns a copy, so the result stays valid when the name is changed later.
    std::string FileName() const { return stringParams.at("filename"); }  // a texture key
    void SetFileName(const std::string& value) { SetString("filename", value); }
    RgbOutMode GetRgbOutMode() const { return RgbOutMode(intParams.at("rgbOutMode")); }
    void SetRgbOutMode(RgbOutMode value) { SetInt("rgbOutMode", int32_t(value)); }
    AlphaOutMode GetAlphaOutMode() const { return AlphaOutMode(intParams.at("alphaOutMode")); }
    void SetAlphaOutMode(AlphaOutMode value) { SetInt("alphaOutMode", int32_t(value)); }
    AlphaSourceMode GetAlphaSourceMode() const { return AlphaSourceMode(intParams.at("alphaSrcMode")); }
    void SetAlphaSourceMode(AlphaSourceMode value) { SetInt("alphaSrcMode", int32_t(value)); }
    // The map keeps vectors of every size as Vec4; this narrows the entry to the two components in
    // use.
    engine::Vec2 PixelOffset() const { return vectorParams.at("pixelOffset"); }
    void SetPixelOffset(const engine::Vec2& value) { SetVector2("pixelOffset", value); }
    bool UsePixelOffset() const { return boolParams.at("usePixelOffset"); }
    void SetUsePixelOffset(bool value) { SetBool("usePixelOffset", value); }
    bool Premultiplied() const { return boolParams.at("preMultiply"); }
    void SetPremultiplied(bool value) { SetBool("preMultiply", value); }
    // Inside the class the plain name means this method, so the enum has to be written with its
    // namespace.
    engine::FilterMode FilterMode() const { return engine::FilterMode(intParams.at("filterMode")); }
    void SetFilterMode(engine::FilterMode value) { SetInt("filterMode", int32_t(value)); }
    engine::Rect ClipRectangle() const;  // in parts of the output size
    void SetClipRectangle(const engine::Rect& value);

    int32_t ImageWidth() const;  // -1 without a picture
    int32_t ImageHeight() const;
    // The four clip values are measured against the output size of the tree, not against this
    // picture, so UpdateOutputSize has to run first; with an output size of 0 they are all 0.
    // Position and size are rounded separately: with x and width both 0.14 of 10 pixels, each
    // becomes 1, so the clip ends at 2, though 0.28 of 10 would round to 3.
    int32_t ClipX() const { return Pixels(ClipRectangle().x, OutputWidth()); }
    int32_t ClipY() const { return Pixels(ClipRectangle().y, OutputHeight()); }
    int32_t ClipWidth() const { return Pixels(ClipRectangle().width, OutputWidth()); }
    int32_t ClipHeight() const { return Pixels(ClipRectangle().height, OutputHeight()); }

    Fob::BlendNodeType BlendNodeType() const override { return Fob::BlendNodeType::bitmap; }
    Node Clone() const override { return Cloned(*this); }
    std::string GetFullTreeTagName() const override;

protected:
    void DeserializeBlendNodeSpecific(FobReader& reader) override;
    void SerializeBlendNodeSpecific(FobWriter& writer) const override;
    bool SetTextureCore(const std::string& parameter, const Picture& data) override;
    // Takes part in finding the largest picture: it may raise the values passed in but never
    // lowers them.
    void CalculateOutputSize(int32_t& width, int32_t& height) const override;
    // The pixels in another size; none when the tree is changed meanwhile.
    std::optional<std::vector<engine::Color>> Resample(const std::vector<engine::Color>& source, int32_t width,
                                                       int32_t height, int32_t outWidth, int32_t outHeight,
                                                       bool filter) const;

private:
    static int32_t Pixels(float part, int32_t whole) { return int32_t(engine::RoundHalfToEven(part * float(whole))); }
};

// Blends what is below it where a mask allows it.
class MaskBlendNode : public BlendNode {
public:
    explicit MaskBlendNode(const std::string& name);
    // Sets the flag again through its setter, so that the copy counts as changed, as with
    // pictures.
    MaskBlendNode(const MaskBlendNode& source);

    bool InvertMask() const { return boolParams.at("invertMask"); }
    void SetInvertMask(bool value) { SetBool("invertMask", value); }

    Fob::BlendNodeType BlendNodeType() const override { return Fob::BlendNodeType::mask_blend; }
    Node Clone() const override { return Cloned(*this); }

protected:
    // The body is a single byte. Anything but 0 means inverted, while the writer puts out just 0
    // or 1.
    void DeserializeBlendNodeSpecific(FobReader& reader) override;
    void SerializeBlendNodeSpecific(FobWriter& writer) const override;
};

// Three colours that run into each other, or one.
class GradientNode : public BlendNode {
public:
    explicit GradientNode(const std::string& name);
    GradientNode(const GradientNode& source);

    engine::Color Color1() const { return colorParams.at("color1"); }
    // Goes through SetColorCore like every named colour, but "color1" isn't the short name that
    // sets all three, so the other two keep their values.
    void SetColor1(const engine::Color& value) { SetColor("color1", value); }
    engine::Color Color2() const { return colorParams.at("color2"); }
    void SetColor2(const engine::Color& value) { SetColor("color2", value); }
    engine::Color Color3() const { return colorParams.at("color3"); }
    void SetColor3(const engine::Color& value) { SetColor("color3", value); }
    // Starts at 0 and is kept as given: neither the setter nor the reader here limits its range.
    float Color2Position() const { return floatParams.at("color2Pos"); }
    void SetColor2Position(float value) { SetFloat("color2Pos", value); }
    bool IsLinear() const { return boolParams.at("isLinear"); }
    void SetIsLinear(bool value) { SetBool("isLinear", value); }

    Fob::BlendNodeType BlendNodeType() const override { return Fob::BlendNodeType::gradient; }
    Node Clone() const override { return Cloned(*this); }

protected:
    // Reads three colours, the position and then the linear flag, each through its setter.
    void DeserializeBlendNodeSpecific(FobReader& reader) override;
    void SerializeBlendNodeSpecific(FobWriter& writer) const override;
    // "color" sets all three.
    bool SetColorCore(const std::string& parameter, const engine::Color& value) override;
};

// Has no parameters and no body of its own, so the empty read and write hooks of the base serve
// it. The invert flag belongs to MaskBlendNode, not to this node.
class MaskNode : public BlendNode {
public:
    explicit MaskNode(const std::string& name) : BlendNode(name) {}
    MaskNode(const MaskNode& source) = default;
    Fob::BlendNodeType BlendNodeType() const override { return Fob::BlendNodeType::mask; }
    Node Clone() const override { return Cloned(*this); }
};

}  // namespace Kovrel::Fob
