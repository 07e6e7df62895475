#pragma once

#include "match3/view/bonuses/BonusPieceView.h"
#include "match3/view/bonuses/LightningRays.h"

namespace Puzzle {
class ReleasableLock;
}

namespace Puzzle::Match3 {

/// A colour lightning holds all that it clears by a ray of light until it has them all. The player has to wait so long.
/// Two of them melt into one blow over the whole board.
class ColorLightningView final : public BonusPieceView {
public:
    void Tap() override {}
    void WindShake() override {}

    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnBeforeDestroy() override;
    void GoOff() override;
    void Fuse(const ICellObject& other, bool isFirstRole) override;

private:
    void Speak();
    void LockInput();
    void Shine(Match3::Color color);
    void FuseWithLightning(const ICellObject& other, bool isFirstRole);
    void Hold(const ICellObject& chip);
    void Exchange(const ICellObject& piece, const ICellObject& chip);
    void End();

    // --- what the designer sets
    Effect line, aura;
    std::vector<Base::Color> auraColors; // by that of the chips
    int chipActivateDelayMs = 60;        // until a chip that is struck begins to tremble
    Effect doubleBlast;                  // of two
    int doubleBlastDelayMs = 150;
    BoardShakeData doubleShake;
    ScreenLightningData screenFlash;

    LightningRays rays;
    Effect shownAura;
    bool isDoubled = false, hasSpoken = false, wasFused = false; // the last: by another piece
    std::shared_ptr<ReleasableLock> inputLock;
};

} // namespace Puzzle::Match3
