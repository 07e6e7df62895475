#pragma once

#include <cstddef>
#include <vector>

namespace Puzzle::Match3 {

/// The steps of a work, for going back and forth. A new step drops those that were taken back.
template <class T>
class HistoryStorage {
public:
    static constexpr int Unlimited = -1;

    explicit HistoryStorage(int capacity = Unlimited) : capacity(capacity) {}

    int Count() const { return static_cast<int>(states.size()); }
    /// From the next step on: the oldest one goes as soon as there are so many.
    void SetCapacity(int steps) { capacity = steps; }

    /// Null before the first step.
    const T* Current() const { return states.empty() ? nullptr : &states[current]; }

    void Push(T state) {
        if (!states.empty()) states.resize(current + 1);
        states.push_back(std::move(state));
        if (capacity >= 0 && Count() >= capacity) states.erase(states.begin());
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
    int capacity;
    std::vector<T> states;
    std::size_t current = 0;
};

} // namespace Puzzle::Match3
