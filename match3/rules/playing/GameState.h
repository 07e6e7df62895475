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

/// Reason why a level has ended.
enum class GameStateChangeSource : std::int32_t {
    Reshuffle = 0, // no reshuffle could create a move; the player can't continue
    LevelObjectives = 1,
    Command = 2, // also if the player has left the level
};

class GameStateBoardComponentData : public BoardComponentData<GameStateBoardComponentData> {
public:
    static constexpr std::string_view Name = "GameState", Guid = "D7228ADB-E074-43C4-97ED-56D5AB4FA584";

protected:
    bool EqualsByContent(const IEntityData&) const override { return false; }
};

/// Decides when a level ends. It is won as soon as all goals are reached. It is lost when the moves are used up, the
/// board is stable and no element is still working.
class IGameStateBoardComponent : public BoardComponent<GameStateBoardComponentData> {
public:
    /// `Concluded`: the moves are used up, but the board still moves, so the level can still be won.
    mutable Base::Signal<GameStateChangeSource> Win, Lose, Concluded;
    mutable Base::Signal<> Continue; // the player plays on after a loss

    using BoardComponent::BoardComponent;

    /// False after any of Win, Lose and Concluded, until the player continues. Rules that act on the board stop then.
    bool IsPlaying() const { return !HasEnded() && !wasConcluded; }
    bool HasEnded() const { return wasWin || wasLose; }

    std::span<const ILevelObjective* const> WinObjectives() const;

    /// Lets the player play on after a loss. Add moves before this call: otherwise the level ends again as soon as a
    /// goal changes.
    void ContinuePlay();

    /// Prevents a win by the goals while `locker` is locked. The level is then won when the board is stable, or when a
    /// goal changes again.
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
    /// Ends the level if the goals or the limits say so. If the moves are used up, the level is only lost with
    /// `isBoardDone`: otherwise, what still happens on the board may win it.
    void CheckEnd(bool isBoardDone);
    bool IsAnyElementAtWork() const;
    void EndWithWin(GameStateChangeSource source);
    void EndWithLoss(GameStateChangeSource source);

    ILevelObjectivesBoardComponent* levelObjectives = nullptr;
    const IStabilityBoardComponent* stability = nullptr;
    LockStack winLocks;
    bool wasWin = false, wasConcluded = false, wasLose = false, isWinHeldBack = false;
    bool isAtRest = false; // the board is stable, and no element was working in the last tick
};

class GameStateBoardComponentFeature
    : public BoardComponentFeature<GameStateBoardComponentFeature, IGameStateBoardComponent> {
public:
    static constexpr std::string_view Guid = "2E067254-0E40-427A-8B26-0696003A42E9";
};

} // namespace Puzzle::Match3
