#pragma once

#include "base/TypeKey.h"

#include <algorithm>
#include <vector>

namespace Puzzle {

/// Cache for look-ups by type in a collection, such as "which of these components is a T". The collection must not
/// change, or the owner must call Clear().
class TypeLookupCache {
public:
    /// Returns the result of `find` (a T* or null), which is only called the first time.
    template <class T, class Find>
    T* Get(Find&& find) const {
        void*& result = results[static_cast<std::size_t>(Base::InterfaceNumber<T>())];
        if (result == &unknown) result = const_cast<std::remove_const_t<T>*>(find());
        return static_cast<T*>(result);
    }

    /// Clears the cache. Must be called after the collection has changed.
    void Clear() { std::ranges::fill(results, &unknown); }

private:
    static inline char unknown = 0;
    mutable std::vector<void*> results = std::vector<void*>(static_cast<std::size_t>(Base::InterfaceCount()), &unknown);
};

} // namespace Puzzle
