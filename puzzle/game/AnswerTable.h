#pragma once

#include "base/TypeKey.h"

#include <algorithm>
#include <vector>

namespace Puzzle {

/// Remembers the answers to "which of them is a T" about things that do not change, by the number of T.
class AnswerTable {
public:
    /// `find` answers a T* and is called once for each T.
    template <class T, class Find>
    T* Get(Find&& find) const {
        void*& answer = answers[static_cast<std::size_t>(Base::InterfaceNumber<T>())];
        if (answer == &notAsked) answer = const_cast<std::remove_const_t<T>*>(find());
        return static_cast<T*>(answer);
    }

    /// When those things have changed after all.
    void Forget() { std::ranges::fill(answers, &notAsked); }

private:
    static inline char notAsked = 0;
    mutable std::vector<void*> answers =
        std::vector<void*>(static_cast<std::size_t>(Base::InterfaceCount()), &notAsked);
};

} // namespace Puzzle
