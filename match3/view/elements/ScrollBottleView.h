#pragma once

#include "match3/view/elements/StateBasedCellObjectView.h"

namespace Puzzle::Match3 {

class PuzzlePieceView;

/// View of a scroll in a bottle. On its way to a treasure map the scroll is open and shows the part of the map that it
/// brings. If no goal wants it, it plays the clip "leave".
class ScrollBottleView final : public StateBasedCellObjectView {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    MeshAnimation DamageAnimation() const override;
    void FatalDamageReceived() override;

private:
    void BringPiece(const PuzzlePieceView& mapPiece);

    // --- fields of the template
    Engine::Ref<PuzzlePieceView> puzzlePiece;
    Engine::Ref<Engine::SpriteRenderer> pieceShade;                    // shadow of `puzzlePiece`
    Base::Curve collectShadowAlpha{{{0, 0.5f}, {0.8f, 0.4f}, {1, 0}}}; // over the flight
    /// Seconds from the clip "leave" to the end of the view, and from the death of the element to the last sound.
    float deathDelay = 2.66f, deathAudioDelay = 1.6f;

    DeltaTime flown, flightTime; // flight to the goal
};

} // namespace Puzzle::Match3
