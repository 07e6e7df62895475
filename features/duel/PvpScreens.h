#pragma once

#include "features/duel/DuelScreens.h"
#include "features/duel/PvpArena.h"
#include "features/duel/PvpBlows.h"
#include "features/duel/PvpShield.h"
#include "features/duel/PvpSides.h"

namespace Dodi {

/// Shows the duels: what the player hears of them at home, and the way behind the shield beside the room.
class PvpScreens final : DuelScreens {
public:
    PvpScreens(MainManager& game, PvpFeature& feature, EventButton& button, const PvpConfig& config, PvpStorage& save);

    /// Each frame.
    void Update();
    /// The event is gone.
    void Close();

    // --- at home

    PvpShield& Shield() { return shield; }
    /// The player wants to see the duels.
    void Touched();
    /// What the player has to know now, if anything.
    void ShowNews(Engine::Completion<Shown> done);

    // --- in levels

    PvpBlows& Blows() { return blows; }
    const PvpSides& Sides() const { return sides; }

private:
    void ShowOnlineCount();
    bool HasToWait() const;

    /// The announcement of the event, its duels, and how it has ended.
    Engine::Routine PlayOn() override;
    bool IsAnnouncementDue() const;
    /// There is something that he should see by itself.
    bool HasNews() const;
    /// Whether he wants to play.
    Engine::Ask<bool> Announce();
    void ShowRules(std::function<void()> onClosed = {}) const;
    Engine::Ask<bool> ShowFinish(PvpFeature::FinishType type);

    PvpFeature& feature;
    const PvpConfig& config;
    PvpStorage& save;

    PvpShield shield;
    PvpSides sides{game, feature, config, save, player};
    PvpArena arena{game, feature, config, save, sides, shield};
    PvpBlows blows{game, feature, save, sides, shield};
    std::optional<double> newsAt; // from then on, when the player has time
    bool wasOnline = false;       // the windows say so
    Base::Connections events;
};

} // namespace Dodi
