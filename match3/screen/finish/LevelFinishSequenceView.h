#pragma once

#include "match3/rules/finish/LevelFinishSequence.h"
#include "match3/screen/finish/CellFlights.h"
#include "match3/view/board/BoardComponentView.h"

namespace Puzzle::Match3 {

/// Lets the moves that are left fly from their counter to the board, where they become special pieces.
class LevelFinishSequenceView final : public BoardComponentView<ILevelFinishSequenceBoardComponent> {
public:
    void Describe(Base::Fields& f) override { f("trail", trail)("flights", flights); }

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnBeforeDestroy() override;

private:
    void Send(const Cell& cell, int movesLeft, DeltaTime duration);

    Engine::Ref<Engine::SceneObject> trail;
    CellFlights flights;
};

} // namespace Puzzle::Match3
