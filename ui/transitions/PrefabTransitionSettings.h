#pragma once

#include "engine/content/AssetLoad.h"
#include "engine/content/Config.h"

#include <vector>

namespace Dodi {

/// The covers by the names under which the game asks for them: `configs/Records/PrefabTransitionSettings.json`
class PrefabTransitionSettings final : public Engine::Config {
public:
    struct PrefabTransitionSetting {
        std::string Key;
        Engine::AssetLink<Engine::SceneObject> PrefabRef; // none: the template "Transitions/<Key>"
        bool PrewarmOnLoad = false;                       // it is there before the player sees it first

        void Describe(Base::Fields& f) { FIELDS(f, Key, PrefabRef, PrewarmOnLoad); }
    };
    std::vector<PrefabTransitionSetting> settings;

    void Describe(Base::Fields& f) override { FIELDS(f, settings); }
};

} // namespace Dodi
