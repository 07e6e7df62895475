#pragma once

#include <cstdint>
#include <vector>

namespace ZephOnline {

/// A deck in which each bowl has as many cards as its size says; when all are empty, each has one. Each deck is
/// shuffled anew.
class RandomBowls {
public:
    explicit RandomBowls(std::vector<int> sizes);

    /// The same bowl for the same number.
    int GetRandom(std::int64_t number) const;
    /// Deals the next card, so that each round is exactly fair.
    int GetRandom();

private:
    std::vector<std::uint16_t> bowls;
    std::size_t next = 0;
};

} // namespace ZephOnline
