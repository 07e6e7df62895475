#pragma once

#include "puzzle/game/Features.h"
#include "puzzle/game/StateDigest.h"

namespace Puzzle::Match3 {

/// Base of components that copy what another object does.
template <class Data>
class MirrorComponent : public CellObjectComponent<Data> {
public:
    using CellObjectComponent<Data>::CellObjectComponent;

    /// Last target that was set. Stays the same after SetTarget(nullptr), although it is no longer followed.
    ICellObject* Target() { return target; }
    const ICellObject* Target() const { return target; }

    void AddState(StateDigest& digest) const override { digest.Add(target ? target->Id().Id : 0); }

protected:
    ICellObject* target = nullptr;
};

class MirrorMovementCellObjectComponentData : public CellObjectComponentData<MirrorMovementCellObjectComponentData> {
public:
    static constexpr std::string_view Name = "MirrorMovement", Guid = "513E5FF3-4570-4689-9442-5C441387A923";
};

/// Lets its owner follow another object from cell to cell, with the same offset on the screen.
class IMirrorMovementCellComponent : public MirrorComponent<MirrorMovementCellObjectComponentData> {
public:
    using MirrorComponent::MirrorComponent;

    /// With null, the owner stays in its cell.
    void SetTarget(ICellObject* newTarget);
};

class MirrorMovementCellObjectComponentFeature
    : public CellObjectComponentFeature<MirrorMovementCellObjectComponentFeature, IMirrorMovementCellComponent> {
public:
    static constexpr std::string_view Guid = "319774F9-1298-486A-A74D-FCF71DB133F1";
};

class MirrorLifetimeCellObjectComponentData : public CellObjectComponentData<MirrorLifetimeCellObjectComponentData> {
public:
    static constexpr std::string_view Name = "MirrorLifetime", Guid = "C312C5CE-A0B4-446E-9F0B-8509A25D16B2";
};

/// Releases its owner when another object is released.
class IMirrorLifetimeCellComponent : public MirrorComponent<MirrorLifetimeCellObjectComponentData> {
public:
    using MirrorComponent::MirrorComponent;

    /// With null, the owner is released later in this tick.
    void SetTarget(ICellObject* newTarget);
};

class MirrorLifetimeCellObjectComponentFeature
    : public CellObjectComponentFeature<MirrorLifetimeCellObjectComponentFeature, IMirrorLifetimeCellComponent> {
public:
    static constexpr std::string_view Guid = "47EF5ACB-A582-437B-B548-FAE0F85D2D87";
};

} // namespace Puzzle::Match3
