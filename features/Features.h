#pragma once

#include "meta/MainManager.h"

namespace Dodi {

/// Tells the content of the components and configs of all features.
void RegisterFeatures(Engine::Content& content);
/// For the game. Tests want only some of them, and name their configs.
FeatureSet AllFeatures(std::vector<std::string> onlyWithConfigs = {});

} // namespace Dodi
