#pragma once

#include <cstdint>
#include <vector>

namespace ZephOnline {

/// Chooses among bowls (for example groups of a test) at random, in proportion to their sizes. Uses a shuffled deck
/// that has as many cards for each bowl as its size says, or one for each if all sizes are 0.
class RandomBowls {
public:
    explicit RandomBowls(std::vector<int> sizes);

    /// Returns the same bowl for the same number, as long as this object exists.
    int GetRandom(std::int64_t number) const;
    /// Takes the next card of the deck, so that each round has exactly the right proportions.
    int GetRandom();

private:
    std::vector<std::uint16_t> bowls; // the shuffled deck: each card is the index of a bowl
    std::size_t next = 0;             // index of the card that GetRandom() takes next
};

} // namespace ZephOnline
