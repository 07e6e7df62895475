#include "minigames/framework/rendering/CutOut.h"

#include "engine/drawing/Sprite.h"
#include "engine/drawing/Texture.h"

#include <algorithm>

namespace QuonMinigames {

using Engine::Texture;

std::shared_ptr<Texture> CutOut(const Engine::Sprite& sprite) {
    if (!sprite.texture) return nullptr;
    const auto width = static_cast<int>(sprite.pixelSize.x), height = static_cast<int>(sprite.pixelSize.y);
    auto picture = std::make_shared<Texture>(std::max(width, 1), std::max(height, 1));
    picture->repeats = true;
    const auto& from = sprite.rectangle;
    auto pixels = picture->ChangePixels();
    for (int y = 0; y < static_cast<int>(from.height); ++y) {
        const auto source =
            (std::size_t(from.y) + std::size_t(y)) * std::size_t(sprite.texture->width) + std::size_t(from.x);
        const auto target =
            (std::size_t(sprite.trimmed.y) + std::size_t(y)) * std::size_t(width) + std::size_t(sprite.trimmed.x);
        std::copy_n(&sprite.texture->Pixels()[source * 4], std::size_t(from.width) * 4, &pixels[target * 4]);
    }
    return picture;
}

} // namespace QuonMinigames
