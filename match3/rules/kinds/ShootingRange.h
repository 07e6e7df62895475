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

/// Only darts knock it down.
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
    Base::OrderedMap<std::int32_t, TileGroup> Dictionary; // by the ids of the groups

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;

protected:
    bool EqualsByContent(const IEntityData&) const override { return false; }
};

/// Knows which targets belong together and which is to be hit next. Nothing falls through a group until all of it has
/// been knocked down.
class IShootingRangeBoardComponent : public BoardComponent<ShootingRangeBoardComponentData> {
public:
    using Positions = TileGroup::Positions;

    mutable Base::Signal<int /*group*/, const Positions&> GroupCreated, GroupDeleted; // or they have joined, or left it
    mutable Base::Signal<int /*group*/, CellPosition> ElementDeleted;
    mutable Base::Signal<const Positions&, int /*priority*/> CellPositionsPriorityUpdated;

    using BoardComponent::BoardComponent;

    const Base::OrderedMap<std::int32_t, TileGroup>& Groups() const { return Data().Dictionary; }
    bool HasPositions() const;
    /// How many are still to be knocked down; 0 when none can be handed out any more.
    int ShootingRangeCount() const;

    /// Hands out the next target, or the first cell when there is none.
    CellPosition GetPrioritizedPosition();
    void DeleteShootingRange(CellPosition position);

    // --- for the editor

    int CurrentPriority() const { return currentPriority; }
    /// Of the targets that come next.
    void SetCurrentPriority(int priority) { currentPriority = priority; }
    void SetPriorityToGroup(int group, int priority);
    void SetPriorityByCellPosition(CellPosition position, int priority);
    /// Null when the cell has no target.
    const TileGroup* FindGroup(CellPosition position) const;

    /// Fills the rectangle between two cells with targets that belong together, and to those that it touches. Where
    /// none can stand, there is none.
    void TryMakeGroup(const Cell& from, const Cell& to);

protected:
    void OnInit() override;

private:
    using Group = std::pair<const std::int32_t, TileGroup>;

    Group* Find(CellPosition position);
    void JoinStrayTargets();
    /// A target has been taken away. What it has held together falls apart.
    void DeleteGroup(CellPosition position);
    void Tell(int group, const Positions& positions, int priority) const;
    static bool HasOtherObjects(const Cell& cell);
    void Pin(const Group& group);

    int nextGroup = 1, currentPriority = 1;
    std::map<int, std::shared_ptr<ReleasableLock>> pins; // by group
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
