#pragma once

#include "base/Cast.h"
#include "puzzle/game/Features.h"

#include <deque>
#include <functional>
#include <string>
#include <unordered_map>
#include <vector>

namespace Puzzle::Match3 {

/// The objects of the board that pass a test, so that rules need not search for them.
class CellObjectCache {
public:
    using Predicate = std::function<bool(const ICellObject&)>;

    mutable Base::Signal<ICellObject&> Added, Removed;

    CellObjectCache(std::string name, Predicate predicate) : name(std::move(name)), predicate(std::move(predicate)) {}

    /// As they are now. A new one stands where the last one went, else at the end.
    std::vector<ICellObject*> Objects() const;
    int Count() const { return static_cast<int>(places.size()); }
    bool Contains(const ICellObject& object) const { return places.contains(object.Id()); }

    const std::string& Name() const { return name; }

private:
    friend class IGameCacheBoardComponent;

    void Add(ICellObject& object);
    void Remove(ICellObject& object);
    void Update(ICellObject& object);

    const std::string name;
    const Predicate predicate;
    std::vector<ICellObject*> objects; // null: a free place
    std::vector<std::size_t> freePlaces;
    std::unordered_map<ObjectId, std::size_t> places;
};

class GameCacheBoardComponentData : public BoardComponentData<GameCacheBoardComponentData> {
public:
    static constexpr std::string_view Name = "GameCache", Guid = "CD83F4EF-CA32-429F-9C70-62D57EFE16C1";
};

/// Keeps sets of objects up to date as they come and go. The sets last as long as the game.
class IGameCacheBoardComponent : public BoardComponent<GameCacheBoardComponentData> {
public:
    using BoardComponent::BoardComponent;

    /// A new set of all such objects in active cells.
    CellObjectCache& ConstructActiveCellObjectCache(CellObjectCache::Predicate predicate) {
        return Construct({}, std::move(predicate));
    }

    /// The same under a name that nobody uses yet.
    CellObjectCache& ConstructActiveCellObjectCache(const std::string& cacheName, CellObjectCache::Predicate predicate);

    /// The set of that name, or null.
    CellObjectCache* TryGetActiveCellObjectCache(std::string_view cacheName);

    /// The set of that name. If there is none yet, it is made of all objects that are a T.
    template <class T>
    CellObjectCache& GetCellObjectCache(const std::string& cacheName) {
        CellObjectCache* cache = TryGetActiveCellObjectCache(cacheName);
        return cache ? *cache : Construct(cacheName, [](const ICellObject& object) {
            return Base::As<const T>(&object) != nullptr;
        });
    }

    /// To be called when something has changed that the sets go by, such as the colour of an object.
    void UpdateCellObjectInCache(ICellObject& cellObject);

protected:
    void OnInit() override;

private:
    CellObjectCache& Construct(std::string name, CellObjectCache::Predicate predicate);

    /// Those with a name come first.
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
