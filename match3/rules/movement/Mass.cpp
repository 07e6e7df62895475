/*
 * Keeps two objects with this component out of one cell, checked both from the object inside and
 * from the one arriving.
 */
#include "match3/rules/movement/Mass.h"

namespace Puzzle::Match3 {

bool IMassCellObjectComponent::CanAttachSibling(const ICellObject& cellObject) const {
    return !cellObject.GetComponent<IMassCellObjectComponent>();
}

bool IMassCellObjectComponent::CanBeAttachedTo(const Cell& cell) const {
    return !cell.FindObjectComponent<IMassCellObjectComponent>();
}

} // namespace Puzzle::Match3
