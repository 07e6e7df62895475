#pragma once

#include "online/configs/FeatureConfig.h"
#include "ui/states/GameState.h"

namespace Dodi {

/// Covers for the way into a level and back. Their ids name templates "Transitions/<id>".
class Match3SchemeTransitionsConfig final : public ZephOnline::RemoteConfigWithInstance<Match3SchemeTransitionsConfig> {
public:
    struct ForcedLoaderByLevel {
        std::int32_t levelNumber = 0;
        std::string loaderId;
        void Describe(Base::Fields& f) { FIELDS(f, levelNumber, loaderId); }
    };
    std::vector<ForcedLoaderByLevel> ForcedLoaders;
    std::vector<std::string> RandomLoaders;

    /// Returns the cover that is set for this level, or a random one. Empty if there is none.
    std::string ChooseLoader(int levelNumber) const;
    void Describe(Base::Fields& f) override;
};

/// Returns the cover between two states of the game. Empty unless one of them is a level.
std::string ChooseLevelCover(GameState from, GameState to, int levelNumber);

} // namespace Dodi
