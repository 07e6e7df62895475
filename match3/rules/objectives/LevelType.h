/*
 * Defines the types and difficulties of levels; the settings form uses their numbers as case
 * positions, so order and values matter.
 */
#pragma once

#include "base/EnumNames.h"

#include <cstdint>

namespace Puzzle::Match3 {

enum class LevelType : std::int32_t { Common = 0, Bonus = 1, Bank = 2, WoodTurning = 3 };
ENUM_NAMES(LevelType, Common, Bonus, Bank, WoodTurning);

enum class DifficultyType : std::int32_t { Normal = 0, Hard = 1, SuperHard = 2, EndContent = 3 };
ENUM_NAMES(DifficultyType, Normal, Hard, SuperHard, EndContent);

} // namespace Puzzle::Match3
