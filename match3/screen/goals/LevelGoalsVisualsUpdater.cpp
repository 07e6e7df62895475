/*
 * Picks spacing, padding and scale by the number of goals that are not destroyed, and applies them
 * to the row layout and to each child.
 */
#include "match3/screen/goals/LevelGoalsVisualsUpdater.h"

#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace Puzzle::Match3 {

void LevelGoalsVisualsUpdater::UpdateVisuals(bool isOffsetNeeded) const {
    const auto& goals = Object().Children();
    // Destroyed goals can still be among the children: with four children of which one is
    // destroyed, the entry for 3 is used.
    const auto count = std::ranges::count_if(goals, [](auto& goal) { return !goal->IsDestroyed(); });
    const auto found = std::ranges::find(objectsObjectsVisualSettings, count, &ObjectsVisualSettings::Count);
    const auto& settings = found == objectsObjectsVisualSettings.end() ? defaultObjectsVisualSettings : *found;
    auto* row = Object().Get<Engine::RowLayout>();
    row->SetSpacing(isOffsetNeeded ? settings.OffsetSpacing : settings.DefaultSpacing);
    row->SetPadding(isOffsetNeeded ? settings.OffsetPadding : settings.DefaultPadding);
    for (auto& goal : goals) goal->SetLocalScale(Base::Vector3::One * settings.Scale);
}

} // namespace Puzzle::Match3
