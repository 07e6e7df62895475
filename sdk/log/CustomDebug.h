#pragma once

#include "base/Text.h"
#include "engine/app/Log.h"
#include "sdk/log/BuildInfo.h"

/// The log for those who make the game: only debug builds write it. What must be known of a player's device, too, goes
/// to Engine::Log. From any thread.
class CustomDebug {
public:
    /// Outside services take it as the sign to work in their test modes.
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

    /// These fill the places of a pattern, as Base::Format does.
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
