#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

namespace Modules::General {

/// Two to four numbers, as in "1.12.3"; none for any other text. Where one version ends and another goes on, the
/// shorter one is lower.
std::optional<std::vector<std::int32_t>> ParseVersion(std::string_view text);

} // namespace Modules::General
