#pragma once

#include "match3/view/elements/StateBasedCellObjectView.h"

namespace Puzzle::Match3 {

class PuzzlePieceView;

/// A scroll in a bottle. On its way to a treasure map it is open, and shows the piece that it brings. One that no goal
/// wants is put away before the player's eyes.
class ScrollBottleView final : public StateBasedCellObjectView {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    MeshAnimation DamageAnimation() const override;
    void FatalDamageReceived() override;
    void CountArrival() override {} // it is counted, without a sound, when it goes

private:
    void BringPiece(const PuzzlePieceView& place);

    // --- what the designer sets
    Engine::Ref<PuzzlePieceView> puzzlePiece;
    Engine::Ref<Engine::SpriteRenderer> pieceShade;                    // below that
    Base::Curve collectShadowAlpha{{{0, 0.5f}, {0.8f, 0.4f}, {1, 0}}}; // over the flight
    float deathDelay = 2.66f, deathAudioDelay = 1.6f; // seconds from its death until it goes, and to the last sound

    DeltaTime flown, flightTime; // while it brings a piece
};

} // namespace Puzzle::Match3
