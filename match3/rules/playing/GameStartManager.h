/*
 * Declares the board component that queues start items, with its data and feature types. The queue
 * and the counter together describe the progress: both are empty or zero once the last group has
 * finished.
 */
#pragma once

#include "match3/rules/playing/GameStartItem.h"
#include "puzzle/game/Features.h"

#include <vector>

namespace Puzzle::Match3 {

class GameStartManagerBoardComponentData : public BoardComponentData<GameStartManagerBoardComponentData> {
public:
    static constexpr std::string_view Name = "GameStartManager", Guid = "BE3AD46B-29E5-44ED-AA4C-4573678B3644";

protected:
    bool EqualsByContent(const IEntityData&) const override { return false; }
};

/// Runs all board components that are an IGameStartItem when the level starts, one priority after the other.
class IGameStartManagerBoardComponent : public BoardComponent<GameStartManagerBoardComponentData> {
public:
    using BoardComponent::BoardComponent;

    void AddState(StateDigest& digest) const override;

protected:
    void OnInit() override;

private:
    void Begin();
    void StartNextGroup();
    void OnItemEnd();

    // Holds only groups that have not started; a group is removed before its items run. The
    // pointers refer to components of the board and are not owned.
    std::vector<IGameStartItem*> waiting; // sorted by priority
    // Items of the running group that have not called back yet.
    int countAwaitingItems = 0;
};

class GameStartManagerBoardComponentFeature
    : public BoardComponentFeature<GameStartManagerBoardComponentFeature, IGameStartManagerBoardComponent> {
public:
    static constexpr std::string_view Guid = "6E6B8D9A-7927-445C-A1ED-088BD3036C6D";
};

} // namespace Puzzle::Match3
