#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <utility>

namespace Puzzle {

/// Random number generator of a game. Levels store seeds that their designers have chosen, so the sequence of a seed
/// must never change. Draw at most once per statement: the order of the draws is part of the game.
class EntropySource {
public:
    explicit EntropySource(std::int32_t seed);

    /// Seeds the generator differently each time. For code outside the simulation.
    EntropySource();

    /// Returns a number from 0 to 2,147,483,646.
    std::int32_t GetRandom();

    /// Returns a number from `minValue` to `maxValue` - 1, or `minValue` if both are equal.
    std::int32_t GetRandom(std::int32_t minValue, std::int32_t maxValue);

    /// Shuffles a list. Draws one number per item, also for a list with a single item.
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
