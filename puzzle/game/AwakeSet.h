#pragma once

#include <bit>
#include <cstddef>
#include <cstdint>
#include <vector>

namespace Puzzle {

/// Calls `visit` for each bit that is set when its turn comes, from the lowest up.
template <class Visit>
void VisitBits(const std::uint64_t& bits, Visit&& visit) {
    std::uint64_t ahead = ~std::uint64_t{0};
    while (const std::uint64_t left = bits & ahead) {
        const int bit = std::countr_zero(left);
        ahead = ~std::uint64_t{1} << bit;
        visit(bit);
    }
}

/// Which of many have something to do.
class AwakeSet {
public:
    void Resize(std::size_t count) { words.resize((count + 63) / 64); }

    void Set(int index, bool isAwake) {
        const std::uint64_t bit = std::uint64_t{1} << (index % 64);
        std::uint64_t& word = words[static_cast<std::size_t>(index / 64)];
        word = isAwake ? word | bit : word & ~bit;
    }

    /// In order. Those that wake ahead of their turn still get it.
    template <class Visitor>
    void Visit(Visitor&& visit) const {
        for (std::size_t i = 0; i < words.size(); ++i)
            VisitBits(words[i], [&](int bit) { visit(static_cast<int>(i * 64) + bit); });
    }

private:
    std::vector<std::uint64_t> words;
};

} // namespace Puzzle
