#pragma once

#include "base/Signal.h"

#include <string>
#include <string_view>

namespace Engine {

enum class LogKind { Message, Warning, Error, Exception };

/// What the program has to say, from any thread. Every line is written to the standard error output; listeners get it
/// as well, on the main thread.
namespace Log {

void Message(std::string_view text);
void Warning(std::string_view text);
void Error(std::string_view text);

/// Reports the exception that is being handled. `where` tells what it interrupted.
void Exception(std::string_view where);

/// Kind, text and, for exceptions, where it happened.
Base::Signal<LogKind, const std::string&, const std::string&>& Written();

} // namespace Log

/// Calls `act`; an exception is logged and goes no further.
template <class Act>
void Guarded(std::string_view where, Act&& act) {
    try {
        act();
    } catch (...) {
        Log::Exception(where);
    }
}

/// `what` is what it does and `whose` the name of the object: the text costs nothing while all goes well.
template <class Act>
void Guarded(std::string_view what, const std::string& whose, Act&& act) {
    try {
        act();
    } catch (...) {
        Log::Exception(std::string(what) + " '" + whose + "'");
    }
}

} // namespace Engine
