/*
 * Writes each message to the standard error output on the calling thread, then passes copies to
 * the main thread, where Written() tells the handlers.
 */
#include "engine/app/Log.h"

#include "base/ErrorText.h"
#include "engine/app/MainThread.h"

#include <cstdio>

namespace Engine::Log {

namespace {

// Indexed by LogKind, in its order.
constexpr std::string_view Labels[] = {"", "Warning: ", "Error: ", "Exception: "};

void Write(LogKind kind, std::string_view text, std::string_view where) {
    const std::string_view label = Labels[static_cast<int>(kind)];
    std::fprintf(stderr, "%.*s%.*s%s%.*s\n", int(label.size()), label.data(), int(text.size()), text.data(),
                 where.empty() ? "" : ", in ", int(where.size()), where.data());
    // The views may be gone when the call runs in the next frame, so it owns strings.
    OnMainThread([kind, text = std::string(text), where = std::string(where)] {
        // Drops what a handler throws: logging it would raise this signal again, perhaps without
        // end.
        Written().RaiseGuarded([] {}, kind, text, where);
    });
}

} // namespace

void Message(std::string_view text) { Write(LogKind::Message, text, {}); }
void Warning(std::string_view text) { Write(LogKind::Warning, text, {}); }
void Error(std::string_view text) { Write(LogKind::Error, text, {}); }

void Exception(std::string_view where) { Write(LogKind::Exception, Base::ErrorText(), where); }

Base::Signal<LogKind, const std::string&, const std::string&>& Written() {
    static Base::Signal<LogKind, const std::string&, const std::string&> written;
    return written;
}

} // namespace Engine::Log
