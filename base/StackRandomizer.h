#pragma once

#include "base/Random.h"

#include <algorithm>
#include <deque>
#include <numeric>
#include <vector>

namespace Base {

/// Draws random integers from `startValue` to `startValue + count - 1`, but none of the latest `stackSize` ones, as
/// far as `count` allows.
class StackRandomizer {
public:
    StackRandomizer(int count, int stackSize) : StackRandomizer(0, count, stackSize) {}
    StackRandomizer(int startValue, int count, int stackSize)
        : stackSize(std::min(stackSize, count - 1)), objects(static_cast<std::size_t>(std::max(count, 0))) {
        std::iota(objects.begin(), objects.end(), startValue);
    }

    int GetRandomIndex(Random& random) {
        std::vector<int> allowed;
        std::ranges::copy_if(objects, std::back_inserter(allowed),
                             [this](int value) { return std::ranges::find(stack, value) == stack.end(); });
        const int picked = random.Pick(allowed);
        stack.push_back(picked);
        if (std::ssize(stack) > stackSize) stack.pop_front();
        return picked;
    }

private:
    int stackSize;
    std::vector<int> objects;
    std::deque<int> stack; // the latest numbers, newest last
};

} // namespace Base
