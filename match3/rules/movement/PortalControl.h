#pragma once

#include "match3/rules/movement/Portal.h"
#include "puzzle/tools/FeatureControl.h"

#include <string>

namespace Puzzle::Match3 {

/// The editor's tool for portals: the designer connects the cell that pieces leave with the one where they come back.
/// Both lie on the edge of the board, or of a hole, on the way of the pieces.
class PortalCellObjectFeatureControl : public ICellObjectActions {
public:
    explicit PortalCellObjectFeatureControl(std::string hint) : hint(std::move(hint)) {}

    std::string EditorHint() const override { return hint; }
    bool Connect(Cell& inCell, Cell& outCell) override;
    bool IsAvailableConnect(const Cell& inCell, const Cell& outCell) const override;

    /// Removes the pair.
    bool Decrement(Cell& cell) override;

private:
    const std::string hint;
};

} // namespace Puzzle::Match3
