#pragma once

#include "base/Math.h"

#include <cstdint>
#include <string_view>
#include <utility>

namespace Base {

/// Chance for whatever is only looked at; what happens on a board has a source of its own. A copy keeps the state: put
/// it back, and the same numbers come again. The same seed gives the same numbers everywhere.
class Random {
public:
    explicit Random(std::uint64_t seed) : state(seed) {}
    explicit Random(std::string_view seed);

    /// From 0 to 1, both included.
    float Share();
    /// Both ends included.
    float Real(float from, float to);
    /// Without the end; `from` when there is nothing between.
    int Whole(int from, int end);
    /// Within 1 of the middle.
    Vector2 PointInCircle();
    Vector3 PointInSphere();

    template <class List>
    void Shuffle(List& list) {
        for (int count = static_cast<int>(list.size()); count > 1; --count)
            std::swap(list[static_cast<std::size_t>(Whole(0, count))], list[static_cast<std::size_t>(count - 1)]);
    }
    /// One of the list, or a new element when there is none.
    template <class List>
    typename List::value_type Pick(const List& list) {
        if (list.empty()) return {};
        return list[static_cast<std::size_t>(Whole(0, static_cast<int>(list.size())))];
    }
    /// So many different ones, in any order; at least one, if there is any.
    template <class List>
    List Pick(List list, std::size_t count) {
        Shuffle(list);
        if (count < list.size()) list.resize(count > 0 ? count : 1);
        return list;
    }

    /// For the algorithms of the standard library.
    using result_type = std::uint64_t;
    static constexpr result_type min() { return 0; }
    static constexpr result_type max() { return ~result_type(0); }
    result_type operator()();

private:
    std::uint64_t state;
};

/// Where chance begins. Nobody can foresee these numbers,
std::uint64_t FreshSeed();
/// unless a test wants the same ones at each run: from now on they follow from this one.
void RepeatSeeds(std::uint64_t first);

/// Hills and valleys from 0 to 1 that change smoothly with both coordinates, about one of them to every step of 1.
float Noise(float x, float y);

} // namespace Base
