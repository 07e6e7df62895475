#include "match3/rules/matching/ShuffleIgnore.h"

#include "puzzle/game/StateDigest.h"

namespace Puzzle::Match3 {

void IShuffleIgnoreBoardComponent::AddState(StateDigest& digest) const {
    for (const bool isIgnored : ignored) digest.Add(isIgnored);
}

void ShuffleIgnoreBoardComponentFeature::Process(Game& game, const ICommand& command) const {
    const auto* change = dynamic_cast<const ShuffleIgnoreCommand*>(&command);
    if (!change) return;
    auto& colors = *game.Board().GetComponent<IShuffleIgnoreBoardComponent>();
    change->IsAdd ? colors.AddColor(change->Color) : colors.RemoveColor(change->Color);
}

} // namespace Puzzle::Match3
