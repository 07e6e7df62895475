#pragma once

#include <memory>

namespace Engine {
class Sprite;
class Texture;
} // namespace Engine

namespace QuonMinigames {

/// Copies a sprite out of its atlas into a texture of its own, which can be tiled. Null if the sprite has no texture.
std::shared_ptr<Engine::Texture> CutOut(const Engine::Sprite& sprite);

} // namespace QuonMinigames
