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

/// Checks whether the player has a move whenever the board has become stable. If not, blocks the player's input for
/// `delayBefore`, and then calls Reshuffle().
class ReshuffleBoardComponent : public BoardComponent<ReshuffleBoardComponentData>, public IReshuffleBoardComponent {
public:
    mutable Base::Signal<> ShuffleBefore; // begin of the delay before a reshuffle
    mutable Base::Signal<> Shuffle;       // pieces are being exchanged or have new colours
    mutable Base::Signal<> ShuffleAfter;  // also after a reshuffle that has found no solution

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
    Time shuffleStartTime; // begin of the state `Shuffle`
    bool isForced = false;
};

/// Reshuffles by exchanging pieces in pairs, so that the player has a move afterwards. With the default settings, the
/// player can act again before all pieces have arrived.
class PatternBasedReshuffle : public ReshuffleBoardComponent {
public:
    /// Raised when pieces begin to move, with all planned moves and their duration.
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
    int failures = 0; // reshuffles in a row that could not create a move
};

class PatternBasedReshuffleBoardComponentFeature
    : public BoardComponentFeature<PatternBasedReshuffleBoardComponentFeature, PatternBasedReshuffle> {
public:
    static constexpr std::string_view Guid = "2E0D7E1C-8397-47DB-B97E-0DAD6F19BDE7";
    /// Time from the signal ShuffleBefore to the reshuffle, and how long the pieces then move.
    ValueRef<DeltaTime> DelayBefore = DeltaTime(1000), AnimationDelay = DeltaTime(1000);
    std::vector<EntityTypeId> BonusTypes; // colourless pieces that are moved as well
};

/// Reshuffles by giving pieces other colours until the player has a move.
class RecoloringReshuffle : public ReshuffleBoardComponent {
public:
    mutable Base::Signal<const std::vector<CellPosition>&> ShuffleList; // cells whose pieces may get another colour

    RecoloringReshuffle(const Origin& origin, const class RecoloringReshuffleBoardComponentFeature& feature);

protected:
    void Reshuffle() override;

private:
    /// Returns the colours of the chips that unfinished goals ask for.
    std::vector<Color> GoalColors() const;
    std::vector<Cell*> FindCells() const;

    const EntityTypeId& pieceType;
};

class RecoloringReshuffleBoardComponentFeature
    : public BoardComponentFeature<RecoloringReshuffleBoardComponentFeature, RecoloringReshuffle> {
public:
    static constexpr std::string_view Guid = "153E434C-91FA-47CD-9120-3EF06E5CF11B";
    ValueRef<DeltaTime> DelayBefore = DeltaTime(1000);
    EntityTypeId PieceType; // only pieces of this type are recoloured
};

} // namespace Puzzle::Match3
