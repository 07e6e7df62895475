#pragma once

#include "match3/rules/matching/ReshuffleContract.h"
#include "match3/rules/matching/ReshuffleUtils.h"
#include "puzzle/game/Features.h"
#include "puzzle/locks/LockStack.h"
#include "puzzle/values/ValueRef.h"

#include <vector>

namespace Puzzle::Match3 {

class IGameStateBoardComponent;
class ILevelObjectivesBoardComponent;
class IStabilityBoardComponent;
class IUserInputLockBoardComponent;
class MatchBoardComponent;

class ReshuffleBoardComponentData : public BoardComponentData<ReshuffleBoardComponentData> {
public:
    static constexpr std::string_view Name = "Reshuffle", Guid = "9297F34D-B743-42F7-9E8D-8FACEF77DD03";

protected:
    bool EqualsByContent(const IEntityData&) const override { return false; }
};

/// Looks for a move whenever the board has come to rest. Without any it locks the player out for a moment, and then
/// does something about it.
class ReshuffleBoardComponent : public BoardComponent<ReshuffleBoardComponentData>, public IReshuffleBoardComponent {
public:
    mutable Base::Signal<> ShuffleBefore; // it has found no move
    mutable Base::Signal<> Shuffle;
    mutable Base::Signal<> ShuffleAfter; // whatever came of it

    ReshuffleBoardComponent(const Origin& origin, const ValueRef<DeltaTime>& delayBefore)
        : BoardComponent(origin), delayBefore(delayBefore) {}

    void Force() override;
    void Lock(std::shared_ptr<const ILock> lock) override;

    void Tick(DeltaTime dt) override;
    void AddState(StateDigest& digest) const override;

protected:
    void OnInit() override;
    virtual void Reshuffle() = 0;

    IStabilityBoardComponent* stability = nullptr;
    IUserInputLockBoardComponent* input = nullptr;
    const MatchBoardComponent* match = nullptr;
    IGameStateBoardComponent* gameState = nullptr;
    ILevelObjectivesBoardComponent* objectives = nullptr;

private:
    enum class State { WaitForUnstable, WaitForStable, Shuffle };

    bool IsIdle() const;

    const ValueRef<DeltaTime>& delayBefore;
    LockStack locks;
    State state = State::WaitForUnstable;
    Time since; // of the state `Shuffle`
    bool isForced = false;
};

/// Exchanges pieces in pairs, some of them so that there is a move afterwards. The player can act again before all of
/// them have arrived.
class PatternBasedReshuffle : public ReshuffleBoardComponent {
public:
    /// That is going to happen, and how long it takes.
    mutable Base::Signal<const PieceShuffle::Plan&, DeltaTime> Shuffled;

    PatternBasedReshuffle(const Origin& origin, const class PatternBasedReshuffleBoardComponentFeature& feature);

    void Tick(DeltaTime dt) override;
    void AddState(StateDigest& digest) const override;

protected:
    void OnInit() override;
    void Reshuffle() override;

private:
    const PatternBasedReshuffleBoardComponentFeature& feature;
    std::vector<const MatchHintInfo*> hintPatterns;
    PieceShuffle shuffle;
    int failures = 0; // in a row
};

class PatternBasedReshuffleBoardComponentFeature
    : public BoardComponentFeature<PatternBasedReshuffleBoardComponentFeature, PatternBasedReshuffle> {
public:
    static constexpr std::string_view Guid = "2E0D7E1C-8397-47DB-B97E-0DAD6F19BDE7";
    ValueRef<DeltaTime> DelayBefore = DeltaTime(1000), AnimationDelay = DeltaTime(1000);
    std::vector<EntityTypeId> BonusTypes; // pieces without a colour that are moved as well
};

/// Gives pieces other colours instead, until there is a move.
class RecoloringReshuffle : public ReshuffleBoardComponent {
public:
    mutable Base::Signal<const std::vector<CellPosition>&> ShuffleList; // the cells about to change

    RecoloringReshuffle(const Origin& origin, const class RecoloringReshuffleBoardComponentFeature& feature);

protected:
    void Reshuffle() override;

private:
    /// Of the goals that are open.
    std::vector<Color> WantedColors() const;
    std::vector<Cell*> FindCells() const;

    const EntityTypeId& pieceType;
};

class RecoloringReshuffleBoardComponentFeature
    : public BoardComponentFeature<RecoloringReshuffleBoardComponentFeature, RecoloringReshuffle> {
public:
    static constexpr std::string_view Guid = "153E434C-91FA-47CD-9120-3EF06E5CF11B";
    ValueRef<DeltaTime> DelayBefore = DeltaTime(1000);
    EntityTypeId PieceType; // the only ones that change
};

} // namespace Puzzle::Match3
