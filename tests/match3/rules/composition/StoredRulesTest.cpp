/*
 * Writes a constructed rule set to bytes, reads it back and checks that nothing was lost, once
 * without rare elements and once with two of them. The features are compared pairwise by index, so
 * their order has to survive as well. Afterwards the entries of Match3::Elements are played one by
 * one with a fixed random seed, and the restored rules must reach the same state hash as the
 * constructed ones.
 */
#include "match3/rules/composition/Rules.h"
#include "match3/rules/composition/RulesSettings.h"
#include "puzzle/diagnostics/Debug.h"
#include "puzzle/game/GameRules.h"
#include "serializer/BinaryBackend.h"
#include "serializer/HierarchicalSerializer.h"
#include "tests/match3/rules/composition/EveryElement.h"

#include <gtest/gtest.h>

namespace {

using namespace Puzzle;
using namespace OrderedSerializer;

class StoredRules : public testing::TestWithParam<std::vector<Match3::RareElement>> {};

INSTANTIATE_TEST_SUITE_P(, StoredRules,
                         testing::Values(std::vector<Match3::RareElement>(),
                                         std::vector{Match3::RareElement::BeeHive, Match3::RareElement::BirdHouse}));

TEST_P(StoredRules, CanBeReadBack) {
    auto settings = std::make_shared<Match3::RulesSettings>();
    settings->RareElements = GetParam();
    const auto rules = Match3::ConstructRules(settings);
    BinaryWriter writer;
    HierarchicalSerializer(writer).AddObject(*rules);

    DataClasses classes;
    Match3::AddMatch3Classes(classes);
    BinaryReader reader(writer.Bytes());
    std::shared_ptr<GameRules> readRules;
    const auto report = [](const std::exception& error) { ADD_FAILURE() << error.what(); };
    HierarchicalDeserializer(reader, classes, report).AddAny(readRules);
    ASSERT_TRUE(readRules);
    const auto features = rules->AllFeatures(), readFeatures = readRules->AllFeatures();
    // Has to stop the test on a mismatch, because the loop below indexes both lists with the same
    // i.
    ASSERT_EQ(features.size(), readFeatures.size());
    for (std::size_t i = 0; i < features.size(); ++i)
        EXPECT_TRUE(AreEqual(*features[i], *readFeatures[i])) << features[i]->Id().ToString();

    // Old replays are played by the rules as they were stored, which lack some settings. Newer ones have the settings
    // beside the rules, and must end in the same state.
    const auto restoredRules = Match3::RestoreRules(readRules, settings);
    const Base::Connection errors = Debug::OnException.Subscribe(report);
    for (const std::string element : Match3::Elements) {
        SCOPED_TRACE(element);
        const auto play = [&](const std::shared_ptr<const GameRules>& gameRules) {
            Game game(gameRules, Match3::LevelWith(element), {.RandomSeed = 1});
            Match3::StartAndPlay(game);
            return game.StateHash();
        };
        // The hash is dropped here: without the settings the outcome may differ, so this run fails
        // only through an exception that reaches the subscription above.
        play(readRules);
        EXPECT_EQ(play(restoredRules), play(rules));
    }
}

} // namespace
