/*
 * Keeps the pixels of textures in main memory and notes which rows the graphics device still has
 * to get. All changes made here go through ChangeRows(), which widens the range of changed rows.
 * SetPixel() multiplies colours by alpha when it stores them, and Pixel() divides them again.
 */
#include "engine/drawing/Texture.h"

#include <algorithm>
#include <atomic>
#include <stdexcept>

namespace Engine {

static std::atomic<std::size_t> memory = 0;

Texture::Texture(int width, int height, Format format)
    : width(width), height(height), format(format), changedTo(height) {
    if (width < 1 || height < 1 || width > LargestSide || height > LargestSide)
        throw std::invalid_argument("A texture cannot have " + std::to_string(width) + " x " + std::to_string(height) +
                                    " pixels");
    // Targets and Blocks keep no pixels here, so ChangeRows() returns an empty span for them and
    // Pixel() returns Clear.
    if (format == Format::Rgba || format == Format::Alpha)
        pixels.resize(std::size_t(width) * std::size_t(height) * std::size_t(BytesPerPixel()));
    // The destructor subtracts the same size, so `pixels` must not be resized in between.
    memory += pixels.size();
}

Texture::~Texture() { memory -= pixels.size(); }

std::size_t Texture::Memory() { return memory; }

std::span<std::uint8_t> Texture::ChangePixels() { return ChangeRows(0, height); }

std::span<std::uint8_t> Texture::ChangeRows(int first, int count) {
    // Rows outside are cut off: first -2 with count 5 gives rows 0 to 2.
    const int from = std::clamp(first, 0, height), to = std::clamp(first + count, from, height);
    if (from == to || pixels.empty()) return {};
    // Equal ends mean that no change is waiting. Otherwise one range covers old and new changes: 2
    // to 4 and then 7 to 8 become 2 to 8, with the rows between.
    changedFrom = changedFrom == changedTo ? from : std::min(changedFrom, from);
    changedTo = std::max(changedTo, to);
    const std::size_t row = std::size_t(width) * std::size_t(BytesPerPixel());
    return std::span(pixels).subspan(row * std::size_t(from), row * std::size_t(to - from));
}

void Texture::SetPixel(int x, int y, Base::Color color) {
    if (x < 0 || x >= width) return;
    // Also checks y, since a row outside gives an empty span.
    const auto row = ChangeRows(y, 1);
    if (row.empty()) return;
    const auto byte = [](float value) { return std::uint8_t(std::clamp(value, 0.0f, 1.0f) * 255 + 0.5f); };
    std::uint8_t* pixel = &row[std::size_t(x) * std::size_t(BytesPerPixel())];
    if (format == Format::Alpha) {
        *pixel = byte(color.a);
    } else {
        pixel[0] = byte(color.r * color.a);
        pixel[1] = byte(color.g * color.a);
        pixel[2] = byte(color.b * color.a);
        pixel[3] = byte(color.a);
    }
}

Base::Color Texture::Pixel(int x, int y) const {
    if (x < 0 || y < 0 || x >= width || y >= height || pixels.empty()) return Base::Color::Clear;
    const std::uint8_t* pixel =
        &pixels[(std::size_t(y) * std::size_t(width) + std::size_t(x)) * std::size_t(BytesPerPixel())];
    if (format == Format::Alpha) return Base::Color::White.WithAlpha(float(*pixel) / 255);
    // Avoids a division by zero; the colour of such a pixel is lost anyway.
    if (pixel[3] == 0) return Base::Color::Clear;
    const float alpha = pixel[3];
    return {float(pixel[0]) / alpha, float(pixel[1]) / alpha, float(pixel[2]) / alpha, alpha / 255};
}

} // namespace Engine
