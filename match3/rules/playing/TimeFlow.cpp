/*
 * Updates the registered objects in the order in which they were added. The loop uses an index
 * because DoUpdate() may add objects, which can reallocate the vector.
 */
#include "match3/rules/playing/TimeFlow.h"

namespace Puzzle::Match3 {

void ITimeFlowBoardComponent::RemoveComponent(ITimeFlowComponent& component) {
    const auto found = std::ranges::find(components, &component);
    if (found != components.end()) components.erase(found);
}

void ITimeFlowBoardComponent::Tick(DeltaTime dt) {
    for (std::size_t i = 0; i < components.size(); ++i) components[i]->DoUpdate(dt);
    Updated.Raise(dt);
}

} // namespace Puzzle::Match3
