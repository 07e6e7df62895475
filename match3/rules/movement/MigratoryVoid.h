#pragma once

#include "match3/rules/elements/Element.h"
#include "match3/rules/movement/Topology.h"

namespace Puzzle::Match3 {

class MigratoryVoidCellObjectData : public CellObjectData<MigratoryVoidCellObjectData> {
public:
    static constexpr std::string_view Name = "MigratoryVoid", Guid = "C79B4F63-A890-4925-B681-919BACFDDF4C";
    std::uint8_t Version() const override { return 1; }
};

/// Lies in a hole of the board: pieces fall across it, to where its flow leads.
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

/// A way from the last cell before some voids to the first one behind them.
struct MigratoryVoidRoute {
    std::vector<Cell*> Track; // with both of these cells

    Cell& InputCell() const { return *Track.front(); }
    Cell& OutputCell() const { return *Track.back(); }
};

/// Connects the cells around voids as if they were neighbours. Such a way is locked as long as any step of it is.
class IMigratoryVoidBoardComponent : public BoardComponent<MigratoryVoidBoardComponentData>,
                                     public IEdgeTrajectoryFactory {
public:
    using BoardComponent::BoardComponent;

    /// Throws where voids lead nowhere.
    std::vector<MigratoryVoidRoute> BuildRoutes() const;
    /// In play.
    bool HasRoutes() const { return !routes.empty(); }

    std::pair<std::vector<FixedVector2>, Fixed> GetTrajectory(const Cell& from, const Cell& to) const override;

    void Tick(DeltaTime dt) override;

protected:
    void OnInit() override;

private:
    struct OpenRoute {
        MigratoryVoidRoute Route;
        IEdge* Edge;
        std::vector<const IEdge*> Steps;
        std::shared_ptr<ReleasableLock> Lock{}; // while it is locked
    };

    std::vector<OpenRoute> routes;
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
