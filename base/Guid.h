#pragma once

#include <string>
#include <string_view>

namespace Base {

/// A name that nothing else has, as 36 characters: digits and small letters in groups of 8-4-4-4-12.
std::string NewGuid();

/// Whether the text has that form. Large letters are as good.
constexpr bool IsGuid(std::string_view text) {
    if (text.size() != 36) return false;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const char c = text[i];
        const bool isDigit = (c >= '0' && c <= '9') || (c >= 'a' && c <= 'f') || (c >= 'A' && c <= 'F');
        const bool isHyphen = i == 8 || i == 13 || i == 18 || i == 23;
        if (isHyphen ? c != '-' : !isDigit) return false;
    }
    return true;
}

} // namespace Base
