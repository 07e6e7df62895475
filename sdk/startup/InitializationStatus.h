#pragma once

#include "base/EnumNames.h"

namespace Modules::General {

/// Result of a service's start.
enum class InitializationStatus { None, Success, Failed, Warning, Skipped };
ENUM_NAMES(InitializationStatus, None, Success, Failed, Warning, Skipped);

} // namespace Modules::General
