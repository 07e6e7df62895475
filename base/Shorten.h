#pragma once

#include <string>
#include <string_view>

namespace Base {

/// So much of a text that nobody has written for the log: servers send pages where a word was expected.
inline std::string Shorten(std::string_view text, std::size_t most = 1000) {
    if (text.size() <= most) return std::string(text);
    while (most > 0 && (text[most] & 0xC0) == 0x80) --most; // not within a letter
    return std::string(text.substr(0, most)) + "…";
}

} // namespace Base
