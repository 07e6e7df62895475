#pragma once

#include "match3/rules/movement/LockGroup.h"
#include "puzzle/game/Features.h"

namespace Puzzle::Match3 {

class StabilityBoardComponentData : public BoardComponentData<StabilityBoardComponentData> {
public:
    static constexpr std::string_view Name = "Stability", Guid = "3E6AEFBB-E62D-4C6C-89B4-FE2449FED78C";
};

/// Knows whether the board is stable, that is, at rest. Every rule with unfinished work keeps a token locked. The board
/// becomes stable some ticks after the last token has been unlocked.
class IStabilityBoardComponent : public BoardComponent<StabilityBoardComponentData> {
public:
    /// With false, this is raised inside the call that locks the first token; with true, in a later tick.
    mutable Base::Signal<bool /*isStable*/> BoardStabilityChanged;

    explicit IStabilityBoardComponent(const Origin& origin);

    bool IsStable() const { return isStable; }

    /// Makes the board unstable for some ticks. Must be called after changes that may let pieces fall or match.
    void Disturb();

    ILockToken* CreateLock(const IEntity* owner) { return locks.CreateLock(owner); }
    void ReleaseLock(ILockToken& token) { locks.ReleaseLock(token); }

    /// Returns the tokens that have not been released, whether locked or not.
    std::vector<const ILockToken*> GetLockedObjects() const { return locks.GetActiveLocks(); }

    void Tick(DeltaTime dt) override;
    void AddState(StateDigest& digest) const override;

protected:
    void OnInit() override;

private:
    void OnLocksChanged();
    void SetStable(bool value);

    IntBasedLockGroup locks;
    ILockToken* const disturbance = CreateLock(this);
    int delayTicks = 0; // ticks to wait before the board becomes stable
    bool isStable = true;
};

class StabilityBoardComponentFeature
    : public BoardComponentFeature<StabilityBoardComponentFeature, IStabilityBoardComponent> {
public:
    static constexpr std::string_view Guid = "6786250D-6061-4362-ABAF-04B04EE8EF00";
    bool WorkInEditor() const override { return true; }
};

class StabilityLockOnDieCellObjectComponentData
    : public CellObjectComponentData<StabilityLockOnDieCellObjectComponentData> {
public:
    static constexpr std::string_view Name = "StabilityLockOnDie", Guid = "B7F89687-034D-4E60-826A-96EE4A705A11";
};

/// Keeps the board unstable from the death of its owner until the owner has left the board.
class StabilityLockOnDie : public CellObjectComponent<StabilityLockOnDieCellObjectComponentData> {
public:
    using CellObjectComponent::CellObjectComponent;

protected:
    void OnInit() override;
    void OnRelease() override;

private:
    ILockToken* stabilityLock = nullptr;
};

class StabilityLockOnDieCellObjectComponentFeature
    : public CellObjectComponentFeature<StabilityLockOnDieCellObjectComponentFeature, StabilityLockOnDie> {
public:
    static constexpr std::string_view Guid = "4F9C45B8-B615-4505-9635-2CC41E6D05A7";
};

/// Lock that is locked until a certain time of the game.
class TimeoutLock final : public ILock {
public:
    TimeoutLock(const Game& game, Time endTime) : game(game), endTime(endTime) {}

    bool Value() const override { return game.CurrentTime() < endTime; }
    bool IsValid() const override { return Value(); }

private:
    const Game& game;
    const Time endTime;
};

} // namespace Puzzle::Match3
