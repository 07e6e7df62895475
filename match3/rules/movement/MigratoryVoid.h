#pragma once

#include "match3/rules/elements/Element.h"
#include "match3/rules/movement/Topology.h"

namespace Puzzle::Match3 {

class MigratoryVoidCellObjectData : public CellObjectData<MigratoryVoidCellObjectData> {
public:
    static constexpr std::string_view Name = "MigratoryVoid", Guid = "C79B4F63-A890-4925-B681-919BACFDDF4C";
    std::uint8_t Version() const override { return 1; }
};

/// Marks a hole of the board that pieces fall across, in the direction of gravity in that cell.
class IMigratoryVoidCellObject : public CellObject<MigratoryVoidCellObjectData> {
public:
    explicit IMigratoryVoidCellObject(const Origin& origin) : CellObject(origin, -1) {}
    bool CanBeAttachedTo(const Cell& cell) const override { return !cell.IsActive(); }
};

class MigratoryVoidCellObjectFeature
    : public CellObjectFeature<MigratoryVoidCellObjectFeature, IMigratoryVoidCellObject> {
public:
    static constexpr std::string_view Guid = "10EFD5A2-DDA8-49F4-984B-BF72AEFD13D9";

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game& game) const override;
    void CheckObjectState(const IMigratoryVoidCellObject& object, ProblemList& reporter) const override;
};

class MigratoryVoidBoardComponentData : public BoardComponentData<MigratoryVoidBoardComponentData> {
public:
    static constexpr std::string_view Name = "MigratoryVoidComponent", Guid = "8E946A47-F986-4761-81E5-4CBBF47DFE35";
};

/// Path of pieces across a row of voids.
struct MigratoryVoidRoute {
    std::vector<Cell*> Track; // last cell before the voids, the voids, first cell behind them

    Cell& InputCell() const { return *Track.front(); }
    Cell& OutputCell() const { return *Track.back(); }
};

/// Connects the cells before and behind voids as if they were neighbours. The connection is locked while any step of
/// the path is locked.
class IMigratoryVoidBoardComponent : public BoardComponent<MigratoryVoidBoardComponentData>,
                                     public IEdgeTrajectoryFactory {
public:
    using BoardComponent::BoardComponent;

    /// Throws if voids don't end at an active cell.
    std::vector<MigratoryVoidRoute> BuildRoutes() const;
    /// Always false in the editor.
    bool HasRoutes() const { return !routes.empty(); }

    std::pair<std::vector<FixedVector2>, Fixed> GetTrajectory(const Cell& from, const Cell& to) const override;

    void Tick(DeltaTime dt) override;

protected:
    void OnInit() override;

private:
    struct ActiveRoute {
        MigratoryVoidRoute Route;
        IEdge* Edge;
        std::vector<const IEdge*> Steps;
        std::shared_ptr<ReleasableLock> Lock{}; // null while the edge is open
    };

    std::vector<ActiveRoute> routes;
};

class MigratoryVoidBoardComponentFeature
    : public BoardComponentFeature<MigratoryVoidBoardComponentFeature, IMigratoryVoidBoardComponent> {
public:
    static constexpr std::string_view Guid = "C4DFD23B-706C-4314-A187-6A3C5D70981E";
    bool WorkInEditor() const override { return true; }

protected:
    void CheckComponentState(const IMigratoryVoidBoardComponent& component, ProblemList& reporter) const override;
};

} // namespace Puzzle::Match3
