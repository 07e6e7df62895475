#pragma once

#include "match3/session/Session.h"

#include <memory>
#include <vector>

namespace Puzzle::Match3 {

/// Rules that have something to prepare before they are used.
class IRulesSet {
public:
    virtual ~IRulesSet() = default;
    virtual void Install() = 0;
};

/// For hosts that bring features of their own: joins them and those of the game to one set of rules.
class FeatureRepositoryInstaller final : public IFeatureRepository {
public:
    void AddRules(std::shared_ptr<GameRules> added);
    /// It has to live as long as this.
    void AddFeatureRepository(IFeatureRepository& repository) { repositories.push_back(&repository); }

    /// A new set each time. Two features of one name are an error.
    std::shared_ptr<const GameRules> GetRules(const GameData* levelData) override;

private:
    std::vector<std::shared_ptr<GameRules>> rules;
    std::vector<IFeatureRepository*> repositories;
};

} // namespace Puzzle::Match3
