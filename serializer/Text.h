#pragma once

#include <string>

namespace OrderedSerializer {

/// Puts U+FFFD in the place of everything that is not UTF-8.
void ReplaceMalformed(std::string& text);

/// A UTF-16 unit as UTF-8.
std::string Character(char16_t unit);

} // namespace OrderedSerializer
