/*
 * Gives the picture, mask and gradient layers their starting parameters, reads and writes the part
 * of the body that only they have, and resizes pixels. Each constructor adds its entries to the
 * name-keyed maps of the base, because the getters look them up with at(), which throws on a
 * missing key. Later changes go through the setters of the base, which raise the tree's shared
 * cancel flag, and Resample polls that flag to give up early. Each reader and its writer form a
 * pair, so a change to the order or meaning of a field has to be made in both.
 */
#include "assets/fob/BlendNodes.h"

#include "assets/fob/FileNameExtensionMethods.h"
#include "assets/fob/FobLoader.h"
#include "assets/fob/FobWriter.h"
#include "assets/fob/TextureData.h"
#include "engine/base/Common.h"

using namespace engine;

namespace Kovrel::Fob {

// --- Pictures

BitmapNode::BitmapNode(const std::string& name) : BlendNode(name) {
    stringParams["filename"] = "";
    intParams["rgbOutMode"] = int32_t(RgbOutMode::ImageRGB);
    intParams["alphaOutMode"] = int32_t(AlphaOutMode::AlphaSrc);
    intParams["alphaSrcMode"] = int32_t(AlphaSourceMode::ImageAlpha);
    vectorParams["pixelOffset"] = Vec4(0);
    boolParams["usePixelOffset"] = false;
    boolParams["preMultiply"] = false;
    intParams["filterMode"] = int32_t(engine::FilterMode::Bilinear);
    // Held as x, y, width and height, so this default covers the whole output: at 512 pixels wide,
    // ClipX gives 0 and ClipWidth 512.
    vectorParams["clipRect"] = Vec4(0, 0, 1, 1);
}
BitmapNode::BitmapNode(const BitmapNode& source) : BlendNode(source), BitmapData(source.BitmapData) {
    SetFileName(source.FileName());  // a copy with parameters of its own counts as changed
}

Rect BitmapNode::ClipRectangle() const {
    const Vec4& clip = vectorParams.at("clipRect");
    return {clip.x, clip.y, clip.z, clip.w};
}
void BitmapNode::SetClipRectangle(const Rect& value) {
    SetVector4("clipRect", {value.x, value.y, value.width, value.height});
}

int32_t BitmapNode::ImageWidth() const {
    return BitmapData ? BitmapData->Width() : -1;
}
int32_t BitmapNode::ImageHeight() const {
    return BitmapData ? BitmapData->Height() : -1;
}

// Replaces the recursive form of the base, so nodes below a picture don't show up in the tag.
std::string BitmapNode::GetFullTreeTagName() const {
    return "[" + Name() + ":" + FileName() + "]";
}
// The name is ignored, as a node has one picture. An empty pointer is taken too and leaves the
// node without one; the file name stays as it was.
bool BitmapNode::SetTextureCore(const std::string&, const Picture& data) {
    BitmapData = data;
    return true;
}
// Width and height grow separately: pictures of 512x1024 and 1024x256 give 1024x1024. The -1 of a
// missing picture never beats a size of 0 or more.
void BitmapNode::CalculateOutputSize(int32_t& width, int32_t& height) const {
    width = std::max(width, ImageWidth());
    height = std::max(height, ImageHeight());
}

void BitmapNode::DeserializeBlendNodeSpecific(FobReader& reader) {
    SetFileName(FileNameExtensionMethods::GetPathWithoutImageExtension(reader.ReadString()));
    SetAlphaOutMode(AlphaOutMode(reader.Read<uint8_t>()));
    SetRgbOutMode(RgbOutMode(reader.Read<uint8_t>()));
    SetAlphaSourceMode(AlphaSourceMode(reader.Read<uint8_t>()));
}
// The alpha mode comes before the colour mode here, unlike in the constructor; the reader expects
// just this order.
void BitmapNode::SerializeBlendNodeSpecific(FobWriter& writer) const {
    writer.WriteString(FileName());
    writer.Write(uint8_t(GetAlphaOutMode()));
    writer.Write(uint8_t(GetRgbOutMode()));
    writer.Write(uint8_t(GetAlphaSourceMode()));
}

// Alpha is mixed like the other channels and doesn't weight them. From 0.2 to 0.6 with a part of
// 0.25 gives 0.3.
static Color Mix(const Color& a, const Color& b, float part) {
    auto mix = [&](float from, float to) { return from + (to - from) * part; };
    return {mix(a.r, b.r), mix(a.g, b.g), mix(a.b, b.b), mix(a.a, b.a)};
}

// Nothing comes back only on a cancel, and half-finished pixels are dropped with it. Each target
// pixel reads one source pixel, or four with the filter, so shrinking skips some: from 4 columns
// to 2 the step is 2, and only columns 0 and 2 count.
std::optional<std::vector<Color>> BitmapNode::Resample(const std::vector<Color>& source, int32_t width, int32_t height,
                                                       int32_t outWidth, int32_t outHeight, bool filter) const {
    if (Canceled()) return std::nullopt;
    if (width == outWidth && height == outHeight) return source;
    FobLoader::TaggedTrace("BlendTree", "Resample to {0}x{1}", outWidth, outHeight);
    // The source must hold width times height pixels, row by row. The index is widened before the
    // multiplication so that large pictures don't overflow 32 bits.
    auto at = [&](int32_t column, int32_t row) { return source.at(size_t(row) * size_t(width) + size_t(column)); };
    std::vector<Color> pixels;
    pixels.reserve(size_t(outWidth) * size_t(outHeight));
    const float stepX = float(width) / float(outWidth), stepY = float(height) / float(outHeight);
    float y = 0;
    for (int32_t row = 0; row < outHeight; ++row, y += stepY) {
        // Sums of steps may reach the edge a little early.
        const int32_t y0 = std::min(int32_t(y), height - 1), y1 = std::min(y0 + 1, height - 1);
        float x = 0;
        for (int32_t column = 0; column < outWidth; ++column, x += stepX) {
            if (Canceled()) return std::nullopt;
            // At the last column both neighbours are the same pixel, so the mix leaves it
            // unchanged. From 4 columns to 8 the last x is 3.5, and x0 and x1 are both 3.
            const int32_t x0 = std::min(int32_t(x), width - 1), x1 = std::min(x0 + 1, width - 1);
            const float partX = x - float(x0), partY = y - float(y0);
            pixels.push_back(filter ? Mix(Mix(at(x0, y0), at(x1, y0), partX), Mix(at(x0, y1), at(x1, y1), partX), partY)
                                    : at(x0, y0));
        }
    }
    return pixels;
}

// --- Masks

MaskBlendNode::MaskBlendNode(const std::string& name) : BlendNode(name) {
    boolParams["invertMask"] = false;
}
MaskBlendNode::MaskBlendNode(const MaskBlendNode& source) : BlendNode(source) {
    SetInvertMask(source.InvertMask());
}
void MaskBlendNode::DeserializeBlendNodeSpecific(FobReader& reader) {
    SetInvertMask(reader.Read<uint8_t>() != 0);
}
void MaskBlendNode::SerializeBlendNodeSpecific(FobWriter& writer) const {
    writer.Write(uint8_t(InvertMask()));
}

// --- Gradients

GradientNode::GradientNode(const std::string& name) : BlendNode(name) {
    // Assigns the whole map instead of adding to it, so no other colour entry survives this line.
    colorParams = {{"color1", Color::White}, {"color2", Color::White}, {"color3", Color::White}};
    floatParams["color2Pos"] = 0;
    boolParams["isLinear"] = true;
}
GradientNode::GradientNode(const GradientNode& source) : BlendNode(source) {
    SetIsLinear(source.IsLinear());
}
// The short name is never a key of its own; it only spreads the value over the three real entries.
// Other names go on to the base.
bool GradientNode::SetColorCore(const std::string& parameter, const Color& value) {
    if (parameter != "color") return BlendNode::SetColorCore(parameter, value);
    colorParams["color1"] = colorParams["color2"] = colorParams["color3"] = value;
    return true;
}
void GradientNode::DeserializeBlendNodeSpecific(FobReader& reader) {
    SetColor1(reader.ReadRgb());
    SetColor2(reader.ReadRgb());
    SetColor3(reader.ReadRgb());
    SetColor2Position(reader.Read<float>());
    // The byte is stored the other way round from the parameter: linear is written as 0, and 0 is
    // read back as linear.
    SetIsLinear(reader.Read<uint8_t>() == 0);
}
void GradientNode::SerializeBlendNodeSpecific(FobWriter& writer) const {
    writer.WriteRgb(Color1());
    writer.WriteRgb(Color2());
    writer.WriteRgb(Color3());
    writer.Write(Color2Position());
    writer.Write(uint8_t(!IsLinear()));
}

}  // namespace Kovrel::Fob
