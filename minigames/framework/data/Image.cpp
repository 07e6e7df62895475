/*
 * Converts between a texture's interleaved pixels, four bytes each, and separate planes of colour
 * and alpha. The constructor and GetTexture share ForEachPixel, so splitting and joining use the
 * same places. Write and Read use one order: six sizes, colours, alpha.
 */
#include "minigames/framework/data/Image.h"

#include "engine/drawing/Texture.h"
#include "minigames/framework/data/DataReader.h"

#include <stdexcept>

namespace QuonMinigames {

namespace {

/// Calls with each pixel's place in the picture, in a plane of colour and in that of alpha.
template <class Visit>
void ForEachPixel(int width, int height, Visit&& visit) {
    for (int x = 0; x < width; ++x)
        for (int y = 0; y < height; ++y) {
            // With width 3 and height 2, the pixel at x = 1, y = 1 has row 1 * 3 + 1 = 4, begins
            // at byte 16 of the picture and has place 1 * 2 + 1 = 3 in each colour plane.
            const std::size_t row = std::size_t(y) * std::size_t(width) + std::size_t(x);
            visit(row * 4, std::size_t(x) * std::size_t(height) + std::size_t(y), row);
        }
}

} // namespace

Image::Image(const Engine::Texture& picture) : width(picture.width), height(picture.height) {
    const std::size_t plane = std::size_t(width) * std::size_t(height);
    colors.resize(plane * 3);
    alpha.resize(plane);
    const auto& pixels = picture.Pixels();
    ForEachPixel(width, height, [&](std::size_t pixel, std::size_t color, std::size_t row) {
        for (std::size_t channel = 0; channel < 3; ++channel) colors[channel * plane + color] = pixels[pixel + channel];
        alpha[row] = pixels[pixel + 3];
    });
}

std::shared_ptr<Engine::Texture> Image::GetTexture() const {
    if (colors.empty()) return nullptr;
    auto picture = std::make_shared<Engine::Texture>(width, height);
    auto pixels = picture->ChangePixels();
    const std::size_t plane = std::size_t(width) * std::size_t(height);
    ForEachPixel(width, height, [&](std::size_t pixel, std::size_t color, std::size_t row) {
        for (std::size_t channel = 0; channel < 3; ++channel) pixels[pixel + channel] = colors[channel * plane + color];
        // A picture stored without alpha becomes fully opaque.
        pixels[pixel + 3] = alpha.empty() ? 255 : alpha[row];
    });
    return picture;
}

// The sizes stand there three times: of the picture, its colours and its alpha.

void Image::Write(DataWriter& writer) const {
    for (int i = 0; i < 3; ++i) {
        writer.Add(width);
        writer.Add(height);
    }
    writer.Add(colors);
    writer.Add(alpha);
}

void Image::Read(DataReader& reader) {
    std::int32_t sizes[6];
    for (std::int32_t& size : sizes) size = reader.Read<std::int32_t>();
    auto newColors = reader.Read<std::vector<std::uint8_t>>(), newAlpha = reader.Read<std::vector<std::uint8_t>>();
    const auto fits = [&](std::int32_t side) { return side >= 0 && side <= Engine::Texture::LargestSide; };
    // A side out of range makes the plane 0, so that a negative number never becomes a huge size.
    // Colours or alpha that aren't empty then fail the check below.
    const std::size_t plane = fits(sizes[2]) && fits(sizes[3]) ? std::size_t(sizes[2]) * std::size_t(sizes[3]) : 0;
    if (newColors.size() != (newColors.empty() ? 0 : plane * 3) || (!newAlpha.empty() && newAlpha.size() != plane))
        throw std::out_of_range("This picture has another size than it says");
    // The members change only after the check, so a picture that is refused leaves the old one as
    // it was.
    width = sizes[2];
    height = sizes[3];
    colors = std::move(newColors);
    alpha = std::move(newAlpha);
}

} // namespace QuonMinigames
