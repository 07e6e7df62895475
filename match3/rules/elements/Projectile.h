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
    Fixed StartPosition;                        // in cells from that of the owner

    std::uint8_t Version() const override { return 1; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

/// Flies straight over the board, for a while, and tells its owner which cells it reaches: to hit, to be drawn in and
/// to shake. Each of the three runs ahead at its own pace. The owner itself stays in its cell.
class IProjectileCellObjectComponent : public CellObjectComponent<ProjectileCellObjectComponentData> {
public:
    /// The cells may lie beyond the board. A cell that is to be hit keeps still for as long as it takes to cross it.
    mutable Base::Signal<CellPosition> Damage, Offset, Shake;
    mutable Base::Signal<> Timeout;

    explicit IProjectileCellObjectComponent(const Origin& origin);

    /// Multiplies the speeds, over the share of the lifetime that has passed.
    void AddSpeedCurve(Base::Curve curve) { speedCurve = std::move(curve); }

    /// For owners that wait before they fly.
    void SetEnabled(bool value) { isEnabled = value; }

    void Tick(DeltaTime dt) override;
    void AddState(StateDigest& digest) const override;

private:
    struct Trace {
        DeltaTime Delay;
        Fixed Speed, Start;
        int Cells = 0;
        Fixed Fraction = 0;

        Fixed Progress() const { return Start + Cells + Fraction; }
        void Tick(DeltaTime dt, float speedFactor, const std::function<void()>& onCell);
    };

    CellPosition PositionOf(const Trace& trace);
    void HoldDamagedCell();

    const DeltaTime lifetime; // at least a moment, or it would never end
    DeltaTime left;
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
