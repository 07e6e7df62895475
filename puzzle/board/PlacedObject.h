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

/// An object with a place, and with components that are fixed from the start.
template <class Types>
class PlacedObject : public IObject {
    using TPlace = typename Types::Place;
    using TObject = typename Types::Object;
    using TComponent = typename Types::Component;

public:
    using Contract = TObject;

    mutable Base::Signal<TPlace* /*oldOwner*/, TPlace* /*newOwner*/> OwnerChanged;

    /// The cell or border that holds it, or null.
    TPlace* Owner() { return owner; }
    const TPlace* Owner() const { return owner; }

    ComponentList<TComponent>& Components() { return components; }
    const ComponentList<TComponent>& Components() const { return components; }

    /// Whether it may stand there.
    virtual bool CanBeAttachedTo(const TPlace& place) const;

    /// Whether `sibling` may join it in its place. Two objects of one class never share one.
    virtual bool CanAttachSibling(const TObject& sibling) const;

    /// Another object has joined it.
    virtual void SetSibling(TObject& /*newSibling*/, TPlace* /*previousOwner*/) {}

    /// "CellObject:Chip:17:[3, 4]"
    std::string ToString() const;

protected:
    PlacedObject(const Origin& origin, int priority, ComponentShape& shapes)
        : IObject(origin, priority), components(shapes) {}

    /// For constructors: the component that the rules make from a record, or null when they make no T from it.
    template <class T>
    T* Add(std::shared_ptr<typename Types::ComponentData> record) {
        TComponent* component = Build(std::move(record));
        T* result = Base::As<T>(component);
        if (result) components.Add(component);
        return result;
    }
    /// The same from a new record: `Add<Health>(3)`.
    template <class T, class... Args>
        requires std::constructible_from<typename T::DataType, Args...>
    T* Add(Args&&... args) {
        using Record = typename T::DataType;
        if constexpr (sizeof(Record) == sizeof(typename Types::ComponentData)) { // no fields: one serves all
            static Record record;
            return Add<T>(std::shared_ptr<Record>(std::shared_ptr<void>(), &record));
        } else {
            return Add<T>(std::make_shared<Record>(std::forward<Args>(args)...));
        }
    }

    /// Runs after each move, also onto and off the board.
    virtual void OnChangeOwner(TPlace* /*oldOwner*/, TPlace* /*newOwner*/) {}

    void OnPreInit() override;
    void OnInit() override;
    void OnRelease() override;
    void OnMade() override;

private:
    friend ObjectHolder<Types>;

    TComponent* Build(std::shared_ptr<typename Types::ComponentData> record);
    void SetOwner(TPlace* newOwner);

    /// Its other parts follow it to its new place.
    virtual void AttachSlaves() {}

    TPlace* owner = nullptr;
    ComponentList<TComponent> components;
};

} // namespace Puzzle
