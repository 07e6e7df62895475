#pragma once

#include "puzzle/game/Features.h"
#include "puzzle/locks/LockStack.h"

#include <memory>
#include <span>
#include <utility>

namespace Puzzle::Match3 {

class ILevelObjective;
class ILevelObjectivesBoardComponent;
class IStabilityBoardComponent;

/// Why a level has ended.
enum class GameStateChangeSource : std::int32_t {
    Reshuffle = 0, // no board that can be played was found; the player cannot go on
    LevelObjectives = 1,
    Command = 2, // or the player has left
};

class GameStateBoardComponentData : public BoardComponentData<GameStateBoardComponentData> {
public:
    static constexpr std::string_view Name = "GameState", Guid = "D7228ADB-E074-43C4-97ED-56D5AB4FA584";

protected:
    bool EqualsByContent(const IEntityData&) const override { return false; }
};

/// Decides how a level ends: it is won when all goals are reached, and else lost when the moves are used up, the board
/// has come to rest and no element is at work any more.
class IGameStateBoardComponent : public BoardComponent<GameStateBoardComponentData> {
public:
    /// `Concluded`: the level would be lost now, but the board still moves and may yet win it.
    mutable Base::Signal<GameStateChangeSource> Win, Lose, Concluded;
    mutable Base::Signal<> Continue;

    using BoardComponent::BoardComponent;

    /// False from the first of these outcomes on, until the player continues. Rules that act on the board stop then.
    bool IsPlaying() const { return !HasEnded() && !wasConcluded; }
    bool HasEnded() const { return wasWin || wasLose; }

    std::span<const ILevelObjective* const> WinObjectives() const;

    /// The player goes on after a loss. Give them moves first: the goals decide again as soon as they change.
    void ContinuePlay();

    /// Keeps the goals from winning the level while the lock holds, and until the board has come to rest after that.
    void WinLock(std::shared_ptr<const ILock> locker) { winLocks.TryAddLock(std::move(locker)); }

    void ForceWin() { EndWithWin(GameStateChangeSource::Command); }
    void ForceWinWithLevelObjectives() { EndWithWin(GameStateChangeSource::LevelObjectives); }
    void ForceLose() { EndWithLoss(GameStateChangeSource::Command); }
    void ForceLoseWithoutCountinue() { EndWithLoss(GameStateChangeSource::Reshuffle); }
    void LeaveGame() { ForceLose(); }

    void Tick(DeltaTime dt) override;
    void AddState(StateDigest& digest) const override;

protected:
    void OnInit() override;

private:
    void Decide(bool isOver);
    bool IsAnyElementAtWork() const;
    void EndWithWin(GameStateChangeSource source);
    void EndWithLoss(GameStateChangeSource source);

    ILevelObjectivesBoardComponent* levelObjectives = nullptr;
    const IStabilityBoardComponent* stability = nullptr;
    LockStack winLocks;
    bool wasWin = false, wasConcluded = false, wasLose = false, isWinHeldBack = false;
    bool isAtRest = false; // and no element was at work in the last tick
};

class GameStateBoardComponentFeature
    : public BoardComponentFeature<GameStateBoardComponentFeature, IGameStateBoardComponent> {
public:
    static constexpr std::string_view Guid = "2E067254-0E40-427A-8B26-0696003A42E9";
};

} // namespace Puzzle::Match3
