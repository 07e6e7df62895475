#include "match3/rules/blockers/Sculpture.h"

#include "match3/rules/elements/Parameters.h"
#include "match3/rules/movement/Mass.h"

namespace Puzzle::Match3 {

namespace {

bool Protects(const ICellObject& object) {
    const auto* layers = object.TryGetParameter<LayerFeatureParameter>();
    return layers && layers->HasLayer(LayerType::Protection);
}

bool IsSolid(const ICellObject& object) { return object.GetComponent<IMassCellObjectComponent>(); }

} // namespace

void SculptureCellObjectData::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    if (s.Version() >= 1)
        HealthData::Serialize(s);
    else
        Health = ReadHealthComponent(s);
}

ISculptureCellObject::ISculptureCellObject(const Origin& origin, const SculptureCellObjectFeature& feature)
    : Element(origin) {
    Add<IHealthCellObjectComponent>(Data().Health, DefaultDamageApplicator(DamageType::Explosion));
    Add<IMassCellObjectComponent>();
    AddSeekerTargetByHealth();
    PinCell();
    CloseCellsAfterDeath(feature.DeathDuration);
}

bool ISculptureCellObject::CanBeAttachedTo(const Cell& cell) const {
    for (const ICellObject* present : cell.Objects())
        if (IsSolid(*present) || Protects(*present)) return false;
    return Element::CanBeAttachedTo(cell);
}

// Chains, ice and boxes are the layers that protect.
bool ISculptureCellObject::CanAttachSibling(const ICellObject& sibling) const {
    return Element::CanAttachSibling(sibling) && !IsSolid(sibling) && !Protects(sibling);
}

} // namespace Puzzle::Match3
