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

/// Common base of cells and borders. Both hold objects, have one component per feature, and can be locked against new
/// objects.
template <class Types>
class ObjectHolder {
    using TPlace = typename Types::Place;
    using TObject = typename Types::Object;
    using TComponent = typename Types::PlaceComponent;

public:
    ObjectHolder(const ObjectHolder&) = delete;

    /// Returns the board.
    Board& Owner() { return *board; }
    const Board& Owner() const { return *board; }
    Puzzle::Game& Game();
    const Puzzle::Game& Game() const;

    /// Inactive cells and borders hold no objects. SetActive(false) destroys those that are there, from the top down.
    bool IsActive() const { return isActive; }
    void SetActive(bool value);

    bool IsLocked() const { return lockTimeout > DeltaTime::Zero || locks.IsLocked(); }
    /// Adds a lock. Returns false if another one holds already; the delay of LockByDelay() does not count.
    bool TryLock(std::shared_ptr<const ILock> lock);
    void RemoveLock(const ILock& lock) { locks.RemoveLock(lock); }

    const EnumerableSet<TObject>& Objects() { return objects; }
    typename EnumerableSet<TObject>::View Objects() const { return typename EnumerableSet<TObject>::View(objects); }

    /// Returns the first component that is a T, or null.
    template <class T>
    T* GetComponent() {
        return components.template Get<T>();
    }
    template <class T>
    const T* GetComponent() const {
        return components.template Get<T>();
    }
    /// Returns the first component of that kind, or null.
    TComponent* GetComponent(const EntityTypeId& id) {
        for (TComponent* component : components)
            if (component->TypeId() == id) return component;
        return nullptr;
    }
    ComponentList<TComponent>& Components() { return components; }
    const ComponentList<TComponent>& Components() const { return components; }

    /// Moves an object here from any place. Callers must check `CanAttach` first.
    void Attach(TObject& object);
    void Destroy(TObject& object);

    /// Returns whether two objects may exchange their places. For this test, both are taken out of their places and put
    /// back: cells raise ObjectDetached, and the order of their objects may change.
    static bool CanSwap(TObject& a, TObject& b);
    /// Exchanges the places of two objects, without the test of CanSwap().
    static void Swap(TObject& a, TObject& b);

    /// Returns the object with the highest priority, the first of equals, or null.
    TObject* FindTopObject() {
        return FindTop([](TObject&) { return true; });
    }
    const TObject* FindTopObject() const { return Mutable().FindTopObject(); }

    /// Returns the topmost object that has a component of type T, or null.
    template <class T>
    TObject* FindTopObject() {
        return FindTop([](TObject& object) { return object.template GetComponent<T>() != nullptr; });
    }
    template <class T>
    const TObject* FindTopObject() const {
        return Mutable().template FindTopObject<T>();
    }

    /// Writes the objects to `list`, from the top down.
    void WriteSortedObjectsTo(std::vector<TObject*>& list);

    /// Returns the first T among the objects' own components, or null. The components of a master are only found in the
    /// master's own cell.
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

    /// Like FindObjectComponent(), but the components of a master are found in the cells of all its parts. For views.
    template <class T>
    const T* FindObjectComponentObserver() const {
        for (const TObject* object : Objects())
            if (const T* found = object->template GetComponent<T>()) return found;
        return nullptr;
    }

    /// Returns the T of each object that has one, from the top down. Parts return the component of their master.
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

    /// Creates the components, and the objects that the level has here.
    void Build(Board& newBoard, const typename Types::PlaceData& data);
    void PreInit();
    void Init();

    TObject* FindObject(const EntityTypeId& id);
    void AddObject(TObject& object);
    bool RemoveObject(TObject& object);

    Board* board = nullptr;
    DeltaTime lockTimeout; // remaining time of Cell::LockByDelay(); borders have `lockedUntil` instead
    bool isActive = true;
    EnumerableSet<TObject> objects;
    ComponentList<TComponent> components;

private:
    template <class Test>
    TObject* FindTop(const Test& test) {
        TObject* top = nullptr;
        int topPriority = INT_MIN;
        for (TObject* object : objects)
            if (object->Priority() > topPriority && test(*object)) {
                top = object;
                topPriority = object->Priority();
            }
        return top;
    }

    ObjectHolder& Mutable() const { return const_cast<ObjectHolder&>(*this); }
    TPlace& Self() { return static_cast<TPlace&>(*this); }
    void ReportRejected(const TObject& object);
    void RegisterObject(TObject& object, TPlace* previousOwner);
    void NotifySiblings(TObject& newSibling, TPlace* previousOwner);

    LockStack locks;
};

} // namespace Puzzle
