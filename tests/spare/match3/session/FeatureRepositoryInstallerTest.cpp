/*
 * Combines rules that are added directly with those of feature repositories and asks for the
 * result. Rules that are also an IRulesSet are installed once, and duplicate features are detected
 * when the combined rules are requested.
 */
#include "spare/match3/session/FeatureRepositoryInstaller.h"

#include "match3/rules/composition/Rules.h"
#include "match3/rules/composition/RulesSettings.h"
#include "puzzle/game/GameRules.h"

#include <gtest/gtest.h>

using namespace Puzzle;
using namespace Puzzle::Match3;

namespace {

// Counts the calls of Install and brings no features of its own.
struct PreparedRules : GameRules, IRulesSet {
    int installed = 0;
    void Install() override { ++installed; }
};

struct LevelRules : IFeatureRepository {
    // Built once and shared, so every request returns the same features.
    std::shared_ptr<const GameRules> rules = ConstructRules(std::make_shared<RulesSettings>());
    std::shared_ptr<const GameRules> GetRules(const GameData*) override { return rules; }
};

} // namespace

TEST(FeatureRepositoryInstaller, CombinesAllItsRules) {
    FeatureRepositoryInstaller installer;
    // An installer without sources answers with empty rules, not with null.
    EXPECT_TRUE(installer.GetRules(nullptr)->AllFeatures().empty());
    const auto prepared = std::make_shared<PreparedRules>();
    installer.AddRules(prepared);
    LevelRules levels;
    installer.AddFeatureRepository(levels);
    EXPECT_EQ(prepared->installed, 1);
    EXPECT_EQ(installer.GetRules(nullptr)->AllFeatures(), levels.rules->AllFeatures());
    // Asking for the rules must not install them again.
    EXPECT_EQ(prepared->installed, 1);
    // Adding the same repository again is accepted; the conflict shows only in GetRules.
    installer.AddFeatureRepository(levels);
    EXPECT_ANY_THROW(installer.GetRules(nullptr)) << "each feature was added twice";
}
