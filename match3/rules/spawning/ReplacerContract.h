#pragma once

namespace Puzzle {
class Cell;
}

namespace Puzzle::Match3 {

/// Empties cells, except for what is marked to stay.
class ICellObjectReplacerBoardComponent {
public:
    virtual void CleanCell(Cell& cell) = 0;

protected:
    ~ICellObjectReplacerBoardComponent() = default;
};

} // namespace Puzzle::Match3
