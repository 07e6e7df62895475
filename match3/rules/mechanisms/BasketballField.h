#pragma once

#include "match3/rules/mechanisms/Orders.h"

#include <memory>
#include <vector>

namespace Puzzle::Match3 {

class BasketballFieldCellObjectFeature;

class BasketballFieldCellObjectData : public CellObjectData<BasketballFieldCellObjectData> {
public:
    static constexpr std::string_view Name = "BasketballField", Guid = "9120FD78-77C0-4263-BCDE-8A56D7D630CF";
    Match3::Order Order;
    std::int32_t SizeX, SizeY;

    explicit BasketballFieldCellObjectData(std::int32_t sizeX = 2, std::int32_t sizeY = 2, Match3::Order order = {})
        : Order(std::move(order)), SizeX(sizeX), SizeY(sizeY) {}

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        s.AddAny(Order.Count, SizeX, SizeY, Order.UpdatePriority, Order.Goal);
    }
};

/// A curtain over a part of the board. It goes when it has got the pieces that it wants.
class IBasketballFieldCellObject : public OrderingElement<BasketballFieldCellObjectData> {
public:
    IBasketballFieldCellObject(const Origin& origin, const BasketballFieldCellObjectFeature& feature);

    int SizeX() const { return Data().SizeX; }
    int SizeY() const { return Data().SizeY; }

    bool CanBeAttachedTo(const Cell& cell) const override;

protected:
    void OnChangeOwner(Cell* oldOwner, Cell* newOwner) override;
    void OnFilled() override;
    void OnDie() override;
    void OnRelease() override;

private:
    std::vector<Cell*> Cells();
    void Free();

    const BasketballFieldCellObjectFeature& feature;
    const std::shared_ptr<ReleasableLock> hold = std::make_shared<ReleasableLock>(); // on its cells
};

class BasketballFieldCellObjectFeature
    : public CellObjectFeature<BasketballFieldCellObjectFeature, IBasketballFieldCellObject> {
public:
    static constexpr std::string_view Guid = "79B04BE1-36A8-4D37-AD10-7729B473285B";
    ValueRef<DeltaTime> ReleaseTime = DeltaTime(300);        // from the last piece to its death
    std::shared_ptr<CellObjectGroupData> DefaultChipForGoal; // of new ones

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        CellObjectFeature::Serialize(s);
        s.AddAny(ReleaseTime);
    }

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game& game) const override;
    void CheckObjectState(const IBasketballFieldCellObject& field, ProblemList& reporter) const override;
};

} // namespace Puzzle::Match3
