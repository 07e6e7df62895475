#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

namespace Modules::General {

/// Parses two to four numbers, as in "1.12.3"; returns nothing for any other text. The results can be compared: 1.2 is
/// lower than 1.2.0.
std::optional<std::vector<std::int32_t>> ParseVersion(std::string_view text);

} // namespace Modules::General
