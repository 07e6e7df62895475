#pragma once

#include "base/TypeKey.h"
#include "puzzle/game/Hooks.h"

#include <cstddef>
#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

namespace Puzzle {

/// What all holders have in common whose components are of the same classes in the same order: where in such a list the
/// first component stands that is a T. A shape with one component more is the next one down a tree whose root has none.
class ComponentShape {
public:
    /// A component is at most this far down its list.
    static constexpr int MaxCount = 63;

    struct Place {
        std::int32_t index, offset; // of the component in the list, of the T in the component
    };
    static constexpr std::int32_t Absent = -1, NotAsked = -2;

    ComponentShape() = default;
    ComponentShape(const ComponentShape&) = delete;

    ComponentShape* With(Base::TypeKey component, Hooks hooks);

    /// By the number of the interface.
    const Place* Places() const { return places; }
    void SetPlace(int interfaceNumber, Place place);

    /// A bit a component.
    std::uint64_t Ticking() const { return ticking; }
    std::uint64_t JudgingSiblings() const { return judgingSiblings; }
    std::uint64_t JudgingCells() const { return judgingCells; }

private:
    static const Place* NothingAsked();

    int count = 0;
    std::uint64_t ticking = 0, judgingSiblings = 0, judgingCells = 0;
    std::unique_ptr<Place[]> ownPlaces; // once somebody has asked
    const Place* places = NothingAsked();
    std::vector<std::pair<Base::TypeKey, std::unique_ptr<ComponentShape>>> longer;
};

/// The components of a cell, a border or an object. Looking one up takes two loads once its shape knows the answer.
template <class C>
class ComponentList {
public:
    ComponentList() = default; // only to be replaced
    explicit ComponentList(ComponentShape& root) : shape(&root), places(root.Places()) {}

    void Add(C* component) {
        list.push_back(component);
        shape = shape->With(component->Class(), component->Overrides());
        places = shape->Places();
    }

    /// The first that is a T, or null.
    template <class T>
    T* Get() {
        const auto place = places[Base::InterfaceNumber<T>()];
        if (place.index >= 0) return At<T>(place);
        return place.index == ComponentShape::Absent ? nullptr : Ask<T>();
    }
    template <class T>
    const T* Get() const {
        return const_cast<ComponentList*>(this)->Get<T>();
    }

    const ComponentShape& Shape() const { return *shape; }

    int Count() const { return static_cast<int>(list.size()); }
    C* operator[](int index) { return list[static_cast<std::size_t>(index)]; }
    const C* operator[](int index) const { return list[static_cast<std::size_t>(index)]; }
    C* const* begin() { return list.data(); }
    C* const* end() { return list.data() + list.size(); }
    const C* const* begin() const { return list.data(); }
    const C* const* end() const { return list.data() + list.size(); }

private:
    template <class T>
    T* At(ComponentShape::Place place) {
        return reinterpret_cast<T*>(reinterpret_cast<std::byte*>((*this)[place.index]) + place.offset);
    }

    template <class T>
    [[gnu::noinline]] T* Ask() {
        ComponentShape::Place place{ComponentShape::Absent, 0};
        for (int i = 0; i < Count() && place.index < 0; ++i)
            if (T* found = dynamic_cast<T*>((*this)[i]))
                place = {i, static_cast<std::int32_t>(reinterpret_cast<std::byte*>(found) -
                                                      reinterpret_cast<std::byte*>((*this)[i]))};
        shape->SetPlace(Base::InterfaceNumber<T>(), place);
        places = shape->Places();
        return place.index < 0 ? nullptr : At<T>(place);
    }

    std::vector<C*> list;
    ComponentShape* shape = nullptr;
    const ComponentShape::Place* places = nullptr;
};

} // namespace Puzzle
