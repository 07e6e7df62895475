#include "minigames/framework/rendering/FinalRenderedResult.h"

#include "engine/app/Application.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/ImageEffect.h"
#include "engine/drawing/Material.h"

#include <algorithm>
#include <climits>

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
    return WithMargin(found, picture.width, picture.height);
}

TextureContentBounds TextureContentBounds::WithMargin(TextureContentBounds found, int width, int height) {
    if (found.MaxX < found.MinX || found.MaxY < found.MinY) return {0, 0, width - 1, height - 1};
    constexpr int margin = 3;
    return {std::max(found.MinX - margin, 0), std::max(found.MinY - margin, 0),
            std::min(found.MaxX + margin, width - 1), std::min(found.MaxY + margin, height - 1)};
}

TextureContentBounds TextureContentBounds::FindDrawnRect(const std::shared_ptr<Engine::Texture>& target) {
    struct Scan : Engine::ImageEffect {
        using ImageEffect::Blit;
    };
    const auto range = [&](bool isColumn) {
        Engine::Material scan("ContentBounds");
        scan.SetInt("_IsColumn", isColumn);
        Engine::GraphicsDevice& device = *Engine::App().drawing.Device();
        const auto line = device.Borrow(isColumn ? target->width : 1, isColumn ? 1 : target->height);
        Scan::Blit(*target, *line, scan);
        const auto pixels = device.Read(*line);
        int first = INT_MAX, last = -1;
        for (int i = 0; i < std::max(line->width, line->height); ++i)
            if (pixels->Pixels()[std::size_t(i) * 4 + 3]) first = std::min(first, i), last = i;
        return std::pair(first, last);
    };
    const auto [minX, maxX] = range(true);
    const auto [minY, maxY] = range(false);
    return WithMargin({minX, minY, maxX, maxY}, target->width, target->height);
}

FinalRenderedResult::RenderedSprite
FinalRenderedResult::RenderedSprite::Taken(const std::shared_ptr<Engine::Texture>& target) {
    const auto bounds = TextureContentBounds::FindDrawnRect(target);
    const Vector2 corner(float(bounds.MinX), float(bounds.MinY)), size(float(bounds.Width()), float(bounds.Height()));
    Engine::GraphicsDevice& device = *Engine::App().drawing.Device();
    return {corner + (size - Vector2(1, 1)) / 2, size, target->Size(),
            device.Read(*device.Copy(target.get(), {corner.x, corner.y, size.x, size.y}))};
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

FinalRenderedResult::RenderedSprite FinalRenderedResult::RenderedSprite::Whole(std::shared_ptr<Engine::Texture> image) {
    const Vector2 size = image->Size();
    return {(size - Vector2(1, 1)) / 2, size, size, std::move(image)};
}

Vector2 FinalRenderedResult::RenderedSprite::TextureScale() const {
    return {ParentRectSize.x / Size.x, ParentRectSize.y / Size.y};
}

Vector2 FinalRenderedResult::RenderedSprite::TextureOffset() const {
    const Vector2 corner = Position - Size / 2;
    return -TextureScale() * Vector2(corner.x / ParentRectSize.x, corner.y / ParentRectSize.y);
}

} // namespace QuonMinigames
