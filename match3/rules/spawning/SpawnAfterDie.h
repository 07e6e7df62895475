#pragma once

#include "puzzle/game/Features.h"
#include "puzzle/values/ValueRef.h"

#include <memory>
#include <vector>

namespace Puzzle::Match3 {

/// Defines in which cells an element leaves objects when it dies, and after which delays they appear. Features of such
/// elements derive from this.
struct SpawnPattern {
    /// The first list has the element's own cells, which are filled one after the other. The other lists are sides,
    /// which are filled at the same time.
    std::vector<std::vector<CellOffset>> OffsetPattern;
    ValueRef<DeltaTime> CenterDelay, SpawnDelay; // from cell to cell: in the first list, in the others
    ValueRef<DeltaTime> StartSpawnDelay;         // stored, but not used
};

class SpawnAfterDieCellObjectComponentData : public CellObjectComponentData<SpawnAfterDieCellObjectComponentData> {
public:
    static constexpr std::string_view Name = "SpawnAfterDie", Guid = "85B203CA-B1E2-406F-9FA2-FAA5F1BE5D1E";
    std::shared_ptr<ICellObjectData> CellObjectPattern; // object that is left in each cell

    explicit SpawnAfterDieCellObjectComponentData(std::shared_ptr<ICellObjectData> cellObjectPattern = nullptr)
        : CellObjectPattern(std::move(cellObjectPattern)) {}

    std::uint8_t Version() const override { return 1; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;

protected:
    bool EqualsByContent(const IEntityData& other) const override;
};

/// Leaves an object in each cell of a pattern when its owner dies. If a cell holds such an object already, that one
/// stays, and gets at least the health of a new one:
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
