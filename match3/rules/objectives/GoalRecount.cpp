/*
 * Brings a level's "collect N" goal for one type of object in line with a new count, by adding,
 * replacing or removing the goal in a copy of the win list and then handing the whole list to the
 * objectives component.
 */
#include "match3/rules/objectives/GoalRecount.h"

#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/Objective.h"

#include <algorithm>

namespace Puzzle::Match3 {

void RecountGoal(Board& board, const std::shared_ptr<ICellObjectData>& object, int count, GoalWithoutRecord missing) {
    auto* objectives = board.GetComponent<ILevelObjectivesBoardComponent>();
    if (!objectives) return;
    const auto old = objectives->GetLevelWinObjectiveByTypeId<CollectNCellObjectsObjectiveData>(object->TypeId());
    // Without an old goal, only IsAdded with a count other than 0 goes on, so the erase below has
    // a goal to remove.
    if (!old && (missing == GoalWithoutRecord::StaysAway || !count)) return;
    auto toWin = objectives->Data().ObjectivesToWin;
    const auto goal = std::make_shared<CollectNCellObjectsObjectiveData>(
        count, std::make_shared<CellObjectGroupData>(std::vector<std::shared_ptr<ICellObjectData>>{object}));
    // A replaced goal keeps its place in the list: 3 becoming 5 doesn't reorder the goals.
    if (!old)
        toWin.push_back(goal);
    else if (count)
        std::ranges::replace(toWin, std::static_pointer_cast<ILevelObjectiveData>(old),
                             std::static_pointer_cast<ILevelObjectiveData>(goal));
    else
        std::erase(toWin, old);
    objectives->ChangeObjectives(
        std::make_shared<LevelObjectivesBoardComponentData>(std::move(toWin), objectives->Data().ObjectivesToLose));
}

} // namespace Puzzle::Match3
