#pragma once

#include "base/TypeKey.h"
#include "puzzle/collections/EnumerableSet.h"

#include <algorithm>
#include <memory>
#include <mutex>
#include <stdexcept>
#include <utility>
#include <vector>

// Containers for few elements of many types. The game keeps components in a ComponentList instead.
namespace Puzzle {

/// Numbers the types of a family from 0, in the order of their first use. Thread-safe.
template <class Family>
class TypeToIntMap {
public:
    static int GetId(Base::TypeKey type) {
        static std::mutex access;
        static std::vector<Base::TypeKey> types;
        const std::scoped_lock lock(access);
        const auto found = std::ranges::find(types, type);
        const auto id = static_cast<int>(found - types.begin());
        if (found == types.end()) types.push_back(type);
        return id;
    }

    template <class T>
    static int GetId() {
        return GetId(Base::TypeKey::Of<T>());
    }
};

/// Set with at most one element of each type. Base classes do not count. The keys are searched one by one, because the
/// sets are small.
template <class Element>
class TypedSet {
public:
    void Add(Base::TypeKey type, Element* element) {
        if (!element) throw std::invalid_argument("element");
        if (Get(type)) throw std::logic_error("There is an element of this type already");
        byType.emplace_back(type, element);
        elements.Add(element);
    }

    template <class T>
    void Add(T* element) {
        Add(Base::TypeKey::Of<T>(), element);
    }

    /// Returns the element that was added under this type, or null.
    Element* Get(Base::TypeKey type) const {
        for (auto& [key, element] : byType)
            if (key == type) return element;
        return nullptr;
    }

    template <class T>
    T* Get() const {
        return static_cast<T*>(Get(Base::TypeKey::Of<T>()));
    }

    bool Remove(Base::TypeKey type) {
        Element* element = Get(type);
        if (!element) return false;
        std::erase_if(byType, [&](const auto& entry) { return entry.first == type; });
        return elements.Remove(element);
    }

    void Clear() {
        byType.clear();
        elements.Clear();
    }

    /// Returns all elements in the order in which they were added.
    const EnumerableSet<Element>& Elements() const { return elements; }

private:
    std::vector<std::pair<Base::TypeKey, Element*>> byType;
    EnumerableSet<Element> elements;
};

/// Set with any number of elements of each type. Each type has its own subset.
template <class Element>
class TypedMultiSet {
public:
    class Subset {
    public:
        /// Returns false, and adds nothing, if the element is null or of another type.
        bool Add(Element* element) {
            if (!element || (accepts && !accepts(*element))) return false;
            elements.Add(element);
            return true;
        }
        bool Remove(const Element* element) { return elements.Remove(element); }
        std::size_t Count() const { return elements.Count(); }
        const EnumerableSet<Element>& Elements() const { return elements; }

    private:
        friend TypedMultiSet;
        bool (*accepts)(const Element&) = nullptr; // null = no check
        EnumerableSet<Element> elements;
    };

    Subset& GetSubset(Base::TypeKey type) {
        for (auto& [key, subset] : subsets)
            if (key == type) return *subset;
        return *subsets.emplace_back(type, std::make_unique<Subset>()).second;
    }

    template <class T>
    Subset& GetSubset() {
        Subset& subset = GetSubset(Base::TypeKey::Of<T>());
        subset.accepts = [](const Element& element) { return dynamic_cast<const T*>(&element) != nullptr; };
        return subset;
    }

    void Clear() {
        for (auto& [key, subset] : subsets) subset->elements.Clear();
    }

private:
    std::vector<std::pair<Base::TypeKey, std::unique_ptr<Subset>>> subsets;
};

} // namespace Puzzle
