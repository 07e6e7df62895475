#include "merge/rules/Tutorials.h"

#include "tests/merge/rules/TestBoard.h"

using namespace MergeGame;

namespace {

struct MergeTutorials : TestBoard, IPurchaser {
    TutorialsConfig lessons;
    BankConfig bankConfig;
    std::unique_ptr<StackLogic> stack;
    std::unique_ptr<QuestsManager> quests;
    std::unique_ptr<BankController> bank;
    std::unique_ptr<TutorialManager> tutorials;

    MergeTutorials() { config.Quests = std::make_shared<QuestsConfig>(); }
    void TryBuy(const std::string&, const PurchasePendingData&, Result) override {}

    void Begin(const std::string& text, const TutorialsData* saved = nullptr, const char* row = "s0 s0 ..") {
        if (!text.empty()) lessons = *Read<TutorialsConfig>("{'TutorialFlows': [" + text + "]}");
        Open({row});
        stack = std::make_unique<StackLogic>(*board, StackData());
        quests = std::make_unique<QuestsManager>(*board, *stack, nullptr);
        bank = std::make_unique<BankController>(*board, *stack, bankConfig, FeatureBankConfig(), *this, nullptr);
        tutorials = std::make_unique<TutorialManager>(TutorialManager::Game{*board, *control, *stack, *quests, *bank},
                                                      &lessons, saved);
    }
    std::string Hear(EventType event) {
        tutorials->OnEvent(event);
        tutorials->Tick(0.1f);
        const TutorialStep* const step = tutorials->CurrentStep();
        return step ? step->Text : "";
    }
};

constexpr const char* Two =
    "{'FlowID': 'a', 'TutorialSteps': [{'Triggers': [{'Events': ['GameStarted'], 'Energy': 50}]}, "
    "{'Triggers': [{'Events': ['Tap']}, {'Events': ['Tap']}], 'Text': 'a1', "
    "'OnlyObjects': [{'ObjectType': 'Generator22'}]}, {'Triggers': [{'Events': ['Tap']}], 'Text': 'a2'}, {'Text': "
    "'behind the end'}]}, "
    "{'FlowID': 'b', 'TutorialSteps': [{'Triggers': [{'Events': ['GameStarted']}]}, "
    "{'Triggers': [{'Events': ['Tap']}], 'Text': 'b1'}, {}]}";

TEST_F(MergeTutorials, ComeOneAfterTheOther) {
    Begin(Two);
    EXPECT_EQ(Hear(EventType::Tap), "");
    EXPECT_EQ(Hear(EventType::GameStarted), "a1");
    Drag({0, 0}, {2, 0});
    EXPECT_EQ(Row(0), "s0 s0 ..") << "not now";
    EXPECT_EQ(Hear(EventType::None), "a1") << "that was a tap, but it wants two";
    EXPECT_EQ(Hear(EventType::Tap), "a2");
    const TutorialsData saved = tutorials->CollectData();
    EXPECT_EQ(Hear(EventType::Tap), "b1") << "it has heard the start, too";
    EXPECT_TRUE(tutorials->IsTutorialComplete("a"));

    Begin("", &saved);
    EXPECT_EQ(Hear(EventType::None), "a2");
}

TEST_F(MergeTutorials, HearAllThatHappensAtOnce) {
    Begin("{'FlowID': 'a', 'TutorialSteps': [{'Triggers': [{'Events': ['GameStarted']}]}, "
          "{'Triggers': [{'Events': ['ShopEnabled']}]}, {'Triggers': [{'Events': ['ShopOpened']}]}, "
          "{'Triggers': [{'Events': ['Tap']}], 'Text': 'in the shop'}, {}]}");
    for (const EventType event : {EventType::GameStarted, EventType::ShopEnabled}) tutorials->OnEvent(event);
    EXPECT_EQ(Hear(EventType::ShopOpened), "in the shop");
}

TEST_F(MergeTutorials, WaitForWhatTheyNeed) {
    host.money[CurrencyType::Energy] = 49;
    Begin(Two);
    EXPECT_EQ(Hear(EventType::GameStarted), "b1");
    EXPECT_EQ(Hear(EventType::Tap), "");
    host.money[CurrencyType::Energy] = 50;
    EXPECT_EQ(Hear(EventType::GameStarted), "a1");
}

TEST_F(MergeTutorials, NeverLeaveAGeneratorWithoutRoom) {
    AddGenerator("SpawnerRechargeableAddonConfig", ", 'iterationsData': [{}], 'spawnToDestroy': 100");
    Begin("{'FlowID': 'flow_main', 'TutorialSteps': [{'Triggers': [{'Events': ['GameStarted']}], "
          "'delayBeforeStepComplete': 0.5}, {'Triggers': [{'Events': ['SpawnerTapped']}], 'Text': 'tap', 'SpawnCells': "
          "[{'X': 2, 'Y': 0}]}, {}]}");
    board->SpawnAt({0, Generator, {}}, *board->GetCell(2, 0)); // in the only cell that the lesson allows
    board->DeleteObject(Item(0, 0), {});
    Hear(EventType::GameStarted);
    tutorials->Tick(0.5f);
    control->OnClick({2, 0});
    EXPECT_EQ(Row(0), "s0 s0 g0");
    EXPECT_EQ(Hear(EventType::None), "") << "the lesson goes on";
}

TEST_F(MergeTutorials, AreNotOverBeforeTheyCanBeRead) {
    AddChain("{'ObjectType': 'Generator22', 'Stages': [{'addonConfigs': [{'$type': "
             "'RechargeAcceleratorAddonConfig'}]}]}");
    Begin("{'FlowID': 'a', 'TutorialSteps': [{'Triggers': [{'Events': ['AcceleratorAppeared']}], "
          "'delayBeforeStepComplete': 0.5}, {'Triggers': [{'Events': ['Tap']}], 'Text': 'a clock', 'TextOver': "
          "'Accelerator', 'LocksInputFor': 0.7}, {}]}",
          nullptr, "g0 s0 ..");
    Hear(EventType::AcceleratorAppeared);
    board->DeleteObject(Item(0, 0), {}); // a quick finger has used it
    tutorials->Tick(0.5f);
    EXPECT_FALSE(tutorials->HasActiveTutorial());
    board->SpawnAt({0, Generator, {}}, *board->GetCell(2, 0));
    Hear(EventType::AcceleratorAppeared);
    tutorials->Tick(0.5f);
    EXPECT_EQ(Hear(EventType::Tap), "a clock") << "this touch was already on its way";
    tutorials->Tick(0.7f);
    EXPECT_EQ(Hear(EventType::Tap), "");
}

TEST_F(MergeTutorials, PointAtNothingInAClosedBox) {
    AddChain("{'ObjectType': 'Generator22', 'Stages': [{'addonConfigs': [{'$type': "
             "'RechargeAcceleratorAddonConfig'}]}]}");
    Begin(Two, nullptr, "g0b s0 g0");
    EXPECT_EQ(tutorials->Find(TutorialItem::Accelerator), &Item(2, 0));
}

} // namespace
