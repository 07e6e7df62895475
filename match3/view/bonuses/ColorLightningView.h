#pragma once

#include "match3/view/bonuses/BonusPieceView.h"
#include "match3/view/bonuses/LightningRays.h"

namespace Puzzle {
class ReleasableLock;
}

namespace Puzzle::Match3 {

class IColorLightningCellObject;

/// View of a colour lightning. It holds all pieces of a colour with rays before it destroys them, and locks the
/// player's input meanwhile. Two lightnings merge into one explosion over the whole board.
class ColorLightningView final : public BonusPieceView {
public:
    // Unlike other special pieces, a lightning reacts neither to taps nor to the wave after a fall.
    void Tap() override {}
    void WindShake() override {}

    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnBeforeDestroy() override;
    void GoOff() override;
    void Fuse(const ICellObject& other, bool isFirstRole) override;

private:
    const IColorLightningCellObject& Lightning() const;
    void PlayStrikeSound();
    void LockInput();
    void ShowAura(Match3::Color color);
    void FuseWithLightning(const ICellObject& other, bool isFirstRole);
    void Hold(const ICellObject& chip);
    void Exchange(const ICellObject& piece, const ICellObject& chip);
    void End();

    // --- fields of the template
    Effect line, aura;
    std::vector<Base::Color> auraColors; // by the colour of the pieces
    int chipActivateDelayMs = 60;        // from the ray to the trembling of the piece
    Effect doubleBlast;                  // of two lightnings
    int doubleBlastDelayMs = 150;
    BoardShakeData doubleShake;
    ScreenLightningData screenFlash;

    LightningRays rays;
    Effect shownAura;
    /// isDoubled: two lightnings have merged. wasFused: the player has moved another piece onto this one.
    bool isDoubled = false, isSoundPlayed = false, wasFused = false;
    std::shared_ptr<ReleasableLock> inputLock;
};

} // namespace Puzzle::Match3
