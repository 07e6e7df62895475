#pragma once

#include "match3/rules/movement/Gravity.h"
#include "match3/view/board/BoardComponentView.h"

namespace Puzzle::Match3 {

/// When pieces have fallen and lie still, a wave runs out from where they came to rest, and what it passes sways.
class GravityBoardComponentView final : public BoardComponentView<IGravityBoardComponent> {
public:
    /// A piece has come to rest there.
    void AddLanded(const Cell& cell);

    void Describe(Base::Fields& f) override { FIELDS(f, leastPieces); }

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;

private:
    void StartWave();
    void Pass(const Cell& cell) const;

    int leastPieces = 3; // a single one makes no wave

    Base::Vector2 landed; // the sum of the places in which pieces came to rest since the last wave
    int count = 0;
    Base::Vector2 center;
    float radius = -1; // below 0: there is none
};

} // namespace Puzzle::Match3
