#pragma once

#include "features/duel/PvpSides.h"

namespace Dodi {

class PvpShield;

/// Tells the player at home and in his levels that the opponent has hit him, as soon as that does not disturb him.
/// Blows that follow each other closely are told together.
class PvpBlows final {
public:
    PvpBlows(MainManager& game, PvpFeature& feature, const PvpStorage& save, const PvpSides& sides, PvpShield& shield);

    /// He has seen it, and the popup is gone.
    Base::Signal<> Told;

    /// Each frame. Who looks at the duel sees them there.
    void Update(bool isDuelSeen);
    bool AreToCome() const { return before.has_value(); }
    /// Levels have other things to show before he plays and after that.
    void SetPlaying(bool value) { isPlaying = value; }

private:
    bool MayDisturb() const;
    void Tell(PvpSides::Scores scores);

    MainManager& game;
    PvpFeature& feature;
    const PvpStorage& save;
    const PvpSides& sides;
    PvpShield& shield;

    std::optional<PvpSides::Scores> before; // the first blow of which he does not know
    bool isLate = false;                    // it could not be told at once
    bool isPlaying = false;
    Base::Connection hits;
    Base::Lifetime lifetime;
};

} // namespace Dodi
