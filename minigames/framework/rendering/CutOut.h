#pragma once

#include <memory>

namespace Engine {
class Sprite;
class Texture;
} // namespace Engine

namespace QuonMinigames {

/// Returns a new texture with the picture of a sprite, which can be tiled. Null if the sprite has no texture.
std::shared_ptr<Engine::Texture> CutOut(const Engine::Sprite& sprite);

} // namespace QuonMinigames
