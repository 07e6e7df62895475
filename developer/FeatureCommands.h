#pragma once

#include "app/features/FeatureController.h"

namespace Dodi {

class MainManager;

/// All that developers can do with a feature: what is common to all of them or to all events, and its own.
std::vector<DeveloperCommand> CommandsOf(MainManager& game, FeatureController& feature);

/// Without what all of them are called: "Regatta".
std::string ShortNameOf(const FeatureController& feature);

/// "Runs, 12 points", or why it does not.
std::string StateOf(const FeatureController& feature);

} // namespace Dodi
