/*
 * Collects rules that were added directly and rules of feature repositories, and joins them on
 * request, with the direct ones first.
 */
#include "spare/match3/session/FeatureRepositoryInstaller.h"

#include "match3/rules/composition/Rules.h"
#include "puzzle/game/GameRules.h"

namespace Puzzle::Match3 {

void FeatureRepositoryInstaller::AddRules(std::shared_ptr<GameRules> added) {
    // The pointer is taken before the move empties `added`. It stays valid because `rules` then
    // owns the object.
    auto* set = dynamic_cast<IRulesSet*>(added.get());
    rules.push_back(std::move(added));
    if (set) set->Install();
}

std::shared_ptr<const GameRules> FeatureRepositoryInstaller::GetRules(const GameData* levelData) {
    std::vector<std::shared_ptr<const GameRules>> sources(rules.begin(), rules.end());
    for (IFeatureRepository* repository : repositories) sources.push_back(repository->GetRules(levelData));
    // Repositories may return null for a level, and null rules may have been added.
    std::erase(sources, nullptr);
    return JoinRules(std::move(sources));
}

} // namespace Puzzle::Match3
