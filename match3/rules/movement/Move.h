#pragma once

#include "match3/rules/movement/LockGroup.h"
#include "puzzle/game/Features.h"
#include "puzzle/movement/Trajectory.h"

#include <functional>
#include <memory>
#include <string_view>

namespace Puzzle::Match3 {

/// Why a piece moves. Views choose their animations by it.
struct MoveCause {
    std::string_view Value; // of a constant

    friend bool operator==(MoveCause, MoveCause) = default;
};

/// How far gravity has got with a piece.
struct FallState {
    enum { Resting, Waiting, Falling } Phase = Resting;
    Time Start;      // while it waits
    int FoundBy = 0; // the look over the board since which it waits
    Fixed Distance;  // in cells, while it falls
};

class MoveCellObjectComponentData : public CellObjectComponentData<MoveCellObjectComponentData> {
public:
    static constexpr std::string_view Name = "Move", Guid = "4F9E98EB-CD1F-42EC-B7AF-EB53F2CECCE4";
};

/// Carries the picture of its owner over the board. The owner itself changes its cell at once; whoever attaches it
/// there starts a move that leads from where it is drawn to the centre of the new cell.
class IMoveCellObjectComponent : public CellObjectComponent<MoveCellObjectComponentData> {
public:
    /// Any of them may be empty. They are called a little later in the same tick.
    struct Handlers {
        std::function<void()> OnUpdate; // after each step
        std::function<void(IMoveCellObjectComponent&)> OnFinish;

        /// With it the owner is not at rest when the trajectory ends: it holds there until somebody moves or stops it.
        /// The move never finishes then.
        std::function<void()> OnHold;
    };

    mutable Base::Signal<bool /*isMoving*/, MoveCause> MoveStateChanged; // holding counts as moving
    mutable Base::Signal<const IMoveCellObjectComponent&> Changed;

    /// For gravity alone.
    FallState Fall;

    using CellObjectComponent::CellObjectComponent;

    void StartMove(MoveCause cause, std::unique_ptr<Trajectory> newTrajectory, Handlers newHandlers = {});
    void StopMove();

    bool IsMoving() const { return state == State::Move; }
    bool IsHolding() const { return state == State::Hold; }

    /// Rules leave a locked piece where it is; the component does not refuse by itself.
    bool IsLocked() const { return locks.IsLocked(); }
    void AddLock(std::shared_ptr<const ILock> lock) { locks.TryAddLock(std::move(lock)); }
    void RemoveLock(const ILock& lock) { locks.RemoveLock(lock); }

    /// From the centre of the owner's cell, in cells.
    FixedVector2 Offset() const { return offset; }
    void SetOffset(FixedVector2 newOffset);

    /// That of one tick.
    FixedVector2 Velocity() const { return velocity; }
    void SetVelocity(FixedVector2 newVelocity);

    /// Where the owner is drawn, in cells of the board.
    FixedVector2 VisualPosition() const;

    Fixed Progress() const { return trajectory ? trajectory->Progress() : 0; }
    MoveCause LastMoveCause() const { return lastMoveCause; }
    FixedVector2 LastMoveDirection() const { return lastMoveDirection; }
    Time LastMoveTime() const { return lastMoveTime; }

    void Tick(DeltaTime dt) override;
    void AddState(StateDigest& digest) const override;

protected:
    void OnInit() override;
    void OnRelease() override;

private:
    enum class State { Stop, Move, Hold };

    void HoldMove();
    void SetState(State newState);
    void KeepUnstable(bool untilReset);

    std::unique_ptr<Trajectory> trajectory;
    Handlers handlers;
    LockStack locks;
    ILockToken* stabilityLock = nullptr;
    int ticksToReset = 0; // until the board may become stable; 0: not counting
    State state = State::Stop;
    Time lastMoveTime;
    FixedVector2 lastMoveDirection, offset, velocity;
    MoveCause lastMoveCause;
};

class MoveCellObjectComponentFeature
    : public CellObjectComponentFeature<MoveCellObjectComponentFeature, IMoveCellObjectComponent> {
public:
    static constexpr std::string_view Guid = "C5CCE7A0-4F54-4806-9FF8-03553D017A69";
};

} // namespace Puzzle::Match3
