#pragma once

namespace Puzzle {
class Cell;
}

namespace Puzzle::Match3 {

/// Removes all objects from a cell, except those with a DoNotCleanParameter.
class ICellObjectReplacerBoardComponent {
public:
    virtual void CleanCell(Cell& cell) = 0;

protected:
    ~ICellObjectReplacerBoardComponent() = default;
};

} // namespace Puzzle::Match3
