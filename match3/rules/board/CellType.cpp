/*
 * Saves a cell's type as one byte and lets the editor set it. Each control stands for one type and
 * goes through SetType(), which informs listeners even if the type is the same as before.
 */
#include "match3/rules/board/CellType.h"

#include <utility>

namespace Puzzle::Match3 {

void CellTypeCellComponentData::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    // The same call serves both directions: a writer stores the current type, while a reader
    // overwrites `number`, which is then copied back.
    auto number = static_cast<std::uint8_t>(Type);
    s.AddAny(number);
    if (!s.IsWriter()) Type = static_cast<CellType>(number);
}

void ICellTypeCellComponent::SetType(CellType type) {
    Data().Type = type;
    TypeChanged.Raise(type);
}

namespace {

class CellTypeControl final : public ICellActions {
public:
    explicit CellTypeControl(CellType type) : type(type) {}

    bool Increment(Cell& cell) override {
        cell.GetComponent<ICellTypeCellComponent>()->SetType(type);
        return true;
    }
    // A cell always has some type, so there is nothing to take away, and both directions set this
    // one.
    bool Decrement(Cell& cell) override { return Increment(cell); }

private:
    const CellType type;
};

} // namespace

std::vector<FeatureControl> CellTypeCellComponentFeature::GetEditorControls(Game&) const {
    std::vector<FeatureControl> controls;
    for (const auto& [type, hint] : {std::pair{CellType::Common, "Обычная клетка"}, {CellType::Bank, "Клетка банка"}})
        controls.emplace_back(FeatureControlId{Id(), static_cast<int>(type)}, hint,
                              std::make_shared<CellTypeControl>(type));
    return controls;
}

} // namespace Puzzle::Match3
