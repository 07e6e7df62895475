#pragma once

#include "match3/rules/objectives/Collect.h"
#include "match3/rules/objectives/TargetsManager.h"
#include "match3/rules/pieces/SpecialPiece.h"
#include "puzzle/data/CellObjectGroupData.h"

#include <memory>
#include <string>

// Elements that collect a number of pieces, and do something when they have all of them.
namespace Puzzle::Match3 {

struct Order {
    std::int32_t Count = 10, UpdatePriority = 10;
    std::shared_ptr<CellObjectGroupData> Goal; // pieces that the element wants

    static Order For(std::shared_ptr<ICellObjectData> piece, std::int32_t count = 10);
};

/// Collects pieces that are destroyed anywhere on the board, and makes seekers aim at such pieces.
class IOrderingElement : public ISpecialPiece, public IPriorityCollectObject, public ICellObjectPriorityOverrider {
public:
    mutable Base::Signal<> GoalChanged; // a piece was collected, or the order has changed

    using ISpecialPiece::ISpecialPiece;

    virtual const Match3::Order& Order() const = 0;

    /// For the editor.
    virtual void SetOrder(const Match3::Order& newOrder) = 0;

    /// Number of pieces that are still missing.
    int CurrentCount() const { return Order().Count - collected; }

    int UpdatePriority() const override { return Order().UpdatePriority; }
    const IEntity* GetObserver() const override { return this; }
    bool IsNeedCollect(const IEntityData& data) const override;
    bool TryCollectCellObject(ICellObject& object) override;
    bool IsInTargets(const ICellObject& cellObject) const override;

    void AddState(StateDigest& digest) const override;

protected:
    void OnChangeOwner(Cell* oldOwner, Cell* newOwner) override;
    void OnRelease() override;

    /// Called for each collected piece.
    virtual void OnTaken(const ICellObject& /*piece*/) {}

    /// Called once, when all pieces have been collected.
    virtual void OnFilled() = 0;
    /// Ends the order: calls OnFilled(), but only once.
    void FinishOrder();

    /// Seekers no longer prefer the pieces that this element wants.
    void ReleaseTargets();

private:
    int collected = 0;
    bool isFilled = false;
};

/// Base of concrete elements. The record must have a field `Order`.
template <class TData, class Base = IOrderingElement>
class OrderingElement : public EntityOf<Base, TData> {
public:
    using EntityOf<Base, TData>::EntityOf;

    const Match3::Order& Order() const override { return this->Data().Order; }
    void SetOrder(const Match3::Order& newOrder) override {
        auto data = OrderedSerializer::CopyClass(this->Data());
        data->Order = newOrder;
        this->UpdateData(std::move(data));
        this->GoalChanged.Raise();
    }
};

/// OrderForm() returns the editor form for an order, ReadOrderForm() applies what the designer has entered. The form
/// only offers chips.
std::shared_ptr<AbstractData::IValue> OrderForm(const IOrderingElement& element, bool beginsWithPiece);
bool ReadOrderForm(IOrderingElement& element, const std::shared_ptr<AbstractData::IValue>& form);

/// Returns the element of type `kind` that covers a cell, or null.
IOrderingElement* FindOrdering(Cell* cell, const EntityTypeId& kind);

/// Adds the form for orders to an editor tool that places an IOrderingElement.
template <class Tool, bool BeginsWithPiece = false>
class WithOrderForm : public Tool {
public:
    template <class... Args>
    explicit WithOrderForm(Game& game, const EntityTypeId& kind, Args&&... args)
        : Tool(kind, std::forward<Args>(args)...), game(game), orderingKind(kind) {}

    std::shared_ptr<AbstractData::IValue> GetConfiguration(CellPosition position) override {
        const IOrderingElement* element = FindOrdering(game.Board().GetCell(position), orderingKind);
        return element ? OrderForm(*element, BeginsWithPiece) : nullptr;
    }
    bool SetConfiguration(Cell& cell, const std::shared_ptr<AbstractData::IValue>& value) override {
        IOrderingElement* element = FindOrdering(&cell, orderingKind);
        return element && ReadOrderForm(*element, value);
    }

protected:
    Game& game;
    const EntityTypeId orderingKind;
};

} // namespace Puzzle::Match3
