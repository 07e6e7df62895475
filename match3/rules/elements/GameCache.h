#pragma once

#include "base/Cast.h"
#include "puzzle/game/Features.h"

#include <deque>
#include <functional>
#include <string>
#include <unordered_map>
#include <vector>

namespace Puzzle::Match3 {

/// Set of all objects of the board that pass a test. It saves the rules from searching the board.
class CellObjectCache {
public:
    using Predicate = std::function<bool(const ICellObject&)>;

    mutable Base::Signal<ICellObject&> Added, Removed;

    CellObjectCache(std::string name, Predicate predicate) : name(std::move(name)), predicate(std::move(predicate)) {}

    /// Returns a copy of the present list. An added object takes the place of the one removed last, if there is a gap,
    /// else it comes at the end.
    std::vector<ICellObject*> Objects() const;
    int Count() const { return static_cast<int>(indexes.size()); }
    bool Contains(const ICellObject& object) const { return indexes.contains(object.Id()); }

    const std::string& Name() const { return name; }

private:
    friend class IGameCacheBoardComponent;

    void Add(ICellObject& object);
    void Remove(ICellObject& object);
    void Update(ICellObject& object);

    const std::string name;
    const Predicate predicate;
    std::vector<ICellObject*> objects; // null = gap
    std::vector<std::size_t> freeIndexes;
    std::unordered_map<ObjectId, std::size_t> indexes;
};

class GameCacheBoardComponentData : public BoardComponentData<GameCacheBoardComponentData> {
public:
    static constexpr std::string_view Name = "GameCache", Guid = "CD83F4EF-CA32-429F-9C70-62D57EFE16C1";
};

/// Creates CellObjectCaches and updates them when objects appear and disappear. The caches exist as long as the game.
class IGameCacheBoardComponent : public BoardComponent<GameCacheBoardComponentData> {
public:
    using BoardComponent::BoardComponent;

    /// Creates an unnamed cache, filled with the matching objects of all active cells.
    CellObjectCache& ConstructActiveCellObjectCache(CellObjectCache::Predicate predicate) {
        return Construct({}, std::move(predicate));
    }

    /// Creates a named cache. Throws if the name is used already.
    CellObjectCache& ConstructActiveCellObjectCache(const std::string& cacheName, CellObjectCache::Predicate predicate);

    /// Returns the cache with that name, or null.
    CellObjectCache* TryGetActiveCellObjectCache(std::string_view cacheName);

    /// Returns the cache with that name. If there is none yet, creates it for all objects of the class T.
    template <class T>
    CellObjectCache& GetCellObjectCache(const std::string& cacheName) {
        CellObjectCache* cache = TryGetActiveCellObjectCache(cacheName);
        return cache ? *cache : Construct(cacheName, [](const ICellObject& object) {
            return Base::As<const T>(&object) != nullptr;
        });
    }

    /// Must be called when a property of an object has changed that a cache may test, such as its colour.
    void UpdateCellObjectInCache(ICellObject& cellObject);

protected:
    void OnInit() override;

private:
    CellObjectCache& Construct(std::string name, CellObjectCache::Predicate predicate);

    /// Calls `visit` for all caches, those with a name first.
    template <class Visit>
    void ForEachCache(Visit&& visit);

    std::deque<CellObjectCache> named, unnamed;
};

class GameCacheBoardComponentFeature
    : public BoardComponentFeature<GameCacheBoardComponentFeature, IGameCacheBoardComponent> {
public:
    static constexpr std::string_view Guid = "5AD586B4-6262-49CD-A27E-02F29C723C9E";
    bool WorkInEditor() const override { return true; }
};

} // namespace Puzzle::Match3
