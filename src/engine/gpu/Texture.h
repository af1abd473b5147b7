// Pictures on the device. Texture is what materials, sprites and controls hold; Texture2D is filled from pixels, files
// and downloads. Row 0 is the bottom row everywhere: in raw data, in GetPixels32 and when read back from a target.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "engine/base/Math.h"
#include "engine/base/Ref.h"
#include "engine/gpu/TextureFormat.h"

namespace engine {

enum class WrapMode { Repeat, Clamp };
enum class FilterMode { Point, Bilinear, Trilinear };

class Texture : public Asset {
public:
    WrapMode wrapMode = WrapMode::Repeat;
    FilterMode filterMode = FilterMode::Bilinear;
    int anisoLevel = 1;

    int Width() const { return width_; }
    int Height() const { return height_; }

protected:
    friend class GraphicsDevice;
    Texture(int width, int height) : width_(width), height_(height) {}
    ~Texture() override;
    void Free() override;
    // Brings the device's copy up to date before it is sampled.
    virtual void Prepare() = 0;
    virtual bool HasMips() const { return false; }

    int width_, height_;
    uint64_t contents_ = 0;  // another number with every change of the pixels
    uint32_t handle_ = 0;
    uint32_t deviceRun_ = 0;  // the device that made the handle

private:
    int appliedLook_ = -1;
};

class Texture2D : public Texture {
public:
    // A size that no device can hold gives a small chequered stand-in and a line in the log.
    Texture2D(int width, int height, TextureFormat format = TextureFormat::RGBA32, bool mipChain = false);
    // A picture of width * height RGBA pixels, ready to be drawn.
    static std::shared_ptr<Texture2D> FromPixels(int width, int height, std::span<const uint8_t> rgba);
    // From the bytes of a PNG or JPEG file; none when they can't be read.
    static std::shared_ptr<Texture2D> FromEncoded(std::span<const uint8_t> bytes);
    static std::shared_ptr<Texture2D> White();
    static std::shared_ptr<Texture2D> Black();
    static std::shared_ptr<Texture2D> Grey();
    static std::shared_ptr<Texture2D> Flat();     // a normal map without relief
    static std::shared_ptr<Texture2D> Missing();  // the chequered stand-in

    TextureFormat PixelFormat() const { return format_; }
    bool IsReadable() const { return readable_; }
    int MipCount() const;

    // The top level, and as many of the next ones as follow it when the texture has a chain; what is left over is
    // ignored. Throws ArgumentError when the top level isn't complete.
    void LoadRawTextureData(std::span<const uint8_t> data);
    void LoadRawTextureData(std::vector<uint8_t>&& data);  // without a copy
    using Bytes = std::shared_ptr<const std::vector<uint8_t>>;
    // Shares the bytes with whoever holds them too, until the texture is changed. `smaller` are the levels below it, as
    // long as others keep them: the smoothest filter wants them, and no device makes them for packed pictures.
    void LoadRawTextureData(Bytes data, const std::vector<Bytes>& smaller = {});
    // PNG or JPEG bytes; the texture takes their size. False, with a stand-in shown, when they can't be read.
    bool LoadEncoded(std::span<const uint8_t> bytes, bool makeNonReadable = false);
    // Four bytes for each pixel: red, green, blue, alpha. Also reads block-compressed levels. Throws
    // InvalidOperationError when the texture isn't readable any more.
    std::vector<uint8_t> GetPixels32(int level = 0) const;
    void SetPixels32(std::span<const uint8_t> rgba);
    Color GetPixel(int x, int y) const;
    std::span<const uint8_t> RawData() const { return shared_ ? *shared_ : data_; }
    // Shows what was loaded or set. The pixels of a non-readable texture are kept all the same: phones take the device
    // away and give back an empty one.
    void Apply(bool updateMips = true, bool makeNonReadable = false);
    // Only the device keeps the pixels, which can't be read any more. Another device gets them from the picture's file.
    void LeaveInFile(std::string file);

    // New pixels in the texture's own order for a part of a plain texture without smaller levels. Shown at once:
    // letters join the texture that they share one by one.
    void UpdateArea(int x, int y, int width, int height, std::span<const uint8_t> pixels);

    // Copies an area of the active render target to x, y. Apply() shows it.
    void ReadPixels(const Rect& area, int x = 0, int y = 0);
    // New size, same texture; the pixels are undefined (Resize) or scaled bilinearly (Scale).
    void Resize(int width, int height);
    void Scale(int width, int height);

    std::vector<uint8_t> EncodeToPng() const;
    std::vector<uint8_t> EncodeToJpg(int quality = 75) const;
    std::shared_ptr<Texture2D> Clone() const;

private:
    void Free() override;
    void Prepare() override;
    bool HasMips() const override { return mipChain_ || reduced_; }
    void MakeStandIn();
    size_t RawSize(size_t given) const;
    void Upload();
    void Reduce();
    void UploadSmaller();
    std::vector<uint8_t>& OwnData();  // to be changed
    void TakeData(std::vector<uint8_t> data);
    void DropData();
    void ReadFile();

    TextureFormat format_;
    bool mipChain_;
    bool readable_ = true;
    bool changed_ = true;
    bool buildMips_ = true;
    bool reduced_ = false;  // the device has smaller levels that aren't the texture's own
    std::vector<uint8_t> data_;
    Bytes shared_;                                                    // in place of data_
    std::string file_;                                                // in place of both, once the device has them
    std::vector<std::weak_ptr<const std::vector<uint8_t>>> smaller_;  // the levels below it
};

}  // namespace engine
