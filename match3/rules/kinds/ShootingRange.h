#pragma once

#include "match3/rules/elements/Element.h"
#include "match3/rules/elements/HealthData.h"
#include "match3/rules/kinds/TileGroup.h"

#include <map>

namespace Puzzle::Match3 {

class ShootingRangeCellObjectData : public HealthData<ShootingRangeCellObjectData> {
public:
    static constexpr std::string_view Name = "ShootingRange", Guid = "24B443B0-63BF-4E37-A337-F2D827736EDF";
    explicit ShootingRangeCellObjectData(std::int32_t health = 0) : HealthData(health) {}

protected:
    bool EqualsByContent(const IEntityData&) const override { return true; }
};

/// Target of the shooting range. Matches and explosions don't hurt it; only a dart knocks it down.
class IShootingRangeCellObject : public Element<ShootingRangeCellObjectData> {
public:
    explicit IShootingRangeCellObject(const Origin& origin);

protected:
    void OnDie() override;
};

class ShootingRangeCellObjectFeature
    : public CellObjectFeature<ShootingRangeCellObjectFeature, IShootingRangeCellObject> {
public:
    static constexpr std::string_view Guid = "75FE6B4E-8914-4565-BDA9-7424C8033A46";
};

class ShootingRangeBoardComponentData : public BoardComponentData<ShootingRangeBoardComponentData> {
public:
    static constexpr std::string_view Name = "ShootingRange", Guid = "BF31B701-1F8C-4DDB-A5AE-317AC263F910";
    Base::OrderedMap<std::int32_t, TileGroup> Dictionary; // group id -> group

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;

protected:
    bool EqualsByContent(const IEntityData&) const override { return false; }
};

/// Keeps the groups of targets, and chooses the next target for a dart. No piece falls into or out of the cells of a
/// group until all its targets have been knocked down.
class IShootingRangeBoardComponent : public BoardComponent<ShootingRangeBoardComponentData> {
public:
    using Positions = TileGroup::Positions;

    /// Also raised for cells that join or leave a group.
    mutable Base::Signal<int /*group*/, const Positions&> GroupCreated, GroupDeleted;
    mutable Base::Signal<int /*group*/, CellPosition> ElementDeleted;
    mutable Base::Signal<const Positions&, int /*priority*/> CellPositionsPriorityUpdated;

    using BoardComponent::BoardComponent;

    const Base::OrderedMap<std::int32_t, TileGroup>& Groups() const { return Data().Dictionary; }
    bool HasPositions() const;
    /// Number of targets that are still standing, or 0 as soon as a dart is on its way to each of them.
    int ShootingRangeCount() const;

    /// Reserves the next target for a dart and returns its cell. Returns cell (0, 0) if all targets are reserved.
    CellPosition GetPrioritizedPosition();
    /// Called when the target in this cell has been knocked down.
    void DeleteShootingRange(CellPosition position);

    // --- for the editor

    int CurrentPriority() const { return currentPriority; }
    /// Sets the priority of the groups that the designer draws from now on.
    void SetCurrentPriority(int priority) { currentPriority = priority; }
    void SetPriorityToGroup(int group, int priority);
    void SetPriorityByCellPosition(CellPosition position, int priority);
    /// Returns null if the cell has no target.
    const TileGroup* FindGroup(CellPosition position) const;

    /// Fills the rectangle between two cells with targets. They become one group, together with the groups that the
    /// rectangle overlaps. Does nothing if another piece lies in the rectangle; skips cells that can't hold a target.
    void TryMakeGroup(const Cell& from, const Cell& to);

protected:
    void OnInit() override;

private:
    using Group = std::pair<const std::int32_t, TileGroup>;

    Group* Find(CellPosition position);
    void JoinStrayTargets();
    /// Called when the designer has deleted a target. Removes it from its group, and splits the group if the rest is no
    /// longer connected.
    void DeleteGroup(CellPosition position);
    /// Raises CellPositionsPriorityUpdated and GroupCreated.
    void RaiseGroupCreated(int group, const Positions& positions, int priority) const;
    /// True if the cell has pieces, but neither a target nor a "Tile" among them: no group can be drawn over it.
    static bool PreventsGroup(const Cell& cell);
    void Pin(const Group& group);

    int nextGroup = 1, currentPriority = 1;
    std::map<int, std::shared_ptr<ReleasableLock>> pins; // group id -> lock on its cells
};

class ShootingRangeBoardComponentFeature
    : public BoardComponentFeature<ShootingRangeBoardComponentFeature, IShootingRangeBoardComponent> {
public:
    static constexpr std::string_view Guid = "DE51C52C-C2C8-4ED9-B148-FA92B8FAFF05";
    bool WorkInEditor() const override { return true; }
    std::vector<FeatureControl> GetEditorControls(Game& game) const override;

protected:
    void CheckComponentState(const IShootingRangeBoardComponent& component, ProblemList& reporter) const override;
};

} // namespace Puzzle::Match3
