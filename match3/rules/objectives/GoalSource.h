#pragma once

#include "puzzle/board/Board.h"
#include "puzzle/data/CellObjectGroupData.h"
#include "puzzle/tools/FeatureControl.h"

#include <memory>
#include <string_view>
#include <utility>

namespace Puzzle {
class ProblemList;
}

namespace Puzzle::Match3 {

/// Element that releases pieces which a goal asks for.
class IGoalSource {
public:
    /// Number of pieces that the element will release until it is destroyed.
    virtual int GoalYield() const = 0;

protected:
    ~IGoalSource() = default;
};

/// Goal for the pieces that elements of one type release. It should ask for exactly as many pieces as the elements on
/// the board will release.
struct SourcedGoal {
    std::string_view Source; // type of the elements
    std::shared_ptr<CellObjectGroupData> Goal;
    bool IsAddedWithSource = false; // false: Update() only changes a goal that the level has

    /// Sets the right number in the level's goal, and removes the goal if no elements of the type `Source` are left.
    void Update(Board& board) const;

    /// Reports `noSource` if the level has the goal, but no elements of the type `Source`, and `wrongCount` if the goal
    /// has a wrong number.
    void Check(const Board& board, std::string_view noSource, std::string_view wrongCount, ProblemList& reporter) const;

private:
    int CountYield(const Board& board) const;
};

/// Reports an error if the goal for pieces of the type `goalType` doesn't ask for `countPerObject` pieces per element
/// of the type `sourceType`.
void CheckCollectNObjective(const Board& board, ProblemList& reporter, std::string_view sourceType,
                            std::string_view goalType, int countPerObject);

/// Returns a group with one type of object.
template <class TData>
std::shared_ptr<CellObjectGroupData> GoalFor() {
    return std::make_shared<CellObjectGroupData>(
        std::vector<std::shared_ptr<ICellObjectData>>{std::make_shared<TData>()});
}

/// Adds to an editor tool that it updates the goal of the elements which it places or removes.
template <class Tool>
class GoalKeepingTool : public Tool {
public:
    template <class... Args>
    explicit GoalKeepingTool(SourcedGoal goal, Args&&... args)
        : Tool(std::forward<Args>(args)...), goal(std::move(goal)) {}

    bool Increment(Cell& cell) override { return UpdateGoal(cell, Tool::Increment(cell)); }
    bool Decrement(Cell& cell) override { return UpdateGoal(cell, Tool::Decrement(cell)); }
    bool Connect(Cell& inCell, Cell& outCell) override { return UpdateGoal(inCell, Tool::Connect(inCell, outCell)); }

private:
    bool UpdateGoal(Cell& cell, bool isChanged) const {
        if (isChanged) goal.Update(cell.Owner());
        return isChanged;
    }

    const SourcedGoal goal;
};

} // namespace Puzzle::Match3
