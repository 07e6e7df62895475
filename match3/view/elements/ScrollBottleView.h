#pragma once

#include "match3/view/elements/StateBasedCellObjectView.h"

namespace Puzzle::Match3 {

class PuzzlePieceView;

/// A scroll in a bottle. Where it brings a piece to a treasure map, that is seen in the open scroll.
class ScrollBottleView final : public StateBasedCellObjectView {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;

private:
    // --- what the designer sets
    Engine::Ref<PuzzlePieceView> puzzlePiece;
    float deathAudioDelay = 1.6f; // seconds from its death to the last sound
};

} // namespace Puzzle::Match3
