/*
 * Runs the tutorials against a real board, stack, quest manager and bank, with only the host and
 * the purchaser faked. A test describes flows as JSON, raises events and reads the text of the
 * current step to see how far the player has come. Time passes only through explicit ticks, so
 * delays and input locks can be checked with exact sums. Restarts are simulated by building the
 * game again from collected data, and a large table at the end covers single fields of a step.
 */
#include "merge/rules/Tutorials.h"

#include "tests/merge/rules/TestBoard.h"

using namespace MergeGame;

namespace {

struct MergeTutorials : TestBoard, IPurchaser {
    TutorialsConfig tutorialsConfig;
    BankConfig bankConfig;
    std::unique_ptr<StackLogic> stack;
    std::unique_ptr<QuestsManager> quests;
    std::unique_ptr<BankController> bank;
    std::unique_ptr<TutorialManager> tutorials;

    // QuestsConfig is created empty here because StartTutorials() builds a QuestsManager for each
    // game, and one test adds an order to it.
    MergeTutorials() { config.Quests = std::make_shared<QuestsConfig>(); }
    void TryBuy(const std::string&, const PurchasePendingData&, Result) override {}

    /// Starts a new game with the tutorials in `text`, as JSON. Without a text, starts it again with the same ones.
    void StartTutorials(const std::string& text, const TutorialsData* saved = nullptr, const char* row = "s0 s0 ..") {
        // The text holds one or more flows separated by commas, without the list around them.
        // Read() turns its single quotes into double ones. An empty text keeps the earlier
        // configuration, which a restart with saved data needs.
        if (!text.empty()) tutorialsConfig = *Read<TutorialsConfig>("{'TutorialFlows': [" + text + "]}");
        Open({row});
        // The order follows the dependencies: the stack needs the new board, the quests and the
        // bank need both, and the tutorials refer to all of them.
        stack = std::make_unique<StackLogic>(*board, StackData());
        quests = std::make_unique<QuestsManager>(*board, *stack, nullptr);
        bank = std::make_unique<BankController>(*board, *stack, bankConfig, FeatureBankConfig(), *this, nullptr);
        tutorials = std::make_unique<TutorialManager>(TutorialManager::Game{*board, *control, *stack, *quests, *bank},
                                                      &tutorialsConfig, saved);
    }
    /// Returns the text of the current step, or "" without one.
    std::string CurrentText() const {
        const TutorialStep* const step = tutorials->CurrentStep();
        return step ? step->Text : "";
    }
    /// Returns the text of the step that is shown after the event.
    std::string RaiseEvent(EventType event) {
        // The event is followed by a short tick, after which the tests expect the new step.
        // EventType::None is passed to let a frame go by without a real event. The 0.1 seconds
        // count towards the delays of a step.
        tutorials->OnEvent(event);
        tutorials->Tick(0.1f);
        return CurrentText();
    }
};

// The last step of each flow only marks its end: the tap at "a2" completes the flow, and "behind
// the end" is not shown. Flow "a" needs 50 energy to begin, and "b" has no such condition, so a
// test can choose through the host's money which one comes first.
constexpr const char* TwoTutorials =
    "{'FlowID': 'a', 'TutorialSteps': [{'Triggers': [{'Events': ['GameStarted'], 'Energy': 50}]}, "
    "{'Triggers': [{'Events': ['Tap']}, {'Events': ['Tap']}], 'Text': 'a1', "
    "'OnlyObjects': [{'ObjectType': 'Generator22'}]}, {'Triggers': [{'Events': ['Tap']}], 'Text': 'a2'}, {'Text': "
    "'behind the end'}]}, "
    "{'FlowID': 'b', 'TutorialSteps': [{'Triggers': [{'Events': ['GameStarted']}]}, "
    "{'Triggers': [{'Events': ['Tap']}], 'Text': 'b1'}, {}]}";

TEST_F(MergeTutorials, FollowEachOther) {
    StartTutorials(TwoTutorials);
    // A tap before the start of the game must not begin a flow, since both wait for GameStarted.
    EXPECT_EQ(RaiseEvent(EventType::Tap), "");
    EXPECT_EQ(RaiseEvent(EventType::GameStarted), "a1");
    // Cell 2 is empty, so an unchanged row shows that the move was refused. The touch still counts
    // as the first of the two taps that the step needs, which is why a single Tap event below is
    // enough to reach "a2".
    Drag({0, 0}, {2, 0});
    EXPECT_EQ(Row(0), "s0 s0 ..") << "moving must be locked during the step";
    EXPECT_EQ(RaiseEvent(EventType::None), "a1") << "the step must need two taps";
    EXPECT_EQ(RaiseEvent(EventType::Tap), "a2");
    // Collected while "a2" is shown. The game then goes on to "b1", but the restart must return to
    // the moment of this copy, without another GameStarted.
    const TutorialsData saved = tutorials->CollectData();
    EXPECT_EQ(RaiseEvent(EventType::Tap), "b1") << "the next tutorial must also have reacted to the start of the game";
    EXPECT_TRUE(tutorials->IsTutorialComplete("a"));

    StartTutorials("", &saved);
    EXPECT_EQ(RaiseEvent(EventType::None), "a2");
}

TEST_F(MergeTutorials, SeveralEventsInOneFrameAreHandled) {
    StartTutorials("{'FlowID': 'a', 'TutorialSteps': [{'Triggers': [{'Events': ['GameStarted']}]}, "
                   "{'Triggers': [{'Events': ['ShopEnabled']}]}, {'Triggers': [{'Events': ['ShopOpened']}]}, "
                   "{'Triggers': [{'Events': ['Tap']}], 'Text': 'in the shop'}, {}]}");
    // No tick runs between the events, so the three steps have to be passed in the single tick of
    // RaiseEvent() below. Each step waits for a different event, so none of them may be lost or
    // replaced by a later one.
    for (const EventType event : {EventType::GameStarted, EventType::ShopEnabled}) tutorials->OnEvent(event);
    EXPECT_EQ(RaiseEvent(EventType::ShopOpened), "in the shop");
}

TEST_F(MergeTutorials, WaitForTheirConditions) {
    host.money[CurrencyType::Energy] = 49;
    StartTutorials(TwoTutorials);
    // With 49 energy flow "a" is one short of its 50, so "b" must start instead of being held up
    // by it.
    EXPECT_EQ(RaiseEvent(EventType::GameStarted), "b1");
    EXPECT_EQ(RaiseEvent(EventType::Tap), "");
    host.money[CurrencyType::Energy] = 50;
    // Exactly 50 is enough, and a flow that has missed its event once can still begin when the
    // event comes again.
    EXPECT_EQ(RaiseEvent(EventType::GameStarted), "a1");
}

TEST_F(MergeTutorials, WaitForTheEndOfADrag) {
    StartTutorials("{'FlowID': 'a', 'TutorialSteps': [{'Triggers': [{'Events': ['PiggyAppeared']}], "
                   "'delayBeforeStepComplete': 1}, {'Triggers': [{'Events': ['Tap']}], 'Text': 'a1', 'Selects': "
                   "'LastCreated'}, {}]}");
    // The pointer stays down while the delay of 1 second runs out (0.1 in RaiseEvent() and 1 in
    // the tick), so only the unfinished drag can hold the step back.
    control->OnPointerDown({0, 0});
    RaiseEvent(EventType::PiggyAppeared);
    tutorials->Tick(1);
    EXPECT_EQ(CurrentText(), "");
    control->OnPointerUp({2, 0}, 0);
    EXPECT_EQ(RaiseEvent(EventType::None), "a1");
    // The player has touched the sweet in cell 0, but the step selects the last created one, in
    // cell 1. Releasing the pointer must not undo that.
    EXPECT_EQ(control->SelectedObject(), &Item(1, 0)) << "the item of the tutorial must stay selected";
}

TEST_F(MergeTutorials, SpeakOfMissingEnergyOnlyWhileItIsMissing) {
    StartTutorials("{'FlowID': 'flow_energy', 'TutorialSteps': [{'Triggers': [{'Events': ['OutOfEnergy']}], "
                   "'delayBeforeStepComplete': 1}, {'Triggers': [{'Events': ['Tap']}], 'Text': 'no energy'}, {}]}");
    RaiseEvent(EventType::OutOfEnergy);
    // The energy changes between the event and the end of the delay, so it has to be looked at
    // again when the delay is over. The flow is not used up by this: the same event starts it
    // again below.
    host.money[CurrencyType::Energy] = 100;
    tutorials->Tick(1);
    EXPECT_EQ(CurrentText(), "") << "the player has bought energy before the tutorial could begin";
    host.money[CurrencyType::Energy] = 0;
    RaiseEvent(EventType::OutOfEnergy);
    tutorials->Tick(1);
    EXPECT_EQ(CurrentText(), "no energy");
}

TEST_F(MergeTutorials, KeepRoomForGenerators) {
    AddGenerator("SpawnerRechargeableAddonConfig", ", 'iterationsData': [{}], 'spawnToDestroy': 100");
    StartTutorials(
        "{'FlowID': 'flow_main', 'TutorialSteps': [{'Triggers': [{'Events': ['GameStarted']}], "
        "'delayBeforeStepComplete': 0.5}, {'Triggers': [{'Events': ['SpawnerTapped']}], 'Text': 'tap', 'SpawnCells': "
        "[{'X': 2, 'Y': 0}]}, {}]}");
    board->SpawnAt({0, Generator, {}}, *board->GetCell(2, 0)); // in the only cell that the tutorial allows
    // Frees cell 0, so there is room on the board, though not in the cell that the step allows.
    board->DeleteObject(Item(0, 0), {});
    RaiseEvent(EventType::GameStarted);
    tutorials->Tick(0.5f);
    // The generator itself occupies cell 2, so its sweet has to go to cell 0. Refusing it would
    // leave the player in a step that cannot be finished.
    control->OnClick({2, 0});
    EXPECT_EQ(Row(0), "s0 s0 g0");
    EXPECT_EQ(RaiseEvent(EventType::None), "") << "the tutorial must go on although the cell was taken";
}

TEST_F(MergeTutorials, StayLongEnoughToBeRead) {
    AddChain("{'ObjectType': 'Generator22', 'Stages': [{'addonConfigs': [{'$type': "
             "'RechargeAcceleratorAddonConfig'}]}]}");
    StartTutorials(
        "{'FlowID': 'a', 'TutorialSteps': [{'Triggers': [{'Events': ['AcceleratorAppeared']}], "
        "'delayBeforeStepComplete': 0.5}, {'Triggers': [{'Events': ['Tap']}], 'Text': 'a clock', 'TextOver': "
        "'Accelerator', 'LocksInputFor': 0.7}, {}]}",
        nullptr, "g0 s0 ..");
    RaiseEvent(EventType::AcceleratorAppeared);
    // The step points its text at an accelerator. Without one on the board the flow must not
    // begin, even though its event has come and its delay of 0.5 seconds ends in the next tick.
    board->DeleteObject(Item(0, 0), {}); // the player has used the item already
    tutorials->Tick(0.5f);
    EXPECT_FALSE(tutorials->HasActiveTutorial());
    board->SpawnAt({0, Generator, {}}, *board->GetCell(2, 0));
    RaiseEvent(EventType::AcceleratorAppeared);
    tutorials->Tick(0.5f);
    // At most 0.1 seconds have passed since the delay ended, so the input lock of 0.7 seconds
    // still holds. The tick of 0.7 below takes it past its end, and the next tap counts.
    EXPECT_EQ(RaiseEvent(EventType::Tap), "a clock") << "the first touch must not end the step";
    tutorials->Tick(0.7f);
    EXPECT_EQ(RaiseEvent(EventType::Tap), "");
}

TEST_F(MergeTutorials, IgnoreItemsInClosedBoxes) {
    AddChain("{'ObjectType': 'Generator22', 'Stages': [{'addonConfigs': [{'$type': "
             "'RechargeAcceleratorAddonConfig'}]}]}");
    StartTutorials(TwoTutorials, nullptr, "g0b s0 g0");
    // The boxed item in cell 0 is of the same type and stage, so only its box can make the search
    // prefer cell 2.
    EXPECT_EQ(tutorials->Find(TutorialItem::Accelerator), &Item(2, 0));
}

TEST_F(MergeTutorials, KeepShownButtonsAfterARestart) {
    StartTutorials(
        "{'FlowID': 'a', 'TutorialSteps': [{'Triggers': [{'Events': ['GameStarted']}]}, {'Triggers': [{'Events': "
        "['Tap']}], 'ShowsOnExit': ['ShopButton']}, {'Triggers': [{'Events': ['ShopOpened']}], 'Text': 'open it', "
        "'ShowsOnExit': ['PlayButton']}, {}]}");
    RaiseEvent(EventType::GameStarted);
    ASSERT_EQ(RaiseEvent(EventType::Tap), "open it");
    TutorialsData saved = tutorials->CollectData();
    StartTutorials("", &saved);
    // The step is there at once, without an event or a tick after the restart.
    EXPECT_EQ(CurrentText(), "open it");
    EXPECT_TRUE(tutorials->HasShown(WindowPart::ShopButton));
    // PlayButton belongs to the exit of the step that is still shown, so it must stay hidden until
    // ShopOpened ends that step.
    EXPECT_FALSE(tutorials->HasShown(WindowPart::PlayButton));
    RaiseEvent(EventType::ShopOpened);
    saved = tutorials->CollectData();
    // The flow is finished by now, so the button has to be remembered apart from the current step.
    StartTutorials("", &saved);
    EXPECT_TRUE(tutorials->HasShown(WindowPart::PlayButton));
}

/// A field of a tutorial's step, with its effect on the board during the step and after it.
struct StepFieldCase {
    const char* row;
    // JSON fields without braces, which the test inserts into a step that already has the text
    // "now".
    std::string step;
    // Called once during the step and once after it. It may also act on the board, so the second
    // result can build on the first.
    std::function<std::string()> observe;
    const char *duringStep, *afterStep;
    std::function<void()> change = {}; // fulfils the step's condition; before it, a tap must not end the step
};

TEST_F(MergeTutorials, SupportAllConditionsAndEffects) {
    // Stage 0 gives sweets at a tap, stage 1 becomes ready after 60 seconds, and stage 2 can be a
    // bubble that costs 30. The rows below choose between them with "g0", "g1" and "g2".
    AddChain("{'ObjectType': 'Generator22', 'Stages': [{'addonConfigs': [{'$type': 'SpawnerAddonConfig', "
             "'maxSpawnCount': 9, 'objectWeightsList': [{'objectType': 'DefaultObject3Sweets'}]}]}, {'addonConfigs': "
             "[{'$type': 'SpawnerMultiMergeableAddonConfig', 'delayInSecondsBeforeSpawn': 60}]}, {'addonConfigs': "
             "[{'$type': 'BubbleAddonConfig', 'unlockPrice': 30}]}]}");
    config.BattlePassBlockersAutoDestroyDelay = 0;
    const auto order = std::make_shared<QuestConfig>();
    // The order wants the same sweet, stage 1, that the bundle "jam" sells. Offering "jam" is
    // therefore what fulfils ShopHasQuestTarget.
    order->Targets = {{{{Sweets, 1}}, {}}};
    config.Quests->QuestConfigs = {{order}};
    bankConfig.SmallBundles = {{"jam", {Sweets, 1}, {20}}, {"sold out", {Sweets, 2}, {}}};

    const auto text = [this] { return CurrentText(); };
    const auto row = [this] { return Row(0); };
    const auto tap = [this] {
        board->Tap(Item(0, 0));
        return Row(0);
    };
    // During the step only the way from cell 0 to cell 1 is open: the first drag fails and the
    // second merges, giving ".. s1 s0". Afterwards the first drag is allowed and swaps the unequal
    // sweets, and the second starts at an empty cell, giving ".. s0 s1".
    const auto dragTwo = [this] {
        Drag({2, 0}, {1, 0});
        Drag({0, 0}, {1, 0});
        return Row(0);
    };
    const auto openBoxes = [this] {
        board->HighlightUnlockableBoxes();
        board->Tick(0.1f);
        return Row(0);
    };
    const auto price = [this] { return std::to_string(bank->PriceInHardCurrencyFor("jam")); };
    const auto priceOfSelected = [this] {
        const ObjectLogic* const item = control->SelectedObject();
        // An empty result means that nothing is selected, so the expected "0" proves both that the
        // step selects the bubble and that its price of 30 is waived.
        return item ? std::to_string(item->Get<BubbleAddon>()->GetBubblePoppingPrice()) : "";
    };
    // Takes the last free cell of the row "s0 ..", which makes EventsIfNoSpace apply.
    const auto fill = [this] { board->SpawnAt({0, Sweets, {}}, *board->GetCell(1, 0)); };

    // Left open on purpose: each case adds its condition and closes the trigger and the list with
    // "}]".
    const std::string atTap = "'Triggers': [{'Events': ['Tap'], ";
    // Also left open, so that a case can add needAutoReset. Normally the weights end with the
    // step, and the second tap gives "s0" again; with needAutoReset false it gives another "s2".
    const std::string weights = "'Weights': [{'spawnerType': 'Generator22', 'targetWeights': [{'objectType': "
                                "'DefaultObject3Sweets', 'objectStage': 2}]";
    // Cases with a change check what ends a step, the others what a step does. Effects differ in
    // when they happen: UnlocksBoxes opens the box on entry, UnlocksBoxesOnExit turns "s0b" into
    // "s0" only at the end. Destroys also waits for the end and removes one matching item, so "s0
    // s1 s1" becomes "s0 .. s1".
    const StepFieldCase cases[] = {
        // --- conditions of a step
        {"s0", atTap + "'BattlePassLevel': 4}]", text, "now", "next", [this] { host.level = 4; }},
        {"s0", atTap + "'Cameras': 5}]", text, "now", "next", [this] { host.money[CurrencyType::Cameras] = 5; }},
        {"s0", atTap + "'Coins': 1001}]", text, "now", "next", [this] { host.money[CurrencyType::Coins] = 1001; }},
        {"s0", atTap + "'TopOfStack': {'type': 'DefaultObject3Sweets', 'stage': 1}}]", text, "now", "next",
         [this] { stack->Push({.Type = Sweets, .ObjectStage = 1}); }},
        {"s0", atTap + "'ShopHasQuestTarget': true}]", text, "now", "next",
         [this] { bank->SetCurrentSmallBundles({"jam"}); }},
        {"g1", atTap + "'PiggyIsReady': true}]", text, "now", "next",
         [this] { host.now += Base::TimeSpan::FromMinutes(1); }},
        {"s0 ..", "'Triggers': [{'Events': ['StackTapped'], 'EventsIfNoSpace': ['Tap']}]", text, "now", "next", fill},
        {"s0", atTap + "'EventsIfNoSpace': ['Tap']}, {'Events': ['Tap']}]", text, "now", "now",
         [] {}}, // the first trigger takes each tap
        {"s0", "'Triggers': [{'Events': ['CompleteStep']}], 'CompletesAfter': 2", text, "now", "next",
         [this] { tutorials->Tick(2); }},
        {"s0", "'Triggers': [{'Events': ['AlbumReadyToOpen']}], 'StartsAlbum': true", text, "now", "next"},

        // --- restrictions for the player
        {"s0 s0 s0", "'OnlyOutCells': [{'X': 0, 'Y': 0}], 'OnlyInCells': [{'X': 1, 'Y': 0}]", dragTwo, ".. s1 s0",
         ".. s0 s1"},
        {"g0 .. ..", "'DisabledSpawners': [{'type': 'Generator22'}]", tap, "g0 .. ..", "g0 s0 .."},

        // --- changes on the board
        {"g0 .. ..", weights + "}]", tap, "g0 s2 ..", "g0 s2 s0"},
        {"g0 .. ..", weights + ", 'needAutoReset': false}]", tap, "g0 s2 ..", "g0 s2 s2"},
        {"s0 s1 s1", "'Destroys': [{'type': 'DefaultObject3Sweets', 'stage': 1}]", row, "s0 s1 s1", "s0 .. s1"},
        {"s0B", "'UnlocksBoxes': true", row, "s0", "s0"},
        {"s0B", "'UnlocksBoxesOnExit': true", row, "s0b", "s0"},
        {"s0B", "'AutoUnlockBoxes': true", openBoxes, "s0", "s0"},
        {"g2", "'FreeItem': 'Bubble'", priceOfSelected, "0", "0"},

        // --- changes around the board
        {"s0", "'FreeBundle': 'jam'", price, "0", "20"},
        {"s0", "'ShopScrollsTo': 'jam', 'setScrollValueBeforeShopOpen': true, 'resetOnHide': true",
         [this] { return tutorials->BundleIdToAutoScroll; }, "jam", ""},
        {"s0", "'ChecksBankItem': 'sold out'", text, "", ""},
        {"s0", "'CompletesFlow': 'other'", [this] { return tutorials->IsTutorialComplete("other") ? "done" : ""; },
         "done", "done"},
        {"s0", "'ShowsOnExit': ['ShopButton']",
         [this] { return tutorials->HasShown(WindowPart::ShopButton) ? "shop" : ""; }, "", "shop"},
    };
    for (const StepFieldCase& field : cases) {
        SCOPED_TRACE(field.step);
        // All cases share one fixture, so money, clock and level must be reset, or a condition
        // fulfilled by one case would already hold in the next.
        host = {};
        // Level 3 is enough for the boxes written as "B", so only the step's field decides whether
        // they open. It is also one below the 4 that the first case waits for.
        host.level = 3;
        // The step under test stands between a start that needs GameStarted and a step "next" that
        // stays, because the test does not raise EventWindowOpened. For the same reason the flow
        // "other" can only be completed by CompletesFlow.
        StartTutorials(
            "{'FlowID': 'flow_shop_start', 'TutorialSteps': [{'Triggers': [{'Events': ['GameStarted']}]}, {'Text': "
            "'now', " +
                field.step +
                "}, {'Triggers': [{'Events': ['EventWindowOpened']}], 'Text': 'next'}, {}]}, {'FlowID': 'other', "
                "'TutorialSteps': [{'Triggers': [{'Events': ['EventWindowOpened']}]}, {}]}",
            nullptr, field.row);
        // Has to happen before GameStarted, because the step looks for its bubble when it begins.
        for (auto& item : board->ObjectsList())
            if (auto* bubble = item->Get<BubbleAddon>()) bubble->SetBubbled();
        RaiseEvent(EventType::GameStarted);
        // Cases without a change skip this tap, as it would end their step before the first
        // observation.
        if (field.change) RaiseEvent(EventType::Tap);
        EXPECT_EQ(field.observe(), field.duringStep);
        if (field.change) field.change();
        RaiseEvent(EventType::Tap);
        EXPECT_EQ(field.observe(), field.afterStep);
    }
}

} // namespace
