/*
 * Checks how quests start, become ready, take items from the board and make way for the next ones.
 * Chain and Queue fill the configuration, then Open sets up the board, and CreateQuests builds the
 * manager on both, so the tests keep to this order. Queued chains follow one another as
 * configured, while the entries of AllData join in after a number of completed quests, and some
 * kinds choose their quests by the state of the board. Passing collected data to CreateQuests
 * plays a restart of the quests on the same board.
 */
#include "merge/rules/Quests.h"

#include "tests/merge/rules/TestBoard.h"

using namespace MergeGame;

namespace {

struct MergeQuests : TestBoard {
    // Holds the chains by their ID, so that Queue can refer to them by name. A chain must be added
    // before it is named there, since at() throws for an unknown one.
    std::map<std::string, std::shared_ptr<QuestConfig>> chains;
    // Declared before the manager that is built on it, and therefore destroyed after it.
    std::unique_ptr<StackLogic> stack;
    std::unique_ptr<QuestsManager> quests;
    // IDs of the chains in the order in which their quests were announced as ready. A chain
    // appears once for each of its quests, and CreateQuests doesn't empty the list.
    std::vector<std::string> ready;

    MergeQuests() { config.Quests = std::make_shared<QuestsConfig>(); }

    /// Adds a chain of quests. Each quest needs one sweet, whose stage is given: "0 2" are two quests.
    std::shared_ptr<QuestConfig> Chain(const std::string& id, const std::string& stages,
                                       QuestItemType kind = QuestItemType::Common) {
        // An ID that is used again gets a new chain, while a queue that was made before keeps the
        // old one.
        auto& chain = chains[id] = std::make_shared<QuestConfig>();
        chain->ChainID = id;
        chain->Kind = kind;
        for (const std::string& stage : Base::Split(stages, " "))
            chain->Targets.push_back({{{Sweets, std::stoi(stage)}}, {.EnergyRewardAmount = 10}});
        return chain;
    }
    /// Lets the chains `next` begin after the chain `id`, which itself waits for the chains `before`.
    void Queue(const std::string& id, std::vector<std::string> next, std::vector<std::string> before = {}) {
        QuestQueue queue{chains.at(id)};
        for (auto& name : next) queue.ChainsToTryStart.push_back(chains.at(name));
        for (auto& name : before) queue.CompletedChainsToStartCurrent.push_back(chains.at(name));
        config.Quests->QuestConfigs.push_back(std::move(queue));
    }
    // Without data the quests begin from scratch. Each call creates a new manager, so anything a
    // test has subscribed to or set on the former one must be set up again.
    void CreateQuests(const QuestsData* data = nullptr) {
        stack = std::make_unique<StackLogic>(*board, StackData());
        quests = std::make_unique<QuestsManager>(*board, *stack, data);
        // Release lets the subscription outlast this statement.
        quests->BecameReady.Subscribe([this](auto& quest) { ready.push_back(quest.ChainID()); }).Release();
    }
    /// Returns the active quests: "a1!" is one of the chain "a" that needs a sweet of stage 1, and "!" means that it
    /// can be completed.
    std::string Active() const {
        std::vector<std::string> names;
        // Only the first item of a quest is shown, even if it needs several.
        for (auto& quest : quests->ActiveQuests())
            names.push_back(quest.ChainID() + std::to_string(quest.Stage.StageList.front().Stage) +
                            (quest.IsReady ? "!" : ""));
        return Base::Join(names, " ");
    }
};

TEST_F(MergeQuests, NeededItemsAreNotHintedForMerging) {
    // Returns the stage of the items that are hinted for merging, or "" without a hint.
    const auto hintedStage = [this](const std::string& neededStage, const std::string& row) {
        // Each call starts without the chains and queues of the call before, so that only one
        // needed stage is in force.
        chains.clear();
        config.Quests->QuestConfigs.clear();
        Chain("a", neededStage);
        Queue("a", {});
        Open({row});
        CreateQuests();
        TutorialHighlightLogic hints(*board, *control);
        // The hints know nothing of quests by themselves; this callback is what keeps needed items
        // out of the pairs.
        hints.IsQuestTarget = [this](auto type, int wanted) { return quests->IsQuestTarget(type, wanted); };
        const auto pair = hints.GetPairs();
        return pair ? std::to_string(pair.first->Stage()) : "";
    };
    EXPECT_EQ(hintedStage("1", "s1 s1 s1 s1"), "")
        << "items that a quest needs must not be merged, however many there are";
    EXPECT_EQ(hintedStage("1", "s1 s1 s1 s0 s0"), "0");
    // Stages 0 and 1 both have a pair that no quest needs, so this case shows which of them goes
    // first.
    EXPECT_EQ(hintedStage("2", "s1 s1 s0 s0 s2 s2"), "0") << "the lowest stage must be suggested first";
}

TEST_F(MergeQuests, FollowEachOther) {
    Chain("a", "1 2");
    Chain("b", "0");
    Chain("c", "3");
    Chain("d", "3");
    Queue("a", {"b", "c", "d"});
    Queue("b", {});
    Queue("c", {});
    Queue("d", {}, {"b"});
    Open({"s0 s0 s2 s1b"});
    CreateQuests();
    quests->Tick();
    EXPECT_EQ(Active(), "a1"); // items in boxes don't count
    EXPECT_FALSE(quests->CompleteQuest("a"));
    // Merges the two sweets of stage 0 into the one of stage 1 that the quest needs.
    Drag({0, 0}, {1, 0});
    AdvanceTime(0.1);
    EXPECT_EQ(ready, std::vector<std::string>{"a"});
    EXPECT_EQ(quests->GetTargetCells(), std::vector<const CellLogic*>{board->GetCell(1, 0)});
    EXPECT_TRUE(quests->TryCompleteQuestByClick(*board->GetCell(1, 0)));
    EXPECT_EQ(Row(0), ".. .. s2 s1b");
    EXPECT_EQ(Active(), "a2!");
    EXPECT_TRUE(quests->GetTargetCells().empty()) << "a quest must be shown before it takes items";
    quests->Tick();
    EXPECT_EQ(quests->GetTargetCells().size(), 1u);
    EXPECT_EQ(ready, (std::vector<std::string>{"a", "a"}));
    // The reward of 10 is booked at once but stays reserved, so the host has 1010 while the board
    // may spend only 1000.
    EXPECT_EQ(host.money[CurrencyType::Energy], 1010);
    EXPECT_EQ(board->Energy.Amount(), 1000); // before the flight has ended

    const QuestsData data = quests->CollectData();
    // The data goes through JSON text and back, so a field that is lost on the way makes the
    // checks below fail.
    const std::string text = Engine::ToJson(data).ToText();
    QuestsData read;
    ASSERT_TRUE(Engine::FromJsonText(text, read));
    // Drops the announcements made before the restart, so that only new ones would show up below.
    ready.clear();
    CreateQuests(&read);
    quests->Tick();
    EXPECT_EQ(Active(), "a2!");
    EXPECT_TRUE(ready.empty()) << "after a restart a ready quest must not be announced again";
    EXPECT_TRUE(quests->CompleteQuest("a"));
    EXPECT_EQ(Active(), "b0 c3"); // "d" has to wait for "b"
    // Both quests of "a" count, though the first was completed before the restart.
    EXPECT_EQ(quests->PassedQuestsCount(), 2);
}

TEST_F(MergeQuests, NextChainIsKnownNearTheEndOfTheCurrentOne) {
    Chain("a", "0 1");
    Chain("next", "0");
    Queue("a", {"next"});
    Queue("next", {}, {"a"});
    Open({"s0 s1 s2"});
    CreateQuests();
    // Two quests of "a" are still open here. The follower is named only once the last one is
    // active, although it may not start before that one is completed.
    EXPECT_TRUE(quests->CanStartOverOneChain(*chains["a"]).empty());
    EXPECT_TRUE(quests->CompleteQuest("a"));
    EXPECT_EQ(quests->CanStartOverOneChain(*chains["a"]), std::vector<const QuestConfig*>{chains["next"].get()});
    EXPECT_TRUE(quests->CompleteQuest("a"));
    EXPECT_EQ(quests->GetQuestsTargets(), (std::vector<KnownObjectInfo>{{Sweets, 0}}));
    // The first entry belongs to "next" itself, the other two are the quests of "a".
    EXPECT_EQ(quests->GetTargetsWithPreviousChains(),
              (std::vector<KnownObjectInfo>{{Sweets, 0}, {Sweets, 0}, {Sweets, 1}}))
        << "items of the former chain must be included";
}

TEST_F(MergeQuests, DoNotWaitForARunningFollower) {
    Chain("first", "0");
    Chain("a", "0");
    Chain("b", "0");
    Chain("next", "3");
    Queue("first", {"a", "b"});
    Queue("a", {"next"});
    Queue("b", {"next"});
    // Closes a circle back to "first". As that chain is completed by then, it must not start
    // again.
    Queue("next", {"first"});
    Open({"s0 s0 s0 s3"});
    CreateQuests();
    std::vector<std::string> followers;
    quests->QuestFinished.Subscribe([&](auto& completion) { followers.push_back(completion.NextChainID); }).Release();
    for (const char* chain : {"first", "a", "b"}) EXPECT_TRUE(quests->CompleteQuest(chain));
    // "first" starts two chains but reports only "a". When "b" ends, "next" is already running, so
    // no follower is reported.
    EXPECT_EQ(followers, (std::vector<std::string>{"a", "next", ""}));
    EXPECT_EQ(Active(), "next3!");
    const QuestsData data = quests->CollectData();
    CreateQuests(&data);
    EXPECT_TRUE(quests->CompleteQuest("next"));
    EXPECT_EQ(Active(), "") << "a completed chain must not begin again after a restart";
}

TEST_F(MergeQuests, GeneratedOnesFitTheBoard) {
    Chain("a", "0 0 0 0 0 0 0 0");
    Queue("a", {});
    // The chain "fill" starts after one completed quest, and pauses for 600 seconds after each two of its own.
    config.Quests->AllData.push_back({Chain("fill", "2 1 3", QuestItemType::Fillers), 1, 0, true, 2, 600});
    // There are four sweets of stage 1 and none of stage 2 or 3, so only the middle quest of
    // "fill" fits. The four completions of "fill" below use up all of them.
    Open({"s0 s1 s0 s1 s1 ..", "s0 s0 s1 .. .. .."});
    CreateQuests();
    EXPECT_EQ(Active(), "a0!");
    board->CheckBoard();
    std::string others; // active quests at the moment when the first is completed
    // HandedIn comes in the middle of the completion: "fill" has started, but is not yet marked as
    // ready, and the next quest of "a" is still to come.
    quests->HandedIn.Subscribe([&](auto&) { others = Active(); }).Release();
    EXPECT_TRUE(quests->CompleteQuest("a"));
    EXPECT_EQ(others, "fill1");
    EXPECT_EQ(Active(), "fill1! a0!"); // the board never had the items for other quests of "fill"
    EXPECT_TRUE(quests->CompleteQuest("fill"));
    const QuestsData data = quests->CollectData();
    CreateQuests(&data);
    EXPECT_EQ(Active(), "a0! fill1!");
    quests->Tick();
    std::string startedQuests;
    quests->QuestStarted
        .Subscribe([&](auto& quest) { startedQuests += quest.ChainID() + std::to_string(quest.Number); })
        .Release();
    // The second of two quests starts the pause. The first was completed before the restart, so
    // the count must have been saved.
    EXPECT_TRUE(quests->CompleteQuest("fill"));
    EXPECT_EQ(Active(), "a0!");
    EXPECT_EQ(startedQuests, "fill1") << "the next quest must be chosen at the beginning of the pause";
    host.now += Base::TimeSpan::FromSeconds(601);
    quests->Tick();
    EXPECT_EQ(Active(), "a0! fill1!");
    EXPECT_EQ(startedQuests, "fill1fill1") << "the quest must begin after the pause";

    // An update of the game may remove the chain "fill" while it pauses.
    EXPECT_TRUE(quests->CompleteQuest("fill"));
    EXPECT_TRUE(quests->CompleteQuest("fill"));
    const QuestsData resting = quests->CollectData();
    config.Quests->AllData.clear();
    CreateQuests(&resting);
    host.now += Base::TimeSpan::FromSeconds(601);
    // The first frame after the pause may still change something. Changes are therefore counted
    // only from the next one.
    quests->Tick();
    int changes = 0;
    quests->Changed.Subscribe([&] { ++changes; }).Release();
    quests->Tick();
    EXPECT_EQ(changes, 0) << "a chain that no longer exists must not change the quests in each frame";
}

/// The pause begins while the device's clock is a year ahead.
TEST_F(MergeQuests, PauseAsLongAsUsualAfterTheClockWasWrong) {
    Chain("a", "0 0 0");
    Queue("a", {});
    config.Quests->AllData.push_back({Chain("fill", "2 1 3", QuestItemType::Fillers), 1, 0, true, 2, 600});
    Open({"s0 s1 s0 s1 s1 ..", "s0 s0 s1 .. .. .."});
    host.now += Base::TimeSpan::FromDays(365);
    CreateQuests();
    board->CheckBoard();
    // The quest of "a" lets "fill" start, and two quests of "fill" begin the pause.
    for (const char* chain : {"a", "fill", "fill"}) EXPECT_TRUE(quests->CompleteQuest(chain));
    EXPECT_EQ(Active(), "a0!");
    const Base::DateTime now = host.now - Base::TimeSpan::FromDays(365);
    // None of these times may end the pause: neither the step back by a year nor the jump from
    // 1970 to the present.
    for (const Base::DateTime shown : {now, Base::DateTime(1970, 1, 1), now}) { // the device also loses its date
        host.now = shown;
        const QuestsData paused = quests->CollectData();
        CreateQuests(&paused);
        quests->Tick();
        EXPECT_EQ(Active(), "a0!") << shown.ToText();
    }
    host.now -= Base::TimeSpan::FromDays(1); // this time, the player stays at the board
    // The manager has to see the earlier time before it moves on. One day back plus 601 seconds is
    // still earlier than the time before the step, so the pause can end only if its end has been
    // moved back too.
    quests->Tick();
    host.now += Base::TimeSpan::FromSeconds(601);
    quests->Tick();
    EXPECT_EQ(Active(), "a0! fill1!");
}

TEST_F(MergeQuests, CanAskForItemsOfTheShop) {
    const auto chain = Chain("shop", "0 1", QuestItemType::Paywalls);
    // The first quest now needs stages 0 and 2, the second one stages 1 and 2.
    for (auto& quest : chain->Targets) quest.StageList.push_back({Sweets, 2});
    config.Quests->AllData.push_back({chain, 0, 0, false});
    Open({"s0 s0 s0 s3"});
    CreateQuests();
    board->CheckBoard();
    // Captured by reference below, so each change applies to the next choice.
    std::set<int> sold{1, 2};
    quests->IsExistsInShop = [&](auto, int stage) { return sold.contains(stage); };
    quests->Tick();
    EXPECT_EQ(Active(), "shop1") << "the quest whose items the shop sells must be chosen";
    // Stage 2 comes from the shop and stage 0 from the board. The other quest would need stage 1,
    // which neither of them has.
    sold = {2};
    // The board lacks the needed items, so the quest could not be completed in the usual way.
    quests->CompleteByCheat("shop");
    EXPECT_EQ(Active(), "shop0") << "the quest must need only items from the shop or the board";
    sold.clear();
    quests->CompleteByCheat("shop");
    EXPECT_NE(Active(), "") << "without goods in the shop there must still be a quest";
}

TEST_F(MergeQuests, AskForTheFoodOfAPiggy) {
    // An item that wants one sweet of stage 1 for itself.
    AddChain(R"({'ObjectType': 'Generator22', 'Stages': [{'addonConfigs': [{'$type': 'MultiMergeAddonConfig',
        'TargetInfos': [{'objectType': 'DefaultObject3Sweets', 'stage': 1, 'targetCount': 1}]}]}]})");
    config.Quests->AllData.push_back({Chain("fill", "2 1", QuestItemType::Fillers)});
    // The board holds neither stage 2 nor stage 1, so only the wish of "g0" can decide for the
    // quest with stage 1.
    Open({"s0 s3 g0"});
    CreateQuests();
    board->CheckBoard();
    quests->Tick();
    EXPECT_EQ(Active(), "fill1");
}

TEST_F(MergeQuests, AreGeneratedInAdvance) {
    Chain("a", "0 3");
    Queue("a", {});
    config.Quests->AllData.push_back({Chain("fill", "0 1", QuestItemType::Fillers), 1, 0, true, 2, 600});
    Open({"s0 .. .."});
    CreateQuests();
    board->CheckBoard();
    quests->Tick();
    // This sweet would suit the other quest of "fill". The only one of stage 0 goes to "a", so a
    // choice made now would be "fill1", while the early choice stays at stage 0 and is not ready.
    board->SpawnAt({1, Sweets, {}}, *board->GetCell(2, 0));
    EXPECT_TRUE(quests->CompleteQuest("a"));
    EXPECT_EQ(Active(), "fill0 a3") << "the quest must have been chosen before the new item appeared";
}

TEST_F(MergeQuests, OrdinaryChainsAreNeverGenerated) {
    std::string errors;
    // Messages are joined without a separator, so the comparison below also fails if there is a
    // second error.
    const auto log = Engine::Log::Written().Subscribe([&](Engine::LogKind kind, auto& text, auto&) {
        if (kind == Engine::LogKind::Error) errors += text;
    });
    Chain("a", "0 3");
    Queue("a", {});
    // A common chain among the generated ones also waits for one completed quest, but then runs in
    // its written order, 2 before 1, and ends for good.
    config.Quests->AllData.push_back({Chain("late", "2 1"), 1});
    config.Quests->AllData.push_back({Chain("nobody's", "0", QuestItemType::None)});
    config.Quests->Loaded();
    EXPECT_EQ(errors, "generationType=None");
    Open({"s0 s2 s1"});
    CreateQuests();
    EXPECT_EQ(Active(), "a0!");
    EXPECT_TRUE(quests->CompleteQuest("a"));
    EXPECT_EQ(Active(), "late2! a3");
    EXPECT_TRUE(quests->CompleteQuest("late"));
    EXPECT_EQ(Active(), "a3 late1!");
    EXPECT_TRUE(quests->CompleteQuest("late"));
    EXPECT_EQ(Active(), "a3");
}

TEST_F(MergeQuests, TakeHighlightedItemsAndPausedGenerators) {
    AddGenerator("SpawnerRechargeableLimitedAddonConfig", ", 'maxSpawnCount': 1, 'coolDownTimeInSeconds': 100");
    auto chain = Chain("a", "0 1");
    chain->Targets[1].StageList = {{Generator, 0}};
    Queue("a", {});
    // The first text is row 1, as rows are counted from the bottom.
    Open({"s0 s0 g0 g0 ..", "s0 .. .. .. .."});
    CreateQuests();
    // Three sweets would do, and the clicked one must be taken.
    quests->TryCompleteQuestByClick(*board->GetCell(1, 1));
    EXPECT_EQ(Row(1), "s0 .. g0 g0 ..");
    // Its single item is used up by this tap, so it pauses for 100 seconds. The quest must then
    // take this one and leave the generator that is ready.
    board->Tap(Item(3, 1));
    EXPECT_TRUE(quests->CompleteQuest("a"));
    EXPECT_EQ(board->GetCell(3, 1)->ChildObject, nullptr);
    EXPECT_NE(board->GetCell(2, 1)->ChildObject, nullptr);
}

TEST_F(MergeQuests, TakeTheTouchedItemFirst) {
    // One sweet of stage 0 and two of stage 1.
    Chain("a", "0")->Targets.front().StageList = {{Sweets, 0}, {Sweets, 1, 2}};
    Queue("a", {});
    Open({"s0 s1 s1 .."});
    CreateQuests();
    std::vector<int> takenStages;
    board->Removed.Subscribe([&](auto& item, auto&) { takenStages.push_back(item.Stage()); }).Release();
    EXPECT_TRUE(quests->TryCompleteQuestByClick(*board->GetCell(2, 0)));
    // The click on stage 1 moves its two items to the front, though stage 0 is listed first.
    EXPECT_EQ(takenStages, (std::vector<int>{1, 1, 0}));
}

} // namespace
