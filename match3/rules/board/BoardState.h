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

/// What the rules ask of all cells again and again, kept in tables that follow the pieces as they come, move and go.
/// Every game has one.
class BoardState {
public:
    explicit BoardState(Board& board);

    static BoardState& Of(Board& board);

    /// What makes the piece in a cell solid, or null.
    IMassCellObjectComponent* MassIn(const Cell& cell) const { return pieces[IndexOf(cell)].mass; }

    /// What moves that piece, or null.
    IMoveCellObjectComponent* MoveIn(const Cell& cell) const { return pieces[IndexOf(cell)].move; }

    /// The cells with a solid piece.
    const CellSet& Solid() const { return solid; }

    /// The cells with a piece of each colour, by its index.
    const std::array<CellSet, Color::Count>& Colors();

    /// Another number whenever what `Colors` answered last has changed.
    std::uint32_t ColorVersion() const { return colorVersion; }

    /// For the colours of pieces: that of this one is another now.
    void OnColorChanged(const ICellObject& piece) { Recolor(piece.Owner()); }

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
    void Recolor(const Cell* cell) {
        if (cell) recolored.Set(cell->Position(), true);
    }

    Board& board;
    const Cell* const firstCell;
    std::vector<Piece> pieces; // in the order of the board's cells
    CellSet solid;
    std::array<CellSet, Color::Count> colors;
    CellSet recolored; // since somebody asked for the colours
    std::uint32_t colorVersion = 0;
    Base::Connections connections;
};

} // namespace Puzzle::Match3
