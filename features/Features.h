#pragma once

#include "meta/MainManager.h"

namespace Dodi {

/// Registers components and configs of all features, so that content can be loaded.
void RegisterFeatures(Engine::Content& content);
/// Returns all features of the game. Tests may name the configs of those that they need.
FeatureSet AllFeatures(std::vector<std::string> onlyWithConfigs = {});

} // namespace Dodi
