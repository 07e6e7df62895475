#pragma once

#include "meta/MainManager.h"

namespace Dodi {

/// Tells the content of the components and configs of all features.
void RegisterFeatures(Engine::Content& content);
/// For the game.
FeatureSet AllFeatures();

} // namespace Dodi
