#pragma once

#include "match3/view/bonuses/BonusPieceView.h"
#include "match3/view/bonuses/LightningRays.h"

namespace Puzzle::Match3 {

/// A colour lightning holds all that it clears by a ray of light until it has them all.
class ColorLightningView final : public BonusPieceView {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnBeforeDestroy() override;
    void GoOff() override;
    void Fuse(const ICellObject& other, bool isFirstRole) override;

private:
    void Hold(const ICellObject& chip);
    void Exchange(const ICellObject& piece, const ICellObject& chip);
    void LetGo();

    Effect line, aura, burst;
    LightningRays rays;
    Effect shownAura;
};

} // namespace Puzzle::Match3
