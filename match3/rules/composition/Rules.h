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

/// Everything that a level may be made of, in its fixed order. RulesSettings.h says which settings running games
/// follow.
std::shared_ptr<const GameRules> ConstructRules(std::shared_ptr<const RulesSettings> settings);
/// All features of these. Two of one name are an error. What can be set of them stays what it is there.
std::shared_ptr<const GameRules> JoinRules(std::vector<std::shared_ptr<const GameRules>> sources);
/// What a file has kept of some rules, with the settings that they had: those are not stored with the features. Without
/// settings the features stay as they are in the file. What it lacks is there in any case, for the game counts on it.
std::shared_ptr<const GameRules> RestoreRules(std::shared_ptr<const GameRules> stored,
                                              std::shared_ptr<const RulesSettings> settings);
/// Null for rules that were read from a file.
const RulesSettings* SettingsOf(const GameRules& rules);

/// Makes known to a reader all that levels, rule sets and commands store.
void AddMatch3Classes(OrderedSerializer::DataClasses& classes);

} // namespace Puzzle::Match3
