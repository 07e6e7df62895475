#include "match3/session/SimulationLog.h"

#include "engine/app/Log.h"
#include "puzzle/diagnostics/Debug.h"

namespace Puzzle::Match3 {

SimulationLog::SimulationLog() {
    channels += Debug::OnWarning.Subscribe(Engine::Log::Warning);
    channels += Debug::OnError.Subscribe(Engine::Log::Error);
    channels += Debug::OnException.Subscribe(
        [](const std::exception& error) { Engine::Log::Error(std::string("In the simulation: ") + error.what()); });
}

} // namespace Puzzle::Match3
