#pragma once

#include "engine/content/AssetLoad.h"
#include "engine/content/Config.h"

#include <vector>

namespace Dodi {

/// Covers by the names that the game uses for them: `configs/Records/PrefabTransitionSettings.json`
class PrefabTransitionSettings final : public Engine::Config {
public:
    struct PrefabTransitionSetting {
        std::string Key;
        Engine::AssetLink<Engine::SceneObject> PrefabRef; // none: the template "Transitions/<Key>"
        bool PrewarmOnLoad = false;                       // loaded before the player sees it for the first time

        void Describe(Base::Fields& f) { FIELDS(f, Key, PrefabRef, PrewarmOnLoad); }
    };
    std::vector<PrefabTransitionSetting> settings;

    void Describe(Base::Fields& f) override { FIELDS(f, settings); }
};

} // namespace Dodi
