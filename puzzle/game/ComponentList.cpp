/*
 * Grows the tree of shapes by one child per new component class and gives a shape its own look-up
 * table when the first result is stored.
 */
#include "puzzle/game/ComponentList.h"

#include <algorithm>
#include <stdexcept>

namespace Puzzle {

ComponentShape* ComponentShape::With(Base::TypeKey component, Hooks hooks) {
    for (auto& [type, shape] : children)
        if (type == component) return shape.get();

    if (count == MaxCount) throw std::length_error("Too many components in one place");
    // The new component has index `count`: a third one that ticks sets bit 2, turning a mask of
    // 001 into 101. The limit above keeps the shift below 64.
    const std::uint64_t bit = std::uint64_t{1} << count;
    auto shape = std::make_unique<ComponentShape>();
    shape->count = count + 1;
    shape->ticking = ticking | (hooks.Ticks ? bit : 0);
    shape->judgingSiblings = judgingSiblings | (hooks.JudgesSiblings ? bit : 0);
    shape->judgingCells = judgingCells | (hooks.JudgesCells ? bit : 0);
    // Component lists keep raw pointers to shapes, which stay valid when `children` grows because
    // each shape is allocated separately.
    return children.emplace_back(component, std::move(shape)).second.get();
}

void ComponentShape::SetLocation(int interfaceNumber, Location location) {
    // The initial table is shared by all shapes and must stay unchanged, so the first result goes
    // into a copy. Lists that still point to the shared table find Unknown there, search once more
    // and then switch to the copy.
    if (!ownLocations) {
        const auto size = static_cast<std::size_t>(Base::InterfaceCount());
        ownLocations = std::make_unique_for_overwrite<Location[]>(size);
        std::copy_n(AllUnknown(), size, ownLocations.get());
        locations = ownLocations.get();
    }
    ownLocations[static_cast<std::size_t>(interfaceNumber)] = location;
}

const ComponentShape::Location* ComponentShape::AllUnknown() {
    static const std::vector<Location> all(static_cast<std::size_t>(Base::InterfaceCount()), {Unknown, 0});
    return all.data();
}

} // namespace Puzzle
