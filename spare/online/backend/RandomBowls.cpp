/*
 * Draws bowl indices from a deck that the constructor fills in proportion to the sizes and
 * shuffles once. One GetRandom() maps a number to a fixed card and changes nothing; the other
 * walks through the deck and moves `next`.
 */
#include "spare/online/backend/RandomBowls.h"

#include "base/Random.h"

#include <algorithm>
#include <numeric>

namespace ZephOnline {

RandomBowls::RandomBowls(std::vector<int> sizes) {
    // A negative size counts as 0. Otherwise it would lower the total and give a negative number
    // of cards.
    for (int& size : sizes) size = std::max(size, 0);
    const auto total = std::accumulate(sizes.begin(), sizes.end(), std::int64_t(0));
    constexpr std::int64_t maxCards = 10'000'000; // for more, the sizes are scaled down
    // Rounded up. A total of 25,000,000 gives 3 per card, so a bowl of size 7 gets 3 cards. Up to
    // maxCards the result is 1 and the sizes are kept exactly.
    const std::int64_t sizePerCard = std::max<std::int64_t>(1, (total + maxCards - 1) / maxCards);
    for (std::size_t i = 0; i < sizes.size(); ++i) {
        // Rounded up, so that only bowls of size 0 get no card.
        const std::int64_t cards = total == 0 ? 1 : (sizes[i] + sizePerCard - 1) / sizePerCard;
        bowls.insert(bowls.end(), static_cast<std::size_t>(cards), static_cast<std::uint16_t>(i));
    }
    Base::Random(Base::FreshSeed()).Shuffle(bowls);
}

int RandomBowls::GetRandom(std::int64_t number) const {
    // The deck is empty when no sizes were given. The 0 is then no valid index, so callers must
    // check for that case.
    if (bowls.empty()) return 0;
    return bowls[static_cast<std::size_t>(number < 0 ? -number : number) % bowls.size()];
}

int RandomBowls::GetRandom() {
    if (bowls.empty()) return 0;
    const int bowl = bowls[next];
    next = (next + 1) % bowls.size();
    return bowl;
}

} // namespace ZephOnline
