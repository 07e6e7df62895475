/*
 * Keeps the cache in step with the board through two signals, one for owner changes and one for
 * destroyed objects. Masses and movement components are updated at once. Colours are updated
 * lazily: the signals only mark cells as outdated, and Colors() looks those cells up when it is
 * next called.
 */
#include "match3/rules/board/BoardState.h"

#include "match3/rules/elements/ColorComponent.h"
#include "match3/rules/movement/Mass.h"
#include "match3/rules/movement/Move.h"

namespace Puzzle::Match3 {

namespace {

// The first object with a mass wins, in the order of the cell's objects.
IMassCellObjectComponent* FindMass(Cell& cell) {
    for (ICellObject* object : cell.Objects())
        if (auto* mass = object->GetComponent<IMassCellObjectComponent>()) return mass;
    return nullptr;
}

} // namespace

// The first call builds the cache from the board as it stands and hands it to the game's shared
// repository, where later calls find it.
BoardState& BoardState::Of(Board& board) {
    auto& shared = board.Game().SharedDataRepository();
    auto* state = shared.TryGet<BoardState>();
    return state ? *state : shared.Add(std::make_unique<BoardState>(board));
}

BoardState::BoardState(Board& board)
    : board(board), firstCell(board.AllCells().data()), pieces(board.AllCells().size()), solid(board.Height()),
      outdated(board.Height()) {
    colors.fill(CellSet(board.Height()));
    for (Cell& cell : board.AllCells()) {
        SetMass(cell, FindMass(cell));
        // Every cell starts as outdated, so the first call of Colors() reads the whole board.
        MarkOutdated(&cell);
    }
    connections += board.CellObjectOwnerChange.Subscribe(
        [this](ICellObject& object, Cell* previous) { OnOwnerChange(object, previous); });
    connections += board.CellObjectDestroyed.Subscribe([this](ICellObject& object) { OnDestroyed(object); });
}

void BoardState::SetMass(const Cell& cell, IMassCellObjectComponent* mass) {
    pieces[IndexOf(cell)] = {mass, mass ? mass->Owner()->GetComponent<IMoveCellObjectComponent>() : nullptr};
    solid.Set(cell.Position(), mass != nullptr);
}

void BoardState::OnOwnerChange(ICellObject& object, Cell* previous) {
    MarkOutdated(previous);
    MarkOutdated(object.Owner());
    auto* mass = object.GetComponent<IMassCellObjectComponent>();
    if (!mass) return;
    if (previous) Leave(*previous, mass);
    if (object.Owner()) SetMass(*object.Owner(), mass);
}

void BoardState::OnDestroyed(ICellObject& object) {
    Cell* cell = object.Owner();
    MarkOutdated(cell);
    const auto* mass = cell ? MassIn(*cell) : nullptr;
    if (!mass) return;
    // Parts of a large object share the mass of their master. The master may be gone already, or this part may have
    // been detached from it.
    const ICellObject* master = mass->Owner();
    // A mass whose master is another object still in this cell stays valid, so the entry is kept.
    // Otherwise the cell is searched again, as something else in it may have a mass.
    if (!master || master == &object || master->Owner() != cell) SetMass(*cell, FindMass(*cell));
}

const std::array<CellSet, Color::Count>& BoardState::Colors() {
    bool hasChanged = false;
    outdated.VisitAndClear([&](CellPosition position) {
        const auto* piece = board.GetCell(position)->FindObjectComponent<IColorCellObjectComponent>();
        for (int color = 0; color < Color::Count; ++color) {
            CellSet& cells = colors[static_cast<std::size_t>(color)];
            const bool hasColor = piece && piece->Color() == Color(color);
            hasChanged = hasChanged || cells.Has(position) != hasColor;
            cells.Set(position, hasColor);
        }
    });
    // Adds at most 1 per call, however many cells differ. A cell that went from one colour to
    // another and back between two calls leaves the version as it was.
    colorVersion += hasChanged;
    return colors;
}

// If piece A enters the cell of piece B before B leaves, the entry already names A when B's move
// is reported. Clearing it then would lose A.
void BoardState::Leave(Cell& cell, const IMassCellObjectComponent* mass) {
    if (MassIn(cell) == mass) SetMass(cell, FindMass(cell)); // else another piece has taken the cell already
}

} // namespace Puzzle::Match3
