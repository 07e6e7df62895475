#pragma once

#include <algorithm>
#include <cstddef>
#include <stdexcept>
#include <vector>

namespace Puzzle {

/// List of pointers that may be changed while it is iterated over: added elements are still visited, removed ones are
/// not. The order is that of adding, except that the last element takes the place of a removed one. The simulation
/// relies on exactly this order.
template <class T>
class EnumerableSet {
public:
    /// While any iterator exists, removed elements leave gaps. The last iterator to be destroyed closes them.
    class Iterator {
    public:
        explicit Iterator(const EnumerableSet& set) : set(set) {
            set.Lock();
            SkipGaps();
        }
        ~Iterator() { set.Unlock(); }
        Iterator(const Iterator&) = delete;

        T* operator*() const { return current; }
        Iterator& operator++() {
            ++position;
            SkipGaps();
            return *this;
        }
        bool operator==(std::nullptr_t) const { return !current; }

    private:
        void SkipGaps() {
            while (position < set.slots.size() && !set.slots[position]) ++position;
            current = position < set.slots.size() ? set.slots[position] : nullptr;
        }

        const EnumerableSet& set;
        std::size_t position = 0;
        T* current = nullptr; // does not change if the element is removed while it is visited
    };

    Iterator begin() const { return Iterator(*this); }
    std::nullptr_t end() const { return nullptr; }

    void Add(T* element) {
        slots.push_back(element);
        ++count;
    }

    bool Remove(const T* element) {
        const auto found = element ? std::find(slots.begin(), slots.end(), element) : slots.end();
        if (found == slots.end()) return false;
        --count;
        if (activeIterators) {
            *found = nullptr;
        } else {
            *found = slots.back();
            slots.pop_back();
        }
        return true;
    }

    void Clear() {
        count = 0;
        if (activeIterators)
            std::fill(slots.begin(), slots.end(), nullptr);
        else
            slots.clear();
    }

    bool Contains(const T* element) const {
        return element && std::find(slots.begin(), slots.end(), element) != slots.end();
    }
    std::size_t Count() const { return count; }
    bool IsEmpty() const { return count == 0; }

    /// Returns the first element, or null.
    T* GetFirst() const {
        const auto found = std::find_if(slots.begin(), slots.end(), [](T* element) { return element; });
        return found == slots.end() ? nullptr : *found;
    }

    /// Returns the only element, or null. Throws if there is more than one.
    T* GetSingle() const {
        if (count > 1) throw std::logic_error("More than one element");
        return GetFirst();
    }

    /// Read-only view of the set, with const elements.
    class View {
    public:
        struct Iterator : EnumerableSet::Iterator {
            using EnumerableSet::Iterator::Iterator;
            const T* operator*() const { return EnumerableSet::Iterator::operator*(); }
        };

        explicit View(const EnumerableSet& set) : set(set) {}
        Iterator begin() const { return Iterator(set); }
        std::nullptr_t end() const { return nullptr; }
        std::size_t Count() const { return set.Count(); }
        bool IsEmpty() const { return set.IsEmpty(); }

    private:
        const EnumerableSet& set;
    };

private:
    void Lock() const { ++activeIterators; }

    void Unlock() const {
        if (--activeIterators || slots.size() == count) return;
        for (std::size_t i = 0; i < slots.size();) {
            if (slots[i]) {
                ++i;
            } else {
                slots[i] = slots.back();
                slots.pop_back();
            }
        }
    }

    mutable std::vector<T*> slots; // null: removed during an iteration
    std::size_t count = 0;
    mutable int activeIterators = 0;
};

} // namespace Puzzle
