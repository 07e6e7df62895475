/*
 * Tracks, for each limit, how many more matching objects may appear and how many are on the board.
 * The numbers come from live caches: an added object lowers the remaining number, and a removed
 * one never raises it again. Iterators ask CheckEmitLimit() before they hand out a piece, while
 * the counters at the end tell goals how many objects are still within reach.
 */
#include "match3/rules/spawning/EmitLimit.h"

#include "match3/rules/elements/GameCache.h"
#include "puzzle/game/StateDigest.h"

#include <algorithm>

namespace Puzzle::Match3 {

std::optional<std::int32_t> NObjectsEmitLimit::TryGetLimitOnGroup(const CellObjectGroupData& pattern) const {
    const bool isLimited = std::ranges::any_of(pattern.CellObjectDatas(),
                                               [&](auto& object) { return object && Pattern->Contains(*object); });
    return isLimited ? std::optional(MaxSpawn) : std::nullopt;
}

void NObjectsEmitLimit::Validate(ProblemList& reporter) const {
    if (MaxOnBoard < 1) reporter.Error("Limits max on board must be greater than zero");
    if (MaxSpawn < 1) reporter.Error("Limits max spawn must be greater than zero");
}

EmitLimitApplicator::EmitLimitApplicator(Board& board, const std::vector<std::shared_ptr<NObjectsEmitLimit>>& records) {
    auto* gameCache = board.GetComponent<IGameCacheBoardComponent>();
    limits.reserve(records.size()); // the handlers below keep references to the elements
    for (auto& record : records) {
        CellObjectCache& cache = gameCache->ConstructActiveCellObjectCache(
            [record](const ICellObject& object) { return record->Pattern->Contains(object.GetData()); });
        // With MaxSpawn 10 and 4 matching objects at the start, 6 may still come. The number can
        // fall below zero, since nothing here stops other sources.
        Limit& limit = limits.emplace_back(Limit{record, &cache, std::max(record->MaxSpawn, 0) - cache.Count()});
        connections += cache.Added.Subscribe([&limit](ICellObject&) { --limit.NumberToSpawn; });
    }
}

bool EmitLimitApplicator::CheckEmitLimit(const IEntityData& data) const {
    return std::ranges::all_of(limits, [&](const Limit& limit) {
        return !limit.Record->Pattern->Contains(data) ||
               (limit.NumberToSpawn >= 1 && limit.Cache->Count() < limit.Record->MaxOnBoard);
    });
}

void EmitLimitApplicator::AddState(StateDigest& digest) const {
    for (const Limit& limit : limits) digest.Add(limit.NumberToSpawn);
}

std::int32_t CellObjectsOnBoardCounter::Count() const { return cache.Count(); }

CellObjectLimitedSpawnCounter::CellObjectLimitedSpawnCounter(const CellObjectCache& cache, std::int32_t spawnLimit)
    : cache(cache), countInSpawners(spawnLimit - cache.Count()),
      added(cache.Added.Subscribe([this](ICellObject&) { --countInSpawners; })) {}

// With a limit of 10 and 4 objects on the board, the sum is 4 + 6 = 10. A spawn moves one from the
// second part to the first, and a collected object lowers the sum to 9. Without std::max, objects
// added beyond the limit would be subtracted.
std::int32_t CellObjectLimitedSpawnCounter::Count() const { return cache.Count() + std::max(countInSpawners, 0); }

} // namespace Puzzle::Match3
