#pragma once

#include "match3/rules/movement/LockGroup.h"
#include "puzzle/game/Features.h"
#include "puzzle/movement/Trajectory.h"

#include <functional>
#include <memory>
#include <string_view>

namespace Puzzle::Match3 {

/// Reason why a piece moves. Views choose the animation by it.
struct MoveCause {
    std::string_view Value; // points to a string literal

    friend bool operator==(MoveCause, MoveCause) = default;
};

/// State of a piece for gravity.
struct FallState {
    enum { Resting, Waiting, Falling } Phase = Resting;
    Time Start;        // when a waiting piece may fall
    int ScanIndex = 0; // number of the scan that has found the waiting piece
    Fixed Distance;    // fallen so far, in cells
};

class MoveCellObjectComponentData : public CellObjectComponentData<MoveCellObjectComponentData> {
public:
    static constexpr std::string_view Name = "Move", Guid = "4F9E98EB-CD1F-42EC-B7AF-EB53F2CECCE4";
};

/// Animates the movement of a piece. The piece itself changes its cell at once; this component holds the offset at
/// which it is drawn until it has arrived. To move a piece, attach it to the new cell and start a move from its old
/// place to the centre of that cell.
class IMoveCellObjectComponent : public CellObjectComponent<MoveCellObjectComponentData> {
public:
    /// Callbacks of a move; all are optional. They are queued by Game::InternalInvoke(), so they run a little later.
    struct Handlers {
        std::function<void()> OnUpdate; // after each tick
        std::function<void(IMoveCellObjectComponent&)> OnFinish;

        /// If set, it is called at the end of the trajectory instead of OnFinish. The piece then holds its position
        /// until another move or StopMove().
        std::function<void()> OnHold;
    };

    mutable Base::Signal<bool /*isMoving*/, MoveCause> MoveStateChanged; // holding counts as moving
    mutable Base::Signal<const IMoveCellObjectComponent&> Changed;

    /// Used only by IGravityBoardComponent.
    FallState Fall;

    using CellObjectComponent::CellObjectComponent;

    void StartMove(MoveCause cause, std::unique_ptr<Trajectory> newTrajectory, Handlers newHandlers = {});
    void StopMove();

    bool IsMoving() const { return state == State::Move; }
    bool IsHolding() const { return state == State::Hold; }

    /// True if rules must not move the piece. StartMove() itself does not check this.
    bool IsLocked() const { return locks.IsLocked(); }
    void AddLock(std::shared_ptr<const ILock> lock) { locks.TryAddLock(std::move(lock)); }
    void RemoveLock(const ILock& lock) { locks.RemoveLock(lock); }

    /// Offset at which the piece is drawn, in cells from the centre of its cell.
    FixedVector2 Offset() const { return offset; }
    void SetOffset(FixedVector2 newOffset);

    /// Velocity in the last tick, in cells per second; while the piece falls, in cells per tick.
    FixedVector2 Velocity() const { return velocity; }
    void SetVelocity(FixedVector2 newVelocity);

    /// Position at which the piece is drawn, in cells of the board; (0, 0) after the release.
    FixedVector2 VisualPosition() const;

    Fixed Progress() const { return trajectory ? trajectory->Progress() : 0; }
    MoveCause LastMoveCause() const { return lastMoveCause; }
    /// Distance and direction of the last movement within one tick, in cells; not normalized.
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
    void KeepUnstable(bool unlocksSoon);

    std::unique_ptr<Trajectory> trajectory;
    Handlers handlers;
    LockStack locks;
    ILockToken* stabilityLock = nullptr;
    int ticksToUnlock = 0; // ticks until the board may become stable; 0: no countdown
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
