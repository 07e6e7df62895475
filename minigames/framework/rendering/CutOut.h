#pragma once

#include <memory>

namespace Engine {
class Sprite;
class Texture;
} // namespace Engine

namespace QuonMinigames {

/// A part of a picture as a picture of its own, which can be laid side by side.
std::shared_ptr<Engine::Texture> CutOut(const Engine::Sprite& sprite);

} // namespace QuonMinigames
