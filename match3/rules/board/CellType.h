#pragma once

#include "puzzle/game/Features.h"

namespace Puzzle::Match3 {

enum class CellType : std::int32_t {
    Common = 0,
    Bank = 1, // gravity never fills the cell, and its piece cannot be swapped
};

class CellTypeCellComponentData : public CellComponentData<CellTypeCellComponentData> {
public:
    static constexpr std::string_view Name = "CellType", Guid = "545C1D48-178A-4B54-853F-595D8E69E910";
    CellType Type = CellType::Common;

    CellTypeCellComponentData() = default;
    explicit CellTypeCellComponentData(CellType type) : Type(type) {}

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

/// Says whether a cell is an ordinary one or belongs to a bank.
class ICellTypeCellComponent : public CellComponent<CellTypeCellComponentData> {
public:
    mutable Base::Signal<CellType> TypeChanged;

    using CellComponent::CellComponent;

    CellType Type() const { return Data().Type; }
    void SetType(CellType type);
};

class CellTypeCellComponentFeature : public CellComponentFeature<CellTypeCellComponentFeature, ICellTypeCellComponent> {
public:
    static constexpr std::string_view Guid = "6D6F7E0E-328D-4BDB-871E-847D09E190CC";
    std::vector<FeatureControl> GetEditorControls(Game& game) const override;
};

} // namespace Puzzle::Match3
