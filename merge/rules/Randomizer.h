#pragma once

#include "base/Random.h"
#include "merge/rules/AddonConfigs.h"

#include <array>

namespace MergeGame {

/// The board's chance. Real numbers come from a deck of a hundred: nobody is unlucky for long.
class Randomizer {
public:
    /// What lies in the deck, and what is chosen, differs from game to game.
    Randomizer(int seed, std::uint64_t gameSeed);

    /// In steps of a hundredth of the way; never quite `max`.
    float Range(float min, float max);
    /// Without `max`.
    int RangeNotExactly(int min, int max) { return numbers.Whole(min, max); }

    /// An index below the count, which is not 0.
    int Choose(int count) { return choices.Whole(0, count); }
    template <class List>
    void Shuffle(List& list) {
        choices.Shuffle(list);
    }

    /// By weight; none when the list has no weight at all. What has less than a hundredth of it may never come.
    const ObjectWeights* Pick(const std::vector<ObjectWeights>& list);
    /// The same for what abilities make: the first one up to whose weight the throw gets, also when that is 0.
    const ObjectWeights* PickForAbility(const std::vector<ObjectWeights>& list);
    /// The next of a fixed order that is not empty. Its place is saved under the id.
    const ObjectWeights& Next(const std::vector<ObjectWeights>& scriptedOrder, const std::string& indexerId);

    void Init(std::vector<ScriptedIndexerData> saved) { indexers = std::move(saved); }
    const std::vector<ScriptedIndexerData>& CollectSaveData() const { return indexers; }

private:
    float Throw(const std::vector<ObjectWeights>& list);

    Base::Random numbers, choices;
    std::array<float, 100> deck;
    std::size_t top = 0;
    std::vector<ScriptedIndexerData> indexers;
};

} // namespace MergeGame
