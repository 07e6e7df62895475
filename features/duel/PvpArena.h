#pragma once

#include "base/Lifetime.h"
#include "engine/time/Ask.h"
#include "engine/time/OwnRoutine.h"
#include "features/duel/PvpDuelWindow.h"
#include "features/duel/PvpFeature.h"

namespace Dodi {

class PvpShield;
class PvpSides;

/// Runs the duels in their window: finds an opponent, shows hits, winner and prizes, and begins the next duel.
class PvpArena final {
public:
    PvpArena(MainManager& game, PvpFeature& feature, const PvpConfig& config, PvpStorage& save, const PvpSides& sides,
             PvpShield& shield);

    Base::Signal<> InfoPressed;

    /// The result is true if the player leaves for a level.
    Engine::Ask<> Show();
    bool IsOpen() const { return window && window->IsActive(); }
    /// Returns why the event has ended during the last Show(), or None. A second call returns None.
    PvpFeature::FinishType TakeEnding() { return std::exchange(ending, PvpFeature::FinishType::None); }
    void ShowOnlineCount() const;
    void Close() { running.Stop(); }

private:
    struct WonPrizes {
        PvpPackRewardInfo prize;
        std::vector<PvpMilestone> chests; // reached so far
        int openedChestCount;             // number of those that were opened before
    };

    /// Returns a function that gives the remaining time of the duel as text.
    std::function<std::string()> TimeLeft() const;
    std::string DuelTimeText() const;
    /// Shows the state of the event. `wins` and `lives` may be those from before the end of a duel, because the player
    /// sees first how they change.
    void Fill(int wins, int lives);
    void Hide(PvpFeature::FinishType type = PvpFeature::FinishType::None);

    Engine::Routine Run();
    Engine::Routine Search();
    Engine::Routine PlayDamages(bool isOpen);
    Engine::Routine PlayFinish();
    Engine::Routine ShowPrizes(WonPrizes won, int wins);
    Engine::Ask<> OpenChest(const FeatureRewardPackConfig& pack, Engine::SceneObject& chest) const;
    Engine::Ask<> ShowPrizeWithMedal(const RewardInfo& prize) const;
    Engine::Routine PresentNextDuel(bool isWin, bool isAutomatic);

    MainManager& game;
    PvpFeature& feature;
    const PvpConfig& config;
    PvpStorage& save;
    const PvpSides& sides;
    PvpShield& shield;

    Engine::Ref<PvpDuelWindow> window;
    bool isSearchWanted = false;
    PvpFeature::FinishType ending = PvpFeature::FinishType::None;
    Engine::OwnRoutine running; // in a window that may outlive this object
    Base::Lifetime lifetime;
};

} // namespace Dodi
