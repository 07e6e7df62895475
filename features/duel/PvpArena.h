#pragma once

#include "base/Lifetime.h"
#include "engine/time/Ask.h"
#include "engine/time/OwnRoutine.h"
#include "features/duel/PvpDuelWindow.h"
#include "features/duel/PvpFeature.h"

namespace Dodi {

class PvpShield;
class PvpSides;

/// The duels in their window, for as long as that is open: an opponent is found, blows fall, somebody wins, and the
/// next one comes.
class PvpArena final {
public:
    PvpArena(MainManager& game, PvpFeature& feature, const PvpConfig& config, PvpStorage& save, const PvpSides& sides,
             PvpShield& shield);

    Base::Signal<> InfoPressed;

    /// Answers when the player goes to play levels.
    Engine::Ask<bool> Show();
    bool IsSeen() const { return window && window->IsActive(); }
    /// Why there was no other duel, if there was none.
    PvpFeature::FinishType TakeEnding() { return std::exchange(ending, PvpFeature::FinishType::None); }
    void ShowOnlineCount() const;
    void Close() { running.Stop(); }

private:
    struct Won {
        PvpPackRewardInfo prize;
        std::vector<PvpMilestone> chests; // that were reached so far,
        int knownChests;                  // and those of them that he has opened before
    };

    /// For this duel.
    std::function<std::string()> TimeLeft() const;
    void Fill(int wins, int lives);
    void Hide(PvpFeature::FinishType type = PvpFeature::FinishType::None);

    Engine::Routine Run();
    Engine::Routine Search();
    Engine::Routine PlayDamages(bool isOpen);
    Engine::Routine PlayFinish();
    Engine::Routine HandOut(Won won, int wins);
    Engine::Ask<> OpenChest(const FeatureRewardPackConfig& pack, Engine::SceneObject& chest) const;
    Engine::Ask<> HandOutWithMedal(const RewardInfo& prize) const;
    Engine::Routine BringNext(bool isWin, bool isAutomatic);

    MainManager& game;
    PvpFeature& feature;
    const PvpConfig& config;
    PvpStorage& save;
    const PvpSides& sides;
    PvpShield& shield;

    Engine::Ref<PvpDuelWindow> window;
    bool isSearchWanted = false;
    PvpFeature::FinishType ending = PvpFeature::FinishType::None;
    Engine::OwnRoutine running; // in a window that may outlive us
    Base::Lifetime lifetime;
};

} // namespace Dodi
