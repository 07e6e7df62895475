/*
 * Makes a texture from the part of an atlas that a sprite shows. If the atlas holds the sprite
 * without its trimmed margins, the visible part is put back at its place in the full size.
 */
#include "minigames/framework/rendering/CutOut.h"

#include "engine/drawing/Blocks.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/Texture.h"

#include <algorithm>

namespace QuonMinigames {

using Engine::Texture;

std::shared_ptr<Texture> CutOut(const Engine::Sprite& sprite) {
    if (!sprite.texture) return nullptr;
    const auto width = static_cast<int>(sprite.pixelSize.x), height = static_cast<int>(sprite.pixelSize.y);
    const Base::Rect& part = sprite.rectangle;
    auto visible = Engine::ReadPart(*sprite.texture, static_cast<int>(part.x), static_cast<int>(part.y),
                                    static_cast<int>(part.width), static_cast<int>(part.height));
    visible->repeats = true;
    // Nothing was trimmed, so the part is already the whole sprite.
    if (visible->width == width && visible->height == height) return visible;
    auto texture = std::make_shared<Texture>(std::max(width, 1), std::max(height, 1));
    texture->repeats = true;
    const std::size_t rowBytes = std::size_t(visible->width) * 4;
    auto pixels = texture->ChangePixels();
    // Copies row by row, as the rows differ in length. In a sprite 10 wide with `trimmed` at (2,
    // 3), the first row begins at pixel 3 * 10 + 2 = 32.
    for (std::size_t y = 0; y < std::size_t(visible->height); ++y) {
        const std::size_t firstPixel =
            (std::size_t(sprite.trimmed.y) + y) * std::size_t(width) + std::size_t(sprite.trimmed.x);
        std::copy_n(&visible->Pixels()[y * rowBytes], rowBytes, &pixels[firstPixel * 4]);
    }
    return texture;
}

} // namespace QuonMinigames
