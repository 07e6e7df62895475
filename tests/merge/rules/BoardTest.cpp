/*
 * Checks the rules of a merge board from play and saving through blockers, bubbles and piggies to
 * the stack and random numbers. A typical test writes a small board as text, acts on it with
 * drags, taps or passing time, and compares rows of text, money, refusals or reported changes with
 * what must come out. The text gives the row with the highest y first, so the last string is
 * Row(0), and {0, 2} is the first cell of the first of three strings. Tests that need further
 * chains or blockers add them to the config before they open the board that uses them.
 */
#include "merge/rules/Stack.h"
#include "tests/merge/rules/TestBoard.h"

#include <set>

using namespace MergeGame;

namespace {

// TEST_F takes the name of the test suite from the fixture, so this empty type lists these tests
// as MergeBoard while they share all that TestBoard offers.
struct MergeBoard : TestBoard {};

TEST_F(MergeBoard, CanBePlayedToTheEnd) {
    AddGenerator("SpawnerRechargeableAddonConfig",
                 ", 'spawnToDestroy': 1000, 'iterationsData': [{'maxSpawnCount': 3}]");
    Open({".. s1w ..", "s0W g0 ..", ".. .. .."});
    TutorialHighlightLogic hints(*board, *control);
    int taps = 0;
    // The limit of 100 taps ends the loop even if the board gets stuck, so a broken rule fails the
    // checks below instead of hanging the test.
    while (!board->IsObjectKnown(Sweets, 3) && taps < 100) {
        // Time passes before each step because the generator stops after three items and has to
        // recharge.
        AdvanceTime(11);
        if (const auto pair = hints.GetPairs()) {
            Drag(pair.first->Cell->Center(), pair.second->Cell->Center());
        } else {
            // The generator stays in the middle cell for the whole game: only hinted pairs are
            // dragged, and there is no second generator that it could be paired with.
            board->Tap(*board->GetCell(1, 1)->ChildObject);
            ++taps;
        }
    }
    EXPECT_TRUE(board->IsDiscovered(Sweets, 3));
    // Two equal items make one of the next stage, so stage 3 takes 2 * 2 * 2 = 8 items of stage 0.
    // The blocked s0 and s1 are worth three of them and can only lower the number of taps.
    EXPECT_LE(taps, 8);
    // Each tap costs 3 energy and merges cost none. A tap that was refused would also break this
    // sum, since it is counted but not paid for.
    EXPECT_EQ(host.money[CurrencyType::Energy], 1000 - 3 * taps);
}

TEST_F(MergeBoard, CanBeSavedAndUpgraded) {
    AddGenerator("SpawnerAddonConfig", ", 'maxSpawnCount': 3");
    Open({"g0 ## s2W", "s0 .. s1B"});
    board->Tap(Item(0, 1));
    // The rows are noted after the tap, so they include the item that it made. The loaded boards
    // are compared with this state, not with the text given to Open().
    const std::string row = Row(0), upper = Row(1);
    const std::string stored = Engine::ToJson(board->CollectSaveData()).ToText();
    EXPECT_NE(stored.find(R"("S":[{"SpawnedCount":1}])"), stored.npos) << stored;
    EXPECT_EQ(stored.find("$type"), stored.npos);

    // The same state in the second format, which names the type of each object. Loading must
    // accept both formats.
    const std::string typed = BoardSerializer::SerializeSave(board->CollectSaveData());
    EXPECT_NE(typed.find(R"("$type":"MergeGame.Data.BoardData, Merge.Core")"), typed.npos) << typed;
    for (const char* type : {"KnownChainObjects.Data.KnownChainObjectsData", "KnownChainObjects.Data.KnownObjectInfo"})
        EXPECT_NE(typed.find(Base::Format(R"("$type":"MergeGame.{0}, Merge.Core")", type)), typed.npos) << type;
    std::string combined = typed; // saves edited by hand have one list for all addons
    combined.replace(combined.find("\"S\":"), 4, "\"Other\":");
    std::string edited = typed; // the list that was edited must count
    edited.replace(edited.find("SpawnedCount\":1"), 15, "SpawnedCount\":2");
    // All four texts must load into the same board. Since the last check compares with the plain
    // save, the generator must come back with a count of 1 even from the text in which the first
    // count was changed to 2.
    for (const auto& text : {stored, typed, combined, edited}) {
        Open(*BoardSerializer::DeserializeSave(text));
        EXPECT_EQ(Row(0), row);
        EXPECT_EQ(Row(1), upper);
        // The ## in the text is a hole. It must come back as no cell at all, not as an empty one.
        EXPECT_EQ(board->GetCell(1, 1), nullptr);
        EXPECT_EQ(Engine::ToJson(board->CollectSaveData()).ToText(), stored);
    }
    // Empty or truncated text gives no save and throws nothing, so the caller has to test the
    // result before using it.
    EXPECT_FALSE(BoardSerializer::DeserializeSave(""));
    EXPECT_FALSE(BoardSerializer::DeserializeSave("[1, 2"));
    // Copies the cells, because the save that CollectSaveData() returns is a temporary that ends
    // with this statement.
    const auto cells = *board->CollectSaveData().Board;
    const auto reread = BoardSerializer::DeserializeBoardData(BoardSerializer::SerializeBoardData(cells));
    ASSERT_TRUE(reread);
    EXPECT_EQ(Engine::ToJson(*reread).ToText(), Engine::ToJson(cells).ToText());

    MergeSaveData old = board->CollectSaveData();
    // Upgrade() goes by the version. In a save of version 1 the stage 5 of this item becomes 0 and
    // the version becomes 2; in the second call the version is already 2, so the same stage 5 is
    // kept.
    old.Version = 1;
    old.Board->Cells.Rows[0].Row[0]->Object = {5, ObjectType::DefaultObject1Mail, {}};
    old.Upgrade();
    EXPECT_EQ(old.Board->GetCell(0, 0)->Object->Stage, 0);
    EXPECT_EQ(old.Version, 2);
    old.Board->Cells.Rows[0].Row[0]->Object->Stage = 5;
    old.Upgrade();
    EXPECT_EQ(old.Board->GetCell(0, 0)->Object->Stage, 5);
    // A save that has a version but no board cannot be opened.
    EXPECT_THROW(Open(MergeSaveData{2}), std::exception);
}

TEST_F(MergeBoard, BlockersAreOpenedByMergesLevelsAndCoins) {
    host.level = 2;
    Open({"s0 ..b ..", "s1W s0 s2w", ".. s1B .."});
    // Merges the two s0 in the middle cell, which has a blocker on each of its four sides. The
    // capital W and B each lose one layer and become w and b, the b without an item disappears,
    // and the w stays.
    Drag({0, 2}, {1, 1});
    EXPECT_EQ(Row(2), ".. .. ..");
    EXPECT_EQ(Row(1), "s1w s1 s2w"); // merges open boxes beside them, but no webs
    EXPECT_EQ(Row(0), ".. s1b ..");  // this box needs a higher level
    board->HighlightUnlockableBoxes();
    control->OnClick({1, 0});
    EXPECT_EQ(refusals, std::vector{Refusal::LevelTooLow});
    host.level = 3;
    board->HighlightUnlockableBoxes();
    EXPECT_TRUE(board->GetCell(1, 0)->ChildBlocker->IsHighlighted());
    control->OnClick({1, 0});
    EXPECT_EQ(Row(0), ".. s1 ..");

    // Buying the item out of its web costs 40 of the 1000 coins. The second attempt must fail, as
    // there is no web left to buy.
    EXPECT_TRUE(board->TryBuyWeb(Item(2, 1)));
    EXPECT_EQ(host.money[CurrencyType::Coins], 960);
    EXPECT_FALSE(board->TryBuyWeb(Item(2, 1)));
    Drag({1, 1}, {0, 1}); // merges into a web, which disappears
    EXPECT_EQ(Row(1), "s2 .. s2");
}

// The chance of 1 makes each merge of two g0 bring a bubble, so the test does not depend on luck.
TEST_F(MergeBoard, BubblesAreBoughtOrBurst) {
    AddChain(R"({'ObjectType': 'Generator22', 'Stages': [
        {'addonConfigs': [{'$type': 'DefaultMergeAddonConfig', 'chanceToSpawnBubbledItem': 1}]},
        {'addonConfigs': [{'$type': 'DefaultMergeAddonConfig'}, {'$type': 'BubbleAddonConfig', 'unlockPrice': 600}]},
        {}]})");
    Open({"g0 g0 g0 g0", "g0 g0 .. .."});
    Drag({0, 1}, {1, 1});
    EXPECT_EQ(Row(1), "g1 g1 g0 g0"); // the bubble appears in the cell that the dragged item has left
    auto* bubble = Item(0, 1).Get<BubbleAddon>();
    ASSERT_TRUE(bubble->IsBubbled());
    EXPECT_FALSE(Item(1, 1).CanMergeIn(Item(0, 1)));
    // The bubble must survive saving and loading. Its addon is looked up again afterwards instead
    // of being kept across the reload.
    Reopen();
    bubble = Item(0, 1).Get<BubbleAddon>();
    EXPECT_TRUE(bubble->PopBubble());
    EXPECT_FALSE(bubble->PopBubble());
    EXPECT_EQ(host.money[CurrencyType::Coins], 400);
    EXPECT_TRUE(Item(1, 1).CanMergeIn(Item(0, 1)));

    Drag({2, 1}, {3, 1});
    Drag({0, 0}, {1, 0});
    // Only closed bubbles count towards the limit. The first one was popped, so the two that came
    // with the last two drags fill it.
    EXPECT_FALSE(board->IsAvailableToSpawnBubbled()); // only two are allowed
    // The number is still the 6 of the start, because each merge takes one item away and its
    // bubble brings one.
    EXPECT_EQ(board->ObjectsList().size(), 6u);
    // Going back a day must not lengthen the life of the bubbles by that day. The tick without
    // elapsed time lets the board notice the earlier clock before the 121 seconds pass, after
    // which both bubbles are gone and 4 items remain.
    host.now -= Base::TimeSpan::FromDays(1); // the player sets the clock right
    board->Tick(0);
    AdvanceTime(121);
    EXPECT_EQ(board->ObjectsList().size(), 4u);
}

TEST_F(MergeBoard, PiggiesAskForObtainableItems) {
    AddChain(R"({'ObjectType': 'DefaultObject2Talismans', 'Stages': [
        {'addonConfigs': [{'$type': 'DefaultMergeAddonConfig'}, {'$type': 'BubbleAddonConfig'}]}, {}]})");
    AddChain(R"({'ObjectType': 'Generator22', 'Stages': [{'addonConfigs': [{'$type': 'MultiMergeAddonConfig',
        'TargetInfos': [{'objectType': 'DefaultObject2Talismans', 'stage': 0}]}]}, {}]})");
    Open({"s0 .. .. ..", "g0w g0 s0 .."});
    PigsBubbleLogic bubbles(*board, *control);
    const ObjectLogic &webbed = Item(0, 0), &open = Item(1, 0);
    const ObjectData food{0, ObjectType::DefaultObject2Talismans, {}};
    // The last argument puts this food into a bubble, where no piggy can eat it yet.
    board->SpawnAt(food, *board->GetCell(3, 0), {Arrival::Kind::Flown, board->GetCell(2, 0), true});
    EXPECT_FALSE(bubbles.SpeechOf(webbed) || bubbles.SpeechOf(open)) << "piggies must not ask for food in a bubble";
    board->SpawnAt(food, *board->GetCell(3, 1));
    EXPECT_TRUE(bubbles.SpeechOf(webbed));
    EXPECT_FALSE(bubbles.SpeechOf(open)) << "only one piggy may ask at a time";
    control->SetSelected(&Item(0, 1));
    EXPECT_FALSE(bubbles.SpeechOf(webbed)) << "a piggy's speech must not cover the selected item";

    control->SetSelected(board->GetObjectById(open.RuntimeId));
    bubbles.Tick(20);
    EXPECT_TRUE(bubbles.SpeechOf(open));
    control->SetSelected(board->GetObjectById(webbed.RuntimeId));
    EXPECT_FALSE(bubbles.SpeechOf(open) || bubbles.SpeechOf(webbed));
    bubbles.Tick(10);
    EXPECT_TRUE(bubbles.SpeechOf(open)) << "after some time a piggy must ask by itself";
}

TEST_F(MergeBoard, PiggiesAreFed) {
    AddChain(R"({'ObjectType': 'Generator22', 'Stages': [{'addonConfigs': [{'$type': 'MultiMergeAddonConfig',
        'TargetInfos': [{'objectType': 'DefaultObject3Sweets', 'stage': 1, 'targetCount': 2},
                        {'objectType': 'DefaultObject3Sweets', 'stage': 0}]}]}, {}]})");
    Open({"g0 s1 s1 s1", "s0 s2 .. .."});
    PigsBubbleLogic bubbles(*board, *control);
    // Food that already lay on the board when the speech logic was created does not make the piggy
    // speak. The new item below does.
    EXPECT_FALSE(bubbles.SpeechOf(Item(0, 1)));
    board->SpawnAt({0, Sweets, {}}, *board->GetCell(3, 0));
    EXPECT_TRUE(bubbles.SpeechOf(Item(0, 1))); // the piggy could eat this item
    bubbles.Tick(5);
    EXPECT_FALSE(bubbles.SpeechOf(Item(0, 1)));
    control->SetSelected(&Item(0, 1));
    // While it is selected, the piggy shows its wishes even after its own speech has ended. The
    // item beside it is no piggy and stays silent.
    EXPECT_TRUE(bubbles.SpeechOf(Item(0, 1)));
    EXPECT_FALSE(bubbles.SpeechOf(Item(1, 1)));

    Drag({1, 1}, {0, 1});
    Drag({2, 1}, {0, 1});
    EXPECT_FALSE(Item(0, 1).CanMergeIn(Item(3, 1))); // needs no more of these
    EXPECT_FALSE(Item(0, 1).CanMergeIn(Item(1, 0)));
    Reopen();
    // The piggy wants 2 + 1 = 3 items and has eaten two. The meals must be part of the save, or
    // the share would be 0 after reopening.
    EXPECT_FLOAT_EQ(Item(0, 1).Get<MultiMergeAddon>()->GetTargetsPercents(), 2 / 3.f);
    Drag({0, 0}, {0, 1});
    EXPECT_EQ(Row(1), "g1 .. .. s1");
    EXPECT_EQ(Row(0), ".. s2 .. s0");
}

TEST_F(MergeBoard, PiggiesMoveToTheirFoodWhichCanStillMerge) {
    AddChain(R"({'ObjectType': 'Generator22', 'Stages': [{'addonConfigs': [{'$type': 'MultiMergeAddonConfig',
        'TargetInfos': [{'objectType': 'DefaultObject13Jewellery', 'stage': 0, 'targetCount': 3}]}]}, {}]})");
    const std::string food = R"('addonConfigs': [{'$type': 'DefaultMergeAddonConfig', 'chanceToSpawnBubbledItem': 1},
        {'$type': 'MultiMergeTargetAddonConfig', 'suitableForMergeObjects': ['Generator22']}])";
    AddChain("{'ObjectType': 'DefaultObject13Jewellery', 'Stages': [{" + food +
             "}, {'addonConfigs': [{'$type': 'BubbleAddonConfig'}]}]}");
    Open({"g0 .. .. ..", ".. .. .. .."});
    for (int x = 0; x < 4; ++x) board->SpawnAt({0, ObjectType::DefaultObject13Jewellery, {}}, *board->GetCell(x, 0));
    std::vector<ItemChange> changes;
    // The connection is declared after the list that its handler fills, so it is destroyed first
    // and the handler cannot write to a list that is gone.
    const Base::Connection listening = board->Changed.Subscribe([&](auto& item, ItemChange change) {
        changes.push_back(change);
        // Listeners must see the piggy already in the cell of its food, not in the one it was
        // dragged from.
        if (change == ItemChange::Fed) EXPECT_EQ(item.Cell, board->GetCell(0, 0));
    });

    Drag({0, 1}, {0, 0});
    EXPECT_EQ(board->GetCell(0, 1)->ChildObject, nullptr);
    EXPECT_FLOAT_EQ(Item(0, 0).Get<MultiMergeAddon>()->GetTargetsPercents(), 1 / 3.f);
    Drag({1, 0}, {2, 0});
    EXPECT_EQ(Item(2, 0).Stage(), 1);
    EXPECT_EQ(board->GetCell(1, 0)->ChildObject, nullptr) << "merging food must not bring an additional item";
    // Exactly these two changes may be reported. A bubble is possible here, since the food has a
    // chance of 1 and its next stage has the bubble addon, but food that a piggy on the board can
    // eat must merge without one.
    EXPECT_EQ(changes, (std::vector{ItemChange::Fed, ItemChange::Merged}));

    board->SpawnAt({0, ObjectType::DefaultObject13Jewellery, {}}, *board->GetCell(1, 0));
    Drag({1, 0}, {0, 0});
    EXPECT_EQ(changes.back(), ItemChange::Fed);
    Drag({3, 0}, {0, 0});
    EXPECT_EQ(Item(0, 0).Stage(), 1);
    EXPECT_EQ(std::ranges::count(changes, ItemChange::Fed), 2)
        << "the last meal must turn the piggy into the next one instead";
}

TEST_F(MergeBoard, BoxesOfALevelOpenAtTheirOwnTimes) {
    const std::string closed = "{'constrains': ['BlockTap']}";
    AddBlocker("{'BlockerType': 'BoxesWithWeb1', 'Stages': [" + closed + ", " + closed + ", " + closed + "]}");
    host.opensBoxes = true;
    Open({"s0 s1 .."});
    MergeSaveData save = board->CollectSaveData();
    auto& row = save.Board->Cells.Rows.front().Row;
    // The first number is the stage. With three stages configured, 2 is the highest, and each
    // layer that is removed lowers it by one.
    row[0]->Blocker = {2, BlockerType::BoxesWithWeb1, 1};
    row[1]->Blocker = {2, BlockerType::BoxesWithWeb1, 2};
    Open(save);
    // These references are used to the end of the test, which works because neither box loses its
    // last layer: the first ends at stage 1, the second at 0.
    const BlockerLogic &first = *board->GetCell(0, 0)->ChildBlocker, &second = *board->GetCell(1, 0)->ChildBlocker;
    host.level = 1;
    board->HighlightUnlockableBoxes();
    EXPECT_TRUE(first.IsHighlighted());
    AdvanceTime(3);
    host.level = 2;
    board->HighlightUnlockableBoxes();
    control->OnClick({0, 0});
    EXPECT_EQ(first.Stage(), 1);
    EXPECT_FALSE(first.IsHighlighted());
    AdvanceTime(3);
    EXPECT_EQ(first.Stage(), 1) << "each new level must open only one layer, by a tap or by itself";
    EXPECT_EQ(second.Stage(), 2) << "the second box must wait for its own time";
    board->HighlightUnlockableBoxes();
    EXPECT_FALSE(first.IsHighlighted()) << "a box that was opened in this level must not ask again";
    EXPECT_TRUE(board->RemoveBlockerLayer(*board->GetCell(1, 0)->ChildBlocker, 1, *board->GetCell(2, 0)));
    EXPECT_TRUE(second.IsHighlighted()) << "a merge beside the box must not count as its opening";
    AdvanceTime(3);
    // One layer went with the merge and one by the box's own opening, so 2 - 1 - 1 = 0.
    EXPECT_EQ(second.Stage(), 0);
}

TEST_F(MergeBoard, UnknownItemsAreOmitted) {
    Open({"s0 s1 .. .."});
    MergeSaveData save = board->CollectSaveData();
    auto& row = save.Board->Cells.Rows.front().Row;
    row[0]->Object->Type = ObjectType::DefaultObject20Safe;
    row[1]->Object->Stage = 40;
    row[2]->Object = ObjectData{2, Sweets, {}};
    // The type of this box is not in the config. Only the box is dropped, and the item under it
    // stays and is free.
    row[2]->Blocker = {0, BlockerType::BoxesWithWeb5, 0};
    row[3]->Blocker = {-1, BlockerType::OnlyBoxes, 0}; // could never be opened
    Open(save);
    EXPECT_EQ(Row(0), ".. .. s2 ..");

    StackLogic stack(*board, {{{{Sweets, 1}, {Sweets, 40}, {ObjectType::DefaultObject20Safe}}}});
    // Of the three stored items only the first is known, so only that one is counted and handed
    // out. The second click finds nothing to give and must leave the other two stored.
    EXPECT_EQ(stack.CountInStack(), 1);
    stack.OnStackClicked();
    EXPECT_EQ(board->ObjectsList().size(), 2u);
    stack.OnStackClicked();
    EXPECT_EQ(stack.CollectData().Save.StackSaveInfos.size(), 2u)
        << "unknown items must stay in the stack for other versions";
}

TEST_F(MergeBoard, RejectsHugeBoards) {
    MergeSaveData save{MergeSaveData::CurrentVersion, BoardData()};
    // Only the first row gets its columns, which keeps the save itself small. The size it claims
    // is 50,000 * 50,000 = 2,500,000,000 cells, more than a signed 32-bit number can hold, so the
    // size has to be checked without overflow and before cells are made.
    save.Board->Cells.Rows.resize(50'000);
    save.Board->Cells.Rows.front().Row.resize(50'000);
    EXPECT_THROW(Open(save), std::invalid_argument);
}

TEST_F(MergeBoard, RejectsInvalidNumbers) {
    QuestsSave save;
    // This is the largest signed 32-bit number. It could be stored, but counting one more quest
    // would overflow, so reading fails and the count keeps its 0.
    EXPECT_FALSE(Engine::FromJsonText(R"({"PassedQuestsCount": 2147483647})", save));
    EXPECT_EQ(save.PassedQuestsCount, 0);
}

TEST_F(MergeBoard, TapEndsWhenItsItemDisappears) {
    AddChain(R"({'ObjectType': 'Generator22', 'Stages': [{'addonConfigs': [
        {'$type': 'SpawnerAddonConfig', 'maxSpawnCount': 1, 'objectWeightsList': [{'objectType': 'DefaultObject3Sweets'}]},
        {'$type': 'DelayedSpawnerAddonConfig', 'delayInSecondsBeforeSpawn': 0,
         'objectWeightsList': [{'objectType': 'DefaultObject3Sweets'}]}]}]})");
    Open({"g0 .. .."});
    AdvanceTime(1);
    // The tap uses up the only item of the first spawner, which removes the generator. The second
    // spawner has no delay and is ready as well, but it belongs to the removed item, so the tap
    // must stop there and leave a single s0.
    board->Tap(Item(0, 0));
    EXPECT_EQ(Row(0), ".. s0 ..");
}

TEST_F(MergeBoard, TutorialsRestrictItemsAndCells) {
    Open({"s0 s1 ..", "s0 s1 .."});
    board->Restriction.BlockEveryObjectExcept({{Sweets, 1}});
    board->Restriction.BlockEveryCellExcept({{2, 1}});
    EXPECT_FALSE(board->Restriction.IsObjectCanMove(Item(0, 0)));
    EXPECT_TRUE(board->Restriction.IsObjectCanMove(Item(1, 0)));
    // Two cells are empty, {2, 0} and {2, 1}, but only the allowed one is offered, even though the
    // search starts at the other.
    EXPECT_EQ(board->GetFreeCells(*board->GetCell(2, 0)), std::vector{board->GetCell(2, 1)});
    board->Restriction.BlockEveryObjectExcept({{.positionAtBoardForOut = {{0, 0}}, .positionAtBoardForIn = {{0, 1}}}});
    // The test has not lifted the limit on cells, which allows only {2, 1}. It does not stop a
    // merge into an item that lies elsewhere.
    Drag({0, 0}, {0, 1});
    EXPECT_EQ(Row(1), "s1 s1 ..");
    board->Restriction.ReleaseAllBlockedObjects();
    EXPECT_TRUE(board->Restriction.IsObjectCanMove(Item(0, 1)));
}

TEST_F(MergeBoard, StackGivesItsTopLandedItem) {
    Open({"s0 .."});
    StackLogic stack(*board, {{{{Sweets, 1}}}});
    // Items pushed with true are still flying. They are in the stack but cannot be seen or taken
    // until they are released.
    stack.Push({Sweets, 2, true});
    stack.Push({Sweets, 3, true});
    EXPECT_EQ(stack.CountInStack(), 1);
    stack.ReleaseReserved(Sweets, 2);
    // The item of stage 3 lies above but is still flying, so the one of stage 2 is the top one
    // that can be taken.
    EXPECT_EQ(stack.TryPeek()->ObjectStage, 2);
    stack.OnStackClicked();
    EXPECT_EQ(Row(0), "s0 s2");
    stack.OnStackClicked();
    EXPECT_EQ(refusals, std::vector{Refusal::NoSpace});
    // The refused click must not lose the item: the s1 is still there when the board is full.
    EXPECT_EQ(stack.CountInStack(), 1);
    const StackLogic reloaded(*board, stack.CollectData()); // the item that was flying has arrived
    EXPECT_EQ(reloaded.CountInStack(), 2);
    EXPECT_EQ(reloaded.TryPeek()->ObjectStage, 3);
}

TEST_F(MergeBoard, RandomNumbersContinueAfterARestart) {
    Open({"s0"});
    const MergeSaveData save = board->CollectSaveData();
    BoardMemory memory;
    std::set<float> drawn;
    for (int visit = 0; visit < 4; ++visit) {
        // Each visit starts from the same save, so only the memory, which outlives the boards, can
        // carry the random numbers on. If they began again, the set would hold 25 different
        // numbers instead of 4 * 25 = 100.
        BoardLogic restarted(config, host, save, &memory);
        for (int i = 0; i < 25; ++i) drawn.insert(restarted.Chance.Range(0, 1));
    }
    EXPECT_EQ(drawn.size(), 100u) << "after each restart the random numbers must go on, not begin again";
}

} // namespace
