#pragma once

#include <string>
#include <string_view>

namespace Base {

/// Shortens a text from outside for the log: servers may send whole pages where a word was expected. `most` is in
/// bytes.
inline std::string Shorten(std::string_view text, std::size_t most = 1000) {
    if (text.size() <= most) return std::string(text);
    while (most > 0 && (text[most] & 0xC0) == 0x80) --most; // do not cut a UTF-8 character in two
    return std::string(text.substr(0, most)) + "…";
}

} // namespace Base
