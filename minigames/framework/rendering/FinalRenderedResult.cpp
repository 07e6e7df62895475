#include "minigames/framework/rendering/FinalRenderedResult.h"

#include "engine/drawing/Texture.h"

#include <algorithm>

namespace QuonMinigames {

using Base::Vector2;

TextureContentBounds TextureContentBounds::FindContentRect(const Engine::Texture& picture) {
    TextureContentBounds found{picture.width, picture.height, -1, -1};
    const std::uint8_t* pixel = picture.Pixels().data();
    for (int y = 0; y < picture.height; ++y)
        for (int x = 0; x < picture.width; ++x, pixel += 4) {
            if (!pixel[3]) continue;
            found = {std::min(found.MinX, x), std::min(found.MinY, y), std::max(found.MaxX, x), y};
        }
    if (found.MaxY < 0) return {0, 0, picture.width - 1, picture.height - 1};
    constexpr int margin = 3;
    return {std::max(found.MinX - margin, 0), std::max(found.MinY - margin, 0),
            std::min(found.MaxX + margin, picture.width - 1), std::min(found.MaxY + margin, picture.height - 1)};
}

FinalRenderedResult::RenderedSprite FinalRenderedResult::RenderedSprite::Cut(const Engine::Texture& whole) {
    const auto bounds = TextureContentBounds::FindContentRect(whole);
    RenderedSprite sprite;
    sprite.Position = Vector2(float(bounds.MinX + bounds.MaxX), float(bounds.MinY + bounds.MaxY)) / 2;
    sprite.Size = {float(bounds.Width()), float(bounds.Height())};
    sprite.ParentRectSize = whole.Size();
    sprite.Image = std::make_shared<Engine::Texture>(bounds.Width(), bounds.Height());
    auto* to = sprite.Image->ChangePixels().data();
    const std::size_t row = std::size_t(bounds.Width()) * 4;
    for (int y = bounds.MinY; y <= bounds.MaxY; ++y, to += row)
        std::copy_n(&whole.Pixels()[(std::size_t(y) * std::size_t(whole.width) + std::size_t(bounds.MinX)) * 4], row,
                    to);
    return sprite;
}

Vector2 FinalRenderedResult::RenderedSprite::TextureScale() const {
    return {ParentRectSize.x / Size.x, ParentRectSize.y / Size.y};
}

Vector2 FinalRenderedResult::RenderedSprite::TextureOffset() const {
    const Vector2 corner = Position - Size / 2;
    return -TextureScale() * Vector2(corner.x / ParentRectSize.x, corner.y / ParentRectSize.y);
}

} // namespace QuonMinigames
