/*
 * Keeps goals for released pieces equal to what their sources on the board will release.
 * SourcedGoal adds up the yields of its source elements, then either writes the sum into the goal
 * or compares the two. CheckCollectNObjective() does a similar comparison with a fixed number of
 * pieces per element.
 */
#include "match3/rules/objectives/GoalSource.h"

#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/Objective.h"
#include "puzzle/diagnostics/ProblemList.h"

namespace Puzzle::Match3 {

int SourcedGoal::CountYield(const Board& board) const {
    int count = 0;
    // Each object of the type `Source` must implement IGoalSource, otherwise the cast to a
    // reference throws std::bad_cast.
    for (const Cell& cell : board.AllCells())
        for (const ICellObject* object : cell.Objects())
            if (object->TypeId().Id == Source) count += dynamic_cast<const IGoalSource&>(*object).GoalYield();
    return count;
}

void SourcedGoal::Update(Board& board) const {
    using CountedGoal = CollectNCellObjectsObjectiveData;
    auto* objectives = board.GetComponent<ILevelObjectivesBoardComponent>();
    if (objectives && (IsAddedWithSource || objectives->GetLevelWinObjectiveByTypeId<CountedGoal>(TypeIdOf(*Goal))))
        objectives->ChangeGoal(Goal, CountYield(board));
}

void SourcedGoal::Check(const Board& board, std::string_view noSource, std::string_view wrongCount,
                        ProblemList& reporter) const {
    const auto* objectives = board.GetComponent<ILevelObjectivesBoardComponent>();
    const auto goal = objectives
                          ? objectives->GetLevelWinObjectiveByTypeId<CollectNCellObjectsObjectiveData>(TypeIdOf(*Goal))
                          : nullptr;
    // A level without this goal, or with a number below 1, gets no report here.
    if (!goal || goal->NumberToCollect < 1) return;
    const int count = CountYield(board);
    if (!count) reporter.Error(std::string(noSource));
    if (count != goal->NumberToCollect) reporter.Error(std::string(wrongCount));
}

void CheckCollectNObjective(const Board& board, ProblemList& reporter, std::string_view sourceType,
                            std::string_view goalType, int countPerObject) {
    const auto* objectives = board.GetComponent<ILevelObjectivesBoardComponent>();
    if (!objectives) return;
    int sourceCount = 0;
    for (const Cell& cell : board.AllCells())
        for (const ICellObject* object : cell.Objects()) sourceCount += object->TypeId().Id == sourceType;
    const std::string name(goalType);
    if (objectives->GetLevelWinObjectiveByTypeId<CollectAllCellObjectsObjectiveData>(goalType))
        reporter.Error("Incorrect goal type for " + name);
    // The goal must match exactly: 4 sources with 3 pieces each need 12, so both 11 and 13 are
    // reported. A "collect all" goal isn't found here, so with sources on the board it also leads
    // to the error about a missing goal.
    const auto goal = objectives->GetLevelWinObjectiveByTypeId<CollectNCellObjectsObjectiveData>(goalType);
    if (goal && goal->NumberToCollect != countPerObject * sourceCount)
        reporter.Error("Value to collect all " + name + " is incorrect");
    if (!goal && sourceCount) reporter.Error("There is no " + name + " in goals detected");
}

} // namespace Puzzle::Match3
