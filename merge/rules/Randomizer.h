#pragma once

#include "base/Random.h"
#include "merge/rules/AddonConfigs.h"

#include <array>

namespace MergeGame {

/// Random numbers of the board. Floating-point numbers come from a shuffled deck of a hundred values, so bad luck
/// doesn't last.
class Randomizer {
public:
    /// `seed` is for RangeNotExactly() only. `gameSeed` is for all other functions, and should be different in each
    /// game.
    Randomizer(int seed, std::uint64_t gameSeed);

    /// Returns a number from `min` to just below `max`, in steps of a hundredth of the range.
    float Range(float min, float max);
    /// Returns a whole number from `min` to `max` - 1.
    int RangeNotExactly(int min, int max) { return fixedRandom.Integer(min, max); }

    /// Returns an index below `count`, which must not be 0.
    int Choose(int count) { return gameRandom.Integer(0, count); }
    template <class List>
    void Shuffle(List& list) {
        gameRandom.Shuffle(list);
    }

    /// Chooses an entry by weight. Returns null if there are no weights. Entries with less than a hundredth of the
    /// total weight may never be chosen.
    const ObjectWeights* Pick(const std::vector<ObjectWeights>& list);
    /// Like Pick(), for items that abilities create. A random number exactly between two entries chooses the first of
    /// them here, so that even an entry with a weight of 0 may be chosen.
    const ObjectWeights* PickForAbility(const std::vector<ObjectWeights>& list);
    /// Returns the next entry of a fixed order, which must not be empty. The position is saved under `indexerId`.
    const ObjectWeights& Next(const std::vector<ObjectWeights>& scriptedOrder, const std::string& indexerId);

    void Init(std::vector<ScriptedIndexerData> saved) { indexers = std::move(saved); }
    const std::vector<ScriptedIndexerData>& CollectSaveData() const { return indexers; }

private:
    float DrawWeight(const std::vector<ObjectWeights>& list);

    Base::Random fixedRandom, gameRandom; // from `seed`; from `gameSeed`
    std::array<float, 100> deck;
    std::size_t top = 0;
    std::vector<ScriptedIndexerData> indexers;
};

} // namespace MergeGame
