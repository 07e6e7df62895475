/*
 * Stores a cell's modifiers as a list without duplicates and offers editor controls that add or
 * remove them. `Changed` is raised only when the list really changes, so listeners are not called
 * for repeated edits.
 */
#include "match3/rules/board/CellModifiers.h"

#include "base/Find.h"

#include <algorithm>

namespace Puzzle::Match3 {

ICellModifierCellComponent::ICellModifierCellComponent(const Origin& origin) : CellComponent(origin) {
    auto& modifiers = Data().Modifiers;
    // Sorting comes first because unique() drops only adjacent duplicates: {2, 1, 2} becomes {1,
    // 2, 2} and then {1, 2}. Add() appends later, so do not rely on the list staying sorted.
    std::ranges::sort(modifiers);
    modifiers.erase(std::ranges::unique(modifiers).begin(), modifiers.end());
}

bool ICellModifierCellComponent::Has(CellModifier modifier) const { return Base::Contains(Data().Modifiers, modifier); }

void ICellModifierCellComponent::Add(CellModifier modifier) {
    if (Has(modifier)) return;
    Data().Modifiers.push_back(modifier);
    Changed.Raise();
}

void ICellModifierCellComponent::Remove(CellModifier modifier) {
    // The number of erased entries serves as the condition, so removing an absent modifier raises
    // nothing.
    if (std::erase(Data().Modifiers, modifier)) Changed.Raise();
}

namespace {

class CellModifierControl final : public ICellActions {
public:
    explicit CellModifierControl(CellModifier modifier) : modifier(modifier) {}

    bool Increment(Cell& cell) override {
        cell.GetComponent<ICellModifierCellComponent>()->Add(modifier);
        return true;
    }
    bool Decrement(Cell& cell) override {
        cell.GetComponent<ICellModifierCellComponent>()->Remove(modifier);
        return true;
    }

private:
    const CellModifier modifier;
};

} // namespace

std::vector<FeatureControl> CellModifierCellComponentFeature::GetEditorControls(Game&) const {
    std::vector<FeatureControl> controls;
    // The modifier's number is part of the control's id, which keeps the two controls apart within
    // one feature.
    for (const CellModifier modifier : {CellModifier::NoBooster, CellModifier::NoReshuffle})
        controls.emplace_back(FeatureControlId{Id(), static_cast<int>(modifier)}, "Модификаторы Клетки",
                              std::make_shared<CellModifierControl>(modifier));
    return controls;
}

} // namespace Puzzle::Match3
