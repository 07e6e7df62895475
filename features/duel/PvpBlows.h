#pragma once

#include "features/duel/PvpSides.h"

namespace Dodi {

class PvpShield;

/// Tells players at home or in a level that the opponent has scored, as soon as it does not disturb. Several hits in a
/// short time are shown together.
class PvpBlows final {
public:
    PvpBlows(MainManager& game, PvpFeature& feature, const PvpStorage& save, const PvpSides& sides, PvpShield& shield);

    /// Raised when the popup has closed.
    Base::Signal<> Told;

    /// Called each frame. `isDuelSeen`: the window of the duel is open, and shows the hits itself.
    void Update(bool isDuelSeen);
    /// True while a hit waits until the popup can be shown.
    bool AreToCome() const { return before.has_value(); }
    /// Set while the player can make moves in a level. Before and after that, other windows may be open.
    void SetPlaying(bool value) { isPlaying = value; }

private:
    bool MayDisturb() const;
    void Tell(PvpSides::Scores scores);

    MainManager& game;
    PvpFeature& feature;
    const PvpStorage& save;
    const PvpSides& sides;
    PvpShield& shield;

    std::optional<PvpSides::Scores> before; // scores before the first hit that was not shown
    bool isLate = false;                    // the hit could not be shown at once
    bool isPlaying = false;
    Base::Connection hits;
    Base::Lifetime lifetime;
};

} // namespace Dodi
