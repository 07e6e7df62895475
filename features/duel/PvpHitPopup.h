#pragma once

#include "features/duel/PvpSides.h"

namespace Dodi {

class PvpShield;

/// Shows a popup at home or in a level when the opponent has scored, as soon as nothing else is going on. Several hits
/// in a short time are shown together.
class PvpHitPopup final {
public:
    PvpHitPopup(MainManager& game, PvpFeature& feature, const PvpStorage& save, const PvpSides& sides,
                PvpShield& shield);

    /// Raised when the popup has closed.
    Base::Signal<> PopupClosed;

    /// Called each frame. `isArenaOpen`: the window of the duel is open, and shows the hits itself.
    void Update(bool isArenaOpen);
    /// True while a hit waits until the popup can be shown.
    bool HasPendingHit() const { return scoresBefore.has_value(); }
    /// Set while the player can make moves in a level. Before and after that, other windows may be open.
    void SetPlaying(bool value) { isPlaying = value; }

private:
    bool CanShowPopup() const;
    void ShowPopup(PvpSides::Scores scores);

    MainManager& game;
    PvpFeature& feature;
    const PvpStorage& save;
    const PvpSides& sides;
    PvpShield& shield;

    std::optional<PvpSides::Scores> scoresBefore; // scores before the first hit that was not shown
    bool wasDelayed = false;                      // the hit could not be shown at once
    bool isPlaying = false;
    Base::Connection hits;
    Base::Lifetime lifetime;
};

} // namespace Dodi
