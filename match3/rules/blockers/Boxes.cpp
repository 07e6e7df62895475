#include "match3/rules/blockers/Boxes.h"

#include "match3/rules/composition/EditorColorName.h"
#include "match3/rules/objectives/ColorCounter.h"

namespace Puzzle::Match3 {

IBoxCellObject::IBoxCellObject(const Origin& origin, const BoxCellObjectFeature& feature)
    : Element(origin, /*priority*/ 12) {
    Add<IHealthCellObjectComponent>(Data().Health,
                                    DefaultDamageApplicator(DamageType::Explosion | DamageType::MatchSibling));
    Add<IShakableCellObjectComponent>();
    Add<IHideContentCellObjectComponent>();
    AddSeekerTargetByHealth();
    PinCell();
    LockColor();
    CloseCellsAfterDeath(feature.ReleaseTime);
}

void BoxCellObjectFeature::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    CellObjectFeature::Serialize(s);
    s.AddAny(ReleaseTime);
}

std::vector<std::shared_ptr<ICellObjectActions>> BoxCellObjectFeature::GetEditorActions(Game&) const {
    return {HealthTool<BoxCellObjectData>(EntityType(), MaxHealth, "Коробка")};
}

void ColorBoxCellObjectData::Serialize(OrderedSerializer::IOrderedSerializer& s) { s.AddAny(Health, Color); }

IColorBoxCellObject::IColorBoxCellObject(const Origin& origin, const ColorBoxCellObjectFeature& feature)
    : Element(origin, /*priority*/ 12) {
    Add<IHealthCellObjectComponent>(
        Data().Health, SingleColorDamageApplicator({DamageType::Explosion, DamageType::MatchSibling, Data().Color}));
    Add<IShakableCellObjectComponent>();
    Add<IHideContentCellObjectComponent>();
    AddSeekerTargetByHealth();
    PinCell();
    LockColor();
    CloseCellsAfterDeath(feature.ReleaseTime);
}

void ColorBoxCellObjectFeature::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    CellObjectFeature::Serialize(s);
    s.AddAny(MaxHealth, ReleaseTime);
}

std::vector<std::shared_ptr<ICellObjectActions>> ColorBoxCellObjectFeature::GetEditorActions(Game& game) const {
    std::vector<std::shared_ptr<ICellObjectActions>> tools;
    for (const Color color : AllowedColors(game))
        tools.push_back(HealthTool(EntityType(), MaxHealth, "Коробка " + std::string(GetEditorColorName(color)),
                                   ColorBoxCellObjectData(1, color)));
    return tools;
}

} // namespace Puzzle::Match3
