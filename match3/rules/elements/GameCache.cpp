/*
 * Keeps lists of the board's objects that pass a test, so that rules need not search for them. A
 * new cache is filled from the active cells; after that, signals of the board add and remove
 * objects. Changes of an object's properties arrive only through UpdateCellObjectInCache, which
 * tests the object again in every cache.
 */
#include "match3/rules/elements/GameCache.h"

#include <stdexcept>

namespace Puzzle::Match3 {

std::vector<ICellObject*> CellObjectCache::Objects() const {
    auto list = objects;
    std::erase(list, nullptr);
    return list;
}

void CellObjectCache::Add(ICellObject& object) {
    if (Contains(object) || !predicate(object)) return;
    // Without a gap, one is made at the end, so both cases continue alike. With the list A, null,
    // C and the free index 1, a new object lands between A and C.
    if (freeIndexes.empty()) {
        freeIndexes.push_back(objects.size());
        objects.push_back(nullptr);
    }
    objects[freeIndexes.back()] = &object;
    indexes[object.Id()] = freeIndexes.back();
    freeIndexes.pop_back();
    Added.Raise(object);
}

void CellObjectCache::Remove(ICellObject& object) {
    const auto found = indexes.find(object.Id());
    if (found == indexes.end()) return;
    // The place becomes a gap instead of being erased, since erasing would shift the later objects
    // and make their stored indexes wrong. The object is found by its id, so this works even when
    // it no longer passes the test.
    objects[found->second] = nullptr;
    freeIndexes.push_back(found->second);
    indexes.erase(found);
    Removed.Raise(object);
}

void CellObjectCache::Update(ICellObject& object) {
    if (predicate(object))
        Add(object);
    else
        Remove(object);
}

void IGameCacheBoardComponent::OnInit() {
    Board& board = *Owner();
    connections += board.CellObjectAdded.Subscribe(
        [this](ICellObject& object) { ForEachCache([&](CellObjectCache& cache) { cache.Add(object); }); });
    connections += board.CellObjectDestroyed.Subscribe(
        [this](ICellObject& object) { ForEachCache([&](CellObjectCache& cache) { cache.Remove(object); }); });
}

template <class Visit>
void IGameCacheBoardComponent::ForEachCache(Visit&& visit) {
    // The size is read anew in each round, and a deque keeps references to its elements valid when
    // it grows at the end. Iterators would not survive that.
    for (auto* caches : {&named, &unnamed})
        for (std::size_t i = 0; i < caches->size(); ++i) visit((*caches)[i]); // `visit` can add caches
}

CellObjectCache* IGameCacheBoardComponent::TryGetActiveCellObjectCache(std::string_view cacheName) {
    const auto found = std::ranges::find(named, cacheName, &CellObjectCache::Name);
    return found == named.end() ? nullptr : &*found;
}

CellObjectCache& IGameCacheBoardComponent::ConstructActiveCellObjectCache(const std::string& cacheName,
                                                                          CellObjectCache::Predicate predicate) {
    if (TryGetActiveCellObjectCache(cacheName)) throw std::logic_error("There is a cache " + cacheName + " already");
    return Construct(cacheName, std::move(predicate));
}

CellObjectCache& IGameCacheBoardComponent::Construct(std::string name, CellObjectCache::Predicate predicate) {
    auto& caches = name.empty() ? unnamed : named;
    // The returned reference stays valid when more caches are added. Unnamed caches go into their
    // own list, where no search by name finds them.
    CellObjectCache& cache = caches.emplace_back(std::move(name), std::move(predicate));
    for (Cell& cell : Owner()->AllCells())
        if (cell.IsActive())
            for (ICellObject* object : cell.Objects()) cache.Add(*object);
    return cache;
}

void IGameCacheBoardComponent::UpdateCellObjectInCache(ICellObject& cellObject) {
    ForEachCache([&](CellObjectCache& cache) { cache.Update(cellObject); });
}

} // namespace Puzzle::Match3
