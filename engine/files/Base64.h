#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Engine {

/// Standard alphabet with padding, in one line.
std::string ToBase64(std::string_view bytes);
/// Alphabet for addresses and names of files, without padding.
std::string ToBase64Url(std::string_view bytes);
/// Returns nothing if the text is no valid Base64.
std::optional<std::string> FromBase64(std::string_view text);

} // namespace Engine
