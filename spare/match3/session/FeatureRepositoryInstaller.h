#pragma once

#include "match3/session/Session.h"

#include <memory>
#include <vector>

namespace Puzzle::Match3 {

/// Rules that must be prepared before they are used. Install() is called when they are added.
class IRulesSet {
public:
    virtual ~IRulesSet() = default;
    virtual void Install() = 0;
};

/// Combines the rules of the game with those of features that a host adds.
class FeatureRepositoryInstaller final : public IFeatureRepository {
public:
    void AddRules(std::shared_ptr<GameRules> added);
    /// The repository must outlive this object.
    void AddFeatureRepository(IFeatureRepository& repository) { repositories.push_back(&repository); }

    /// Returns a new set at each call. Throws if two features have the same name.
    std::shared_ptr<const GameRules> GetRules(const GameData* levelData) override;

private:
    std::vector<std::shared_ptr<GameRules>> rules;
    std::vector<IFeatureRepository*> repositories;
};

} // namespace Puzzle::Match3
