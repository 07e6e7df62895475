#pragma once

#include "base/Lifetime.h"
#include "features/duel/PvpFeature.h"

namespace Dodi {

class IPlayer;
class PvpPlayerWidget;

/// Shows both sides of the duel: before and after each level, and in other windows.
class PvpSides final {
public:
    PvpSides(MainManager& game, const PvpFeature& feature, const PvpConfig& config, const PvpStorage& save,
             const IPlayer& player)
        : player(player), game(game), feature(feature), config(config), save(save) {}

    const IPlayer& player;

    struct Scores {
        int player, opponent;
    };
    Scores CurrentScores() const { return {feature.Duel.PlayerScore(), feature.Duel.OpponentScore()}; }
    /// Each side's health is what the score of the other side has left of it.
    void Show(PvpPlayerWidget& left, PvpPlayerWidget& right, Scores scores) const;

    // --- around a level

    void ShowVersus(std::function<void()> done) const;
    void ShowStanding(Engine::SceneObject& parent) const;

private:
    MainManager& game;
    const PvpFeature& feature;
    const PvpConfig& config;
    const PvpStorage& save;
    Base::Lifetime lifetime;
};

} // namespace Dodi
