#pragma once

#include "app/features/FeatureController.h"

namespace Dodi {

class MainManager;

/// Returns all commands for a feature: those that all features or all events have, and its own.
std::vector<DeveloperCommand> CommandsOf(MainManager& game, FeatureController& feature);

/// Returns the name without "Controller", "Feature" and "Event", such as "Regatta".
std::string ShortNameOf(const FeatureController& feature);

/// Returns the state as text: "On" or "Runs, 12 points", or why the feature doesn't run.
std::string StateOf(const FeatureController& feature);

} // namespace Dodi
