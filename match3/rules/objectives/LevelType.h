#pragma once

#include "base/EnumNames.h"

#include <cstdint>

namespace Puzzle::Match3 {

enum class LevelType : std::int32_t { Common = 0, Bonus = 1, Bank = 2, WoodTurning = 3 };
ENUM_NAMES(LevelType, Common, Bonus, Bank, WoodTurning);

} // namespace Puzzle::Match3
