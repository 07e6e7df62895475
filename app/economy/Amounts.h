#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>

namespace Dodi {

/// The sum of what the player has and gets. It stops at the largest number: below 0 it would mean that he never had
/// any.
constexpr std::int32_t Sum(std::int32_t has, std::int64_t gets) {
    using Whole = std::numeric_limits<std::int32_t>;
    return static_cast<std::int32_t>(std::clamp<std::int64_t>(has + gets, Whole::min(), Whole::max()));
}

} // namespace Dodi
