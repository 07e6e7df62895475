#pragma once

#include "match3/rules/movement/Direction.h"
#include "match3/rules/movement/LockGroup.h"
#include "puzzle/game/Features.h"

#include <memory>
#include <vector>

namespace Puzzle::Match3 {

class GravityFlowCellComponentData : public CellComponentData<GravityFlowCellComponentData> {
public:
    static constexpr std::string_view Name = "GravityFlow", Guid = "6232D720-5EFD-4EC9-B27B-80326975B078";
    Match3::Direction Direction = Match3::Direction::Bottom;

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Direction); }
};

/// Where gravity takes pieces out of a cell, and whether it does so now.
class IGravityFlowCellComponent : public CellComponent<GravityFlowCellComponentData> {
public:
    mutable Base::Signal<Match3::Direction> DirectionChanged;

    using CellComponent::CellComponent;

    Match3::Direction Direction() const { return Data().Direction; }
    void SetDirection(Match3::Direction direction);

    /// Fixes the cell: nothing enters or leaves it by gravity, and nothing is swapped into it or out of it.
    void Pin(std::shared_ptr<const ILock> piner) { pins->TryAddLock(std::move(piner)); }
    bool IsPinned() const { return pins->IsLocked(); }

    /// Stops gravity here for a while. The board is unstable meanwhile.
    void Lock(std::shared_ptr<const ILock> locker);
    void Lock(DeltaTime duration);
    void Lock(Time till);
    bool IsUnstable() const { return locks.IsLocked() || game.CurrentTime() < lockTill; }

    bool IsLocked() const { return IsUnstable() || IsPinned(); }

    void Tick(DeltaTime dt) override;
    void AddState(StateDigest& digest) const override;

protected:
    void OnInit() override;
    void OnRelease() override;

private:
    Time lockTill;
    LockStack locks;
    const std::shared_ptr<LockStack> pins = std::make_shared<LockStack>(); // locks the ways around the cell as well
    ILockToken* stabilityLock = nullptr;
};

class GravityFlowCellComponentFeature
    : public CellComponentFeature<GravityFlowCellComponentFeature, IGravityFlowCellComponent> {
public:
    static constexpr std::string_view Guid = "CCB94D2F-51E5-4C42-AD74-0A9B62284EA6";
    std::vector<FeatureControl> GetEditorControls(Game& game) const override;
};

/// Nothing falls into the cell for so long, or out of it. Null is no cell.
void LockGravity(Cell* cell, DeltaTime duration);
void LockGravity(Cell* cell, std::shared_ptr<const ILock> lock);

/// The way out of a cell.
Direction GetFlowDirection(const Cell& cell);

/// The cell that it leads to, or null off the board. Without gravity that is the cell itself.
Cell* GetFlowOutput(Cell& cell);

/// The neighbours that flow into a cell: above, right, left, below.
std::vector<Cell*> GetFlowInputs(Cell& cell);

} // namespace Puzzle::Match3
