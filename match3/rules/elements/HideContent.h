#pragma once

#include "puzzle/game/Features.h"

namespace Puzzle::Match3 {

class HideContentCellObjectComponentData : public CellObjectComponentData<HideContentCellObjectComponentData> {
public:
    static constexpr std::string_view Name = "HideContent", Guid = "3877236D-9DD3-4FE0-9818-CC16D552C51B";
    bool HideFromSeeker = false;

    HideContentCellObjectComponentData() = default;
    explicit HideContentCellObjectComponentData(bool hideFromSeeker) : HideFromSeeker(hideFromSeeker) {}

    std::uint8_t Version() const override { return 1; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        if (s.Version() >= 1) s.AddAny(HideFromSeeker);
    }

protected:
    bool EqualsByContent(const IEntityData&) const override { return true; }
};

/// Makes its owner cover the objects below it in the same cell: they can't be matched. With `HideFromSeeker`, seekers
/// don't aim at them either.
class IHideContentCellObjectComponent : public CellObjectComponent<HideContentCellObjectComponentData> {
public:
    using CellObjectComponent::CellObjectComponent;

    bool HideFromSeeker() const { return Data().HideFromSeeker; }
};

class HideContentCellObjectComponentFeature
    : public CellObjectComponentFeature<HideContentCellObjectComponentFeature, IHideContentCellObjectComponent> {
public:
    static constexpr std::string_view Guid = "B0224B81-8768-4570-8C89-9BEF712EB07C";
};

/// Whether an object of this priority would be covered in the cell.
bool IsCovered(const Cell& cell, int priority);

/// Whether the object is covered. False for null and for objects outside of the board.
bool IsHiddenObject(const ICellObject* object);

} // namespace Puzzle::Match3
