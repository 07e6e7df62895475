#pragma once

#include "match3/rules/elements/Element.h"
#include "match3/rules/objectives/GoalSource.h"

/// Boxes that lie over several cells, with pieces of a goal in them.
namespace Puzzle::Match3 {

/// What comes out of them. It dies as soon as it is on the board, and that is what counts.
class IGoalToken : public ICellObject {
public:
    using ICellObject::ICellObject;

protected:
    void OnChangeOwner(Cell* oldOwner, Cell* newOwner) override;
    /// Whether it is used up where it is now. Whoever designs a level may keep it.
    virtual bool IsUsedUp(const Cell* oldOwner) const { return !oldOwner && !game.IsEditorMode(); }
};

/// With each point of health that it loses a piece comes out, until it is empty.
class IFilledBox : public IElement, public IGoalSource {
public:
    /// In the moment when a piece comes out, it is still the one before.
    int Health() const { return health; }
    int GoalYield() const override { return yield; }

    void AddState(StateDigest& digest) const override;

protected:
    using IElement::IElement;
    /// Nothing comes out while more health is left than there are pieces.
    void Fill(const IHealthCellObjectComponent& component, int pieces);
    virtual std::shared_ptr<ICellObjectData> MakePiece() const = 0;

private:
    void OnHit(int newHealth);

    int health = 0, yield = 0;
};

} // namespace Puzzle::Match3
