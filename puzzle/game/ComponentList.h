#pragma once

#include "base/TypeKey.h"
#include "puzzle/game/Hooks.h"

#include <cstddef>
#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

namespace Puzzle {

/// Sequence of component classes, with a cache for look-ups by type ("which is the first component that is a T"). All
/// component lists with the same classes in the same order share one shape. Shapes form a tree: the root has no
/// components, and each child has one more than its parent.
class ComponentShape {
public:
    /// Maximum number of components in a list.
    static constexpr int MaxCount = 63;

    /// Result of a look-up for a type T: `index` of the component in the list (or one of the constants below), and
    /// `offset` of the T within the component, in bytes.
    struct Location {
        std::int32_t index, offset;
    };
    static constexpr std::int32_t Absent = -1, Unknown = -2; // no component is a T; not looked up yet

    ComponentShape() = default;
    ComponentShape(const ComponentShape&) = delete;

    /// Returns the shape of a list with one more component at its end.
    ComponentShape* With(Base::TypeKey component, Hooks hooks);

    /// Returns the cache: one Location for each type T, by Base::InterfaceNumber<T>().
    const Location* Locations() const { return locations; }
    void SetLocation(int interfaceNumber, Location location);

    /// Bit masks with one bit per component: those that override `Tick`, `CanAttachSibling` or `CanBeAttachedTo`.
    std::uint64_t Ticking() const { return ticking; }
    std::uint64_t JudgingSiblings() const { return judgingSiblings; }
    std::uint64_t JudgingCells() const { return judgingCells; }

private:
    static const Location* AllUnknown();

    int count = 0;
    std::uint64_t ticking = 0, judgingSiblings = 0, judgingCells = 0;
    std::unique_ptr<Location[]> ownLocations; // null until the first look-up
    const Location* locations = AllUnknown();
    std::vector<std::pair<Base::TypeKey, std::unique_ptr<ComponentShape>>> children;
};

/// Components of a cell, a border or an object. Results of look-ups by type are cached in the ComponentShape.
template <class C>
class ComponentList {
public:
    ComponentList() = default; // unusable until it is assigned to
    explicit ComponentList(ComponentShape& root) : shape(&root), locations(root.Locations()) {}

    void Add(C* component) {
        list.push_back(component);
        shape = shape->With(component->Class(), component->Overrides());
        locations = shape->Locations();
    }

    /// Returns the first component that is a T, or null.
    template <class T>
    T* Get() {
        const auto location = locations[Base::InterfaceNumber<T>()];
        if (location.index >= 0) return At<T>(location);
        return location.index == ComponentShape::Absent ? nullptr : Search<T>();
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
    T* At(ComponentShape::Location location) {
        return reinterpret_cast<T*>(reinterpret_cast<std::byte*>((*this)[location.index]) + location.offset);
    }

    template <class T>
    [[gnu::noinline]] T* Search() {
        ComponentShape::Location location{ComponentShape::Absent, 0};
        for (int i = 0; i < Count() && location.index < 0; ++i)
            if (T* found = dynamic_cast<T*>((*this)[i]))
                location = {i, static_cast<std::int32_t>(reinterpret_cast<std::byte*>(found) -
                                                         reinterpret_cast<std::byte*>((*this)[i]))};
        shape->SetLocation(Base::InterfaceNumber<T>(), location);
        locations = shape->Locations();
        return location.index < 0 ? nullptr : At<T>(location);
    }

    std::vector<C*> list;
    ComponentShape* shape = nullptr;
    const ComponentShape::Location* locations = nullptr;
};

} // namespace Puzzle
