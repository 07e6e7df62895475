#pragma once

#include "online/configs/FeatureConfig.h"
#include "ui/states/GameState.h"

namespace Dodi {

/// What covers the way into a level and back: templates "Transitions/<id>".
class Match3SchemeTransitionsConfig final : public ZephOnline::RemoteConfigWithInstance<Match3SchemeTransitionsConfig> {
public:
    struct ForcedLoaderByLevel {
        std::int32_t levelNumber = 0;
        std::string loaderId;
        void Describe(Base::Fields& f) { FIELDS(f, levelNumber, loaderId); }
    };
    std::vector<ForcedLoaderByLevel> ForcedLoaders;
    std::vector<std::string> RandomLoaders;

    /// Any of them, unless this level has its own. Empty when there is none.
    std::string ChooseLoader(int levelNumber) const;
    void Describe(Base::Fields& f) override;
};

/// For the way between two states of the game. Empty when it doesn't lead into a level or out of one.
std::string ChooseLevelCover(GameState from, GameState to, int levelNumber);

} // namespace Dodi
