#pragma once

#include "base/EnumNames.h"

namespace Modules::General {

/// How the start of a service ended.
enum class InitializationStatus { None, Success, Failed, Warning, Skipped };
ENUM_NAMES(InitializationStatus, None, Success, Failed, Warning, Skipped);

} // namespace Modules::General
