/*
 * Derives from a group of lock tokens whether the board is at rest. A lock makes a stable board
 * unstable at once, while the last unlock only starts a countdown that Tick() finishes. Pieces
 * with the component below hold a token from their death until their release.
 */
#include "match3/rules/movement/Stability.h"

#include "puzzle/game/StateDigest.h"

namespace Puzzle::Match3 {

IStabilityBoardComponent::IStabilityBoardComponent(const Origin& origin) : BoardComponent(origin) {
    connections += locks.Changed.Subscribe([this] { OnLocksChanged(); });
}

void IStabilityBoardComponent::OnInit() {
    BoardComponent::OnInit();
    isStable = false;
    delayTicks = 1;
}

void IStabilityBoardComponent::Disturb() {
    // Leaves nothing locked, but runs OnLocksChanged(), which restarts the countdown unless
    // another token is locked.
    disturbance->Lock();
    disturbance->Unlock();
}

void IStabilityBoardComponent::OnLocksChanged() {
    Wake();
    if (!locks.IsLocked())
        delayTicks = 2;
    else if (isStable)
        SetStable(false);
}

void IStabilityBoardComponent::Tick(DeltaTime) {
    if (isStable != locks.IsLocked()) return Rest(); // the state matches the locks already
    // After an unlock has set 2, two ticks count down to 0 and the third one makes the board
    // stable.
    if (delayTicks > 0)
        --delayTicks;
    else
        SetStable(!locks.IsLocked());
}

void IStabilityBoardComponent::SetStable(bool value) {
    isStable = value;
    BoardStabilityChanged.Raise(isStable);
}

void IStabilityBoardComponent::AddState(StateDigest& digest) const {
    digest.Add(isStable);
    digest.Add(locks.IsLocked());
    digest.Add(delayTicks);
}

void StabilityLockOnDie::OnInit() {
    CellObjectComponent::OnInit();
    stabilityLock = game.Board().GetComponent<IStabilityBoardComponent>()->CreateLock(this);
    connections += Owner()->Died.Subscribe([this] { stabilityLock->Lock(); });
    connections += Owner()->Released.Subscribe([this] { stabilityLock->Unlock(); });
}

void StabilityLockOnDie::OnRelease() {
    if (stabilityLock) stabilityLock->Release(); // null if a cell has refused the owner before OnInit()
}

} // namespace Puzzle::Match3
