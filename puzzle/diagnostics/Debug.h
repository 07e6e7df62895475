#pragma once

#include "base/SharedSignal.h"

#include <exception>
#include <string_view>
#include <type_traits>

namespace Puzzle {

/// Log of the puzzle engine. Messages go to the handlers that the host has subscribed, and are dropped without any.
/// Thread-safe, as several games may run at once. A message that is expensive to build can be passed as a function,
/// which is only called if there is a handler:
///
///     Debug::Error([&] { return "Failed to attach " + name; });
class Debug {
public:
    using TextChannel = Base::SharedSignal<std::string_view>;
    using ExceptionChannel = Base::SharedSignal<const std::exception&>;

    static inline TextChannel OnLog, OnWarning, OnError;
    static inline ExceptionChannel OnException;

    template <class Text>
    static void Log(const Text& text) {
        Send(OnLog, text);
    }
    template <class Text>
    static void Warning(const Text& text) {
        Send(OnWarning, text);
    }
    template <class Text>
    static void Error(const Text& text) {
        Send(OnError, text);
    }
    static void Exception(const std::exception& error) { OnException.Raise(error); }

    /// Drops all handlers of all channels.
    static void Reset();

    /// Reports `message` as an error and throws it when `value` is false.
    static void Assert(bool value, const char* message) {
        if (!value) Fail(message);
    }

private:
    [[noreturn]] static void Fail(const char* message);

    template <class Text>
    static void Send(const TextChannel& channel, const Text& text) {
        if (!channel.HasHandlers()) return;
        if constexpr (std::is_invocable_v<const Text&>)
            channel.Raise(text());
        else
            channel.Raise(text);
    }
};

} // namespace Puzzle
