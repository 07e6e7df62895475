#pragma once

#include "minigames/bouquet/BouquetAssets.h"

namespace QuonMinigames::Florist {

/// A new object below the parent, which is the vase.
Engine::SceneObject& ShowVase(Engine::SceneObject& parent, const VaseAsset& vase);
/// Where a bouquet is bound when it stands in a vase, and without one.
float HeightIn(const VaseAsset& vase);
inline constexpr float HeightWithoutVase = 0.26f;

} // namespace QuonMinigames::Florist
