#pragma once

#include "minigames/bouquet/BouquetAssets.h"

namespace QuonMinigames::Florist {

/// Adds a vase to `parent`, and returns its object.
Engine::SceneObject& ShowVase(Engine::SceneObject& parent, const VaseAsset& vase);
/// Height of the place where a bouquet is bound: in a vase, and without one.
float HeightIn(const VaseAsset& vase);
inline constexpr float HeightWithoutVase = 0.26f;

} // namespace QuonMinigames::Florist
