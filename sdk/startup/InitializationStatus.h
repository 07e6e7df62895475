#pragma once

namespace Modules::General {

/// How the start of a service ended.
enum class InitializationStatus { None, Success, Failed, Warning, Skipped };

} // namespace Modules::General
