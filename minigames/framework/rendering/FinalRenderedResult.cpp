/*
 * Crops pictures to their visible part and keeps the place of that part, so that a small image can
 * stand for the full frame. The bounds come either from a scan of the pixels in memory or from a
 * render target that the graphics device has reduced to single lines. Cutting then yields
 * position, size and frame size, from which the texture scale and offset follow. These four
 * numbers can be written into the image as pixels and read back from a file.
 */
#include "minigames/framework/rendering/FinalRenderedResult.h"

#include "base/Numbers.h"
#include "engine/app/Application.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/ImageEffect.h"
#include "engine/drawing/Material.h"

#include <algorithm>

namespace QuonMinigames {

using Base::Vector2;

TextureContentBounds TextureContentBounds::FindContentRect(const Engine::Texture& texture) {
    // The bounds start inverted, so that the first visible pixel sets both ends. If there is none
    // they stay inverted: an empty picture of 100 by 100 pixels gives 96 to 3 after the margin,
    // which IsValide() rejects.
    TextureContentBounds bounds{texture.width - 1, texture.height - 1, 0, 0};
    const std::uint8_t* pixel = texture.Pixels().data();
    for (int y = 0; y < texture.height; ++y)
        for (int x = 0; x < texture.width; ++x, pixel += 4) {
            if (!pixel[3]) continue;
            // Rows are visited in rising order, so the current y is already the largest one.
            bounds = {std::min(bounds.MinX, x), std::min(bounds.MinY, y), std::max(bounds.MaxX, x), y};
        }
    return WithMargin(bounds, texture.width, texture.height);
}

TextureContentBounds TextureContentBounds::WithMargin(TextureContentBounds bounds, int width, int height) {
    constexpr int margin = 3;
    return {std::max(bounds.MinX - margin, 0), std::max(bounds.MinY - margin, 0),
            std::min(bounds.MaxX + margin, width - 1), std::min(bounds.MaxY + margin, height - 1)};
}

TextureContentBounds TextureContentBounds::OrWhole(const Engine::Texture& texture) const {
    return IsValide() ? *this : TextureContentBounds{0, 0, texture.width - 1, texture.height - 1};
}

TextureContentBounds TextureContentBounds::FindDrawnRect(const std::shared_ptr<Engine::Texture>& target) {
    // Reduces the target to a line with one pixel per column, or per row, and returns the first
    // and last index whose alpha isn't zero. An empty line gives the inverted pair (count - 1, 0),
    // as in FindContentRect().
    const auto range = [&](bool isColumn) {
        Engine::Material scan("ContentBounds");
        scan.SetInt("_IsColumn", isColumn);
        Engine::GraphicsDevice& device = *Engine::App().drawing.Device();
        const auto line = device.Borrow(isColumn ? target->width : 1, isColumn ? 1 : target->height);
        Engine::ImageEffect::Blit(*target, *line, scan);
        const auto pixels = device.Read(*line);
        // One side of the line is 1, so the larger side is its length in both directions.
        const int count = std::max(line->width, line->height);
        int first = count - 1, last = 0;
        for (int i = 0; i < count; ++i) {
            if (!pixels->Pixels()[std::size_t(i) * 4 + 3]) continue;
            first = std::min(first, i);
            last = i;
        }
        return std::pair(first, last);
    };
    const auto [minX, maxX] = range(true);
    const auto [minY, maxY] = range(false);
    return WithMargin({minX, minY, maxX, maxY}, target->width, target->height);
}

FinalRenderedResult::RenderedSprite
FinalRenderedResult::RenderedSprite::CutFromTarget(const std::shared_ptr<Engine::Texture>& target) {
    const auto bounds = TextureContentBounds::FindDrawnRect(target).OrWhole(*target);
    const Vector2 corner(float(bounds.MinX), float(bounds.MinY)), size(float(bounds.Width()), float(bounds.Height()));
    Engine::GraphicsDevice& device = *Engine::App().drawing.Device();
    // Pixels count from their middles at whole numbers, hence the 1 that is subtracted: columns 10
    // to 19 have corner 10 and size 10, and their middle is 14.5. Cut() gets the same from (10 +
    // 19) / 2.
    return {.Position = corner + (size - Vector2(1, 1)) / 2,
            .Size = size,
            .ParentRectSize = target->Size(),
            .Image = device.Read(*device.Copy(target.get(), {corner.x, corner.y, size.x, size.y}))};
}

FinalRenderedResult::RenderedSprite FinalRenderedResult::RenderedSprite::Cut(const Engine::Texture& texture) {
    const auto bounds = TextureContentBounds::FindContentRect(texture).OrWhole(texture);
    RenderedSprite sprite;
    sprite.Position = Vector2(float(bounds.MinX + bounds.MaxX), float(bounds.MinY + bounds.MaxY)) / 2;
    sprite.Size = {float(bounds.Width()), float(bounds.Height())};
    sprite.ParentRectSize = texture.Size();
    sprite.Image = std::make_shared<Engine::Texture>(bounds.Width(), bounds.Height());
    auto* to = sprite.Image->ChangePixels().data();
    const std::size_t rowBytes = std::size_t(bounds.Width()) * 4;
    // Copied row by row, because the rows of the source are longer than those of the cut image.
    for (int y = bounds.MinY; y <= bounds.MaxY; ++y, to += rowBytes)
        std::copy_n(&texture.Pixels()[(std::size_t(y) * std::size_t(texture.width) + std::size_t(bounds.MinX)) * 4],
                    rowBytes, to);
    return sprite;
}

FinalRenderedResult::RenderedSprite FinalRenderedResult::RenderedSprite::Whole(std::shared_ptr<Engine::Texture> image) {
    // Must be read before the image is moved into the result.
    const Vector2 size = image->Size();
    return {.Position = (size - Vector2(1, 1)) / 2, .Size = size, .ParentRectSize = size, .Image = std::move(image)};
}

Vector2 FinalRenderedResult::RenderedSprite::TextureScale() const {
    return {ParentRectSize.x / Size.x, ParentRectSize.y / Size.y};
}

// Moves the corner of the content to texture coordinate 0. With a frame of 200, a size of 50 and
// position 100, the scale is 4, the corner 75 and the offset -4 * 75 / 200 = -1.5; coordinate 75 /
// 200 then becomes 0, and 125 / 200 becomes 1.
Vector2 FinalRenderedResult::RenderedSprite::TextureOffset() const {
    const Vector2 corner = Position - Size / 2;
    return -TextureScale() * Vector2(corner.x / ParentRectSize.x, corner.y / ParentRectSize.y);
}

FinalRenderedResult::Color32 FinalRenderedResult::FloatToColor32(float number) {
    // Fixed point with 16 bits of fraction; the rest is cut off. 1.5 becomes 98304, that is the
    // bytes 1, 128, 0, and -1.5 becomes 0x81, 128, 0. From 128 on, the magnitude would run into
    // the sign bit.
    const auto steps = Base::Truncate<std::uint32_t>(std::abs(number) * 65536);
    const auto sign = std::uint8_t(number < 0 ? 0x80 : 0);
    return {std::uint8_t(std::uint8_t(steps >> 16) ^ sign), std::uint8_t(steps >> 8), std::uint8_t(steps), 0};
}

float FinalRenderedResult::Color32ToFloat(const Color32& color) {
    const float magnitude = float(color[0] & 0x7F) + float(color[1]) / 256 + float(color[2]) / 65536;
    return color[0] & 0x80 ? -magnitude : magnitude;
}

constexpr int RowsOfTileOffset = 4;

std::shared_ptr<Engine::Texture> FinalRenderedResult::RenderedSprite::ImageForFile() const {
    // Too low for four numbers, so the image itself is returned, not a copy. Otherwise the numbers
    // go into a copy, and the image for drawing keeps its pixels.
    if (Image->height < RowsOfTileOffset) return Image;
    auto copy = std::make_shared<Engine::Texture>(Image->width, Image->height);
    const auto pixels = copy->ChangePixels();
    std::ranges::copy(Image->Pixels(), pixels.begin());
    const Vector2 scale = TextureScale(), offset = TextureOffset();
    std::size_t position = 0;
    for (const float number : {scale.x, scale.y, offset.x, offset.y}) {
        std::ranges::copy(FloatToColor32(number), &pixels[position]);
        // One row further: the numbers stand below each other in the first column, so the width of
        // the image doesn't matter.
        position += std::size_t(Image->width) * 4;
    }
    return copy;
}

std::optional<FinalRenderedResult::TileOffset>
FinalRenderedResult::ReadTileOffsetFromTexture2D(const Engine::Texture& image) {
    if (image.height < RowsOfTileOffset || image.Pixels().empty()) return std::nullopt;
    const auto number = [&](std::size_t row) {
        const auto* pixel = &image.Pixels()[row * std::size_t(image.width) * 4];
        return Color32ToFloat({pixel[0], pixel[1], pixel[2], pixel[3]});
    };
    // The order is that in which ImageForFile() writes: scale x, scale y, offset x, offset y.
    return TileOffset{{number(0), number(1)}, {number(2), number(3)}};
}

} // namespace QuonMinigames
