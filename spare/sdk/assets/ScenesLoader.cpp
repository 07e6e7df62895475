/*
 * Starts the loading or unloading of named scenes and refuses a new batch while one is under way.
 * Loads are tracked by a shared counter that their callbacks lower, unloads by the frame in which
 * they were requested.
 */
#include "spare/sdk/assets/ScenesLoader.h"

#include "engine/app/Application.h"
#include "engine/content/LoadScene.h"
#include "engine/scene/Scenes.h"
#include "engine/time/Clock.h"

#include <stdexcept>

namespace Dodi {

bool ScenesLoader::IsDone() const { return *loading == 0 && Engine::App().clock.FrameNumber() > goneAfter; }

void ScenesLoader::CheckState() const {
    if (!IsDone()) throw std::logic_error("Another action is in progress");
}

void ScenesLoader::LoadScenesAsync(const std::vector<std::string>& scenesNames) {
    // The full count is set before the first request, so a callback that runs at once still lowers
    // the right number.
    CheckState();
    *loading = static_cast<int>(scenesNames.size());
    // Each callback shares ownership of the counter and can therefore run after this loader is
    // destroyed.
    for (const std::string& name : scenesNames) Engine::LoadScene(name, [remaining = loading](auto*) { --*remaining; });
}

void ScenesLoader::UnloadScenesAsync(const std::vector<std::string>& scenesNames) {
    CheckState();
    for (const std::string& name : scenesNames)
        if (auto* scene = Engine::App().scenes.Find(name)) {
            Engine::App().scenes.Unload(*scene);
            // An unload in frame 10 makes IsDone() true from frame 11 on.
            goneAfter = Engine::App().clock.FrameNumber();
        }
}

} // namespace Dodi
