/*
 * Moves three traces along one direction and raises a signal for each cell they enter. Tick() cuts
 * the step to the time left, advances damage, offset and shake in this order, then moves the drawn
 * owner and raises Timeout last.
 */
#include "match3/rules/elements/Projectile.h"

#include "match3/rules/movement/GravityFlow.h"
#include "match3/rules/movement/Move.h"
#include "puzzle/game/StateDigest.h"

namespace Puzzle::Match3 {

void ProjectileCellObjectComponentData::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    s.AddAny(Direction, Lifetime, DamageDelay, OffsetDelay, ShakeDelay, DamageSpeed, OffsetSpeed, ShakeSpeed);
    if (s.Version() >= 1) s.AddAny(StartPosition);
}

// remainingTime is initialised from lifetime, so lifetime must stay declared before it.
IProjectileCellObjectComponent::IProjectileCellObjectComponent(const Origin& origin)
    : CellObjectComponent(origin), lifetime(std::max(Data().Lifetime, DeltaTime(1))),
      remainingTime(lifetime), damage{Data().DamageDelay, Data().DamageSpeed, Data().StartPosition},
      offset{Data().OffsetDelay, Data().OffsetSpeed, Data().StartPosition}, shake{Data().ShakeDelay, Data().ShakeSpeed,
                                                                                  Data().StartPosition} {}

void IProjectileCellObjectComponent::Tick(DeltaTime dt) {
    if (!isEnabled) return;
    // Timeout was already raised by the tick that used up the time.
    if (remainingTime <= DeltaTime::Zero) return Rest();
    // With 10 ms left, a step of 16 ms counts as 10. So remainingTime ends at exactly zero, which
    // the check for Timeout below relies on.
    dt = std::min(dt, remainingTime);
    remainingTime -= dt;

    float speedFactor = 1;
    // remainingTime is already reduced here, so the curve is read at the end of the step: with 750
    // of 1000 ms left, at 0.25.
    if (speedCurve) {
        const float remainingFraction =
            static_cast<float>(remainingTime.Milliseconds()) / static_cast<float>(lifetime.Milliseconds());
        const Fixed elapsedFraction(1 - remainingFraction);
        speedFactor = Fixed(speedCurve.At(elapsedFraction.ToFloat())).ToFloat(); // rounded to the precision of Fixed
    }
    damage.Tick(dt, speedFactor, [this] {
        // Comes before the signal, so gravity is already locked when listeners hit the cell.
        LockGravityInDamagedCell();
        Damage.Raise(PositionOf(damage));
    });
    offset.Tick(dt, speedFactor, [this] { Offset.Raise(PositionOf(offset)); });
    shake.Tick(dt, speedFactor, [this] { Shake.Raise(PositionOf(shake)); });

    // The signals above can have removed the owner, so it is looked up only now.
    if (auto* move = Owner() ? Owner()->GetComponent<IMoveCellObjectComponent>() : nullptr)
        move->SetOffset(ToFixedVector(Data().Direction) * offset.Distance());
    if (remainingTime == DeltaTime::Zero) Timeout.Raise();
}

void IProjectileCellObjectComponent::Trace::Tick(DeltaTime dt, float speedFactor, const std::function<void()>& onCell) {
    if (Delay > DeltaTime::Zero) Delay -= dt;
    // The delay ended within this step, and only the rest of the step moves the trace: a delay of
    // 10 ms and a step of 16 ms leave -6, so dt becomes 6.
    if (Delay < DeltaTime::Zero) {
        dt = DeltaTime::Zero - Delay;
        Delay = DeltaTime::Zero;
    }
    if (Delay > DeltaTime::Zero) return;

    if (Cells == 0 && Fraction == 0) onCell(); // the cell in which the flight begins
    Fixed newFraction = Fraction + Fixed(Speed.ToFloat() * speedFactor) * Fixed(dt.Milliseconds(), 1000);
    // A long step can cross several cells, and each is reported. Example: Fraction 0.75 at 10
    // cells per second for 50 ms gives 1.25, so one cell is reported and 0.25 is kept.
    for (; newFraction >= 1; newFraction -= 1) {
        ++Cells;
        onCell();
    }
    Fraction = newFraction;
}

CellPosition IProjectileCellObjectComponent::PositionOf(const Trace& trace) {
    if (Owner() && Owner()->Owner()) ownerPosition = Owner()->Owner()->Position(); // its own hits can remove it
    // A distance of 2.75 is still in the second cell from the owner's.
    return ownerPosition + ToOffset(Data().Direction) * FixedMath::Floor(trace.Distance()).ToInt();
}

void IProjectileCellObjectComponent::LockGravityInDamagedCell() {
    Cell* cell = game.Board().GetCell(PositionOf(damage));
    auto* flow = cell ? cell->GetComponent<IGravityFlowCellComponent>() : nullptr;
    // At 20 cells per second, the lock lasts 1000 / 20 = 50 ms.
    if (flow) flow->Lock(game.CurrentTime() + DeltaTime((Fixed(1000) / Data().DamageSpeed).ToInt()));
}

void IProjectileCellObjectComponent::AddState(StateDigest& digest) const {
    digest.Add(remainingTime.Milliseconds());
    // Start is fixed by the record, so only the distance moved is added.
    for (const Trace* trace : {&damage, &offset, &shake}) digest.Add((trace->Distance() - trace->Start).GetRaw());
}

} // namespace Puzzle::Match3
