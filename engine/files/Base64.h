#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Engine {

/// RFC 4648, padded, in one line.
std::string ToBase64(std::string_view bytes);
/// None when the text is anything else.
std::optional<std::string> FromBase64(std::string_view text);

} // namespace Engine
