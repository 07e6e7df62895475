#include "match3/rules/movement/Stability.h"

#include "puzzle/game/StateDigest.h"

namespace Puzzle::Match3 {

IStabilityBoardComponent::IStabilityBoardComponent(const Origin& origin) : BoardComponent(origin) {
    connections += locks.Changed.Subscribe([this] { OnLocksChanged(); });
}

void IStabilityBoardComponent::OnInit() {
    BoardComponent::OnInit();
    isStable = false;
    delay = 1;
}

void IStabilityBoardComponent::Disturb() {
    disturbance->Lock();
    disturbance->Unlock();
}

void IStabilityBoardComponent::OnLocksChanged() {
    Wake();
    if (!locks.IsLocked())
        delay = 2;
    else if (isStable)
        SetStable(false);
}

void IStabilityBoardComponent::Tick(DeltaTime) {
    if (isStable != locks.IsLocked()) return Rest();
    if (delay > 0)
        --delay;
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
    digest.Add(delay);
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
