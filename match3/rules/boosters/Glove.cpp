/*
 * Swaps two pieces in stages. ActivateBooster() checks the pair and schedules Exchange(), which
 * looks the pieces up again and moves them visually; the cells trade their pieces only when the
 * second one arrives. Finish(false) reports an attempt that was given up, Finish(true) a completed
 * swap.
 */
#include "match3/rules/boosters/Glove.h"

#include "match3/rules/movement/Direction.h"
#include "match3/rules/movement/Mass.h"
#include "puzzle/diagnostics/Debug.h"

namespace Puzzle::Match3 {

namespace {

ICellObject* PieceIn(Cell* cell) {
    auto* mass = cell ? cell->FindObjectComponent<IMassCellObjectComponent>() : nullptr;
    return mass ? mass->Owner() : nullptr;
}

/// Whether two pieces can be swapped. Both must be movable.
bool CanExchange(ICellObject* first, ICellObject* second) {
    const auto isMovable = [](ICellObject* piece) { return piece && piece->GetComponent<IMoveCellObjectComponent>(); };
    // The null checks must come before Cell::CanSwap(), which takes references.
    return first != second && isMovable(first) && isMovable(second) && Cell::CanSwap(*first, *second);
}

} // namespace

void IGloveBoosterBoardComponent::ActivateBooster(CellPosition from, CellPosition to) {
    Debug::Log("Glove booster processed");
    Board& board = game.Board();
    ICellObject *first = PieceIn(board.GetCell(from)), *second = PieceIn(board.GetCell(to));
    if (!CanExchange(first, second)) return Finish(false);
    BoosterActivated.Raise(from, to);
    // Passes on the positions, not the pieces, because either piece may be gone when the delay
    // ends.
    After(DeltaTime(feature.DelayBeforeSwapTime.Value().ToInt()), [=, this] { Exchange(from, to); });
}

void IGloveBoosterBoardComponent::Exchange(CellPosition from, CellPosition to) {
    Board& board = game.Board();
    ICellObject *first = PieceIn(board.GetCell(from)), *second = PieceIn(board.GetCell(to));
    if (!CanExchange(first, second)) return Finish(false); // the board has changed since the tap
    const FixedVector2 offset = ToFixedVector(ToDirection(to - from));
    const auto startMove = [&](ICellObject& piece, FixedVector2 target, IMoveCellObjectComponent::Handlers handlers) {
        piece.GetComponent<IMoveCellObjectComponent>()->StartMove(
            MoveCause,
            std::make_unique<LineTrajectory>(FixedVector2(), target, feature.SwapTime.Value(), Trajectory::Linear,
                                             true),
            std::move(handlers));
    };
    const auto onArrival = [=, this](IMoveCellObjectComponent& move) {
        // A piece can be released while it moves, so this check must precede any use of the two
        // pointers.
        if (first->IsReleased() || second->IsReleased()) return Finish(false);
        // Offsets are relative to the piece's own cell. If they were kept, each piece would stand
        // one step beyond its new cell after the swap.
        first->GetComponent<IMoveCellObjectComponent>()->SetOffset({});
        move.SetOffset({});
        Cell::Swap(*first, *second);
        Finish(true);
    };
    startMove(*first, offset, {});
    // Both moves take the same time, so the arrival of the second piece serves for both.
    startMove(*second, -offset, {.OnFinish = onArrival});
}

} // namespace Puzzle::Match3
