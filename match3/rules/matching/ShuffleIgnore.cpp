/*
 * Applies commands to the set of colours that a reshuffle leaves in place, and adds that set to
 * the state digest.
 */
#include "match3/rules/matching/ShuffleIgnore.h"

#include "puzzle/game/StateDigest.h"

namespace Puzzle::Match3 {

void IShuffleIgnoreBoardComponent::AddState(StateDigest& digest) const {
    // The flags go in by colour index, so the order of past commands has no effect.
    for (const bool isIgnored : ignored) digest.Add(isIgnored);
}

void IShuffleIgnoreBoardComponent::Process(const ICommand& command) {
    if (const auto* change = dynamic_cast<const ShuffleIgnoreCommand*>(&command)) {
        if (change->IsAdd)
            AddColor(change->Color);
        else
            RemoveColor(change->Color);
    }
}

} // namespace Puzzle::Match3
