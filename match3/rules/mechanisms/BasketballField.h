#pragma once

#include "match3/rules/elements/AreaTool.h"
#include "match3/rules/mechanisms/Orders.h"

#include <memory>
#include <vector>

// Elements that cover an area of the board and lock everything in it, until the player has collected the pieces that
// they want.
namespace Puzzle::Match3 {

/// Record of basketball fields and treasure maps.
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
    /// Size in cells. The element's own cell is the lower left one.
    CellOffset Size() const;

    /// Also returns false for cells that another such element covers.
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

    const ValueRef<DeltaTime>& releaseTime; // from the last piece to its death
    const std::shared_ptr<ReleasableLock> cellLock = std::make_shared<ReleasableLock>(); // locks its cells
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

/// Feature of the basketball field, which wants chips of one colour.
class BasketballFieldCellObjectFeature
    : public CellObjectFeature<BasketballFieldCellObjectFeature, BasketballField<BasketballFieldCellObjectData>> {
public:
    static constexpr std::string_view Guid = "79B04BE1-36A8-4D37-AD10-7729B473285B";
    ValueRef<DeltaTime> ReleaseTime = DeltaTime(300);
    std::shared_ptr<CellObjectGroupData> DefaultChipForGoal; // for fields that the editor places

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

/// Feature of the treasure map, which is put together from the contents of bottles, one for each cell. The level must
/// begin with exactly as many bottles as its maps have cells, or limit its spawners to this number.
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
