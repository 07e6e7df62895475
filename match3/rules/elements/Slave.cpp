/*
 * Builds the part that fills a further cell of a large object, and the editor tool for such
 * objects. LockGravity picks between a pinned cell and a mass. Health decides whether the part
 * gets health and seeker components of its own; at 0 or below it gets none of them.
 */
#include "match3/rules/elements/Slave.h"

#include "match3/rules/movement/Mass.h"
#include "puzzle/tools/ObjectControls.h"

namespace Puzzle::Match3 {

void SlaveCellObjectData::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    // Version 0 holds neither field and version 1 only Health. A field that isn't read keeps its
    // value, which is 0 or true by default.
    if (s.Version() >= 1) s.AddAny(Health);
    if (s.Version() >= 2) s.AddAny(LockGravity);
}

ISlaveCellObject::ISlaveCellObject(const Origin& origin) : Element(origin) {
    if (Data().LockGravity)
        PinCell();
    else
        Add<IMassCellObjectComponent>();
    if (Data().Health <= 0) return;
    Add<IHealthCellObjectComponent>(
        Data().Health,
        InfinityHealthDamageApplicator(DamageType::Explosion | DamageType::Match | DamageType::MatchSibling));
    Add<ISeekerTargetCellObjectComponent>();
    Add<IRichSeekerTargetCellObjectComponent>();
}

std::shared_ptr<ICellObjectActions> MasterTool(EntityTypeId kind, std::shared_ptr<ICellObjectData> masterData,
                                               std::string hint) {
    return std::make_shared<OnOffMasterCellObjectFeatureControl>(std::move(kind), SlaveCellObjectData().EntityTypeId(),
                                                                 std::move(masterData), std::move(hint));
}

} // namespace Puzzle::Match3
