#pragma once

#include "match3/rules/movement/Portal.h"
#include "puzzle/tools/FeatureControl.h"

#include <string>
#include <unordered_set>
#include <utility>

namespace Puzzle::Match3 {

/// The editor's tool for portals: the designer connects the cell that pieces leave with the one where they come back.
/// Both lie on the edge of the board, or of a hole, on the way of the pieces.
class PortalCellObjectFeatureControl : public ICellObjectActions {
public:
    PortalCellObjectFeatureControl(const Game& game, std::string hint);

    std::string EditorHint() const override { return hint; }
    bool Connect(Cell& inCell, Cell& outCell) override;
    bool IsAvailableConnect(const Cell& inCell, const Cell& outCell) const override;

    /// Removes the pair.
    bool Decrement(Cell& cell) override;

private:
    /// Numbers that no portal of the board had when the tool was made. None comes twice.
    class IntIdHelper {
    public:
        explicit IntIdHelper(const Game& game);
        std::int32_t GenId();

    private:
        std::unordered_set<std::int32_t> used;
        std::int32_t edge = 0;
    };

    /// A new pair for these cells. Without room for both there is neither.
    std::pair<ICellObject*, ICellObject*> MakePortals(Cell& inCell, Cell& outCell) const;

    const std::string hint;
    mutable IntIdHelper ids; // questions use them up as well
};

} // namespace Puzzle::Match3
