#pragma once

#include <memory>
#include <string_view>
#include <vector>

namespace OrderedSerializer {
class DataClasses;
}

namespace Puzzle {
class GameRules;
}

namespace Puzzle::Match3 {

struct RulesSettings;

/// Creates the rules with all features that levels can use, in their fixed order. RulesSettings.h says which settings
/// running games follow when they change.
std::shared_ptr<const GameRules> ConstructRules(std::shared_ptr<const RulesSettings> settings);
/// Joins the features of several rule sets. Throws if two features of one kind have the same name. Each feature keeps
/// the settings of its own rule set. The game itself never joins rule sets.
std::shared_ptr<const GameRules> JoinRules(std::vector<std::shared_ptr<const GameRules>> sources);
/// Completes rules that were read from a file. With `settings`, each feature is replaced by the current one with these
/// settings; with null, features stay as they are in the file. Features that the file lacks are added in both cases.
std::shared_ptr<const GameRules> RestoreRules(std::shared_ptr<const GameRules> stored,
                                              std::shared_ptr<const RulesSettings> settings);
/// Returns the settings with which the rules were created or restored. Null for rules that were only read from a file,
/// or restored without settings.
const RulesSettings* SettingsOf(const GameRules& rules);

/// Registers all classes that are stored in levels, rule sets and replays.
void AddMatch3Classes(OrderedSerializer::DataClasses& classes);

} // namespace Puzzle::Match3
