#pragma once

#include <string>

namespace Base {

/// A name that nothing else has, as 36 characters: digits and small letters in groups of 8-4-4-4-12.
std::string NewGuid();

} // namespace Base
