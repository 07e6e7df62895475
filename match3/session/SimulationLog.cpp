#include "match3/session/SimulationLog.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/time/Clock.h"
#include "puzzle/diagnostics/Debug.h"

namespace Puzzle::Match3 {

static std::string Line(std::string_view text) {
    return Base::Format("FId={0} {1}", Engine::App().clock.FrameNumber(), text);
}

SimulationLog::SimulationLog() {
    channels += Debug::OnLog.Subscribe([](std::string_view text) { Engine::Log::Message(Line(text)); });
    channels += Debug::OnWarning.Subscribe([](std::string_view text) { Engine::Log::Warning(Line(text)); });
    channels += Debug::OnError.Subscribe([](std::string_view text) { Engine::Log::Error(Line(text)); });
    channels +=
        Debug::OnException.Subscribe([](const std::exception& error) { Engine::Log::Error(Line(error.what())); });
}

} // namespace Puzzle::Match3
