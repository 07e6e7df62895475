#pragma once

#include "base/Fields.h"

#include <algorithm>
#include <cstdint>
#include <limits>

namespace Dodi {

/// Adds an amount to what the player has. The result stops at the largest number: an overflow would make it negative,
/// which means that the player has never had any.
constexpr std::int32_t AddLimited(std::int32_t amount, std::int64_t added) {
    using Limits = std::numeric_limits<std::int32_t>;
    return static_cast<std::int32_t>(std::clamp<std::int64_t>(amount + added, Limits::min(), Limits::max()));
}

/// Limits of config fields with a number of coins, moves, points or the like. Sums and small multiples of such numbers
/// fit into an int.
inline constexpr Base::FieldMarks AnAmount{.atLeast = 0, .atMost = 1'000'000},
    APositiveAmount{.atLeast = 1, .atMost = 1'000'000};

} // namespace Dodi
