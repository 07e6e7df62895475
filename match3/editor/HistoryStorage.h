#pragma once

#include <cstddef>
#include <vector>

namespace Puzzle::Match3 {

/// The steps of a work, for going back and forth. A new step drops those that were taken back.
template <class T>
class HistoryStorage {
public:
    /// The oldest step goes as soon as there are so many.
    explicit HistoryStorage(std::size_t capacity) : capacity(capacity) {}

    /// Null before the first step.
    const T* Current() const { return states.empty() ? nullptr : &states[current]; }

    void Push(T state) {
        if (!states.empty()) states.resize(current + 1);
        states.push_back(std::move(state));
        if (states.size() >= capacity) states.erase(states.begin());
        current = states.size() - 1;
    }

    /// Null, and nothing changes, when there is no such step.
    const T* TryBack() { return current > 0 ? &states[--current] : nullptr; }
    const T* TryForward() { return current + 1 < states.size() ? &states[++current] : nullptr; }

    void Clear() {
        states.clear();
        current = 0;
    }

private:
    const std::size_t capacity;
    std::vector<T> states;
    std::size_t current = 0;
};

} // namespace Puzzle::Match3
