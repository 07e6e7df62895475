#pragma once

#include "match3/rules/finish/LevelFinishSequence.h"
#include "match3/screen/finish/CellFlights.h"
#include "match3/view/board/BoardComponentView.h"

#include <optional>

namespace Puzzle::Match3 {

class CellObjectView;

/// Lets the moves that are left fly from their counter to the board, where they become special pieces.
class LevelFinishSequenceView final : public BoardComponentView<ILevelFinishSequenceBoardComponent> {
public:
    void Describe(Base::Fields& f) override { FIELDS(f, move, flights); }

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnBeforeDestroy() override;

private:
    /// As long as the way is, where nobody says when it is to arrive.
    void Send(CellPosition cell, int movesLeft, std::optional<DeltaTime> duration = {});
    /// So that the piece has gone when the move arrives.
    void MakeRoom(const Cell& cell, DeltaTime duration);
    void Land(const ICellObject& piece) const;
    CellObjectView* Find(const ICellObject* piece) const;

    Engine::Ref<Engine::SceneObject> move; // what flies
    CellFlights flights;
};

} // namespace Puzzle::Match3
