#pragma once

#include "features/duel/DuelScreens.h"
#include "features/duel/PvpArena.h"
#include "features/duel/PvpHitPopup.h"
#include "features/duel/PvpShield.h"
#include "features/duel/PvpSides.h"

namespace Dodi {

/// Shows the duels at home: news about them, and everything behind the shield beside the room.
class PvpScreens final : DuelScreens {
public:
    PvpScreens(MainManager& game, PvpFeature& feature, EventButton& button, const PvpConfig& config, PvpStorage& save);

    /// Called each frame.
    void Update();
    /// Called when the event has gone.
    void Close();

    // --- at home

    PvpShield& Shield() { return shield; }
    /// Called when the player presses the shield.
    void Touched();
    /// Shows what the player has to know now, if there is anything.
    void ShowNews(Engine::Completion<Shown> done);

    // --- in levels

    PvpHitPopup& HitPopup() { return hitPopup; }
    const PvpSides& Sides() const { return sides; }

private:
    void ShowOnlineCount();
    bool HasToWait() const;

    /// Shows the announcement of the event, its duels, and how it has ended.
    Engine::Routine ShowEventWindows() override;
    bool IsAnnouncementDue() const;
    /// True if something has to be shown without a touch.
    bool HasNews() const;
    /// Returns whether the player wants to play.
    Engine::Ask<> Announce();
    void ShowRules(std::function<void()> onClosed = {}) const;
    Engine::Ask<> ShowFinish(PvpFeature::FinishType type);

    PvpFeature& feature;
    const PvpConfig& config;
    PvpStorage& save;

    PvpShield shield;
    PvpSides sides{game, feature, config, save, player};
    PvpArena arena{game, feature, config, save, sides, shield};
    PvpHitPopup hitPopup{game, feature, save, sides, shield};
    std::optional<double> newsTime; // when to show news, if the player has time; none = no news
    bool wasOnline = false;         // whether the windows show the number of others online
    Base::Connections events;
};

} // namespace Dodi
