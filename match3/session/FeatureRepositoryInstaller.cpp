/*
 * Joins the features of several rule sets into one GameRules for a level. Sets passed to
 * AddRules() come first, then those that the repositories return for the level data, each group in
 * its own order.
 */
#include "match3/session/FeatureRepositoryInstaller.h"

#include "puzzle/game/GameRules.h"

namespace Puzzle::Match3 {

namespace {

template <class T>
void Copy(const FeatureSet<T>& from, FeatureSet<T>& to) {
    for (auto each = from.begin(); each != from.end(); ++each) to.Add(std::static_pointer_cast<T>(*each.position));
}

// A null source adds nothing. A kind of feature that is not listed here would be missing from the
// joined rules.
void Copy(const GameRules* from, GameRules& to) {
    if (!from) return;
    Copy(from->CommandFeatures, to.CommandFeatures);
    Copy(from->CellComponentFeatures, to.CellComponentFeatures);
    Copy(from->CellObjectFeatures, to.CellObjectFeatures);
    Copy(from->CellObjectComponentFeatures, to.CellObjectComponentFeatures);
    Copy(from->BoardComponentFeatures, to.BoardComponentFeatures);
    Copy(from->BorderComponentFeatures, to.BorderComponentFeatures);
    Copy(from->BorderObjectFeatures, to.BorderObjectFeatures);
    Copy(from->BorderObjectComponentFeatures, to.BorderObjectComponentFeatures);
}

} // namespace

void FeatureRepositoryInstaller::AddRules(std::shared_ptr<GameRules> added) {
    // Taken before the move, which leaves `added` empty; the object itself lives on in `rules`.
    auto* set = dynamic_cast<IRulesSet*>(added.get());
    rules.push_back(std::move(added));
    if (set) set->Install();
}

std::shared_ptr<const GameRules> FeatureRepositoryInstaller::GetRules(const GameData* levelData) {
    /// Features may refer to what else their own set has.
    struct Joined {
        GameRules all;
        std::vector<std::shared_ptr<const GameRules>> sources;
    };
    const auto joined = std::make_shared<Joined>();
    joined->sources.assign(rules.begin(), rules.end());
    for (IFeatureRepository* repository : repositories) joined->sources.push_back(repository->GetRules(levelData));
    for (const auto& source : joined->sources) Copy(source.get(), joined->all);
    // The result points at `all` but shares ownership of the whole Joined, so the sources live as
    // long as the caller holds the rules.
    return {joined, &joined->all};
}

} // namespace Puzzle::Match3
