#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <utility>

namespace Puzzle {

/// The random numbers of a game. Level files keep the seeds that their designers liked, so a seed gives the same
/// numbers for ever. Draw once a statement: the order of the draws is part of the game.
class EntropySource {
public:
    explicit EntropySource(std::int32_t seed);

    /// A different sequence each time, for what lies outside the simulation.
    EntropySource();

    /// From 0 to 2,147,483,646.
    std::int32_t GetRandom();

    /// From `minValue` up to, but without, `maxValue`.
    std::int32_t GetRandom(std::int32_t minValue, std::int32_t maxValue);

    /// Takes one draw an item, also for a list of one.
    template <class List>
    void RandomShuffle(List& inOutList) {
        using std::swap;
        const std::size_t count = inOutList.size();
        for (std::size_t i = 0; i < count; ++i) {
            const std::size_t partner = static_cast<std::size_t>(GetRandom()) % count;
            swap(inOutList[i], inOutList[partner]);
        }
    }

private:
    std::array<std::int32_t, 56> table{}; // [0] stays unused
    int next = 0, partner = 21;
};

} // namespace Puzzle
