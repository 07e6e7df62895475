#pragma once

#include "match3/rules/movement/Gravity.h"
#include "match3/view/board/BoardComponentView.h"

namespace Puzzle::Match3 {

/// When all pieces have stopped falling, a wave spreads from where they landed, and pieces that it passes sway.
class GravityBoardComponentView final : public BoardComponentView<IGravityBoardComponent> {
public:
    /// Called when a piece has landed in a cell.
    void AddLanded(const Cell& cell);

    void Describe(Base::Fields& f) override { FIELDS(f, leastPieces); }

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;

private:
    void StartWave();
    void SwayPieceIn(const Cell& cell) const;

    int leastPieces = 3; // fewer landed pieces start no wave

    Base::Vector2 landedSum; // of the cells in which pieces have landed since the last wave
    int landedCount = 0;
    Base::Vector2 center;
    float radius = -1; // of the wave, in cells; below 0: no wave
};

} // namespace Puzzle::Match3
