#pragma once

#include "base/Signal.h"

#include <string>
#include <string_view>

namespace Engine {

enum class LogKind { Message, Warning, Error, Exception };

// Thread-safe. Each message is written to the standard error output and raised by Written().
namespace Log {

void Message(std::string_view text);
void Warning(std::string_view text);
void Error(std::string_view text);

/// Logs the exception that is being handled; must be called inside a catch block. `where` says what the exception has
/// interrupted.
void Exception(std::string_view where);

/// Raised on the main thread for each message: kind, text and, for exceptions, what they have interrupted.
Base::Signal<LogKind, const std::string&, const std::string&>& Written();

} // namespace Log

/// Calls `work`, and logs an exception instead of passing it on.
template <class Work>
void Guarded(std::string_view where, Work&& work) {
    try {
        work();
    } catch (...) {
        Log::Exception(where);
    }
}

/// Guarded() for frequent calls: `what` (such as "the layout of") and `objectName` are only joined if there is an
/// exception.
template <class Work>
void Guarded(std::string_view what, const std::string& objectName, Work&& work) {
    try {
        work();
    } catch (...) {
        Log::Exception(std::string(what) + " '" + objectName + "'");
    }
}

} // namespace Engine
