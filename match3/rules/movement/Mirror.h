#pragma once

#include "puzzle/game/Features.h"
#include "puzzle/game/StateDigest.h"

namespace Puzzle::Match3 {

/// Does as another object does.
template <class Data>
class MirrorComponent : public CellObjectComponent<Data> {
public:
    using CellObjectComponent<Data>::CellObjectComponent;

    /// The last one it was given, even if it does not follow it any more.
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

/// Lets its owner follow another object from cell to cell, drawn as that moves.
class IMirrorMovementCellComponent : public MirrorComponent<MirrorMovementCellObjectComponentData> {
public:
    using MirrorComponent::MirrorComponent;

    /// Null: it stays where it is.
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

/// Lets its owner leave the board with another object.
class IMirrorLifetimeCellComponent : public MirrorComponent<MirrorLifetimeCellObjectComponentData> {
public:
    using MirrorComponent::MirrorComponent;

    /// Null: the owner leaves a little later in this tick.
    void SetTarget(ICellObject* newTarget);
};

class MirrorLifetimeCellObjectComponentFeature
    : public CellObjectComponentFeature<MirrorLifetimeCellObjectComponentFeature, IMirrorLifetimeCellComponent> {
public:
    static constexpr std::string_view Guid = "47EF5ACB-A582-437B-B548-FAE0F85D2D87";
};

} // namespace Puzzle::Match3
