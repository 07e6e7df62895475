#pragma once

#include <string>

namespace Modules::General {

/// An identifier that nobody else has: 36 characters, with small letters.
std::string NewGuid();

} // namespace Modules::General
