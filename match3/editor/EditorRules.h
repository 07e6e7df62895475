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

/// Every element of the game, but none of the rules that would move them.
std::shared_ptr<EditorRules> ConstructEditorRules(std::shared_ptr<const GameRules> gameRules);

/// Empty, without any rule of its own.
std::shared_ptr<LevelData> MakeNewLevel(int width, int height, std::vector<std::int32_t> seeds = {});
/// Where all levels with a bank begin.
std::shared_ptr<LevelData> MakeBankLevel(std::vector<std::int32_t> seeds = {});

} // namespace Puzzle::Match3
