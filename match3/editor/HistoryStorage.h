#pragma once

#include <cstddef>
#include <vector>

namespace Puzzle::Match3 {

/// History for undo and redo: a list of states, one of which is the current one. Push() drops the states after it.
template <class T>
class HistoryStorage {
public:
    static constexpr int Unlimited = -1;

    explicit HistoryStorage(int capacity = Unlimited) : capacity(capacity) {}

    int Count() const { return static_cast<int>(states.size()); }
    /// Takes effect at the next Push(): as soon as there are so many states, the oldest one is dropped.
    void SetCapacity(int steps) { capacity = steps; }

    /// Returns null before the first Push().
    const T* Current() const { return states.empty() ? nullptr : &states[current]; }

    void Push(T state) {
        if (!states.empty()) states.resize(current + 1);
        states.push_back(std::move(state));
        if (capacity >= 0 && Count() >= capacity) states.erase(states.begin());
        current = states.size() - 1;
    }

    /// Return null, and change nothing, if there is no such state.
    const T* TryBack() { return current > 0 ? &states[--current] : nullptr; }
    const T* TryForward() { return current + 1 < states.size() ? &states[++current] : nullptr; }

    void Clear() {
        states.clear();
        current = 0;
    }

private:
    int capacity;
    std::vector<T> states;
    std::size_t current = 0;
};

} // namespace Puzzle::Match3
