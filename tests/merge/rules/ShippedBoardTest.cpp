/*
 * Checks the configuration and the start board of each theme as they are delivered, so a mistake
 * in the content fails here rather than in the game. One test lets an automatic player spend five
 * evenings at the board, with a clock, energy and level that the test itself moves on. The others
 * walk through the chains and quests of the loaded configuration and compare them with rules that
 * every theme has to keep.
 */
#include "engine/content/Content.h"
#include "tests/TestApplication.h"
#include "tests/merge/rules/BoardPlayer.h"

#include <functional>
#include <set>

using namespace MergeGame;

namespace {

/// Tests the merge boards that are shipped with the game. The parameter is the folder of a theme. MergeDaysTest checks
/// that they last for a whole event.
struct ShippedBoard : testing::TestWithParam<const char*> {
    // The members depend on each other in this order: Load uses app, and game needs config and
    // host. They are initialized as declared, so moving one up would use an object that doesn't
    // exist yet.
    TestApplication app{"build/content"};
    TestHost host;
    std::shared_ptr<MainConfig> config = Load();
    HiddenBoard game{*config, host, std::string(GetParam()) + "/StartBoard"};

    std::shared_ptr<MainConfig> Load() {
        RegisterRules(app.content);
        return app.content.Load<MainConfig>(std::string(GetParam()) + "/MainConfig");
    }
};

TEST_P(ShippedBoard, EachEveningEndsWhenTheEnergyIsUsedUp) {
    for (int evening = 1; evening <= 5; ++evening) {
        // Energy and coins start afresh each evening, while the cameras, and with them the level,
        // are carried over.
        host.money = {{CurrencyType::Energy, 100},
                      {CurrencyType::Coins, 0},
                      {CurrencyType::Cameras, host.money[CurrencyType::Cameras]}};
        double waited = 0, longestWait = 0, sinceLastEnergy = 0; // in seconds; each 120 seconds restore one energy
        for (bool isOver = false; !isOver;) {
            // Without a value the player found nothing to do, and one second passes instead.
            const auto seconds = game.player.Act();
            waited = seconds ? 0 : waited + 1;
            longestWait = std::max(longestWait, waited);
            // An empty store of energy is not enough: the evening goes on as long as the player
            // can still act.
            isOver = !seconds && game.board.Energy.Amount() <= 0;
            host.now += Base::TimeSpan::FromSeconds(seconds.value_or(1));
            // The remainder is kept for the next round: an action of 250 seconds restores 2 energy
            // and leaves 10 seconds.
            for (sinceLastEnergy += seconds.value_or(1); sinceLastEnergy > 120; sinceLastEnergy -= 120)
                ++host.money[CurrencyType::Energy];
            // For example, 250 cameras give level 3.
            host.level = 1 + host.money[CurrencyType::Cameras] / 100; // level of the season pass
            game.EndFrame();
        }
        EXPECT_LT(longestWait, 31) << "evening " << evening << ": the player has energy, but nothing to spend it on";
        host.now += Base::TimeSpan::FromHours(20);
    }
}

TEST_P(ShippedBoard, GeneratorsGiveAllTheirConfiguredItems) {
    for (auto& chain : config->ObjectStagesConfigs)
        for (auto& stage : chain->Stages)
            for (auto& addon : stage.addonConfigs)
                if (const auto* generator = dynamic_cast<const GeneratorConfig*>(addon.get())) {
                    // Collects the addresses of the picked entries, so two equal entries count
                    // separately. An entry of weight 0, or one too rare to come up in 100 picks,
                    // makes the sizes differ. So does an empty list, for which Pick returns null.
                    std::set<const ObjectWeights*> given;
                    for (int i = 0; i < 100; ++i) given.insert(game.board.Chance.Pick(generator->objectWeightsList));
                    EXPECT_EQ(given.size(), generator->objectWeightsList.size()) << chain->name;
                }
}

TEST_P(ShippedBoard, ItemsThatGiveOthersOrTimeCannotBeThrownAway) {
    for (auto& chain : config->ObjectStagesConfigs)
        for (const ObjectStage& stage : chain->Stages)
            if (stage.Find<GeneratorConfig>() || stage.Find<RechargeAcceleratorAddonConfig>())
                EXPECT_FALSE(stage.canBeDeleted) << chain->name;
}

TEST_P(ShippedBoard, AllMergesOpenBoxes) {
    // The last stage is left out, as there is nothing above it to merge into. Adding 1 on the left
    // keeps the unsigned comparison right for a chain without stages.
    for (auto& chain : config->ObjectStagesConfigs)
        for (std::size_t i = 0; i + 1 < chain->Stages.size(); ++i) {
            const ObjectStage& stage = chain->Stages[i];
            const bool opensBoxes = std::ranges::any_of(stage.abilitiesConfigs, [](auto& ability) {
                return dynamic_cast<const DamageApplyConfig*>(ability.get()) != nullptr;
            });
            // A stage that can't be merged in the default way is exempt.
            EXPECT_TRUE(opensBoxes || !stage.Find<DefaultMergeAddonConfig>()) << chain->name << " " << i;
        }
}

TEST_P(ShippedBoard, NobodyOrdersTheSameTwiceInARow) {
    for (auto& queue : config->Quests->QuestConfigs) {
        const QuestConfig& customer = *queue.QuestChainConfig;
        if (customer.Kind != QuestItemType::Common) continue; // these orders are chosen by the state of the board
        // The sequence of the items doesn't matter: stages 0 and 1 are the same order as 1 and 0.
        // Type, stage and count must all agree.
        const auto isSame = [](const TargetStageList& order, const TargetStageList& next) {
            return std::ranges::is_permutation(order.StageList, next.StageList, [](auto& a, auto& b) {
                return a.Type == b.Type && a.Stage == b.Stage && a.Count == b.Count;
            });
        };
        const auto repeated = std::ranges::adjacent_find(customer.Targets, isSame);
        EXPECT_TRUE(repeated == customer.Targets.end())
            << customer.ChainID << " " << repeated - customer.Targets.begin() + 1;
    }
}

TEST_P(ShippedBoard, CollectorAsksForLastStages) {
    for (auto& queue : config->Quests->QuestConfigs)
        if (queue.QuestChainConfig->Kind == QuestItemType::FillersMaxLevel)
            for (auto& order : queue.QuestChainConfig->Targets)
                for (const QuestTarget& target : order.StageList)
                    EXPECT_EQ(target.Stage + 1, std::ssize(config->Find(target.Type)->Stages)) << int(target.Type);
}

TEST_P(ShippedBoard, AllOrderedItemsCanBeObtained) {
    std::set<ObjectType> obtainable;
    // Follows the generators from type to type. A type that was inserted before ends the
    // recursion, so generators that give each other don't loop forever. All stages of a type are
    // searched, as if each could be reached by merging.
    const std::function<void(ObjectType)> add = [&](ObjectType type) {
        const ObjectStagesConfig* const chain = obtainable.insert(type).second ? config->Find(type) : nullptr;
        for (std::size_t i = 0; chain && i < chain->Stages.size(); ++i)
            if (const auto* generator = chain->Stages[i].Find<GeneratorConfig>())
                for (auto& weights : generator->objectWeightsList) add(weights.objectType);
    };
    for (auto& item : game.board.ObjectsList()) add(item->Type);
    // Only the type is checked here, not whether the ordered stage exists.
    for (auto& queue : config->Quests->QuestConfigs)
        for (auto& order : queue.QuestChainConfig->Targets)
            for (const QuestTarget& target : order.StageList)
                EXPECT_TRUE(obtainable.contains(target.Type))
                    << queue.QuestChainConfig->ChainID << " " << int(target.Type);
}

// The folder can't serve as a name, because test names must not contain a slash. Every index but 0
// gets the second name, so a third theme needs a name of its own.
INSTANTIATE_TEST_SUITE_P(Of, ShippedBoard, testing::Values("merge", "merge/lanterns"),
                         [](auto& theme) { return theme.index == 0 ? "GardenParty" : "EveningOfLanterns"; });

} // namespace
