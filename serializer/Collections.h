#pragma once

#include "serializer/Serializer.h"

#include <algorithm>
#include <cmath>
#include <deque>
#include <limits>
#include <optional>
#include <queue>
#include <stack>
#include <stdexcept>
#include <string>
#include <type_traits>
#include <utility>

// Serialization of less common containers: queues, stacks, sets and dictionaries.
namespace OrderedSerializer {

/// Returns the container inside a std::queue or std::stack.
template <class Adapter>
auto& Inside(Adapter& adapter) {
    struct Open : Adapter {
        using Adapter::c;
    };
    return adapter.*&Open::c;
}

/// Queues are stored from the front to the back.
template <class T>
struct Collection<std::queue<T>> {
    using Element = T;
    static const auto& Elements(const std::queue<T>& queue) { return Inside(queue); }
    static void Insert(std::queue<T>& queue, T&& element) { queue.push(std::move(element)); }
};

/// Stacks are stored from the top down.
template <class T>
struct Collection<std::stack<T>> {
    using Element = T;
    static auto Elements(const std::stack<T>& stack) {
        return std::deque<T>(Inside(stack).rbegin(), Inside(stack).rend());
    }
    static void Insert(std::stack<T>& stack, T&& element) { Inside(stack).push_front(std::move(element)); }
};

/// True for NaN, which containers don't find again, and ordered ones can't place.
template <class Container, class Key>
bool IsNotANumber(const Key& key) {
    if constexpr (std::is_floating_point_v<Key>) {
        static_assert(
            !requires { typename Container::key_compare; }, "Such numbers need a container without an order");
        return std::isnan(key);
    }
    return false;
}

/// Sets. Repeated elements are dropped when they are read.
template <class Set>
requires(std::same_as<typename Set::key_type, typename Set::value_type>) struct Collection<Set> : InOrder {
    static constexpr bool IsSet = true;
    using Element = typename Set::key_type;
    static void Insert(Set& set, Element&& element) {
        if constexpr (std::is_floating_point_v<Element>)
            if (IsNotANumber<Set>(element)) { // all NaN count as the same element
                element = std::numeric_limits<Element>::quiet_NaN();
                const auto bucket = set.empty() ? 0 : set.bucket(element);
                if (!set.empty() && std::any_of(set.begin(bucket), set.end(bucket), IsNotANumber<Set, Element>)) return;
            }
        set.insert(std::move(element));
    }
};

/// Dictionaries. Reading throws if a key is repeated or null. Only Base::OrderedMap keeps the entries in their stored
/// order.
template <class Dictionary>
requires requires { typename Dictionary::mapped_type; }
struct Collection<Dictionary> : InOrder {
    using Element = std::pair<typename Dictionary::key_type, typename Dictionary::mapped_type>;
    static void Insert(Dictionary& dictionary, Element&& entry) {
        if constexpr (std::is_class_v<typename Dictionary::key_type> && requires { static_cast<bool>(entry.first); })
            if (!entry.first) throw std::invalid_argument("A key is null");
        const auto hasNanKey = [](const auto& other) { return IsNotANumber<Dictionary>(other.first); };
        if (hasNanKey(entry) && std::ranges::any_of(dictionary, hasNanKey))
            throw std::invalid_argument("A key is stored twice");
        if (!dictionary.try_emplace(entry.first, std::move(entry.second)).second)
            throw std::invalid_argument("A key is stored twice");
    }
};

/// An entry of a dictionary.
template <class Key, class Value>
struct SerializerExtension<std::pair<Key, Value>> {
    static void Add(IOrderedSerializer& s, std::pair<Key, Value>& entry) {
        auto& key = const_cast<std::remove_const_t<Key>&>(entry.first);
        if constexpr (std::is_same_v<std::remove_const_t<Key>, std::string>)
            if (!s.IsWriter()) { // a null text would otherwise be read as an empty one
                std::optional<std::string> text;
                s.AddAny(text, entry.second);
                if (!text) throw std::invalid_argument("A key is null");
                key = std::move(*text);
                return;
            }
        s.AddAny(key, entry.second);
    }
};

} // namespace OrderedSerializer
