#pragma once

#include "features/common/EventButton.h"
#include "features/duel/PvpEvent.h"

namespace Dodi {

class PvpFeature;

/// Button of the duels at home: a shield that breaks while the opponent is ahead, and heals when the player has caught
/// up.
class PvpShield final {
public:
    PvpShield(MainManager& game, PvpFeature& feature, EventButton& button, const PvpConfig& config, PvpStorage& save);

    /// Called each frame. `isPopupPending`: a popup will tell the player about the hit, so the shield need not.
    void Update(bool isPopupPending);
    /// Updates the shield with everything that has happened since the player was last at home.
    void OnHomeEntered();
    void Refresh();

    /// True if a level has brought points, or the duel is decided.
    bool HasPointsToShow(int points) const;
    /// Shows how the points of a level fly to the shield.
    void PlayPoints(int points, Engine::Completion<> done);

    /// Removes the badge, because the player has seen the hits.
    void MarkHitsSeen();
    /// The player knows what the badge means: no tooltip is needed.
    void MarkHitExplained() { isHitExplained = true; }
    /// Shows the current state without animation and sound, because a window covers the shield.
    void ShowAtOnce();
    void Heal() { SetBroken(false, true); }

private:
    /// Remembers that the player knows all hits so far. Returns true if there were new ones.
    bool RecordHits();
    /// True if the opponent is ahead, or has won.
    bool IsBehind() const;
    std::string TimeLeft() const;
    void TakeHit();
    /// Returns how long the animation takes, in seconds.
    float SetBroken(bool value, bool isAtOnce = false);
    Engine::Routine FlyPoints(int points);

    MainManager& game;
    PvpFeature& feature;
    EventButton& button;
    const PvpConfig& config;
    PvpStorage& save;
    PvpState shownState = PvpState::None;
    /// Which picture the shield shows. Empty = unknown: the next SetBroken() changes the picture in any case.
    std::optional<bool> isBroken;
    bool wasHit = false;         // by the opponent, and the player has not looked since
    bool isHitExplained = false; // the tooltip is shown only once
    double breakTime = 0;        // time at which the shield breaks; 0 = never
    Base::Connection hits;
    Base::Lifetime lifetime;
};

} // namespace Dodi
