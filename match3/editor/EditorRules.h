#pragma once

#include "match3/rules/objectives/LevelType.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace Puzzle {
class EditorRules;
class GameRules;
class LevelData;
} // namespace Puzzle

namespace Puzzle::Match3 {

/// Returns rules for the editor, with every element of the game but without the rules that would move anything.
std::shared_ptr<EditorRules> ConstructEditorRules(std::shared_ptr<const GameRules> gameRules);

/// Returns an empty level.
std::shared_ptr<LevelData> MakeNewLevel(int width, int height, std::vector<std::int32_t> seeds = {});
/// Returns the level with which all bank levels begin.
std::shared_ptr<LevelData> MakeBankLevel(std::vector<std::int32_t> seeds = {});

} // namespace Puzzle::Match3
