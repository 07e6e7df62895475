#pragma once

#include "base/EnumNames.h"

#include <cstdint>

// Kinds of boosters and bonuses. Their numbers are stored, and used by hosts: they must not change.
namespace Puzzle::Match3 {

/// Special pieces that the player has on the board from the start.
enum class StartBoosterType : std::int32_t { Bomb = 0, Seeker = 1, Rocket = 2, ColorBall = 4 };
ENUM_NAMES(StartBoosterType, Bomb, Seeker, Rocket, ColorBall);

/// Special pieces that the player gets together with additional moves.
enum class InGameBonusType : std::int32_t { Bomb = 0, Seeker = 1, Rocket = 2, ColorBall = 4 };
ENUM_NAMES(InGameBonusType, Bomb, Seeker, Rocket, ColorBall);

/// Tools that the player uses during the level: hammer (one cell), jackhammer (a row and a column), glove (swaps two
/// pieces), jester's cap (shuffles the board), and those that hit a column or a row.
enum class InGameBoosterType : std::int32_t { Single, Aoe, Move, Shuffle, Vertical, Horizontal };
ENUM_NAMES(InGameBoosterType, Single, Aoe, Move, Shuffle, Vertical, Horizontal);
inline constexpr InGameBoosterType AllInGameBoosters[] = {InGameBoosterType::Single,   InGameBoosterType::Aoe,
                                                          InGameBoosterType::Move,     InGameBoosterType::Shuffle,
                                                          InGameBoosterType::Vertical, InGameBoosterType::Horizontal};

/// How a command changes the number of tools that the player owns.
enum class ValueChangeType : std::int32_t { Set, Add, Remove };

} // namespace Puzzle::Match3
