#include "match3/rules/objectives/GoalSource.h"

#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/Objective.h"
#include "puzzle/diagnostics/ProblemList.h"

#include <algorithm>

namespace Puzzle::Match3 {

int SourcedGoal::CountYield(const Board& board) const {
    int count = 0;
    for (const Cell& cell : board.AllCells())
        for (const ICellObject* object : cell.Objects())
            if (object->TypeId().Id == Source) count += dynamic_cast<const IGoalSource&>(*object).GoalYield();
    return count;
}

void SourcedGoal::Update(Board& board) const {
    auto* objectives = board.GetComponent<ILevelObjectivesBoardComponent>();
    if (!objectives) return;
    const auto& present = static_cast<const LevelObjectivesBoardComponentData&>(objectives->GetData());
    auto toWin = present.ObjectivesToWin;
    const auto isOurs = [&](const std::shared_ptr<ILevelObjectiveData>& objective) {
        return dynamic_cast<const CollectNCellObjectsObjectiveData*>(objective.get()) &&
               TypeIdOf(*objective->CellObjectGroup) == TypeIdOf(*Goal);
    };
    const int count = CountYield(board);
    const auto exact = std::make_shared<CollectNCellObjectsObjectiveData>(count, Goal);
    if (!count)
        std::erase_if(toWin, isOurs);
    else if (std::ranges::any_of(toWin, isOurs))
        std::ranges::replace_if(toWin, isOurs, exact);
    else if (IsAddedWithSource)
        toWin.push_back(exact);
    else
        return;
    objectives->ChangeObjectives(
        std::make_shared<LevelObjectivesBoardComponentData>(std::move(toWin), present.ObjectivesToLose));
}

void SourcedGoal::Check(const Board& board, std::string_view noSource, std::string_view wrongCount,
                        ProblemList& reporter) const {
    const auto* objectives = board.GetComponent<ILevelObjectivesBoardComponent>();
    const auto goal = objectives
                          ? objectives->GetLevelWinObjectiveByTypeId<CollectNCellObjectsObjectiveData>(TypeIdOf(*Goal))
                          : nullptr;
    if (!goal || goal->NumberToCollect < 1) return;
    const int count = CountYield(board);
    if (!count) reporter.Error(std::string(noSource));
    if (count != goal->NumberToCollect) reporter.Error(std::string(wrongCount));
}

} // namespace Puzzle::Match3
