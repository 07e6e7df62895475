#pragma once

#include "base/Cast.h"
#include "puzzle/board/Places.h"
#include "puzzle/game/Component.h"
#include "puzzle/game/ComponentList.h"

#include <concepts>
#include <memory>
#include <string>
#include <utility>

namespace Puzzle {

template <class Types>
class ObjectHolder;

/// Object in a cell or on a border. Its components are fixed once it is constructed.
template <class Types>
class PlacedObject : public IObject {
    using TPlace = typename Types::Place;
    using TObject = typename Types::Object;
    using TComponent = typename Types::Component;

public:
    using Contract = TObject;

    mutable Base::Signal<TPlace* /*oldOwner*/, TPlace* /*newOwner*/> OwnerChanged;

    /// Returns the cell or border that holds the object, or null.
    TPlace* Owner() { return owner; }
    const TPlace* Owner() const { return owner; }

    ComponentList<TComponent>& Components() { return components; }
    const ComponentList<TComponent>& Components() const { return components; }

    /// Whether the object may be placed there.
    virtual bool CanBeAttachedTo(const TPlace& place) const;

    /// Whether `sibling` may join this object in its cell or on its border. By default, two objects of the same class
    /// may not.
    virtual bool CanAttachSibling(const TObject& sibling) const;

    /// Called when another object has joined this one.
    virtual void SetSibling(TObject& /*newSibling*/, TPlace* /*previousOwner*/) {}

    /// "CellObject:Chip:17:[3, 4]"
    std::string ToString() const;

protected:
    PlacedObject(const Origin& origin, int priority, ComponentShape& shapes)
        : IObject(origin, priority), components(shapes) {}

    /// For constructors: creates and adds a component. Returns null if the rules create no T from the record.
    template <class T>
    T* Add(std::shared_ptr<typename Types::ComponentData> record) {
        TComponent* component = Build(std::move(record));
        T* result = Base::As<T>(component);
        if (result) components.Add(component);
        return result;
    }
    /// Like the other Add(), with a new record built from the arguments: `Add<Health>(3)`.
    template <class T, class... Args>
        requires std::constructible_from<typename T::DataType, Args...>
    T* Add(Args&&... args) {
        using Record = typename T::DataType;
        if constexpr (sizeof(Record) == sizeof(typename Types::ComponentData)) { // no fields: all share one
            static Record record;
            return Add<T>(std::shared_ptr<Record>(std::shared_ptr<void>(), &record));
        } else {
            return Add<T>(std::make_shared<Record>(std::forward<Args>(args)...));
        }
    }

    /// Called after each move. The owner is null for an object that is not on the board.
    virtual void OnChangeOwner(TPlace* /*oldOwner*/, TPlace* /*newOwner*/) {}

    void OnPreInit() override;
    void OnInit() override;
    void OnRelease() override;
    void OnMade() override;

private:
    friend ObjectHolder<Types>;

    TComponent* Build(std::shared_ptr<typename Types::ComponentData> record);
    void SetOwner(TPlace* newOwner);

    /// Moves the parts of the object to the cells around its new place.
    virtual void AttachSlaves() {}

    TPlace* owner = nullptr;
    ComponentList<TComponent> components;
};

} // namespace Puzzle
