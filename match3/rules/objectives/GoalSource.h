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

/// An element that gives off pieces of a goal.
class IGoalSource {
public:
    /// How many it gives off before it is gone.
    virtual int GoalYield() const = 0;

protected:
    ~IGoalSource() = default;
};

/// A goal for what elements of one kind give off. Such a goal is to ask for exactly what is on the board.
struct SourcedGoal {
    std::string_view Source; // the kind of the elements
    std::shared_ptr<CellObjectGroupData> Goal;
    bool IsAddedWithSource = false; // or else only goals that the level has are kept right

    /// Gives the level the right number, and takes the goal away when nothing is left of its sources.
    void Update(Board& board) const;

    /// Reports a goal without sources, and one with a wrong number.
    void Check(const Board& board, std::string_view noSource, std::string_view wrongCount, ProblemList& reporter) const;

private:
    int CountYield(const Board& board) const;
};

/// Another way to check that: each object of the kind `source` is to stand for so many of `wanted` in the goal.
void CheckCollectNObjective(const Board& board, ProblemList& reporter, std::string_view source, std::string_view wanted,
                            int countPerObject);

/// A group of one kind.
template <class TData>
std::shared_ptr<CellObjectGroupData> GoalFor() {
    return std::make_shared<CellObjectGroupData>(
        std::vector<std::shared_ptr<ICellObjectData>>{std::make_shared<TData>()});
}

/// An editor's tool for such elements. The goal follows what it does.
template <class Tool>
class GoalKeepingTool : public Tool {
public:
    template <class... Args>
    explicit GoalKeepingTool(SourcedGoal goal, Args&&... args)
        : Tool(std::forward<Args>(args)...), goal(std::move(goal)) {}

    bool Increment(Cell& cell) override { return Follow(cell, Tool::Increment(cell)); }
    bool Decrement(Cell& cell) override { return Follow(cell, Tool::Decrement(cell)); }
    bool Connect(Cell& inCell, Cell& outCell) override { return Follow(inCell, Tool::Connect(inCell, outCell)); }

private:
    bool Follow(Cell& cell, bool isDone) const {
        if (isDone) goal.Update(cell.Owner());
        return isDone;
    }

    const SourcedGoal goal;
};

} // namespace Puzzle::Match3
