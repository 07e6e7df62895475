/*
 * Swings an object on a damped spring. InitSelf() makes the state, which Tick() advances in fixed
 * steps; Update() shows a blend of the last two states and derives the direction to the pivot from
 * it.
 */
#include "minigames/repair/Dynamics.h"

namespace Minigames::Screws {

using Base::Vector3;

// --- PhysicalPendulum

Vector3 PhysicalPendulum::Pivot() const { return parent->Position() + parent->Rotation() * parentOffset; }

void PhysicalPendulum::ADState::Tick() {
    PivotPosition = Pendulum->Pivot();
    // At rest and 1 unit from its place, with the default spring and inertia, it gets a speed of
    // 0.01 * 0.95 = 0.0095.
    Speed += (PivotPosition + Pendulum->direction - Position) * Pendulum->spring;
    Speed *= Pendulum->inertia;
    Position += Speed;
}

// Needs `parent`, as Pivot() reads it. Another call starts again without speed.
void PhysicalPendulum::InitSelf() { adaptiveDynamics.emplace(ADState{this, Object().Position(), Pivot(), {}}); }

void PhysicalPendulum::AddImpulse(Vector3 addSpeed) {
    if (adaptiveDynamics) adaptiveDynamics->NextState().Speed += addSpeed;
}

void PhysicalPendulum::OffsetPosition(Vector3 offset) {
    if (adaptiveDynamics) adaptiveDynamics->NextState().Position += offset;
}

void PhysicalPendulum::Update() {
    if (!adaptiveDynamics || !parent) return;
    adaptiveDynamics->UpdateSelf(Engine::App().clock.Delta());
    toPivotDirection = (adaptiveDynamics->InterpolatedState().PivotPosition - Object().Position()).Normalized();
}

} // namespace Minigames::Screws
