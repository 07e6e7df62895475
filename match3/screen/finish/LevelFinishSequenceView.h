#pragma once

#include "match3/rules/finish/LevelFinishSequence.h"
#include "match3/screen/finish/CellFlights.h"
#include "match3/view/board/BoardComponentView.h"

#include <optional>

namespace Puzzle::Match3 {

class CellObjectView;

/// Celebration of a won level: the moves that are left fly from their counter to the board, where they turn into bonus
/// pieces.
class LevelFinishSequenceView final : public BoardComponentView<ILevelFinishSequenceBoardComponent> {
public:
    void Describe(Base::Fields& f) override { FIELDS(f, move, flights); }

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnBeforeDestroy() override;

private:
    /// Lets a move fly to a cell. Without `duration`, the time depends on the distance.
    void SendMove(CellPosition cell, int movesLeft, std::optional<DeltaTime> duration = {});
    /// Lets the piece in the cell disappear, so that it is gone when the move arrives.
    void HidePiece(const Cell& cell, DeltaTime duration);
    void PlayLanding(const ICellObject& piece) const;
    CellObjectView* Find(const ICellObject* piece) const;

    Engine::Ref<Engine::SceneObject> move; // template of a flying move
    CellFlights flights;
};

} // namespace Puzzle::Match3
