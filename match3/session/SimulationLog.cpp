/*
 * Forwards the simulation's Debug signals to the engine's log, one line at a time and stamped with
 * the frame number, so that lines from several threads can be matched to frames.
 */
#include "match3/session/SimulationLog.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/time/Clock.h"
#include "puzzle/diagnostics/Debug.h"

namespace Puzzle::Match3 {

SimulationLog::SimulationLog() {
    // Held apart from the other connections, so that it can be cut alone.
    messages = Debug::OnLog.Subscribe([this](std::string_view text) { Write(Engine::Log::Message, text); });
    problems += Debug::OnWarning.Subscribe([this](std::string_view text) { Write(Engine::Log::Warning, text); });
    problems += Debug::OnError.Subscribe([this](std::string_view text) { Write(Engine::Log::Error, text); });
    problems +=
        Debug::OnException.Subscribe([this](const std::exception& error) { Write(Engine::Log::Error, error.what()); });
}

void SimulationLog::Write(void (*write)(std::string_view), std::string_view text) {
    // The mutex is recursive: a message raised on the same thread while a line is being written
    // does not deadlock.
    const std::lock_guard lock(mutex);
    write(Base::Format("FId={0} {1}", Engine::App().clock.FrameNumber(), text));
}

} // namespace Puzzle::Match3
