#pragma once

#include "puzzle/board/Places.h"
#include "puzzle/collections/EnumerableSet.h"
#include "puzzle/game/ComponentList.h"
#include "puzzle/locks/LockStack.h"
#include "puzzle/values/Time.h"

#include <algorithm>
#include <climits>
#include <functional>
#include <memory>
#include <vector>

namespace Puzzle {

class Board;
class Game;
class StateDigest;

/// What cells and borders have in common: objects stand on them, a component of each feature belongs to them, and locks
/// keep others away.
template <class Types>
class ObjectHolder {
    using TPlace = typename Types::Place;
    using TObject = typename Types::Object;
    using TComponent = typename Types::PlaceComponent;

public:
    ObjectHolder(const ObjectHolder&) = delete;

    /// The board.
    Board& Owner() { return *board; }
    const Board& Owner() const { return *board; }
    Puzzle::Game& Game();
    const Puzzle::Game& Game() const;

    /// Nothing can stand on an inactive one: what does is destroyed, from the top.
    bool IsActive() const { return isActive; }
    void SetActive(bool value);

    bool IsLocked() const { return lockTimeout > DeltaTime::Zero || locks.IsLocked(); }
    /// Refused while another lock holds; the delay of a cell does not count.
    bool TryLock(std::shared_ptr<const ILock> lock);
    void RemoveLock(const ILock& lock) { locks.RemoveLock(lock); }

    const EnumerableSet<TObject>& Objects() { return objects; }
    typename EnumerableSet<TObject>::View Objects() const { return typename EnumerableSet<TObject>::View(objects); }

    /// The first component that is a T, or null.
    template <class T>
    T* GetComponent() {
        return components.template Get<T>();
    }
    template <class T>
    const T* GetComponent() const {
        return components.template Get<T>();
    }
    /// The first one of a kind, or null.
    TComponent* GetComponent(const EntityTypeId& id) {
        for (TComponent* component : components)
            if (component->TypeId() == id) return component;
        return nullptr;
    }
    ComponentList<TComponent>& Components() { return components; }
    const ComponentList<TComponent>& Components() const { return components; }

    /// Moves an object here, from wherever it is. Ask `CanAttach` first.
    void Attach(TObject& object);
    void Destroy(TObject& object);

    /// Whether two objects could stand in each other's place, and the exchange.
    static bool CanSwap(TObject& a, TObject& b);
    static void Swap(TObject& a, TObject& b);

    /// The object of the highest priority, the first of equals, or null.
    TObject* FindTopObject() {
        return FindTop([](TObject&) { return true; });
    }
    const TObject* FindTopObject() const { return Mutable().FindTopObject(); }

    /// The same among those that have a T.
    template <class T>
    TObject* FindTopObject() {
        return FindTop([](TObject& object) { return object.template GetComponent<T>() != nullptr; });
    }
    template <class T>
    const TObject* FindTopObject() const {
        return Mutable().template FindTopObject<T>();
    }

    /// The objects from the top down.
    void WriteSortedObjectsTo(std::vector<TObject*>& list);

    /// The first T among the components of the objects, or null. Those of a master do not count for its other parts.
    template <class T>
    T* FindObjectComponent() {
        for (TObject* object : objects)
            if (T* found = object->Components().template Get<T>()) return found;
        return nullptr;
    }
    template <class T>
    const T* FindObjectComponent() const {
        return Mutable().template FindObjectComponent<T>();
    }

    /// The same, but those of a master count for all its parts: what a view looks for.
    template <class T>
    const T* FindObjectComponentObserver() const {
        for (const TObject* object : Objects())
            if (const T* found = object->template GetComponent<T>()) return found;
        return nullptr;
    }

    /// Those of all objects, from the top down. They too may be those of masters.
    template <class T>
    std::vector<T*> FindObjectComponentsFromTop() {
        std::vector<T*> found;
        for (TObject* object : objects)
            if (T* component = object->template GetComponent<T>()) found.push_back(component);
        if (found.size() > 1)
            std::ranges::stable_sort(found, std::greater(),
                                     [](T* component) { return component->Owner()->Priority(); });
        return found;
    }

    void AddState(StateDigest& digest) const;

protected:
    ObjectHolder() = default;

    /// Makes the components and the objects that the level has here.
    void Build(Board& newBoard, const typename Types::PlaceData& data);
    void PreInit();
    void Init();

    TObject* FindObject(const EntityTypeId& id);
    void AddObject(TObject& object);
    bool RemoveObject(TObject& object);

    Board* board = nullptr;
    DeltaTime lockTimeout;
    bool isActive = true;
    EnumerableSet<TObject> objects;
    ComponentList<TComponent> components;

private:
    template <class Test>
    TObject* FindTop(const Test& test) {
        TObject* top = nullptr;
        int best = INT_MIN;
        for (TObject* object : objects)
            if (object->Priority() > best && test(*object)) {
                top = object;
                best = object->Priority();
            }
        return top;
    }

    ObjectHolder& Mutable() const { return const_cast<ObjectHolder&>(*this); }
    TPlace& Self() { return static_cast<TPlace&>(*this); }
    void ReportRefused(const TObject& object);
    void RegisterObject(TObject& object, TPlace* previousOwner);
    void NotifySiblings(TObject& newSibling, TPlace* previousOwner);

    LockStack locks;
};

} // namespace Puzzle
