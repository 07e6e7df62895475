#pragma once

#include "base/Math.h"

#include <cstdint>
#include <string_view>
#include <utility>

namespace Base {

/// Generator of random numbers. The same seed gives the same numbers on all platforms. A copy has the same state, and
/// repeats the numbers. Not for the simulation of levels, nor for what servers must be able to repeat: both have
/// generators of their own.
class Random {
public:
    explicit Random(std::uint64_t seed) : state(seed) {}
    explicit Random(std::string_view seed);

    /// Returns a number from 0 to 1, both included.
    float Fraction();
    /// Returns a number between `from` and `to`, both included.
    float Float(float from, float to);
    /// Returns an integer from `from` to `end` - 1. Returns `from` if that range is empty.
    int Integer(int from, int end);
    /// Returns a point within a radius of 1 around the origin.
    Vector2 PointInCircle();
    Vector3 PointInSphere();

    template <class List>
    void Shuffle(List& list) {
        for (int count = static_cast<int>(list.size()); count > 1; --count)
            std::swap(list[static_cast<std::size_t>(Integer(0, count))], list[static_cast<std::size_t>(count - 1)]);
    }
    /// Returns a random element, or a default value if the list is empty.
    template <class List>
    typename List::value_type Pick(const List& list) {
        if (list.empty()) return {};
        return list[static_cast<std::size_t>(Integer(0, static_cast<int>(list.size())))];
    }
    /// Returns `count` different elements in random order: at least one, and at most all.
    template <class List>
    List Pick(List list, std::size_t count) {
        Shuffle(list);
        if (count < list.size()) list.resize(count > 0 ? count : 1);
        return list;
    }

    /// Interface for algorithms of the standard library.
    using result_type = std::uint64_t;
    static constexpr result_type min() { return 0; }
    static constexpr result_type max() { return ~result_type(0); }
    result_type operator()();

private:
    std::uint64_t state;
};

/// Returns a new seed that cannot be predicted, unless RepeatSeeds() was called.
std::uint64_t FreshSeed();
/// For tests: from now on FreshSeed() returns the same sequence of seeds for the same `first`.
void RepeatSeeds(std::uint64_t first);

/// Perlin noise from 0 to 1, with hills and valleys about 1 apart.
float Noise(float x, float y);

} // namespace Base
