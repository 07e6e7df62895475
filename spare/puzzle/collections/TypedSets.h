#pragma once

#include "base/TypeKey.h"
#include "puzzle/collections/EnumerableSet.h"

#include <memory>
#include <stdexcept>
#include <utility>
#include <vector>

/// For who keeps few elements of many types; components of the game have `puzzle/components`.
namespace Puzzle {

/// At most one element of each type. Types are told apart exactly, whatever they derive from. The sets are small, so
/// their keys are searched in a row.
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

    /// The element added under that type, or null.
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

    /// All elements, in the order in which they were added.
    const EnumerableSet<Element>& Elements() const { return elements; }

private:
    std::vector<std::pair<Base::TypeKey, Element*>> byType;
    EnumerableSet<Element> elements;
};

/// Any number of elements of each type, in a set a type.
template <class Element>
class TypedMultiSet {
public:
    class Subset {
    public:
        /// Answers whether it belongs here.
        bool Add(Element* element) {
            if (!element || !suits(*element)) return false;
            elements.Add(element);
            return true;
        }
        bool Remove(const Element* element) { return elements.Remove(element); }
        std::size_t Count() const { return elements.Count(); }
        const EnumerableSet<Element>& Elements() const { return elements; }

    private:
        friend TypedMultiSet;
        explicit Subset(bool (*suits)(const Element&)) : suits(suits) {}

        bool (*const suits)(const Element&);
        EnumerableSet<Element> elements;
    };

    template <class T>
    Subset& GetSubset() {
        const auto type = Base::TypeKey::Of<T>();
        for (auto& [key, subset] : subsets)
            if (key == type) return *subset;
        const auto suits = [](const Element& element) { return dynamic_cast<const T*>(&element) != nullptr; };
        return *subsets.emplace_back(type, std::unique_ptr<Subset>(new Subset(suits))).second;
    }

    void Clear() {
        for (auto& [key, subset] : subsets) subset->elements.Clear();
    }

private:
    std::vector<std::pair<Base::TypeKey, std::unique_ptr<Subset>>> subsets;
};

} // namespace Puzzle
