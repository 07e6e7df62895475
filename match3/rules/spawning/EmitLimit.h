#pragma once

#include "base/Signal.h"
#include "puzzle/data/CellObjectGroupData.h"

#include <memory>
#include <optional>
#include <vector>

namespace Puzzle {
class Board;
class ProblemList;
class StateDigest;
} // namespace Puzzle

namespace Puzzle::Match3 {

class CellObjectCache;

/// Limit for a group of objects: how many can appear in the whole level, including those at its start, and how many can
/// be on the board at once.
class NObjectsEmitLimit final : public OrderedSerializer::DataClass<NObjectsEmitLimit> {
public:
    static constexpr std::string_view Guid = "88D6CD5F-B01A-4C19-A3BD-6976747B00E1";
    std::int32_t MaxSpawn = 0, MaxOnBoard = 0;
    std::shared_ptr<CellObjectGroupData> Pattern;

    NObjectsEmitLimit() = default;
    NObjectsEmitLimit(std::shared_ptr<CellObjectGroupData> groupData, std::int32_t maxSpawn, std::int32_t maxOnBoard)
        : MaxSpawn(maxSpawn), MaxOnBoard(maxOnBoard), Pattern(std::move(groupData)) {}

    /// Returns `MaxSpawn` if this limit applies to any object of `pattern`.
    std::optional<std::int32_t> TryGetLimitOnGroup(const CellObjectGroupData& pattern) const;

    void Validate(ProblemList& reporter) const;
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        s.AddAny(MaxSpawn, MaxOnBoard);
        s.AddRequired(Pattern);
    }
};

/// Counts the limited objects of a board, no matter what has put them there.
class EmitLimitApplicator {
public:
    EmitLimitApplicator(Board& board, const std::vector<std::shared_ptr<NObjectsEmitLimit>>& limits);
    EmitLimitApplicator(const EmitLimitApplicator&) = delete;

    /// Whether another object like this may be added to the board now.
    bool CheckEmitLimit(const IEntityData& data) const;

    void AddState(StateDigest& digest) const;

private:
    struct Limit {
        std::shared_ptr<const NObjectsEmitLimit> Record;
        const CellObjectCache* Cache;
        std::int32_t NumberToSpawn;
    };

    std::vector<Limit> limits;
    Base::Connections connections;
};

/// Counts the objects that can still be collected for a goal.
class ICellObjectCounter {
public:
    virtual ~ICellObjectCounter() = default;
    virtual std::int32_t Count() const = 0;
};

/// Counts the objects on the board.
class CellObjectsOnBoardCounter final : public ICellObjectCounter {
public:
    explicit CellObjectsOnBoardCounter(const CellObjectCache& cache) : cache(cache) {}
    std::int32_t Count() const override;

private:
    const CellObjectCache& cache;
};

/// Counts the objects on the board and those that spawners may still make.
class CellObjectLimitedSpawnCounter final : public ICellObjectCounter {
public:
    CellObjectLimitedSpawnCounter(const CellObjectCache& cache, std::int32_t spawnLimit);
    std::int32_t Count() const override;

private:
    const CellObjectCache& cache;
    std::int32_t countInSpawners;
    Base::Connection added;
};

} // namespace Puzzle::Match3
