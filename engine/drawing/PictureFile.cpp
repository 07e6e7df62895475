/*
 * Converts PNG and JPEG data to textures and back. For reading, the first bytes choose a decoder,
 * which fills a `Plain`; ToTexture() then turns the rows around, because textures begin with the
 * bottom row, and ReadPicture() finally multiplies by alpha. Decoders report failure by throwing,
 * which ReadPictureAsStored() turns into a `Base::Error`; ToPng() and ToJpeg() let their
 * exceptions reach the caller. The JPEG library cannot throw through its C code, so its errors
 * jump back with longjmp() first.
 */
#include "engine/drawing/PictureFile.h"

#include "engine/drawing/Blocks.h"
#include "engine/drawing/Texture.h"
#include "engine/files/Files.h"

#include <jpeglib.h>
#include <png.h>

#include <algorithm>
#include <csetjmp>
#include <cstdlib>
#include <cstring>
#include <stdexcept>
#include <vector>

namespace Engine {

namespace {

using Pixels = std::vector<std::uint8_t>;
using Picture = std::shared_ptr<Texture>;

/// Pixels as files have them: rows from top to bottom, colours not multiplied by alpha.
struct Plain {
    int width = 0, height = 0;
    // Four bytes per pixel, with no padding between rows.
    Pixels rgba;
};

// Checks the sides before multiplying, so the product stays small. The wide parameters take the
// libraries' unsigned sizes without making large ones negative. 100 x 50 pixels give 20000 bytes.
std::size_t BytesOf(std::int64_t width, std::int64_t height, int longestSide = Texture::LargestSide) {
    if (width < 1 || height < 1 || width > longestSide || height > longestSide)
        throw std::runtime_error("a picture of " + std::to_string(width) + " x " + std::to_string(height) +
                                 " pixels is too large");
    return std::size_t(width) * std::size_t(height) * 4;
}

Plain ReadPng(std::string_view bytes, int longestSide) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    struct Free {
        png_image& image;
        ~Free() { png_image_free(&image); }
    } free{image};
    // This reads only the header, so an oversized picture is refused before memory for its pixels
    // is reserved.
    if (!png_image_begin_read_from_memory(&image, bytes.data(), bytes.size()))
        throw std::runtime_error(std::string("PNG: ") + image.message);
    Plain plain;
    plain.rgba.resize(BytesOf(image.width, image.height, longestSide));
    plain.width = static_cast<int>(image.width);
    plain.height = static_cast<int>(image.height);
    // Must come after the header is read, which sets the file's own format here. The library then
    // converts greyscale, palettes and 16-bit channels to RGBA.
    image.format = PNG_FORMAT_RGBA;
    if (!png_image_finish_read(&image, nullptr, plain.rgba.data(), 0, nullptr))
        throw std::runtime_error(std::string("PNG: ") + image.message);
    return plain;
}

/// Leaves the JPEG library after an error, past all destructors.
struct JpegErrors : jpeg_error_mgr {
    JpegErrors() {
        // Fills in all handlers, so it has to run before two of them are replaced.
        jpeg_std_error(this);
        // The library relies on this handler not returning; the standard one ends the whole
        // process.
        error_exit = [](j_common_ptr common) {
            auto& self = static_cast<JpegErrors&>(*common->err);
            self.format_message(common, self.text);
            std::longjmp(self.jump, 1);
        };
        // Keeps warnings off the error output. They are still counted in `num_warnings`, which
        // ReadJpeg() checks.
        output_message = [](j_common_ptr) {};
    }
    std::jmp_buf jump;
    char text[JMSG_LENGTH_MAX];
};

/// Progressive files have about ten scans, each of which makes the picture sharper. A small file with thousands of
/// empty scans would block the game.
struct JpegScanLimit : jpeg_progress_mgr {
    JpegScanLimit() : jpeg_progress_mgr() {
        // The library calls this again and again while it decodes. The cast requires that the
        // monitor is only attached to a decompressor.
        progress_monitor = [](j_common_ptr common) {
            if (reinterpret_cast<j_decompress_ptr>(common)->input_scan_number < 100) return;
            auto& errors = static_cast<JpegErrors&>(*common->err);
            std::strcpy(errors.text, "too many scans");
            std::longjmp(errors.jump, 1);
        };
    }
};

Plain ReadJpeg(std::string_view bytes, int longestSide) {
    Plain plain;
    JpegErrors errors;
    jpeg_decompress_struct jpeg{};
    jpeg.err = &errors;
    JpegScanLimit scanLimit;
    jpeg_create_decompress(&jpeg);
    jpeg.progress = &scanLimit;
    // After an error, the jump lands in this function again and the throw there runs this
    // destructor as usual.
    struct Free {
        jpeg_decompress_struct& jpeg;
        ~Free() { jpeg_destroy_decompress(&jpeg); }
    } free{jpeg};
    // Nothing between here and the end of the reading may need a destructor.
    if (setjmp(errors.jump)) throw std::runtime_error(std::string("JPEG: ") + errors.text);
    jpeg_mem_src(&jpeg, reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size());
    jpeg_read_header(&jpeg, TRUE);
    // Reading the header chooses a default, so this must come between it and the start of
    // decoding. JPEG has no alpha; the library fills in 255.
    jpeg.out_color_space = JCS_EXT_RGBA;
    plain.rgba.resize(BytesOf(jpeg.image_width, jpeg.image_height, longestSide));
    plain.width = static_cast<int>(jpeg.image_width);
    plain.height = static_cast<int>(jpeg.image_height);
    jpeg_start_decompress(&jpeg);
    // Each call of jpeg_read_scanlines() advances `output_scanline`, which ends the loop.
    while (jpeg.output_scanline < jpeg.output_height) {
        JSAMPROW row = &plain.rgba[std::size_t(jpeg.output_scanline) * jpeg.output_width * 4];
        jpeg_read_scanlines(&jpeg, &row, 1);
    }
    // For damaged or missing data the library only warns and makes up pixels, so a single warning
    // is enough to refuse the picture.
    if (jpeg.err->num_warnings > 0) throw std::runtime_error("JPEG: the data is damaged or ends too early");
    jpeg_finish_decompress(&jpeg);
    return plain;
}

// The reverse of ToTexture(): starts with the texture's last row, which is the top one.
Pixels RgbaOf(const Texture& picture) {
    Pixels rgba;
    rgba.reserve(BytesOf(picture.width, picture.height));
    // Where the alpha is 0, the colours may be data; see ReadPictureAsStored(). Pixel() would return 0 for them.
    const bool mayHoldData = picture.format == Texture::Format::Rgba && !picture.Pixels().empty();
    for (int y = picture.height; y-- > 0;)
        for (int x = 0; x < picture.width; ++x) {
            const std::size_t offset = (std::size_t(y) * std::size_t(picture.width) + std::size_t(x)) * 4;
            if (mayHoldData && picture.Pixels()[offset + 3] == 0) {
                rgba.insert(rgba.end(), &picture.Pixels()[offset], &picture.Pixels()[offset] + 4);
                continue;
            }
            const Base::Color color = picture.Pixel(x, y);
            // Clamping comes first because converting a float outside the byte's range is
            // undefined. Adding 0.5 rounds: 0.5 becomes 128.
            for (const float channel : {color.r, color.g, color.b, color.a})
                rgba.push_back(static_cast<std::uint8_t>(std::clamp(channel, 0.0f, 1.0f) * 255 + 0.5f));
        }
    return rgba;
}

Picture ToTexture(const Plain& plain, const std::string& name) {
    auto texture = std::make_shared<Texture>(plain.width, plain.height);
    texture->name = name;
    std::uint8_t* to = texture->ChangePixels().data();
    const std::size_t row = std::size_t(plain.width) * 4;
    // `to` moves forwards while `y` counts down: of two rows, the file's second is copied first.
    for (int y = plain.height; y-- > 0; to += row) std::copy_n(&plain.rgba[row * std::size_t(y)], row, to);
    return texture;
}

// Adding 127 rounds to the nearest value: 200 with alpha 128 gives 25727 / 255 = 100. Alpha 255
// changes nothing and alpha 0 gives 0. A second run would darken the picture again.
void MultiplyByAlpha(std::span<std::uint8_t> pixels) {
    for (std::size_t i = 0; i < pixels.size(); i += 4)
        for (std::size_t channel = i; channel < i + 3; ++channel)
            pixels[channel] = static_cast<std::uint8_t>((pixels[channel] * pixels[i + 3] + 127) / 255);
}

} // namespace

Base::Result<Picture> ReadPictureAsStored(std::string_view bytes, const std::string& name, int longestSide) {
    try {
        if (bytes.starts_with("\x89PNG")) return ToTexture(ReadPng(bytes, longestSide), name);
        if (bytes.starts_with("\xFF\xD8")) return ToTexture(ReadJpeg(bytes, longestSide), name);
        return Base::Error{"this is neither a PNG nor a JPEG picture", name};
    } catch (const std::exception& error) {
        return Base::Error{error.what(), name};
    }
}

Base::Result<Picture> ReadPicture(std::string_view bytes, const std::string& name, int longestSide) {
    auto picture = ReadPictureAsStored(bytes, name, longestSide);
    if (picture) MultiplyByAlpha((*picture)->ChangePixels());
    return picture;
}

Base::Result<Picture> LoadPicture(const std::string& path) {
    // Only this format is recognized by the file's name; the others are told apart by their
    // content.
    if (path.ends_with(".blocks")) return OpenBlocksFile(path);
    const auto bytes = Files::Read(path);
    if (!bytes) return Base::Error{"the file cannot be read", path};
    return ReadPicture(*bytes, path);
}

std::string ToPng(const Texture& picture) {
    const Pixels rgba = RgbaOf(picture);
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = static_cast<png_uint_32>(picture.width);
    image.height = static_cast<png_uint_32>(picture.height);
    image.format = PNG_FORMAT_RGBA;
    image.flags = PNG_IMAGE_FLAG_FAST;
    // An upper limit, so one pass is enough. Writing then sets `size` to the bytes really used,
    // and the rest is cut off.
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
    std::string png(size, '\0');
    if (!png_image_write_to_memory(&image, png.data(), &size, 0, rgba.data(), 0, nullptr))
        throw std::runtime_error(std::string("PNG: ") + image.message);
    png.resize(size);
    return png;
}

std::string ToJpeg(const Texture& picture) {
    Pixels rgba = RgbaOf(picture);
    JpegErrors errors;
    struct Output {
        jpeg_compress_struct jpeg{};
        unsigned char* bytes = nullptr;
        unsigned long size = 0;
        ~Output() {
            jpeg_destroy_compress(&jpeg);
            // The library allocates this buffer with malloc(), so it needs free(), not delete.
            std::free(bytes);
        }
    } output;
    jpeg_compress_struct& jpeg = output.jpeg;
    jpeg.err = &errors;
    // Nothing between here and the end of the writing may need a destructor.
    if (setjmp(errors.jump)) throw std::runtime_error(std::string("JPEG: ") + errors.text);
    jpeg_create_compress(&jpeg);
    jpeg_mem_dest(&jpeg, &output.bytes, &output.size);
    jpeg.image_width = static_cast<JDIMENSION>(picture.width);
    jpeg.image_height = static_cast<JDIMENSION>(picture.height);
    jpeg.input_components = 4;
    // The fourth byte of each pixel is skipped, so the rows of RgbaOf() fit without repacking.
    // This must be set before jpeg_set_defaults(), which derives the file's colour space from it.
    jpeg.in_color_space = JCS_EXT_RGBX;
    jpeg_set_defaults(&jpeg);
    jpeg_start_compress(&jpeg, TRUE);
    while (jpeg.next_scanline < jpeg.image_height) {
        JSAMPROW row = &rgba[std::size_t(jpeg.next_scanline) * jpeg.image_width * 4];
        jpeg_write_scanlines(&jpeg, &row, 1);
    }
    jpeg_finish_compress(&jpeg);
    // Both values are final only after jpeg_finish_compress(). The string copies the bytes before
    // `output` frees them.
    return {reinterpret_cast<const char*>(output.bytes), output.size};
}

} // namespace Engine
