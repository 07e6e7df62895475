#include "spare/sdk/assets/ScenesLoader.h"

#include "engine/app/Application.h"
#include "engine/content/LoadScene.h"
#include "engine/scene/Scenes.h"

#include <algorithm>
#include <stdexcept>

namespace Dodi {

bool ScenesLoader::IsDone() const {
    return *loading == 0 &&
           std::ranges::none_of(leaving, [](auto& name) { return Engine::App().scenes.Find(name) != nullptr; });
}

void ScenesLoader::CheckState() const {
    if (!IsDone()) throw std::logic_error("Another action is in progress");
}

void ScenesLoader::LoadScenesAsync(const std::vector<std::string>& scenesNames) {
    CheckState();
    leaving.clear();
    *loading = static_cast<int>(scenesNames.size());
    for (const std::string& name : scenesNames) Engine::LoadScene(name, [left = loading](auto*) { --*left; });
}

void ScenesLoader::UnloadScenesAsync(const std::vector<std::string>& scenesNames) {
    CheckState();
    leaving.clear();
    for (const std::string& name : scenesNames)
        if (auto* scene = Engine::App().scenes.Find(name)) {
            leaving.push_back(name);
            Engine::App().scenes.Unload(*scene);
        }
}

} // namespace Dodi
