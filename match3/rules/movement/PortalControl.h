#pragma once

#include "match3/rules/movement/Portal.h"
#include "puzzle/tools/FeatureControl.h"

#include <string>
#include <unordered_set>
#include <utility>

namespace Puzzle::Match3 {

/// Editor tool for portals: the designer connects the cell that pieces leave with the one in which they appear again.
/// Pieces must fall out of the first cell, and into the second one, across the edge of the board or of a hole.
class PortalCellObjectFeatureControl : public ICellObjectActions {
public:
    PortalCellObjectFeatureControl(const Game& game, std::string hint);

    std::string EditorHint() const override { return hint; }
    bool Connect(Cell& inCell, Cell& outCell) override;
    bool IsAvailableConnect(const Cell& inCell, const Cell& outCell) const override;

    /// Removes the portal in the cell, and with it the other end.
    bool Decrement(Cell& cell) override;

private:
    /// Generates ids that no portal of the board had when the tool was created. Each id is returned only once.
    class IntIdHelper {
    public:
        explicit IntIdHelper(const Game& game);
        std::int32_t GenId();

    private:
        std::unordered_set<std::int32_t> usedIds;
        std::int32_t nextId = 0;
    };

    /// Creates a pair of portals for these cells without placing them. Returns nulls if one of the cells can't hold its
    /// portal.
    std::pair<ICellObject*, ICellObject*> MakePortals(Cell& inCell, Cell& outCell) const;

    const std::string hint;
    mutable IntIdHelper ids; // IsAvailableConnect() uses ids, too
};

} // namespace Puzzle::Match3
