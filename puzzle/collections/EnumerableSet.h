#pragma once

#include <algorithm>
#include <cstddef>
#include <stdexcept>
#include <vector>

namespace Puzzle {

/// A list of pointers that may change while somebody walks it: what is added is met later in the same walk, what is
/// removed is not met any more. The order is that of adding, except that the last one takes the place of one that went.
/// The game relies on exactly this order.
template <class T>
class EnumerableSet {
public:
    /// A walk. Removals leave gaps until the last walk over the set has ended.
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
        T* current = nullptr; // stays what it was when it is removed during its turn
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
        if (users) {
            *found = nullptr;
        } else {
            *found = slots.back();
            slots.pop_back();
        }
        return true;
    }

    void Clear() {
        count = 0;
        if (users)
            std::fill(slots.begin(), slots.end(), nullptr);
        else
            slots.clear();
    }

    bool Contains(const T* element) const {
        return element && std::find(slots.begin(), slots.end(), element) != slots.end();
    }
    std::size_t Count() const { return count; }
    bool IsEmpty() const { return count == 0; }

    /// The first element, or null.
    T* GetFirst() const {
        const auto found = std::find_if(slots.begin(), slots.end(), [](T* element) { return element; });
        return found == slots.end() ? nullptr : *found;
    }

    /// The only element, or null. More than one is an error.
    T* GetSingle() const {
        if (count > 1) throw std::logic_error("More than one element");
        return GetFirst();
    }

    /// The same set for those who may only look at its elements.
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
    void Lock() const { ++users; }

    void Unlock() const {
        if (--users || slots.size() == count) return;
        for (std::size_t i = 0; i < slots.size();) {
            if (slots[i]) {
                ++i;
            } else {
                slots[i] = slots.back();
                slots.pop_back();
            }
        }
    }

    mutable std::vector<T*> slots; // null: a gap
    std::size_t count = 0;
    mutable int users = 0;
};

} // namespace Puzzle
