#pragma once

#include "match3/rules/elements/AreaTool.h"
#include "match3/rules/mechanisms/Orders.h"

#include <memory>
#include <vector>

/// Elements that lie over a part of the board and hold all that is there, until they have got the pieces they want.
namespace Puzzle::Match3 {

/// What levels keep of them.
template <class Self>
class FieldData : public CellObjectData<Self> {
public:
    std::int32_t SizeX, SizeY;
    Match3::Order Order;

    explicit FieldData(std::int32_t sizeX = 2, std::int32_t sizeY = 2, Match3::Order order = {})
        : SizeX(sizeX), SizeY(sizeY), Order(std::move(order)) {}

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        s.AddAny(Order.Count, SizeX, SizeY, Order.UpdatePriority, Order.Goal);
    }
};

class IBasketballFieldCellObject : public IOrderingElement {
public:
    /// In cells, from its own one to the right and up.
    CellOffset Size() const;

    /// None lies over another.
    bool CanBeAttachedTo(const Cell& cell) const override;

    void OnTick(DeltaTime dt) override;

protected:
    IBasketballFieldCellObject(const Origin& origin, const ValueRef<DeltaTime>& releaseTime);

    void OnChangeOwner(Cell* oldOwner, Cell* newOwner) override;
    void OnFilled() override;
    void OnDie() override;
    void OnRelease() override;

private:
    std::vector<Cell*> Cells();

    const ValueRef<DeltaTime>& releaseTime;                                           // from the last piece to its end
    const std::shared_ptr<ReleasableLock> guard = std::make_shared<ReleasableLock>(); // of its cells
};

template <class TData>
class BasketballField : public OrderingElement<TData, IBasketballFieldCellObject> {
public:
    BasketballField(const Origin& origin, const auto& feature)
        : OrderingElement<TData, IBasketballFieldCellObject>(origin, feature.ReleaseTime) {
        this->Cover(OtherCellsOf(this->Data().SizeX, this->Data().SizeY));
    }
};

class BasketballFieldCellObjectData : public FieldData<BasketballFieldCellObjectData> {
public:
    static constexpr std::string_view Name = "BasketballField", Guid = "9120FD78-77C0-4263-BCDE-8A56D7D630CF";
    using FieldData::FieldData;
};

/// Wants chips of one colour.
class BasketballFieldCellObjectFeature
    : public CellObjectFeature<BasketballFieldCellObjectFeature, BasketballField<BasketballFieldCellObjectData>> {
public:
    static constexpr std::string_view Guid = "79B04BE1-36A8-4D37-AD10-7729B473285B";
    ValueRef<DeltaTime> ReleaseTime = DeltaTime(300);
    std::shared_ptr<CellObjectGroupData> DefaultChipForGoal; // of new ones

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game& game) const override;
    void CheckObjectState(const BasketballField<BasketballFieldCellObjectData>& field,
                          ProblemList& reporter) const override;
};

class TreasureMapCellObjectData : public FieldData<TreasureMapCellObjectData> {
public:
    static constexpr std::string_view Name = "TreasureMap", Guid = "FD90285C-BDBB-445E-A4BB-15B507045C41";
    using FieldData::FieldData;

protected:
    bool EqualsByContent(const IEntityData&) const override { return true; }
};

/// Is put together from what bottles bring, a piece a cell. There are to be exactly as many bottles as cells.
class TreasureMapCellObjectFeature
    : public CellObjectFeature<TreasureMapCellObjectFeature, BasketballField<TreasureMapCellObjectData>> {
public:
    static constexpr std::string_view Guid = "EFC64AEC-3604-4D18-8DF4-6D41EFF5EEBA";
    ValueRef<DeltaTime> ReleaseTime = DeltaTime(2000);
    std::shared_ptr<CellObjectGroupData> GoalCellObjectData; // the bottles

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game& game) const override;
    void CheckObjectState(const BasketballField<TreasureMapCellObjectData>& map, ProblemList& reporter) const override;
};

} // namespace Puzzle::Match3
