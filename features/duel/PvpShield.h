#pragma once

#include "features/common/EventButton.h"
#include "features/duel/PvpEvent.h"

namespace Dodi {

class PvpFeature;

/// The button of the duels beside the room: a shield that breaks while the opponent is ahead, and heals when the player
/// has caught up.
class PvpShield final {
public:
    PvpShield(MainManager& game, PvpFeature& feature, EventButton& button, const PvpConfig& config, PvpStorage& save);

    /// Each frame. A blow that he is about to see in a window needs no word beside the shield.
    void Update(bool isBlowToCome);
    /// With what has happened since he was here last, also when that has decided the duel.
    void ComeHome();
    void Refresh();
    void Close();

    /// A level has brought some, or the duel is decided.
    bool HasPointsToShow(int points) const;
    /// What a level has brought flies to the shield.
    void PlayPoints(int points, Engine::Completion<> done);

    /// The player has seen the blows: the badge goes.
    void HitsAreSeen();
    /// He knows what the badge means.
    void HitIsTold() { isHitTold = true; }
    /// As the duel stands, while a window lies over it: nobody sees or hears it.
    void ShowAtOnce();
    void Heal() { SetBroken(false, true); }

private:
    /// The opponent is ahead, or has won.
    bool IsBehind() const;
    std::string TimeLeft() const;
    void TakeHit();
    /// Answers how long it takes.
    float SetBroken(bool value, bool isAtOnce = false);
    Engine::Routine FlyPoints(int points);

    MainManager& game;
    PvpFeature& feature;
    EventButton& button;
    const PvpConfig& config;
    PvpStorage& save;
    PvpState shownState = PvpState::None;
    /// None until it has shown a duel: whatever comes then is seen as something new.
    std::optional<bool> isBroken;
    bool wasHit = false;    // since he came home last, and has not looked
    bool isHitTold = false; // once is enough
    double breaksAt = 0;    // with the blow that he sees; 0: there is none
    Base::Connection hits;
    Base::Lifetime lifetime;
};

} // namespace Dodi
