#pragma once

#include "base/Text.h"
#include "engine/app/Log.h"
#include "sdk/log/BuildInfo.h"

/// Log for developers: does nothing in release builds. Messages that are needed from players' devices go to Engine::Log
/// instead. Thread-safe.
class CustomDebug {
public:
    /// Whether messages are written. Other code that only serves developers checks this, too.
    static constexpr bool Enable() { return Modules::General::BuildInfo::IsDebugBuild; }

    static void Log(std::string_view message) {
        if (Enable()) Engine::Log::Message(message);
    }
    static void LogWarning(std::string_view message) {
        if (Enable()) Engine::Log::Warning(message);
    }
    static void LogError(std::string_view message) {
        if (Enable()) Engine::Log::Error(message);
    }

    /// The next three fill placeholders, as Base::Format() does.
    template <class... Arguments>
    static void LogFormat(std::string_view pattern, const Arguments&... arguments) {
        if (Enable()) Log(Base::Format(pattern, arguments...));
    }
    template <class... Arguments>
    static void LogWarningFormat(std::string_view pattern, const Arguments&... arguments) {
        if (Enable()) LogWarning(Base::Format(pattern, arguments...));
    }
    template <class... Arguments>
    static void LogErrorFormat(std::string_view pattern, const Arguments&... arguments) {
        if (Enable()) LogError(Base::Format(pattern, arguments...));
    }
};
