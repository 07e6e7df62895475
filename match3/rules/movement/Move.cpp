/*
 * Plays a trajectory as an offset from the cell that already owns the piece. StartMove() stores
 * the trajectory and its handlers, Tick() advances it, and its end leads to HoldMove() or
 * StopMove(). The stability token stays locked from the start until the second tick after the end,
 * so a move that follows at once leaves no gap in which the piece counts as settled.
 */
#include "match3/rules/movement/Move.h"

#include "match3/rules/movement/Stability.h"
#include "puzzle/game/StateDigest.h"

#include <utility>

namespace Puzzle::Match3 {

void IMoveCellObjectComponent::OnInit() {
    CellObjectComponent::OnInit();
    stabilityLock = game.Board().GetComponent<IStabilityBoardComponent>()->CreateLock(this);
}

void IMoveCellObjectComponent::OnRelease() {
    StopMove();
    // StopMove() has just locked the token for its countdown; this unlocks it at once and for
    // good.
    if (stabilityLock) stabilityLock->Release();
    CellObjectComponent::OnRelease();
}

void IMoveCellObjectComponent::StartMove(MoveCause cause, std::unique_ptr<Trajectory> newTrajectory,
                                         Handlers newHandlers) {
    trajectory = std::move(newTrajectory);
    handlers = std::move(newHandlers);
    offset = trajectory->Position();
    velocity = trajectory->Velocity();
    lastMoveCause = cause;
    SetState(State::Move);
    KeepUnstable(false);
}

void IMoveCellObjectComponent::HoldMove() {
    game.InternalInvoke(std::move(handlers.OnHold));
    trajectory.reset();
    // Drops OnFinish as well, so a StopMove() after the hold finds no handler to call.
    handlers = {};
    SetState(State::Hold);
    KeepUnstable(true);
}

void IMoveCellObjectComponent::StopMove() {
    if (state != State::Stop) {
        // If another move begins before this call, the handler of that move is called.
        game.InternalInvoke([this] {
            // The handler is taken out before the call, so it runs once and may itself start a
            // move with new handlers.
            if (const auto onFinish = std::exchange(handlers.OnFinish, {})) onFinish(*this);
        });
        trajectory.reset();
        handlers.OnUpdate = {};
        handlers.OnHold = {};
        offset = {};
    }
    SetState(State::Stop);
    KeepUnstable(true);
}

void IMoveCellObjectComponent::SetState(State newState) {
    const State oldState = std::exchange(state, newState);
    if (oldState == newState) return;
    // Going from Hold to Move or back raises only Changed, since holding counts as moving.
    if (newState == State::Stop || (newState == State::Move && oldState == State::Stop))
        MoveStateChanged.Raise(newState == State::Move, lastMoveCause);
    Changed.Raise(*this);
}

void IMoveCellObjectComponent::KeepUnstable(bool unlocksSoon) {
    if (stabilityLock) stabilityLock->Lock();
    ticksToUnlock = unlocksSoon ? 2 : 0;
    Wake();
}

void IMoveCellObjectComponent::Tick(DeltaTime dt) {
    // The countdown goes from 2 to 1 in the first tick and to 0 in the second, which unlocks the
    // token. A new move sets it to 0 beforehand and so cancels it.
    if (ticksToUnlock > 0 && --ticksToUnlock == 0 && !IsMoving()) stabilityLock->Unlock();
    if (!trajectory) {
        velocity = {};
        // Resting earlier would stop the countdown and leave the token locked.
        if (ticksToUnlock == 0) Rest();
        return;
    }

    const bool isRunning = trajectory->Update(dt);
    // Needs the offset of the previous tick, so it comes before the update of `offset`.
    lastMoveDirection = trajectory->Position() - offset;
    lastMoveTime = game.CurrentTime();
    offset = trajectory->Position();
    velocity = trajectory->Velocity();
    Changed.Raise(*this);
    if (handlers.OnUpdate) game.InternalInvoke(handlers.OnUpdate);
    if (!isRunning) {
        if (handlers.OnHold)
            HoldMove();
        else
            StopMove();
    }
}

void IMoveCellObjectComponent::SetOffset(FixedVector2 newOffset) {
    offset = newOffset;
    Changed.Raise(*this);
}

void IMoveCellObjectComponent::SetVelocity(FixedVector2 newVelocity) {
    velocity = newVelocity;
    Wake();
    Changed.Raise(*this);
}

FixedVector2 IMoveCellObjectComponent::VisualPosition() const {
    if (IsReleased()) return {};
    const auto [x, y] = Owner()->Owner()->Position();
    return FixedVector2(x, y) + offset;
}

void IMoveCellObjectComponent::AddState(StateDigest& digest) const {
    digest.Add(static_cast<int>(state));
    digest.Add(ticksToUnlock);
    digest.Add(IsLocked());
    digest.Add(static_cast<int>(Fall.Phase));
    digest.Add(Fall.Start.Milliseconds);
    digest.Add(Fall.Distance.GetRaw());
    for (const FixedVector2 vector : {offset, velocity}) {
        digest.Add(vector.X.GetRaw());
        digest.Add(vector.Y.GetRaw());
    }
}

} // namespace Puzzle::Match3
