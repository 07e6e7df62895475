#pragma once

#include "puzzle/game/Features.h"
#include "puzzle/values/ValueRef.h"

#include <memory>
#include <vector>

namespace Puzzle::Match3 {

/// Where something is left around an element that dies, and when it is seen. Features of such elements derive from it.
struct SpawnPattern {
    /// First its own cells, one after the other; then sides, which fill at the same time.
    std::vector<std::vector<CellOffset>> OffsetPattern;
    ValueRef<DeltaTime> CenterDelay, SpawnDelay; // from cell to cell: first, and in the sides
    ValueRef<DeltaTime> StartSpawnDelay;         // stored, and used by nobody yet
};

class SpawnAfterDieCellObjectComponentData : public CellObjectComponentData<SpawnAfterDieCellObjectComponentData> {
public:
    static constexpr std::string_view Name = "SpawnAfterDie", Guid = "85B203CA-B1E2-406F-9FA2-FAA5F1BE5D1E";
    std::shared_ptr<ICellObjectData> CellObjectPattern; // what is left in each cell

    explicit SpawnAfterDieCellObjectComponentData(std::shared_ptr<ICellObjectData> cellObjectPattern = nullptr)
        : CellObjectPattern(std::move(cellObjectPattern)) {}

    std::uint8_t Version() const override { return 1; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;

protected:
    bool EqualsByContent(const IEntityData& other) const override;
};

/// Leaves an object in each cell of a pattern when its owner dies. A cell that has such an object keeps it, and that
/// gets as healthy as a new one:
///
///     Add<ISpawnAfterDieCellObjectComponent>(Data().CellObjectPattern)->Pattern = &feature;
class ISpawnAfterDieCellObjectComponent : public CellObjectComponent<SpawnAfterDieCellObjectComponentData> {
public:
    const SpawnPattern* Pattern = nullptr;

    using CellObjectComponent::CellObjectComponent;

protected:
    void OnInit() override;

private:
    void Spawn() const;
};

class SpawnAfterDieCellObjectComponentFeature
    : public CellObjectComponentFeature<SpawnAfterDieCellObjectComponentFeature, ISpawnAfterDieCellObjectComponent> {
public:
    static constexpr std::string_view Guid = "4FA53851-FBC0-4BBA-8BEC-72127E33B15C";
};

} // namespace Puzzle::Match3
