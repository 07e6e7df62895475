/*
 * Compares the enum types of cell objects, border objects and groups, creates their values and
 * decides what a choice outside the variants leads to: a warning for cell objects, an exception
 * for border objects.
 */
#include "puzzle/tools/EntityEnums.h"

#include "puzzle/diagnostics/Debug.h"

#include <algorithm>
#include <stdexcept>

namespace Puzzle::AbstractData {

template <class Self, class TValue, class Record>
bool EntityEnumType<Self, TValue, Record>::Equals(const IType& other) const {
    const auto* same = dynamic_cast<const Self*>(&other);
    // Order matters: the same records in another sequence make a different type. Two null variants
    // are equal by the pointer test.
    return same && std::ranges::equal(variants, same->Variants(),
                                      [](auto& a, auto& b) { return a == b || (a && a->Equals(b.get())); });
}

template <class Self, class TValue, class Record>
std::shared_ptr<IValue> EntityEnumType<Self, TValue, Record>::NewValue() {
    return std::make_shared<TValue>(std::static_pointer_cast<Self>(this->shared_from_this()));
}

// The member templates are defined in this file, so each type needs its instantiation here for
// other files to link.
template class EntityEnumType<CellObjectEnumValueType, CellObjectEnumValue, ICellObjectData>;
template class EntityEnumType<BorderObjectEnumValueType, BorderObjectEnumValue, IBorderObjectData>;
template class EntityEnumType<CellObjectGroupEnumValueType, CellObjectGroupEnumValue, CellObjectGroupData>;

void CellObjectEnumValue::OnUnknown() const {
    Debug::Warning("Some elements in enum is not from allowed element variants");
}

void BorderObjectEnumValue::OnUnknown() const { throw std::out_of_range("No such border object to choose"); }

} // namespace Puzzle::AbstractData
