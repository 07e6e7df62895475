#pragma once

#include <string>
#include <string_view>

namespace Base {

/// Shortens a text from outside for the log: servers may send whole pages where a word was expected.
inline std::string Shorten(std::string_view text, std::size_t maxBytes = 1000) {
    if (text.size() <= maxBytes) return std::string(text);
    while (maxBytes > 0 && (text[maxBytes] & 0xC0) == 0x80) --maxBytes; // do not cut a UTF-8 character in two
    return std::string(text.substr(0, maxBytes)) + "…";
}

} // namespace Base
