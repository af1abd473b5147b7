#include "engine/gpu/PictureFiles.h"

#include <stdio.h>

#include <jpeglib.h>

#include <jerror.h>
#include <png.h>

#include "engine/base/Common.h"
#include "engine/base/Errors.h"

namespace engine {

namespace {

// The JPEG library reports errors through a call that must not return.
struct JpegFailure {
    std::string message;
};
void FailJpeg(j_common_ptr info) {
    char text[JMSG_LENGTH_MAX];
    info->err->format_message(info, text);
    throw JpegFailure{text};
}
struct JpegErrors : jpeg_error_mgr {
    JpegErrors() {
        jpeg_std_error(this);
        error_exit = FailJpeg;
        output_message = [](j_common_ptr) {};
        // For the library a file that ends early is only worth a warning, and its rest grey.
        emit_message = [](j_common_ptr info, int level) {
            if (level < 0 && info->err->msg_code == JWRN_JPEG_EOF) FailJpeg(info);
        };
    }
};

std::optional<Picture> ReadJpeg(std::span<const uint8_t> bytes) {
    JpegErrors errors;
    jpeg_decompress_struct info{};
    info.err = &errors;
    Picture picture;
    bool complete = false;
    try {
        jpeg_create_decompress(&info);
        jpeg_mem_src(&info, bytes.data(), static_cast<unsigned long>(bytes.size()));
        jpeg_read_header(&info, TRUE);
        if (info.image_width <= LargestPictureSide && info.image_height <= LargestPictureSide) {
            info.out_color_space = JCS_EXT_RGBA;
            jpeg_start_decompress(&info);
            picture.width = int(info.output_width), picture.height = int(info.output_height);
            size_t stride = size_t(picture.width) * 4;
            picture.rgba.resize(stride * size_t(picture.height));
            while (info.output_scanline < info.output_height) {
                JSAMPROW row = &picture.rgba[(size_t(picture.height) - 1 - info.output_scanline) * stride];
                jpeg_read_scanlines(&info, &row, 1);
            }
            jpeg_finish_decompress(&info);
            complete = true;
        }
    } catch (const JpegFailure&) {
    }
    jpeg_destroy_decompress(&info);
    if (!complete) return {};
    return picture;
}

// The library takes memory for what a chunk claims to hold, so none may claim more than the file has.
bool ChunksFit(std::span<const uint8_t> png) {
    size_t at = 8;
    while (at + 12 <= png.size()) {
        size_t length = size_t(png[at]) << 24 | size_t(png[at + 1]) << 16 | size_t(png[at + 2]) << 8 | png[at + 3];
        if (length > png.size() - at - 12) return false;
        if (memcmp(&png[at + 4], "IEND", 4) == 0) return true;
        at += 12 + length;
    }
    return false;
}

std::optional<Picture> ReadPng(std::span<const uint8_t> bytes) {
    if (!ChunksFit(bytes)) return {};
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_memory(&image, bytes.data(), bytes.size())) return {};
    Picture picture;
    bool complete = false;
    if (image.width <= LargestPictureSide && image.height <= LargestPictureSide) {
        image.flags |= PNG_IMAGE_FLAG_16BIT_sRGB;  // else they would count as linear and come out too bright
        image.format = PNG_FORMAT_RGBA;
        picture.width = int(image.width), picture.height = int(image.height);
        picture.rgba.resize(PNG_IMAGE_SIZE(image));
        complete = png_image_finish_read(&image, nullptr, picture.rgba.data(), -picture.width * 4, nullptr);
    }
    png_image_free(&image);
    if (!complete) return {};
    return picture;
}

std::vector<uint8_t> WithoutAlpha(std::span<const uint8_t> rgba) {
    std::vector<uint8_t> rgb(rgba.size() / 4 * 3);
    for (size_t i = 0; i < rgba.size() / 4; ++i) std::copy_n(&rgba[i * 4], 3, &rgb[i * 3]);
    return rgb;
}

}  // namespace

std::optional<Picture> ReadPicture(std::span<const uint8_t> bytes) {
    constexpr uint8_t png[] = {0x89, 'P', 'N', 'G'};
    if (bytes.size() > 4 && std::equal(png, png + 4, bytes.begin())) return ReadPng(bytes);
    if (bytes.size() > 4 && bytes[0] == 0xff && bytes[1] == 0xd8) return ReadJpeg(bytes);
    return {};
}

std::vector<uint8_t> WritePng(int width, int height, std::span<const uint8_t> rgba, bool alpha) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = png_uint_32(width), image.height = png_uint_32(height);
    image.format = alpha ? PNG_FORMAT_RGBA : PNG_FORMAT_RGB;
    std::vector<uint8_t> rgb = alpha ? std::vector<uint8_t>() : WithoutAlpha(rgba);
    const uint8_t* pixels = alpha ? rgba.data() : rgb.data();
    int stride = -width * (alpha ? 4 : 3);
    std::vector<uint8_t> file(PNG_IMAGE_PNG_SIZE_MAX(image));
    png_alloc_size_t size = file.size();
    if (!png_image_write_to_memory(&image, file.data(), &size, 0, pixels, stride, nullptr)) {
        throw Error(std::string("The picture can't be written as PNG: ") + image.message);
    }
    file.resize(size);
    return file;
}

std::vector<uint8_t> WriteJpeg(int width, int height, std::span<const uint8_t> rgba, int quality) {
    JpegErrors errors;
    jpeg_compress_struct info{};
    info.err = &errors;
    unsigned char* file = nullptr;
    unsigned long size = 0;
    std::string failure;
    try {
        jpeg_create_compress(&info);
        jpeg_mem_dest(&info, &file, &size);
        info.image_width = JDIMENSION(width), info.image_height = JDIMENSION(height);
        info.input_components = 4;
        info.in_color_space = JCS_EXT_RGBA;
        jpeg_set_defaults(&info);
        jpeg_set_quality(&info, std::clamp(quality, 1, 100), TRUE);
        // Colours as fine as the light, unless the file has to be small.
        if (quality >= 50) info.comp_info[0].h_samp_factor = info.comp_info[0].v_samp_factor = 1;
        jpeg_start_compress(&info, TRUE);
        while (info.next_scanline < info.image_height) {
            size_t row = size_t(height) - 1 - info.next_scanline;
            auto* pixels = const_cast<JSAMPROW>(&rgba[row * size_t(width) * 4]);
            jpeg_write_scanlines(&info, &pixels, 1);
        }
        jpeg_finish_compress(&info);
    } catch (const JpegFailure& e) {
        failure = e.message;
    }
    jpeg_destroy_compress(&info);
    std::vector<uint8_t> bytes(file, file + size);
    free(file);
    if (!failure.empty()) throw Error("The picture can't be written as JPEG: " + failure);
    return bytes;
}

}  // namespace engine
