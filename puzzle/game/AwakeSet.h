#pragma once

#include <bit>
#include <cstddef>
#include <cstdint>
#include <vector>

namespace Puzzle {

/// Calls `visit` with the index of each set bit, from the lowest. `bits` may change meanwhile: each bit is read when
/// its turn comes.
template <class Visit>
void VisitBits(const std::uint64_t& bits, Visit&& visit) {
    std::uint64_t higherBits = ~std::uint64_t{0};
    while (const std::uint64_t remainingBits = bits & higherBits) {
        const int bit = std::countr_zero(remainingBits);
        higherBits = ~std::uint64_t{1} << bit;
        visit(bit);
    }
}

/// Set of the indices of cells or components that need to be ticked.
class AwakeSet {
public:
    void Resize(std::size_t count) { words.resize((count + 63) / 64); }

    void Set(int index, bool isAwake) {
        const std::uint64_t bit = std::uint64_t{1} << (index % 64);
        std::uint64_t& word = words[static_cast<std::size_t>(index / 64)];
        word = isAwake ? word | bit : word & ~bit;
    }

    /// Visits the indices in ascending order. Higher ones that are set during the visit are still included.
    template <class Visitor>
    void Visit(Visitor&& visit) const {
        for (std::size_t i = 0; i < words.size(); ++i)
            VisitBits(words[i], [&](int bit) { visit(static_cast<int>(i * 64) + bit); });
    }

private:
    std::vector<std::uint64_t> words;
};

} // namespace Puzzle
