/*
 * Assembles the two by two boxes from components: health with a filter for damage, blocked cells,
 * and a delay before the cells open after death. The sandcastle also gets a component that spawns
 * objects when it dies.
 */
#include "match3/rules/mechanisms/BigBoxes.h"

namespace Puzzle::Match3 {

void ISafeBox::SetUp(std::int32_t health, const ValueRef<DeltaTime>& releaseTime) {
    Add<IHealthCellObjectComponent>(health, SingleSourceAndBlockingDamageApplicator(DamageType::Explosion));
    BlockCells(TwoByTwo);
    CloseCellsAfterDeath(releaseTime);
}

void SandcastleCellObjectData::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    s.AddAny(MaxHealth, CellObjectPattern);
    // Before version 1 a list of offsets followed the pattern. It still has to be read, though it
    // is thrown away, or whatever comes next would be read from the wrong place.
    if (s.Version() >= 1) return;
    std::vector<CellOffset> dropped;
    s.AddAny(dropped);
}

ISandcastleCellObject::ISandcastleCellObject(const Origin& origin, const SandcastleCellObjectFeature& feature)
    : Element(origin) {
    Add<IHealthCellObjectComponent>(
        Data().MaxHealth, WithoutSourceDuplicationDamageApplicator(DamageType::Explosion | DamageType::MatchSibling));
    // The feature itself is the spawn pattern; only its address is stored, so it must outlive the
    // box.
    Add<ISpawnAfterDieCellObjectComponent>(Data().CellObjectPattern)->Pattern = &feature;
    BlockCells(TwoByTwo);
    CloseCellsAfterDeath(feature.ReleaseTime);
}

void SandcastleCellObjectFeature::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    CellObjectFeature::Serialize(s);
    s.AddAny(MaxHealth, ReleaseTime, CellObjectPattern, SpawnDelay, OffsetPattern, StartSpawnDelay);
}

std::vector<std::shared_ptr<ICellObjectActions>> SandcastleCellObjectFeature::GetEditorActions(Game&) const {
    return {MasterTool(EntityType(), std::make_shared<SandcastleCellObjectData>(MaxHealth, CellObjectPattern),
                       "Куст/топиарий")};
}

} // namespace Puzzle::Match3
