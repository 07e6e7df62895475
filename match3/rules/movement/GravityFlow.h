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

/// Direction in which gravity moves pieces out of a cell, with locks that stop gravity there.
class IGravityFlowCellComponent : public CellComponent<GravityFlowCellComponentData> {
public:
    mutable Base::Signal<Match3::Direction> DirectionChanged;

    using CellComponent::CellComponent;

    Match3::Direction Direction() const { return Data().Direction; }
    void SetDirection(Match3::Direction direction);

    /// Closes the cell as long as `lock` is locked: no piece enters or leaves it by gravity or by a swap.
    void Pin(std::shared_ptr<const ILock> lock) { pins->TryAddLock(std::move(lock)); }
    bool IsPinned() const { return pins->IsLocked(); }

    /// Stops gravity in this cell for a while. Unlike with Pin(), the board is unstable meanwhile.
    void Lock(std::shared_ptr<const ILock> lock);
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
    const std::shared_ptr<LockStack> pins = std::make_shared<LockStack>(); // also locks the edges around the cell
    ILockToken* stabilityLock = nullptr;
};

class GravityFlowCellComponentFeature
    : public CellComponentFeature<GravityFlowCellComponentFeature, IGravityFlowCellComponent> {
public:
    static constexpr std::string_view Guid = "CCB94D2F-51E5-4C42-AD74-0A9B62284EA6";
    std::vector<FeatureControl> GetEditorControls(Game& game) const override;
};

/// Stop gravity in a cell for a while: no piece falls into it or out of it. Do nothing if `cell` is null.
void LockGravity(Cell* cell, DeltaTime duration);
void LockGravity(Cell* cell, std::shared_ptr<const ILock> lock);

/// Returns the direction in which pieces fall out of a cell.
Direction GetFlowDirection(const Cell& cell);

/// Returns the cell into which pieces fall, or null outside the board. Without gravity, returns `cell` itself.
Cell* GetFlowOutput(Cell& cell);

/// Returns the neighbours from which pieces fall into a cell, in the order above, right, left, below.
std::vector<Cell*> GetFlowInputs(Cell& cell);

} // namespace Puzzle::Match3
