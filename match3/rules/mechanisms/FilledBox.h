#pragma once

#include "match3/rules/elements/Element.h"
#include "match3/rules/objectives/GoalSource.h"

// Boxes that cover several cells and contain pieces of a goal.
namespace Puzzle::Match3 {

/// Piece that comes out of a filled box. It dies as soon as it is on the board, and the goal counts that.
class IGoalToken : public ICellObject {
public:
    using ICellObject::ICellObject;

protected:
    void OnChangeOwner(Cell* oldOwner, Cell* newOwner) override;
    /// Whether the piece dies now that it has been put into a cell. By default, it stays in the editor.
    virtual bool IsUsedUp(const Cell* oldOwner) const { return !oldOwner && !game.IsEditorMode(); }
};

/// Box that releases a piece for each point of health that it loses.
class IFilledBox : public IElement, public IGoalSource {
public:
    /// Health of the box. While a piece is being released, this is still the value before that.
    int Health() const { return health; }
    int GoalYield() const override { return pieceCount; }

    void AddState(StateDigest& digest) const override;

protected:
    using IElement::IElement;
    /// Puts pieces into the box. If there are fewer pieces than points of health, the first points release nothing.
    void Fill(const IHealthCellObjectComponent& component, int newPieceCount);
    virtual std::shared_ptr<ICellObjectData> MakePiece() const = 0;

private:
    void OnHit(int newHealth);

    int health = 0;
    int pieceCount = 0; // in the full box
};

} // namespace Puzzle::Match3
