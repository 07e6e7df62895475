#pragma once

#include "base/Signal.h"
#include "match3/rules/board/CellSet.h"
#include "match3/rules/elements/Color.h"
#include "puzzle/board/Cell.h"

#include <array>
#include <vector>

namespace Puzzle::Match3 {

class IMassCellObjectComponent;
class IMoveCellObjectComponent;

/// Cache of what the rules look up most often: which cells hold a solid piece, what moves it, and where the colours
/// are. It is updated whenever a piece appears, moves or disappears. Each game has one, which `Of` returns.
class BoardState {
public:
    explicit BoardState(Board& board);

    static BoardState& Of(Board& board);

    /// Returns the mass of the solid piece in a cell, or null if there is none.
    IMassCellObjectComponent* MassIn(const Cell& cell) const { return pieces[IndexOf(cell)].mass; }

    /// Returns the movement component of the solid piece in a cell, or null if there is none.
    IMoveCellObjectComponent* MoveIn(const Cell& cell) const { return pieces[IndexOf(cell)].move; }

    /// Cells that hold a solid piece.
    const CellSet& Solid() const { return solid; }

    /// Cells that hold a coloured piece: one set for each colour, by Color::ColorId().
    const std::array<CellSet, Color::Count>& Colors();

    /// Changes whenever a call of Colors() has found other cells than the call before. Call Colors() first.
    std::uint32_t ColorVersion() const { return colorVersion; }

    /// Must be called when a piece on the board has got another colour.
    void OnColorChanged(const ICellObject& piece) { MarkOutdated(piece.Owner()); }

private:
    struct Piece {
        IMassCellObjectComponent* mass = nullptr;
        IMoveCellObjectComponent* move = nullptr;
    };

    std::size_t IndexOf(const Cell& cell) const { return static_cast<std::size_t>(&cell - firstCell); }
    void SetMass(const Cell& cell, IMassCellObjectComponent* mass);
    void Leave(Cell& cell, const IMassCellObjectComponent* mass);
    void OnOwnerChange(ICellObject& object, Cell* previous);
    void OnDestroyed(ICellObject& object);
    void MarkOutdated(const Cell* cell) {
        if (cell) outdated.Set(cell->Position(), true);
    }

    Board& board;
    const Cell* const firstCell;
    std::vector<Piece> pieces; // in the order of Board::AllCells()
    CellSet solid;
    std::array<CellSet, Color::Count> colors;
    CellSet outdated; // cells that the next call of Colors() looks up again
    std::uint32_t colorVersion = 0;
    Base::Connections connections;
};

} // namespace Puzzle::Match3
