#pragma once

#include "puzzle/game/Features.h"

#include <vector>

namespace Puzzle::Match3 {

enum class CellModifier : std::int32_t {
    NoBooster = 1,   // start boosters and gifts replace the chip here only if no other chip is left
    NoReshuffle = 2, // reshuffles leave the piece in this cell alone
};

class CellModifierCellComponentData : public CellComponentData<CellModifierCellComponentData> {
public:
    static constexpr std::string_view Name = "CellModifier", Guid = "db7491ec-2c40-4e32-b1d4-d9bc17443d6e";
    std::vector<CellModifier> Modifiers;

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Modifiers); }

protected:
    bool EqualsByContent(const IEntityData&) const override { return false; }
};

/// Marks that designers have given to a cell in the level editor.
class ICellModifierCellComponent : public CellComponent<CellModifierCellComponentData> {
public:
    mutable Base::Signal<> Changed;

    explicit ICellModifierCellComponent(const Origin& origin);

    bool Has(CellModifier modifier) const;
    void Add(CellModifier modifier);
    void Remove(CellModifier modifier);
};

class CellModifierCellComponentFeature
    : public CellComponentFeature<CellModifierCellComponentFeature, ICellModifierCellComponent> {
public:
    static constexpr std::string_view Guid = "2a166d8b-4bf3-463b-8cdd-b0a4cdbe604f";
    std::vector<FeatureControl> GetEditorControls(Game& game) const override;
};

} // namespace Puzzle::Match3
