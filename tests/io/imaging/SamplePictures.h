// Makes pictures that look like cloth and skin, and PNG and PVR files of every kind from them; reads PNG files with
// libpng. Tests and measurements share it.
#pragma once

#include <png.h>

#include <cmath>
#include <cstdint>
#include <cstring>
#include <random>
#include <stdexcept>
#include <vector>

namespace sample {

using Bytes = std::vector<uint8_t>;

// RGBA: soft folds, a woven pattern, a printed shape with hard edges and a little noise; alpha is a soft cut-out.
inline Bytes Cloth(int width, int height, uint32_t seed = 1) {
    std::mt19937 random(seed);
    const float tint[3] = {0.3f + float(random() % 60) / 100, 0.3f + float(random() % 60) / 100,
                           0.3f + float(random() % 60) / 100};
    Bytes rgba(size_t(width) * size_t(height) * 4);
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++) {
            const float u = float(x) / 256, v = float(y) / 256;
            float light = 0.62f + 0.2f * std::sin(7 * u + 3 * std::sin(2 * v)) + 0.12f * std::sin(13 * v + 5 * u);
            light += (x / 2 + y / 2) % 2 ? 0.03f : -0.03f;
            const float dx = std::fmod(u, 1.f) - 0.5f, dy = std::fmod(v, 1.f) - 0.5f,
                        radius = std::sqrt(dx * dx + dy * dy);
            const bool print = std::fabs(radius - 0.3f) < 0.05f;
            uint8_t* p = &rgba[(size_t(y) * size_t(width) + size_t(x)) * 4];
            for (int c = 0; c < 3; c++) {
                float value = (print ? 1 - tint[c] : tint[c]) * light * 255 + float(random() % 9) - 4;
                p[c] = uint8_t(std::fmin(std::fmax(value, 0.f), 255.f));
            }
            p[3] = uint8_t(std::fmin(std::fmax((0.47f - radius) * 4000 / 24, 0.f), 1.f) * 255);
        }
    return rgba;
}

struct PngKind {
    int color = PNG_COLOR_TYPE_RGB_ALPHA, depth = 8;
    bool interlaced = false;
    int filters = PNG_ALL_FILTERS;
    int chunkSize = 8192;
    Bytes palette = {};  // RGB
    Bytes alpha = {};    // of the first colours of the palette
    int level = 6;
};

// `rows` holds the packed rows, top first.
inline Bytes Png(int width, int height, const Bytes& rows, const PngKind& kind) {
    Bytes file;
    png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
    png_infop info = png_create_info_struct(png);
    if (setjmp(png_jmpbuf(png))) throw std::runtime_error("libpng can't write this picture");
    png_set_write_fn(
        png, &file,
        [](png_structp p, png_bytep bytes, size_t size) {
            auto& out = *static_cast<Bytes*>(png_get_io_ptr(p));
            out.insert(out.end(), bytes, bytes + size);
        },
        nullptr);
    png_set_IHDR(png, info, png_uint_32(width), png_uint_32(height), kind.depth, kind.color,
                 kind.interlaced ? PNG_INTERLACE_ADAM7 : PNG_INTERLACE_NONE, PNG_COMPRESSION_TYPE_DEFAULT,
                 PNG_FILTER_TYPE_DEFAULT);
    png_set_compression_buffer_size(png, size_t(kind.chunkSize));
    png_set_compression_level(png, kind.level);
    png_set_filter(png, 0, kind.filters);
    if (!kind.palette.empty())
        png_set_PLTE(png, info, reinterpret_cast<png_const_colorp>(kind.palette.data()), int(kind.palette.size() / 3));
    if (!kind.alpha.empty()) png_set_tRNS(png, info, kind.alpha.data(), int(kind.alpha.size()), nullptr);
    png_write_info(png, info);
    const size_t stride = png_get_rowbytes(png, info);
    std::vector<png_bytep> pointers;
    for (int y = 0; y < height; y++) pointers.push_back(const_cast<png_bytep>(&rows[size_t(y) * stride]));
    png_write_image(png, pointers.data());
    png_write_end(png, info);
    png_destroy_write_struct(&png, &info);
    return file;
}

// The picture of a PNG file as libpng reads it: RGBA, bottom row first. Rows that are missing stay zero.
inline Bytes ReadWithLibpng(const Bytes& file) {
    Bytes rgba;
    png_structp png = png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, [](png_structp, const char*) {});
    png_infop info = png_create_info_struct(png);
    struct Source {
        const Bytes* bytes;
        size_t at;
    } source{&file, 0};
    if (setjmp(png_jmpbuf(png)) == 0) {
        png_set_read_fn(png, &source, [](png_structp p, png_bytep to, size_t size) {
            auto& from = *static_cast<Source*>(png_get_io_ptr(p));
            if (size > from.bytes->size() - from.at) png_error(p, "end");
            memcpy(to, from.bytes->data() + from.at, size);
            from.at += size;
        });
        png_set_crc_action(png, PNG_CRC_QUIET_USE, PNG_CRC_QUIET_USE);
        png_read_info(png, info);
        png_set_expand(png);
        png_set_scale_16(png);
        png_set_gray_to_rgb(png);
        png_set_add_alpha(png, 255, PNG_FILLER_AFTER);
        png_read_update_info(png, info);
        const size_t stride = png_get_rowbytes(png, info), height = png_get_image_height(png, info);
        rgba.resize(stride * height);
        for (size_t y = 0; y < height; y++) png_read_row(png, &rgba[(height - 1 - y) * stride], nullptr);
    }
    png_destroy_read_struct(&png, &info, nullptr);
    return rgba;
}

struct PvrKind {
    uint64_t format = 6;
    uint32_t height = 4, width = 4, depth = 1, surfaces = 1, faces = 1, levels = 1, metadata = 0;
};

inline Bytes Pvr(const PvrKind& kind, const Bytes& data) {
    Bytes file = {0x50, 0x56, 0x52, 0x03};
    auto put = [&](uint64_t value, int size) {
        for (int i = 0; i < size; i++) file.push_back(uint8_t(value >> (8 * i)));
    };
    put(0, 4);
    put(kind.format, 8);
    put(0, 8);
    for (uint32_t v : {kind.height, kind.width, kind.depth, kind.surfaces, kind.faces, kind.levels, kind.metadata})
        put(v, 4);
    file.resize(file.size() + kind.metadata, 0xee);
    file.insert(file.end(), data.begin(), data.end());
    return file;
}

// How near two pictures are, in decibels; `channels` of each four are compared.
inline double Psnr(const Bytes& a, const Bytes& b, int channels = 3) {
    double sum = 0;
    size_t count = 0;
    for (size_t i = 0; i < a.size(); i++)
        if (int(i % 4) < channels) sum += (a[i] - b[i]) * (a[i] - b[i]), count++;
    return 10 * std::log10(255.0 * 255.0 / (sum / double(count)));
}

}  // namespace sample
