#pragma once

#include "match3/rules/elements/Element.h"
#include "puzzle/tools/FeatureControl.h"

namespace Puzzle::Match3 {

class SlaveCellObjectData : public CellObjectData<SlaveCellObjectData> {
public:
    static constexpr std::string_view Name = "Slave", Guid = "1CC2A102-9569-4CA0-AA0C-CE4DC410B81B";
    std::int32_t Health = 0; // above 0, the part takes hits itself instead of its master, and never dies of them
    bool LockGravity = true;

    explicit SlaveCellObjectData(std::int32_t health = 0, bool lockGravity = true)
        : Health(health), LockGravity(lockGravity) {}

    std::uint8_t Version() const override { return 2; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;

protected:
    bool EqualsByContent(const IEntityData&) const override { return false; }
};

/// Part of an object that covers several cells, for each cell but the first. With `LockGravity` it pins its cell, else
/// it falls like a piece.
class ISlaveCellObject : public Element<SlaveCellObjectData> {
public:
    explicit ISlaveCellObject(const Origin& origin);
};

class SlaveCellObjectFeature : public CellObjectFeature<SlaveCellObjectFeature, ISlaveCellObject> {
public:
    static constexpr std::string_view Guid = "B31C9A32-5231-482E-8720-87BCDD28C12A";
};

/// Returns the tool of the level editor for an element that covers several cells. It places the element, or removes it
/// after a click on any of its cells.
std::shared_ptr<ICellObjectActions> MasterTool(EntityTypeId kind, std::shared_ptr<ICellObjectData> masterData,
                                               std::string hint);

} // namespace Puzzle::Match3
