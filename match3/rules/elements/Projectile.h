#pragma once

#include "base/Curve.h"
#include "match3/rules/movement/Direction.h"
#include "puzzle/game/Features.h"

#include <functional>

namespace Puzzle::Match3 {

class IMoveCellObjectComponent;

class ProjectileCellObjectComponentData : public CellObjectComponentData<ProjectileCellObjectComponentData> {
public:
    static constexpr std::string_view Name = "Projectile", Guid = "8369518B-AFA5-4A4A-9FF5-B18E3A5D2981";
    Match3::Direction Direction = Match3::Direction::None;
    DeltaTime Lifetime;
    DeltaTime DamageDelay, OffsetDelay, ShakeDelay;
    Fixed DamageSpeed, OffsetSpeed, ShakeSpeed; // in cells per second
    Fixed StartPosition;                        // in cells, from the owner's cell

    std::uint8_t Version() const override { return 1; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

/// Makes its owner fly straight over the board for a limited time. Three positions move at their own speeds: where
/// cells are hit (Damage), where the owner is drawn (Offset) and where pieces shake (Shake). The owner does the hitting
/// and shaking itself, and still belongs to its first cell.
class IProjectileCellObjectComponent : public CellObjectComponent<ProjectileCellObjectComponentData> {
public:
    /// Each is raised for every cell that its position enters, also for cells outside of the board. At Damage, gravity
    /// stops in the cell for as long as it takes to cross it.
    mutable Base::Signal<CellPosition> Damage, Offset, Shake;
    mutable Base::Signal<> Timeout;

    explicit IProjectileCellObjectComponent(const Origin& origin);

    /// Multiplies all speeds by the curve, whose time runs from 0 to 1 over the lifetime.
    void AddSpeedCurve(Base::Curve curve) { speedCurve = std::move(curve); }

    /// Pauses the flight (false) or continues it. Enabled by default.
    void SetEnabled(bool value) { isEnabled = value; }

    void Tick(DeltaTime dt) override;
    void AddState(StateDigest& digest) const override;

private:
    struct Trace {
        DeltaTime Delay;    // until it starts to move
        Fixed Speed, Start; // in cells per second; in cells from the owner's cell
        int Cells = 0;      // whole cells that it has moved
        Fixed Fraction = 0; // of the next cell

        /// Distance from the owner's cell, in cells.
        Fixed Distance() const { return Start + Cells + Fraction; }
        void Tick(DeltaTime dt, float speedFactor, const std::function<void()>& onCell);
    };

    CellPosition PositionOf(const Trace& trace);
    void LockGravityInDamagedCell();

    const DeltaTime lifetime; // at least 1 ms, else Timeout would never be raised
    DeltaTime remainingTime;  // until Timeout
    Trace damage, offset, shake;
    bool isEnabled = true;
    Base::Curve speedCurve;
    CellPosition ownerPosition;
};

class ProjectileCellObjectComponentFeature
    : public CellObjectComponentFeature<ProjectileCellObjectComponentFeature, IProjectileCellObjectComponent> {
public:
    static constexpr std::string_view Guid = "5198772E-74E2-442E-A2A5-0A17A984422F";
};

} // namespace Puzzle::Match3
