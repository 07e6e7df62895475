/*
 * Passes a shake down through the objects of a cell until one blocks it. Shake() works on its own
 * copy of the ShakeInfo, and Apply() fills in MasterObject on the way, after raising the signal. A
 * locked cell ignores the shake altogether.
 */
#include "match3/rules/elements/Shake.h"

namespace Puzzle::Match3 {

void ShakableCellObjectComponentData::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    ShakableParameter old; // read and dropped: today the element's ShakableParameter decides
    // Version 0 holds two flags, version 1 a shake type after them, and version 2 nothing. Old
    // values must still be read in this order, or whatever follows would be read from the wrong
    // place.
    if (s.Version() < 2) s.AddAny(old.IsBlocking, old.IsMaster);
    if (s.Version() == 1) s.AddAny(old.ShakeType);
}

bool IShakableCellObjectComponent::Apply(ShakeInfo& shake) const {
    Shaked.Raise(shake);
    if (parameter.IsMaster && !shake.MasterObject) shake.MasterObject = Owner();
    return parameter.IsBlocking;
}

void IShakableCellObjectComponent::OnInit() {
    if (const auto* found = Owner()->TryGetParameter<ShakableParameter>()) parameter = *found;
}

void IShakerCellComponent::Shake(ShakeInfo shake) {
    if (Owner()->IsLocked()) return;
    for (const auto* shakable : Owner()->FindObjectComponentsFromTop<IShakableCellObjectComponent>())
        if (shakable->Apply(shake)) break;
}

bool IShakerCellComponent::HasMaster() const {
    for (const ICellObject* object : Owner()->Objects())
        if (const auto* shakable = object->GetComponent<IShakableCellObjectComponent>();
            shakable && shakable->IsMaster())
            return true;
    return false;
}

} // namespace Puzzle::Match3
