#pragma once

#include "match3/rules/objectives/Collect.h"
#include "match3/rules/objectives/TargetsManager.h"
#include "match3/rules/pieces/SpecialPiece.h"
#include "puzzle/data/CellObjectGroupData.h"

#include <memory>
#include <string>

/// Elements that want so many pieces of a kind, and do something when they have them.
namespace Puzzle::Match3 {

struct Order {
    std::int32_t Count = 10, UpdatePriority = 10;
    std::shared_ptr<CellObjectGroupData> Goal; // what it asks for

    static Order For(std::shared_ptr<ICellObjectData> piece, std::int32_t count = 10);
};

/// Takes the pieces that are destroyed anywhere on the board, and makes seekers aim at them.
class IOrderingElement : public ISpecialPiece, public IPriorityCollectObject, public ICellObjectPriorityOverrider {
public:
    mutable Base::Signal<> GoalChanged; // it has got a piece, or wants something else

    using ISpecialPiece::ISpecialPiece;

    virtual const Match3::Order& Order() const = 0;

    /// For the editor.
    virtual void SetOrder(const Match3::Order& newOrder) = 0;

    /// What is still to come.
    int CurrentCount() const { return Order().Count - got; }

    int UpdatePriority() const override { return Order().UpdatePriority; }
    const IEntity* GetObserver() const override { return this; }
    bool IsNeedCollect(const IEntityData& data) const override;
    bool TryCollectCellObject(ICellObject& object) override;
    bool IsInTargets(const ICellObject& cellObject) const override;

    void AddState(StateDigest& digest) const override;

protected:
    void OnChangeOwner(Cell* oldOwner, Cell* newOwner) override;
    void OnRelease() override;

    virtual void OnTaken(const ICellObject& /*piece*/) {}

    /// Once, when it has them all.
    virtual void OnFilled() = 0;
    void Fill();

    /// Seekers no longer help it.
    void ReleaseTargets();

private:
    int got = 0;
    bool isFilled = false;
};

/// Its record keeps the order under that name.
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

/// The form in which designers see an order, and what they have made of it. They choose from the chips.
std::shared_ptr<AbstractData::IValue> OrderForm(const IOrderingElement& element, bool beginsWithPiece);
bool ReadOrderForm(IOrderingElement& element, const std::shared_ptr<AbstractData::IValue>& form);

/// The one that covers a cell, or null.
IOrderingElement* FindOrdering(Cell* cell, const EntityTypeId& kind);

/// Adds the form to a tool that places such elements.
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
