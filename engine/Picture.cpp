#include "engine/Picture.h"

#include <csetjmp>
#include <cstdio>
#include <jpeglib.h>
#include <png.h>

namespace {
constexpr int LARGEST = 4096;
/// JPEG files build a picture up in about ten scans. Each may take a dozen bytes and as long as the whole
/// picture.
constexpr int MOST_SCANS = 50;

std::optional<Picture> decodePng(std::string_view bytes) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_memory(&image, bytes.data(), bytes.size())) return {};
    image.format = PNG_FORMAT_RGBA;
    if (image.width > LARGEST || image.height > LARGEST) return png_image_free(&image), std::nullopt;

    Picture picture{int(image.width), int(image.height), std::vector<uint8_t>(PNG_IMAGE_SIZE(image))};
    if (!png_image_finish_read(&image, nullptr, picture.pixels.data(), 0, nullptr)) return {};
    for (size_t i = 0; i < picture.pixels.size(); i += 4) {
        uint8_t* pixel = &picture.pixels[i];
        if (pixel[3] == 255) continue;
        for (int k = 0; k < 3; ++k) pixel[k] = uint8_t((pixel[k] * pixel[3] + 127) / 255);
    }
    return picture;
}

struct JpegError {
    jpeg_error_mgr base;
    jmp_buf leave;
};

std::optional<Picture> decodeJpeg(std::string_view bytes) {
    jpeg_decompress_struct reader;
    JpegError error;
    reader.err = jpeg_std_error(&error.base);
    error.base.error_exit = [](j_common_ptr info) {
        longjmp(reinterpret_cast<JpegError*>(info->err)->leave, 1);
    };
    error.base.output_message = [](j_common_ptr) {};

    Picture picture; // before setjmp, so that a jump back finds it whole
    if (setjmp(error.leave)) return jpeg_destroy_decompress(&reader), std::nullopt;
    jpeg_create_decompress(&reader);
    jpeg_progress_mgr progress{};
    progress.progress_monitor = [](j_common_ptr info) {
        if (reinterpret_cast<j_decompress_ptr>(info)->input_scan_number > MOST_SCANS)
            info->err->error_exit(info);
    };
    reader.progress = &progress;
    jpeg_mem_src(&reader, reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size());
    jpeg_read_header(&reader, TRUE);
    reader.out_color_space = JCS_EXT_RGBA;
    if (reader.image_width > LARGEST || reader.image_height > LARGEST) longjmp(error.leave, 1);
    jpeg_start_decompress(&reader);
    picture.width = int(reader.output_width), picture.height = int(reader.output_height);
    picture.pixels.resize(size_t(picture.width) * size_t(picture.height) * 4);
    while (reader.output_scanline < reader.output_height) {
        JSAMPROW row = &picture.pixels[size_t(reader.output_scanline) * size_t(picture.width) * 4];
        jpeg_read_scanlines(&reader, &row, 1);
    }
    jpeg_finish_decompress(&reader);
    jpeg_destroy_decompress(&reader);
    return picture;
}
}

std::optional<Picture> decodePicture(std::string_view bytes) {
    if (bytes.starts_with("\x89PNG")) return decodePng(bytes);
    if (bytes.starts_with("\xFF\xD8")) return decodeJpeg(bytes);
    return {};
}

std::optional<std::pair<int, int>> pictureSize(std::string_view bytes) {
    const auto number = [&](size_t at, size_t length) {
        int value = 0;
        for (; length > 0 && at < bytes.size(); --length) value = value << 8 | uint8_t(bytes[at++]);
        return length ? 0 : value;
    };
    std::pair<int, int> size;
    if (bytes.starts_with("\x89PNG")) {
        size = {number(16, 4), number(20, 4)};
    } else if (bytes.starts_with("\xFF\xD8")) {
        // Segments with a mark and a length; the first of the marks C0 to CF tells it, but for three of them.
        size_t at = 2;
        const auto tells = [](int mark) {
            return mark >> 4 == 0xFFC && mark != 0xFFC4 && mark != 0xFFC8 && mark != 0xFFCC;
        };
        while (number(at, 2) >> 8 == 0xFF && !tells(number(at, 2))) at += 2 + size_t(number(at + 2, 2));
        size = {number(at + 7, 2), number(at + 5, 2)};
    }
    const auto isSound = [](int length) { return length >= 1 && length <= LARGEST; };
    return isSound(size.first) && isSound(size.second) ? std::optional(size) : std::nullopt;
}

std::string encodePng(const Picture& picture) {
    std::vector<uint8_t> straight = picture.pixels;
    for (size_t i = 0; i < straight.size(); i += 4)
        for (size_t k = 0; k < 3 && straight[i + 3]; ++k)
            straight[i + k] = uint8_t(std::min(255, straight[i + k] * 255 / straight[i + 3]));
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = png_uint_32(picture.width), image.height = png_uint_32(picture.height);
    image.format = PNG_FORMAT_RGBA;
    image.flags = PNG_IMAGE_FLAG_FAST;
    png_alloc_size_t size = 0;
    png_image_write_to_memory(&image, nullptr, &size, 0, straight.data(), 0, nullptr);
    std::string bytes(size, '\0');
    if (!png_image_write_to_memory(&image, bytes.data(), &size, 0, straight.data(), 0, nullptr))
        throw std::runtime_error("cannot write a PNG");
    bytes.resize(size);
    return bytes;
}
