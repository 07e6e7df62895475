#pragma once

#include "base/TypeKey.h"

#include <algorithm>
#include <vector>

namespace Puzzle {

/// Cache for look-ups by type in a collection, such as "which of these components is a T". The collection must not
/// change, or the owner must call Forget().
class AnswerTable {
public:
    /// Returns the result of `find` (a T* or null), which is only called the first time.
    template <class T, class Find>
    T* Get(Find&& find) const {
        void*& answer = answers[static_cast<std::size_t>(Base::InterfaceNumber<T>())];
        if (answer == &notAsked) answer = const_cast<std::remove_const_t<T>*>(find());
        return static_cast<T*>(answer);
    }

    /// Clears the cache. Must be called after the collection has changed.
    void Forget() { std::ranges::fill(answers, &notAsked); }

private:
    static inline char notAsked = 0;
    mutable std::vector<void*> answers =
        std::vector<void*>(static_cast<std::size_t>(Base::InterfaceCount()), &notAsked);
};

} // namespace Puzzle
