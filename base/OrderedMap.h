/*
 * Keeps the entries in a linked list, which defines their order, and finds them through a hash
 * index of list iterators. Look-ups use the index, iteration uses the list, and both must hold the
 * same keys after each change. For string keys the index stores views of the strings inside the
 * list nodes, so a node must exist before its index entry and outlive it.
 */
#pragma once

#include <list>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <unordered_map>
#include <utility>

namespace Base {

namespace Detail {
/// Type for look-ups: std::string_view for strings, so that no std::string is made.
template <class Key>
using KeyView = std::conditional_t<std::is_same_v<Key, std::string>, std::string_view, Key>;
} // namespace Detail

/// Map that iterates in the order in which keys were added. Assigning to an existing key keeps its position. Entries
/// keep their address until they are erased.
template <class Key, class Value, class Hash = std::hash<Detail::KeyView<Key>>>
class OrderedMap {
    using View = Detail::KeyView<Key>;
    using Entries = std::list<std::pair<const Key, Value>>;

public:
    using key_type = Key;
    using mapped_type = Value;
    using value_type = typename Entries::value_type;
    using iterator = typename Entries::iterator;
    using const_iterator = typename Entries::const_iterator;

    OrderedMap() = default;
    // If a key occurs twice in the list, the first value wins.
    OrderedMap(std::initializer_list<value_type> list) {
        for (const auto& [key, value] : list) try_emplace(key, value);
    }
    // The index can't be copied, because its iterators and views would point into the other map's
    // list. It is rebuilt from the copied entries.
    OrderedMap(const OrderedMap& other) : entries(other.entries) {
        for (auto entry = begin(); entry != end(); ++entry) index.emplace(entry->first, entry);
    }
    // Swapping with a new, empty map leaves `other` empty but usable.
    OrderedMap(OrderedMap&& other) noexcept { swap(other); }
    // Taking `other` by value serves copy and move alike. A copy that throws does so before this
    // map changes.
    OrderedMap& operator=(OrderedMap other) noexcept {
        swap(other);
        return *this;
    }
    // Swapping lists moves no nodes, so the iterators and views in each index stay valid for the
    // list that goes with it.
    void swap(OrderedMap& other) noexcept {
        entries.swap(other.entries);
        index.swap(other.index);
    }

    iterator begin() { return entries.begin(); }
    iterator end() { return entries.end(); }
    const_iterator begin() const { return entries.begin(); }
    const_iterator end() const { return entries.end(); }
    std::size_t size() const { return entries.size(); }
    bool empty() const { return entries.empty(); }

    // Returns end() if the key is missing.
    iterator find(const View& key) {
        const auto found = index.find(key);
        return found == index.end() ? end() : found->second;
    }
    const_iterator find(const View& key) const { return const_cast<OrderedMap*>(this)->find(key); }
    bool contains(const View& key) const { return index.contains(key); }

    Value& at(const View& key) {
        const auto entry = find(key);
        if (entry == end()) throw std::out_of_range("no such key");
        return entry->second;
    }
    const Value& at(const View& key) const { return const_cast<OrderedMap*>(this)->at(key); }
    // A missing key is added with a value-initialized value, such as 0 for numbers.
    Value& operator[](const View& key) { return try_emplace(key).first->second; }

    /// Leaves an existing entry unchanged.
    template <class... Arguments>
    std::pair<iterator, bool> try_emplace(const View& key, Arguments&&... arguments) {
        // Checked before anything is built, so arguments passed as rvalues are not moved from if
        // the key exists.
        if (const auto entry = find(key); entry != end()) return {entry, false};
        entries.emplace_back(std::piecewise_construct, std::forward_as_tuple(key),
                             std::forward_as_tuple(std::forward<Arguments>(arguments)...));
        const auto entry = std::prev(end());
        // The view must come from the stored key, not from `key`, whose characters may belong to a
        // temporary string of the caller.
        index.emplace(entry->first, entry);
        return {entry, true};
    }

    /// Returns the next entry.
    iterator erase(iterator entry) {
        // The index goes first: its view refers to the string that the list is about to destroy.
        // `entry` must not be end().
        index.erase(entry->first);
        return entries.erase(entry);
    }
    /// Returns the number of erased entries: 0 or 1.
    std::size_t erase(const View& key) {
        const auto entry = find(key);
        if (entry == end()) return 0;
        erase(entry);
        return 1;
    }
    void clear() {
        index.clear();
        entries.clear();
    }

    // Order counts: maps with the same entries added in a different order are not equal.
    friend bool operator==(const OrderedMap& a, const OrderedMap& b) { return a.entries == b.entries; }

private:
    // A list, because its nodes never move when others are added or erased.
    Entries entries;
    std::unordered_map<View, iterator, Hash> index;
};

} // namespace Base
