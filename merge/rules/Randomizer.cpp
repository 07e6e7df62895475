/*
 * Deals random numbers from a shuffled deck of evenly spaced fractions. Range() takes one card per
 * call and, after the last, starts over in the same order; Pick() and PickForAbility() draw from
 * the same deck, so a call to one shifts the results of the others. Next() leaves the deck alone
 * and follows a position saved for each id.
 */
#include "merge/rules/Randomizer.h"

#include <algorithm>

namespace MergeGame {

Randomizer::Randomizer(int seed, std::uint64_t gameSeed)
    : fixedRandom(static_cast<std::uint64_t>(seed)), gameRandom(gameSeed) {
    for (std::size_t i = 0; i < deck.size(); ++i) deck[i] = static_cast<float>(i) / static_cast<float>(deck.size());
    gameRandom.Shuffle(deck);
}

float Randomizer::Range(float min, float max) {
    const float fraction = deck[top];
    top = (top + 1) % deck.size();
    return min + (max - min) * fraction;
}

float Randomizer::DrawWeight(const std::vector<ObjectWeights>& list) {
    float sum = 0;
    for (auto& entry : list) sum += entry.weight;
    return Range(0, sum);
}

const ObjectWeights* Randomizer::Pick(const std::vector<ObjectWeights>& list) {
    // Weights 1 and 3 with the card 0.25 give 1. The first entry brings it to 0, which isn't below
    // 0, so the second is chosen; PickForAbility() would return the first.
    float remaining = DrawWeight(list);
    for (auto& entry : list)
        if ((remaining -= entry.weight) < 0) return &entry;
    return nullptr;
}

const ObjectWeights* Randomizer::PickForAbility(const std::vector<ObjectWeights>& list) {
    float remaining = DrawWeight(list);
    for (auto& entry : list)
        if ((remaining -= entry.weight) <= 0) return &entry;
    return nullptr;
}

const ObjectWeights& Randomizer::Next(const std::vector<ObjectWeights>& scriptedOrder, const std::string& indexerId) {
    auto indexer = std::ranges::find(indexers, indexerId, &ScriptedIndexerData::Id);
    if (indexer == indexers.end()) indexer = indexers.insert(indexer, {indexerId, 0});
    // The order may have become shorter since the position was saved.
    const std::size_t index = indexer->Index < 0 ? 0 : std::size_t(indexer->Index) % scriptedOrder.size();
    // A saved index of 5 in an order of 3 entries returns entry 2 and stores 0.
    indexer->Index = static_cast<int>((index + 1) % scriptedOrder.size());
    return scriptedOrder[index];
}

} // namespace MergeGame
