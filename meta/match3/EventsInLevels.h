#pragma once

#include "engine/app/Completion.h"
#include "engine/time/OwnRoutine.h"
#include "match3/session/BrixMetaGame.h"
#include "meta/match3/WinStreakManager.h"

namespace Dodi {

class FeaturesManager;

/// Adds to levels what events and the win streak bring: moves and boosters at the start, event pieces and tickets on
/// the board, what the player would lose, and steps before a restart.
class EventsInLevels : public virtual Puzzle::Match3::IBrixMetaGame {
public:
    int GetAdditionalMovesOnStart() const override;
    int GetReducedMovesOnStart() const override;
    std::vector<StartBoosterType> GetWinStreakBoosters() const override { return winStreak.GetBoosters(); }
    int GetWinStreakLevel() const override { return winStreak.GetStepIndex(); }
    std::vector<std::shared_ptr<Puzzle::ICellObjectData>> GetEventObjects() const override;
    bool IsEnableVantorre() const override;
    std::vector<Puzzle::Match3::LevelLoss> GetLosses() const override;
    void CheckRestartExtraSteps(std::function<void()> onCompleted) override;

protected:
    EventsInLevels(const FeaturesManager& features, const WinStreakManager& winStreak)
        : features(features), winStreak(winStreak) {}

private:
    const FeaturesManager& features;
    const WinStreakManager& winStreak;
    std::vector<Engine::Completion<>> restartCallbacks; // called when features have shown their steps
    Engine::OwnRoutine restarting;
};

} // namespace Dodi
