/*
 * Keeps the pixels of textures in memory and hands them to OpenGL. Loading, setting and reading
 * back put pixels into data_ or share them through shared_; Apply marks them as changed and
 * uploads them if the device runs, otherwise Prepare does so before drawing. A handle counts only
 * for the device run that made it, so after a change of run Prepare uploads again from memory or
 * from the picture's file. Block-compressed pixels go up as they are if the device knows the
 * format, else decoded to RGBA. Edits go through OwnData or TakeData, which leave shared bytes
 * untouched.
 */
#include "engine/gpu/Texture.h"

#include "engine/base/Common.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/file/Files.h"
#include "engine/gpu/BlockDecoder.h"
#include "engine/gpu/Device.h"
#include "engine/gpu/PictureFiles.h"

namespace engine {

namespace {

// The constructor and Resize hold both sides to this. At four bytes a pixel the largest square
// takes 2^30 bytes, which still fits an int.
constexpr int LargestSide = 16384;

struct DeviceFormat {
    GLenum internal, layout, type;
};

// ETC_RGB4 goes up as ETC2 because ETC2 decoders read the older blocks too. Plain formats give 0,
// so callers check IsBlocks() first.
GLenum CompressedFormat(TextureFormat format) {
    switch (format) {
        case TextureFormat::ETC_RGB4:
        case TextureFormat::ETC2_RGB:
            return GL_COMPRESSED_RGB8_ETC2;
        case TextureFormat::ETC2_RGBA1:
            return GL_COMPRESSED_RGB8_PUNCHTHROUGH_ALPHA1_ETC2;
        case TextureFormat::ETC2_RGBA8:
            return GL_COMPRESSED_RGBA8_ETC2_EAC;
        case TextureFormat::DXT1:
            return GL_COMPRESSED_RGB_S3TC_DXT1_EXT;
        case TextureFormat::DXT5:
            return GL_COMPRESSED_RGBA_S3TC_DXT5_EXT;
        case TextureFormat::PVRTC_RGB2:
            return GL_COMPRESSED_RGB_PVRTC_2BPPV1_IMG;
        case TextureFormat::PVRTC_RGBA2:
            return GL_COMPRESSED_RGBA_PVRTC_2BPPV1_IMG;
        case TextureFormat::PVRTC_RGB4:
            return GL_COMPRESSED_RGB_PVRTC_4BPPV1_IMG;
        case TextureFormat::PVRTC_RGBA4:
            return GL_COMPRESSED_RGBA_PVRTC_4BPPV1_IMG;
        default:
            return 0;
    }
}

// The smallest files pad their levels; the device wants the exact size.
void UploadBlocks(TextureFormat format, GLint level, int w, int h, const uint8_t* blocks) {
    const TextureLayout& layout = *LayoutOf(format);
    // Both sides round up to whole blocks: a DXT1 level of 5 x 5 pixels has 2 x 2 blocks and takes
    // 32 bytes.
    const int exact = (w + layout.blockWidth - 1) / layout.blockWidth *
                      ((h + layout.blockHeight - 1) / layout.blockHeight) * layout.blockBytes;
    glCompressedTexImage2D(GL_TEXTURE_2D, level, CompressedFormat(format), w, h, 0, exact, blocks);
}

// Alpha8 lies in the red channel, and ARGB32 goes up as if it were RGBA, with its alpha in red.
// Neither looks right when sampled until OrderColors has set the swizzle.
DeviceFormat PlainFormat(TextureFormat format) {
    switch (format) {
        case TextureFormat::Alpha8:
            return {GL_R8, GL_RED, GL_UNSIGNED_BYTE};
        case TextureFormat::RGB24:
            return {GL_RGB8, GL_RGB, GL_UNSIGNED_BYTE};
        case TextureFormat::RGB565:
            return {GL_RGB565, GL_RGB, GL_UNSIGNED_SHORT_5_6_5};
        default:
            return {GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE};
    }
}

// The device keeps bytes in the order of the file and is told which of them is which colour.
void OrderColors(TextureFormat format) {
    // Each entry names the stored channel that a sampled one is read from. ARGB32 has alpha in the
    // stored red, so sampled red comes from green and so on; Alpha8 samples as white with its byte
    // as alpha, the same result that ToRgba gives.
    constexpr GLint plain[] = {GL_RED, GL_GREEN, GL_BLUE, GL_ALPHA},
                    alphaFirst[] = {GL_GREEN, GL_BLUE, GL_ALPHA, GL_RED},
                    alphaOnly[] = {GL_ONE, GL_ONE, GL_ONE, GL_RED};
    const GLint* order = format == TextureFormat::ARGB32   ? alphaFirst
                         : format == TextureFormat::Alpha8 ? alphaOnly
                                                           : plain;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_R, order[0]);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_G, order[1]);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_B, order[2]);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_A, order[3]);
}

// For plain formats only: a block format would fall into the default case and be read as four
// bytes a pixel. Callers send those to DecodeBlocks instead.
void ToRgba(TextureFormat format, const uint8_t* from, size_t pixels, uint8_t* to) {
    for (size_t i = 0; i < pixels; ++i, to += 4) {
        switch (format) {
            case TextureFormat::Alpha8:
                to[0] = to[1] = to[2] = 255, to[3] = from[i];
                break;
            case TextureFormat::RGB24:
                std::copy_n(from + i * 3, 3, to), to[3] = 255;
                break;
            case TextureFormat::ARGB32:
                std::copy_n(from + i * 4 + 1, 3, to), to[3] = from[i * 4];
                break;
            case TextureFormat::RGB565: {
                // The low byte comes first. The top bits of each part are repeated in its empty
                // low bits so that full stays full: red 31 gives 248 | 7 = 255, where a bare shift
                // would stop at 248.
                int v = from[i * 2] | from[i * 2 + 1] << 8, r = v >> 11, g = v >> 5 & 63, b = v & 31;
                to[0] = uint8_t(r << 3 | r >> 2), to[1] = uint8_t(g << 2 | g >> 4), to[2] = uint8_t(b << 3 | b >> 2);
                to[3] = 255;
                break;
            }
            default:
                std::copy_n(from + i * 4, 4, to);
        }
    }
}

// The way back from ToRgba, again for plain formats only. What the format has no room for is lost:
// colour in Alpha8, alpha in RGB24 and RGB565.
void FromRgba(TextureFormat format, const uint8_t* from, size_t pixels, uint8_t* to) {
    for (size_t i = 0; i < pixels; ++i, from += 4) {
        switch (format) {
            case TextureFormat::Alpha8:
                to[i] = from[3];
                break;
            case TextureFormat::RGB24:
                std::copy_n(from, 3, to + i * 3);
                break;
            case TextureFormat::ARGB32:
                to[i * 4] = from[3], std::copy_n(from, 3, to + i * 4 + 1);
                break;
            case TextureFormat::RGB565: {
                // Adding 127 before the division rounds to the nearest step, so that values from
                // ToRgba survive the round trip: red 16 became 132 there, and (132 * 31 + 127) /
                // 255 is 16 again.
                int v = (from[0] * 31 + 127) / 255 << 11 | (from[1] * 63 + 127) / 255 << 5 | (from[2] * 31 + 127) / 255;
                to[i * 2] = uint8_t(v), to[i * 2 + 1] = uint8_t(v >> 8);
                break;
            }
            default:
                std::copy_n(from, 4, to + i * 4);
        }
    }
}

// Each new pixel is the average of a 2 x 2 square. With an odd side above 1 the last row or column
// isn't read: a width of 5 gives 2 pixels from columns 0 to 3.
std::vector<uint8_t> Halve(const std::vector<uint8_t>& rgba, int width, int height) {
    int w = std::max(1, width / 2), h = std::max(1, height / 2);
    std::vector<uint8_t> half(size_t(w) * size_t(h) * 4);
    for (int y = 0; y < h; ++y) {
        for (int x = 0; x < w; ++x) {
            // The limit matters for a side of 1, which stays 1: both samples then come from the
            // same row or column.
            int x1 = std::min(x * 2 + 1, width - 1), y1 = std::min(y * 2 + 1, height - 1);
            for (int c = 0; c < 4; ++c) {
                auto at = [&](int px, int py) {
                    return int(rgba[(size_t(py) * size_t(width) + size_t(px)) * 4 + size_t(c)]);
                };
                // The added 2 rounds to nearest: 0, 0, 255 and 255 give 512 / 4 = 128.
                half[(size_t(y) * size_t(w) + size_t(x)) * 4 + size_t(c)] =
                    uint8_t((at(x * 2, y * 2) + at(x1, y * 2) + at(x * 2, y1) + at(x1, y1) + 2) / 4);
            }
        }
    }
    return half;
}

std::vector<uint8_t> ScaleBilinear(const std::vector<uint8_t>& rgba, int width, int height, int w, int h) {
    std::vector<uint8_t> scaled(size_t(w) * size_t(h) * 4);
    // Maps the centre of a new pixel to the old picture and returns how far it lies between the
    // pixels low and high. From 4 pixels to 2, pixel 0 lands at 0.5 * 4 / 2 - 0.5 = 0.5, halfway
    // between 0 and 1. The clamp keeps the borders inside when enlarging, where the first centre
    // would land below 0.
    auto place = [](int i, int count, int from, int& low, int& high) {
        float at = std::clamp((float(i) + 0.5f) * float(from) / float(count) - 0.5f, 0.f, float(from - 1));
        low = int(at), high = std::min(low + 1, from - 1);
        return at - float(low);
    };
    for (int y = 0; y < h; ++y) {
        int y0, y1;
        float fy = place(y, h, height, y0, y1);
        for (int x = 0; x < w; ++x) {
            int x0, x1;
            float fx = place(x, w, width, x0, x1);
            for (size_t c = 0; c < 4; ++c) {
                auto at = [&](int px, int py) {
                    return float(rgba[(size_t(py) * size_t(width) + size_t(px)) * 4 + c]);
                };
                float low = at(x0, y0) + (at(x1, y0) - at(x0, y0)) * fx,
                      high = at(x0, y1) + (at(x1, y1) - at(x0, y1)) * fx;
                scaled[(size_t(y) * size_t(w) + size_t(x)) * 4 + c] = uint8_t(low + (high - low) * fy + 0.5f);
            }
        }
    }
    return scaled;
}

// `kept` is the caller's own static, so one texture is made at first use, handed to everybody and
// made again once it is no longer live. Changing its pixels changes them for all holders.
std::shared_ptr<Texture2D> OnePixel(std::shared_ptr<Texture2D>& kept, const char* name, std::array<uint8_t, 4> color) {
    if (!Live(kept)) {
        kept = Texture2D::FromPixels(1, 1, color);
        kept->name = name;
    }
    return kept;
}

}  // namespace

Texture::~Texture() {
    Texture::Free();
}
// The run goes along with the handle because a handle means nothing to another device.
// appliedLook_ returns to the value that a new texture has.
void Texture::Free() {
    GraphicsDevice::Free(GpuKind::Texture, handle_, deviceRun_);
    appliedLook_ = -1;
}

// Memory is set aside for the top level only, zeroed, even with a chain; Upload has the smaller
// levels made where it can. Nothing reaches the device here, but changed_ starts as true, so the
// first Prepare uploads.
Texture2D::Texture2D(int width, int height, TextureFormat format, bool mipChain)
    : Texture(width, height), format_(format), mipChain_(mipChain) {
    if (width < 1 || height < 1 || width > LargestSide || height > LargestSide || !LayoutOf(format)) {
        Log::Error(Format("A texture of {0} x {1} pixels in format {2} can't be made; a stand-in is shown.", width,
                          height, int(format)));
        MakeStandIn();
        return;
    }
    data_.resize(size_t(LevelBytes(format, width, height)));
}

std::shared_ptr<Texture2D> Texture2D::FromPixels(int width, int height, std::span<const uint8_t> rgba) {
    auto texture = std::make_shared<Texture2D>(width, height);
    texture->LoadRawTextureData(rgba);
    texture->Apply();
    return texture;
}
std::shared_ptr<Texture2D> Texture2D::FromEncoded(std::span<const uint8_t> bytes) {
    auto texture = std::make_shared<Texture2D>(1, 1);
    return texture->LoadEncoded(bytes) ? texture : nullptr;
}

std::shared_ptr<Texture2D> Texture2D::White() {
    static std::shared_ptr<Texture2D> kept;
    return OnePixel(kept, "White", {255, 255, 255, 255});
}
std::shared_ptr<Texture2D> Texture2D::Black() {
    static std::shared_ptr<Texture2D> kept;
    // Alpha is 0 as well, so this one is fully transparent when blended by alpha.
    return OnePixel(kept, "Black", {0, 0, 0, 0});
}
std::shared_ptr<Texture2D> Texture2D::Grey() {
    static std::shared_ptr<Texture2D> kept;
    return OnePixel(kept, "Grey", {128, 128, 128, 128});
}
std::shared_ptr<Texture2D> Texture2D::Flat() {
    // x is kept in alpha and y in green.
    static std::shared_ptr<Texture2D> kept;
    // Both are 128, the middle of a byte's range, which means no tilt.
    return OnePixel(kept, "Flat", {255, 128, 255, 128});
}
std::shared_ptr<Texture2D> Texture2D::Missing() {
    static std::shared_ptr<Texture2D> kept;
    if (!Live(kept)) {
        kept = std::make_shared<Texture2D>(1, 1);
        kept->name = "Missing";
        kept->MakeStandIn();
    }
    return kept;
}

// Replaces size, format, chain and filter together, so it works on a texture in any state. Point
// filtering keeps the squares sharp.
void Texture2D::MakeStandIn() {
    width_ = height_ = 8;
    format_ = TextureFormat::RGBA32;
    mipChain_ = false;
    filterMode = FilterMode::Point;
    TakeData(std::vector<uint8_t>(8 * 8 * 4));
    for (size_t i = 0; i < 64; ++i) {
        // Squares are two pixels wide: row 0, column 2 gives 0 + 1, which is dark, and row 2,
        // column 2 gives 1 + 1, which is bright.
        bool dark = ((i / 8) / 2 + (i % 8) / 2) % 2;
        const uint8_t colors[2][4] = {{255, 0, 220, 255}, {40, 40, 40, 255}};
        std::copy_n(colors[dark], 4, &data_[i * 4]);
    }
    changed_ = true;
}

// Counts the full chain down to 1 x 1, however many levels are stored: 256 x 64 has 9. Without a
// chain it is 1.
int Texture2D::MipCount() const {
    int count = 1;
    if (mipChain_) {
        for (int side = std::max(width_, height_); side > 1; side /= 2) ++count;
    }
    return count;
}

// How many of the given bytes belong to the texture.
size_t Texture2D::RawSize(size_t given) const {
    // Takes whole levels as long as they fit. For 4 x 4 RGBA32 with a chain the levels take 64, 16
    // and 4 bytes: 80 given bytes are all used, of 70 only 64. `given - take` can't wrap around,
    // because only levels that fit are added.
    size_t take = 0;
    for (int level = 0, w = width_, h = height_; level < MipCount(); ++level) {
        size_t bytes = size_t(LevelBytes(format_, w, h));
        if (given - take < bytes) {
            if (level > 0) break;
            throw ArgumentError(Format("The texture \"{0}\" needs {1} bytes for {2} x {3} pixels and got {4}.", name,
                                       bytes, width_, height_, given),
                                "data");
        }
        take += bytes;
        w = std::max(1, w / 2), h = std::max(1, h / 2);
    }
    return take;
}
// Call this before writing to data_. Shared bytes are copied first since others may hold them, and
// file_ is forgotten because its picture no longer matches the pixels to come.
std::vector<uint8_t>& Texture2D::OwnData() {
    file_.clear();
    if (shared_) data_ = *std::exchange(shared_, nullptr);
    return data_;
}
// Clears everything that described the old pixels, so smaller levels or a file of another picture
// can't be mixed with the new ones. It doesn't set changed_; that is left to the callers.
void Texture2D::TakeData(std::vector<uint8_t> data) {
    shared_ = nullptr;
    smaller_.clear();
    file_.clear();
    data_ = std::move(data);
}
void Texture2D::DropData() {
    shared_ = nullptr;
    // The swap gives the memory back, which clear() would not do.
    std::vector<uint8_t>().swap(data_);
}

void Texture2D::LoadRawTextureData(std::span<const uint8_t> data) {
    // RawSize throws before anything is replaced, so a failed load leaves the texture as it was.
    // Apply has to follow for the new pixels to be shown.
    data = data.first(RawSize(data.size()));
    TakeData({data.begin(), data.end()});
    readable_ = true;
}
void Texture2D::LoadRawTextureData(std::vector<uint8_t>&& data) {
    data.resize(RawSize(data.size()));
    TakeData(std::move(data));
    readable_ = true;
}
void Texture2D::LoadRawTextureData(Bytes data, const std::vector<Bytes>& smaller) {
    // Called for its check only; bytes beyond the last level stay in the shared buffer. `data`
    // must not be null.
    RawSize(data->size());
    // This has to come before the next two lines, as it resets both shared_ and smaller_.
    TakeData({});
    shared_ = std::move(data);
    smaller_.assign(smaller.begin(), smaller.end());
    readable_ = true;
}

bool Texture2D::LoadEncoded(std::span<const uint8_t> bytes, bool makeNonReadable) {
    auto picture = ReadPicture(bytes);
    if (picture) {
        width_ = picture->width, height_ = picture->height;
        format_ = TextureFormat::RGBA32;
        TakeData(std::move(picture->rgba));
    } else {
        if (!bytes.empty()) Log::Error(Format("The picture \"{0}\" can't be read; a stand-in is shown.", name));
        MakeStandIn();
    }
    Apply(true, makeNonReadable);
    return picture.has_value();
}

// Walks through the stored levels and converts the wanted one. If the data end earlier, it takes
// the last stored level and halves it down: with only the top of a 16 x 16 chain stored, level 2
// is the top halved twice, 4 x 4.
std::vector<uint8_t> Texture2D::GetPixels32(int level) const {
    if (!readable_ || !Alive()) {
        throw InvalidOperationError(Format("The pixels of the texture \"{0}\" are on the device only.", name));
    }
    if (level < 0 || level >= MipCount()) throw OutOfRangeError(Format("There is no level {0}.", level), "level");
    const std::span<const uint8_t> data = RawData();
    size_t at = 0;
    int w = width_, h = height_, from = 0;
    std::vector<uint8_t> pixels;
    for (int i = 0;; ++i) {
        size_t bytes = size_t(LevelBytes(format_, w, h));
        bool stored = at + bytes <= data.size();
        if (stored && i == level) {
            pixels.resize(size_t(w) * size_t(h) * 4);
            if (LayoutOf(format_)->IsBlocks()) {
                DecodeBlocks(format_, w, h, data.subspan(at, bytes), pixels.data());
            } else {
                ToRgba(format_, &data[at], size_t(w) * size_t(h), pixels.data());
            }
            return pixels;
        }
        if (!stored) break;
        at += bytes;
        from = i;
        w = std::max(1, w / 2), h = std::max(1, h / 2);
    }
    // `from` is a stored level, so this call returns from inside its loop. That relies on a
    // readable texture holding at least its whole top level.
    pixels = GetPixels32(from);
    w = std::max(1, width_ >> from), h = std::max(1, height_ >> from);
    for (int i = from; i < level; ++i) {
        pixels = Halve(pixels, w, h);
        w = std::max(1, w / 2), h = std::max(1, h / 2);
    }
    return pixels;
}

void Texture2D::SetPixels32(std::span<const uint8_t> rgba) {
    size_t pixels = size_t(width_) * size_t(height_);
    if (LayoutOf(format_)->IsBlocks()) {
        Log::Error(Format("Pixels can't be set in the compressed texture \"{0}\".", name));
        return;
    }
    if (rgba.size() < pixels * 4) throw ArgumentError("There are fewer pixels than the texture has.", "rgba");
    // Leaves exactly the top level: smaller stored ones would show the old picture, and dropped
    // data get their room back.
    OwnData().resize(size_t(LevelBytes(format_, width_, height_)));
    FromRgba(format_, rgba.data(), pixels, data_.data());
}

// Positions outside are moved to the nearest edge, so x = -1 reads column 0. A plain format
// converts one pixel; a block format decodes the whole level with every call, so use GetPixels32
// for loops. A non-readable texture goes that way too and throws there.
Color Texture2D::GetPixel(int x, int y) const {
    auto clampTo = [](int v, int size) { return size_t(std::clamp(v, 0, size - 1)); };
    size_t at = clampTo(y, height_) * size_t(width_) + clampTo(x, width_);
    uint8_t rgba[4];
    if (readable_ && !LayoutOf(format_)->IsBlocks()) {
        ToRgba(format_, &RawData()[at * size_t(LayoutOf(format_)->blockBytes)], 1, rgba);
    } else {
        std::copy_n(&GetPixels32()[at * 4], 4, rgba);
    }
    return Color::Bytes(rgba[0], rgba[1], rgba[2], rgba[3]);
}

// Without a running device only the marks are set, and Prepare uploads later. `updateMips` makes
// plain formats build their smaller levels from the top instead of using stored ones.
void Texture2D::Apply(bool updateMips, bool makeNonReadable) {
    changed_ = true;
    buildMips_ = updateMips;
    if (makeNonReadable) readable_ = false;
    if (GraphicsDevice::Running()) Upload();
}

// ReadFile later puts the file's RGBA bytes into data_ unconverted, so the texture has to be
// RGBA32, as LoadEncoded leaves it.
void Texture2D::LeaveInFile(std::string file) {
    file_ = std::move(file);
    readable_ = false;
    // Pixels that are still waiting for their upload are kept; Upload drops them once the device
    // has them.
    if (!file_.empty() && !changed_) DropData();
}
void Texture2D::ReadFile() {
    std::optional<Picture> picture;
    Guarded([&] { picture = ReadPicture(Files::ReadBytes(file_)); });
    // The size must match because width_ and height_ stay as they are and Upload measures the data
    // by them. Otherwise zeroed bytes of the right size take their place.
    const bool same = picture && picture->width == width_ && picture->height == height_;
    // A full phone deletes old photos: an empty frame looks better than a stand-in.
    data_ = same ? std::move(picture->rgba) : std::vector<uint8_t>(size_t(LevelBytes(format_, width_, height_)));
}

void Texture2D::UpdateArea(int x, int y, int width, int height, std::span<const uint8_t> pixels) {
    const TextureLayout& layout = *LayoutOf(format_);
    size_t pixel = size_t(layout.blockBytes), row = size_t(width_) * pixel, part = size_t(width) * pixel;
    // OwnData() stands last so that shared bytes are copied only after the other checks have
    // passed. From there on data_ is the texture's own and can be written.
    if (layout.IsBlocks() || mipChain_ || x < 0 || y < 0 || width <= 0 || height <= 0 || x + width > width_ ||
        y + height > height_ || pixels.size() < part * size_t(height) || OwnData().size() < row * size_t(height_)) {
        throw ArgumentError(Format("The texture \"{0}\" can't take these pixels.", name), "pixels");
    }
    for (int i = 0; i < height; ++i) {
        std::copy_n(&pixels[size_t(i) * part], part, &data_[size_t(y + i) * row + size_t(x) * pixel]);
    }
    // With an upload pending, or no handle on this device, the new pixels are in data_ and Prepare
    // sends them with the rest.
    if (changed_ || !handle_ || !GraphicsDevice::Running() || deviceRun_ != GraphicsDevice::Get().Run()) return;
    GraphicsDevice::Get().BindTextureForUpload(handle_);
    auto [internal, order, type] = PlainFormat(format_);
    // Sends the full width of the touched rows, not just the part: whole rows lie next to each
    // other in data_, so no row stride has to be set.
    glTexSubImage2D(GL_TEXTURE_2D, 0, 0, y, width_, height, order, type, &data_[size_t(y) * row]);
    // Levels made by Reduce still show the old pixels; clearing this lets the next Prepare make
    // them again.
    reduced_ = false;
    contents_ = PictureNotes::NewContents();
}

void Texture2D::Prepare() {
    if (deviceRun_ != GraphicsDevice::Get().Run() && handle_) {
        // The base version on purpose: Texture2D::Free would also drop the pixels that are needed
        // for the new device.
        Texture::Free();
        if (!file_.empty()) ReadFile();
    }
    if (changed_ || (!handle_ && !RawData().empty())) Upload();
    // HasMips() is true after a successful Reduce, so the work is done once for each upload, not
    // for each drawing.
    if (filterMode == FilterMode::Trilinear && !HasMips() && handle_) Reduce();
}

// Whoever asks for the smoothest filter gets it, also for a picture that came alone: drawn small from its top level,
// hair looks like wood and lashes break. The texture's own data stay as they are.
void Texture2D::Reduce() {
    constexpr int Smallest = 64;  // little ones are never drawn much smaller
    if (std::min(width_, height_) < Smallest) return;
    // glGenerateMipmap can't fill compressed levels, so these must come from outside. Blocks that
    // Upload decoded are plain RGBA on the device and take the way below.
    if (LayoutOf(format_)->IsBlocks() && Graphics::SupportsFormat(format_)) return UploadSmaller();
    constexpr GLint AllLevels = 1000;
    GraphicsDevice::Get().BindTextureForUpload(handle_);
    // Upload had limited the texture to its top level, and generation stops at this limit, so it
    // must be raised first.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, AllLevels);
    glGenerateMipmap(GL_TEXTURE_2D);
    reduced_ = true;
}

void Texture2D::UploadSmaller() {
    GLint levels = 0;
    for (int w = width_, h = height_; auto& kept : smaller_) {
        w = std::max(1, w / 2), h = std::max(1, h / 2);
        // The lock keeps the bytes alive during the upload. The first level that is gone or too
        // short ends the loop, since levels have to follow each other without a gap.
        const Bytes data = kept.lock();
        if (!data || int64_t(data->size()) < LevelBytes(format_, w, h)) break;
        GraphicsDevice::Get().BindTextureForUpload(handle_);
        UploadBlocks(format_, ++levels, w, h, data->data());
    }
    if (levels == 0) return;
    // Sampling must stop at the last level that was sent, or the texture would be incomplete. When
    // nothing was sent, the limit from Upload stays.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, levels);
    reduced_ = true;
}

void Texture2D::Upload() {
    auto& device = GraphicsDevice::Get();
    const std::span<const uint8_t> data = RawData();
    // changed_ stays true here, so a later Prepare tries again once there are pixels.
    if (!Alive() || data.empty()) return;
    bool fresh = !handle_ || deviceRun_ != device.Run();
    if (fresh) {
        glGenTextures(1, &handle_);
        deviceRun_ = device.Run();
    }
    device.BindTextureForUpload(handle_);
    const TextureLayout& layout = *LayoutOf(format_);
    bool native = layout.IsBlocks() && Graphics::SupportsFormat(format_);
    bool decode = layout.IsBlocks() && !native;
    size_t at = 0;
    int levels = 0, count = MipCount();
    std::vector<uint8_t> decoded;
    // Plain formats let the device build the chain, so stored smaller levels are skipped; blocks
    // use whatever levels are stored.
    bool onlyTop = buildMips_ && !layout.IsBlocks();
    for (int w = width_, h = height_; levels < count; ++levels) {
        size_t bytes = size_t(LevelBytes(format_, w, h));
        if (at + bytes > data.size() || (onlyTop && levels > 0)) break;
        if (native) {
            UploadBlocks(format_, levels, w, h, &data[at]);
        } else if (decode) {
            decoded.resize(size_t(w) * size_t(h) * 4);
            DecodeBlocks(format_, w, h, data.subspan(at, bytes), decoded.data());
            glTexImage2D(GL_TEXTURE_2D, levels, GL_RGBA8, w, h, 0, GL_RGBA, GL_UNSIGNED_BYTE, decoded.data());
        } else {
            auto [internal, order, type] = PlainFormat(format_);
            glTexImage2D(GL_TEXTURE_2D, levels, GLint(internal), w, h, 0, order, type, &data[at]);
        }
        at += bytes;
        w = std::max(1, w / 2), h = std::max(1, h / 2);
    }
    // Missing levels are generated except for native blocks, which end at the last stored one. A
    // 256 x 256 RGBA32 chain sends 1 of 9 levels and gets a limit of 8; native blocks with 3
    // stored levels get a limit of 2.
    bool build = count > levels && !native;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, build ? count - 1 : levels - 1);
    // Decoded blocks are already in RGBA order, whatever format_ says.
    OrderColors(decode ? TextureFormat::RGBA32 : format_);
    if (build) glGenerateMipmap(GL_TEXTURE_2D);
    changed_ = reduced_ = false;
    contents_ = PictureNotes::NewContents();
    // The device has the pixels now and the file can bring them back, so the memory is released.
    if (!file_.empty()) DropData();
}

void Texture2D::Free() {
    DropData();
    readable_ = false;
    Texture::Free();
}

void Texture2D::ReadPixels(const Rect& area, int x, int y) {
    auto& device = GraphicsDevice::Get();
    if (LayoutOf(format_)->IsBlocks() || !readable_) {
        Log::Error(Format("Pixels can't be read into the texture \"{0}\".", name));
        return;
    }
    // Cuts the area to the target and to the texture. The third value is for a negative x: with
    // area.x = 20 and x = -5, reading starts at column 25, and below x becomes -5 + 25 - 20 = 0.
    int left = std::max({0, int(area.x), int(area.x) - x}), bottom = std::max({0, int(area.y), int(area.y) - y});
    int right = std::min({device.TargetSize().x, int(area.XMax()), int(area.x) + width_ - x});
    int top = std::min({device.TargetSize().y, int(area.YMax()), int(area.y) + height_ - y});
    if (right <= left || top <= bottom) return;
    x += left - int(area.x), y += bottom - int(area.y);
    size_t w = size_t(right - left), h = size_t(top - bottom), size = size_t(LayoutOf(format_)->blockBytes);
    std::vector<uint8_t> pixels(w * h * 4);
    device.ReadTarget(left, bottom, int(w), int(h), pixels.data());
    // The read-back is RGBA, so it is converted row by row into the texture's own format. Only the
    // top level is kept, as in SetPixels32.
    OwnData().resize(size_t(LevelBytes(format_, width_, height_)));
    for (size_t row = 0; row < h; ++row) {
        FromRgba(format_, &pixels[row * w * 4], w, &data_[((size_t(y) + row) * size_t(width_) + size_t(x)) * size]);
    }
}

// A refused size leaves the texture as it was, unlike in the constructor. The handle is kept too,
// as Upload states the size anew.
void Texture2D::Resize(int width, int height) {
    if (width < 1 || height < 1 || width > LargestSide || height > LargestSide) {
        Log::Error(Format("The texture \"{0}\" can't have {1} x {2} pixels.", name, width, height));
        return;
    }
    width_ = width, height_ = height;
    TakeData(std::vector<uint8_t>(size_t(LevelBytes(format_, width, height))));
    readable_ = changed_ = true;
}

void Texture2D::Scale(int width, int height) {
    // Must be read before Resize replaces the data; throws if the texture isn't readable.
    auto pixels = GetPixels32();
    int oldWidth = width_, oldHeight = height_;
    // SetPixels32 can't write blocks, so the texture becomes plain. This comes before Resize,
    // which sets aside memory by format_.
    if (LayoutOf(format_)->IsBlocks()) format_ = TextureFormat::RGBA32;
    Resize(width, height);
    if (width_ == width && height_ == height) SetPixels32(ScaleBilinear(pixels, oldWidth, oldHeight, width, height));
    Apply();
}

std::vector<uint8_t> Texture2D::EncodeToPng() const {
    return WritePng(width_, height_, GetPixels32(), LayoutOf(format_)->HasAlpha());
}
std::vector<uint8_t> Texture2D::EncodeToJpg(int quality) const {
    return WriteJpeg(width_, height_, GetPixels32(), quality);
}

std::shared_ptr<Texture2D> Texture2D::Clone() const {
    if (!readable_) throw InvalidOperationError(Format("The texture \"{0}\" is on the device only.", name));
    auto copy = std::make_shared<Texture2D>(width_, height_, format_, mipChain_);
    copy->name = name;
    copy->wrapMode = wrapMode, copy->filterMode = filterMode, copy->anisoLevel = anisoLevel;
    copy->data_ = data_;
    // Shared bytes stay shared between both textures; whichever is edited first gets its own copy
    // in OwnData.
    copy->shared_ = shared_;
    copy->smaller_ = smaller_;
    copy->buildMips_ = buildMips_;
    copy->Apply(buildMips_);
    return copy;
}

// Plain formats are always accepted and unlisted ones never. Blocks are looked up by their OpenGL
// number, so ETC_RGB4 and ETC2_RGB get the same answer.
bool Graphics::SupportsFormat(TextureFormat format) {
    const TextureLayout* layout = LayoutOf(format);
    if (!layout) return false;
    if (!layout->IsBlocks()) return true;
    auto& known = GraphicsDevice::Get().compressedFormats;
    return std::find(known.begin(), known.end(), CompressedFormat(format)) != known.end();
}

}  // namespace engine
