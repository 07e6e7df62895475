/*
 * Checks how touches become actions on the board, and when hints for idle players appear. Drags
 * and clicks go through the control, which decides between merging, swapping, moving, selecting
 * and using; the result is read from the rows of the board and from the selection. The hint logic
 * works on the same board and control, and its time passes only when a test calls its Tick(), so
 * delays are exact and nothing really waits.
 */
#include "tests/merge/rules/TestBoard.h"

using namespace MergeGame;

namespace {

struct MergeControl : TestBoard {};

TEST_F(MergeControl, DropMergesSwapsOrMoves) {
    struct {
        const char* what;
        Base::Vector2 to;
        const char *upper, *lower;
    } const cases[] = {
        {"onto its twin", {1, 1}, ".. s2 s2", "s0 .. s3"},    {"somewhat before it", {0.4f, 1}, ".. s2 s2", "s0 .. s3"},
        {"onto another", {0, 0}, "s0 s1 s2", "s1 .. s3"},     {"into a free cell", {1, 0}, ".. s1 s2", "s0 s1 s3"},
        {"beyond the edge", {-3, 2}, "s1 s1 s2", "s0 .. s3"},
    };
    for (auto& [what, to, upper, lower] : cases) {
        Open({"s1 s1 s2", "s0 .. s3"});
        Drag({0, 1}, to);
        EXPECT_EQ(Row(1), upper) << what;
        EXPECT_EQ(Row(0), lower) << what;
        EXPECT_EQ(control->MovingObject(), nullptr);
        EXPECT_NE(control->SelectedObject(), nullptr);
    }
}

/// Developers can put an item under the finger. It must land where the finger is lifted.
TEST_F(MergeControl, DragEndsWhereTheFingerIsLifted) {
    for (const Base::Vector2 to : {Base::Vector2(0, 0), {2, 0}}) {
        Open({"s0 .. s1"});
        // The replacement counts for one drag only. It takes the place of whatever lies where the
        // finger is lifted: the s1 for {2, 0}, or the dragged s0 itself if the finger does not
        // move away.
        control->ReplaceNext({Sweets, 3});
        Drag({0, 0}, to);
        EXPECT_EQ(Row(0), to.x > 0 ? "s0 .. s3" : "s3 .. s1");
        EXPECT_EQ(control->MovingObject(), nullptr);
        Drag({2, 0}, {1, 0});
        EXPECT_EQ(Row(0), to.x > 0 ? "s0 s3 .." : "s3 s1 ..") << "the next drag must work as usual";
    }
}

TEST_F(MergeControl, RemembersTheTargetForAMoment) {
    // The two delays lie on both sides of the time for which a target is remembered. After 0.3
    // seconds the item still merges with the twin it has passed; after 0.5 seconds it is just
    // moved to the free cell.
    for (const float delay : {0.3f, 0.5f}) {
        Open({"s0 s0 .. .."});
        control->OnPointerDown({0, 0});
        control->OnDrag({1, 0});
        // The target is picked up while time passes, so without this short tick there would be
        // nothing to remember.
        control->Tick(0.02f);
        EXPECT_EQ(control->LastActiveTarget(), &Item(1, 0));
        control->OnDrag({3, 0});
        control->Tick(delay);
        control->OnPointerUp({3, 0}, 0);
        EXPECT_EQ(Row(0), delay < 0.4f ? ".. s1 .. .." : ".. s0 .. s0");
    }
}

TEST_F(MergeControl, KeepsItemsInPlaceDuringTheTutorial) {
    Open({"s0 .. s1"});
    board->IsMainTutorialCompleted = false;
    // Neither moving to a free cell nor swapping with another item may work before the main
    // tutorial is completed.
    Drag({0, 0}, {1, 0});
    Drag({0, 0}, {2, 0});
    EXPECT_EQ(Row(0), "s0 .. s1");
}

TEST_F(MergeControl, FirstTapSelectsAndSecondTapUses) {
    AddGenerator("SpawnerAddonConfig", "");
    Open({"g0 .. .. s0w"});
    // A click away from the center of a cell still counts for that cell. It only selects the
    // generator, so no item appears yet.
    control->OnClick({0.2f, 0.3f});
    EXPECT_EQ(Row(0), "g0 .. .. s0w");
    control->OnClick({0, 0});
    EXPECT_EQ(Row(0), "g0 s0 .. s0w");
    control->OnClick({3, 0});
    EXPECT_EQ(control->SelectedObject(), &Item(3, 0)); // selected, since it can be bought out of its web
}

TEST_F(MergeControl, RemovedItemCanBeRestored) {
    Open({"s0 s2 .."});
    control->OnClick({1, 0});
    control->OnRemoveButtonPressed();
    EXPECT_EQ(Row(0), "s0 .. ..");
    EXPECT_EQ(control->LastSelectedCell(), board->GetCell(1, 0))
        << "the last selected cell must be known for tutorials";
    EXPECT_EQ(host.money[CurrencyType::Coins], 1001);
    board->SpawnAt({1, Sweets, {}}, *board->GetCell(1, 0)); // as if the cell had been taken meanwhile
    // The same button now takes the removal back. The cell is occupied, so the s2 returns to the
    // free cell beside it, and the coin paid for it is taken again.
    control->OnRemoveButtonPressed();
    EXPECT_EQ(Row(0), "s0 s1 s2");
    EXPECT_EQ(host.money[CurrencyType::Coins], 1000);
    EXPECT_FALSE(control->CanUndo());
}

TEST_F(MergeControl, HintsAppearAfterAWhile) {
    Open({"s1 s0 s0 s1w", "s0 s2 .. .."});
    TutorialHighlightLogic hints(*board, *control);
    std::vector<std::pair<int, int>> shown;
    hints.HintShown
        .Subscribe(
            [&](ObjectLogic& first, ObjectLogic& second) { shown.emplace_back(first.RuntimeId, second.RuntimeId); })
        .Release();
    for (int i = 0; i < 3; ++i) hints.Tick(4);
    ASSERT_EQ(shown.size(), 1u);
    for (int i = 0; i < 4; ++i) hints.Tick(4);
    ASSERT_EQ(shown.size(), 3u);
    EXPECT_NE(shown[0], shown[1]); // three equal items make different pairs
    EXPECT_EQ(shown[0], shown[2]);
    // With all of stage 0 needed, only the two s1 are left. The one in the web cannot be dragged,
    // so it must be the target, the second of the pair.
    hints.IsQuestTarget = [](auto, int stage) { return stage == 0; };
    EXPECT_EQ(hints.GetPairs().second, &Item(3, 1)) << "items that an order needs must not be part of a hint";
}

TEST_F(MergeControl, OnlyOneGeneratorIsHintedFirst) {
    for (const char* description : {"merge_chest_full", "merge_game_generator_description"}) {
        // Keeps only the first chain, so that the second pass does not add its chains to those of
        // the first.
        config.ObjectStagesConfigs.resize(1);
        AddChain("{'ObjectType': 'Generator22', 'Stages': [{'skinsData': [{'itemDefaultDescriptionKey': '" +
                 std::string(description) +
                 "'}], 'addonConfigs': [{'$type': 'DefaultMergeAddonConfig'}, {'$type': 'SpawnerAddonConfig', "
                 "'objectWeightsList': [{'objectType': 'DefaultObject3Sweets'}]}]}, {}]}");
        AddChain("{'ObjectType': 'DefaultObject1Mail', 'Stages': [{'skinsData': [{'itemDefaultDescriptionKey': "
                 "'merge_game_generator_description'}]}]}");
        Open({"g0 g0 s0 s0 s0 .."});
        board->SpawnAt({0, ObjectType::DefaultObject1Mail, {}}, *board->GetCell(5, 0)); // merges with nothing
        TutorialHighlightLogic hints(*board, *control);
        const bool isChest = std::string_view(description) == "merge_chest_full";
        // Asks twice, because each call may move on to another pair. Only the description differs
        // between the passes, so it alone decides whether the two g0 come first and stay the hint,
        // or the three s0 are hinted in changing pairs.
        const auto first = hints.GetPairs(), second = hints.GetPairs();
        EXPECT_EQ(first.first->Type, isChest ? Sweets : Generator) << description;
        EXPECT_EQ(first.second != second.second, isChest) << "hints must change their pairs, but not for a generator";
    }
}

TEST_F(MergeControl, IdlePlayersAreShownAGeneratorEvenIfItCanMakeNothing) {
    AddChain("{'ObjectType': 'DefaultObject1Mail', 'Stages': [{'addonConfigs': [{'$type': 'SpawnerAddonConfig', "
             "'objectWeightsList': [{'objectType': 'DefaultObject3Sweets'}]}]}]}");
    Open({"s0 s1 .."});
    board->SpawnAt({0, ObjectType::DefaultObject1Mail, {}}, *board->GetCell(2, 0));
    // Without energy the generator can make nothing, and s0 and s1 do not merge, so no useful step
    // is left to show.
    host.money[CurrencyType::Energy] = 0;
    TutorialHighlightLogic hints(*board, *control);
    EXPECT_FALSE(hints.GeneratorToTap());
    hints.Tick(4);
    EXPECT_EQ(hints.GeneratorToTap(), &Item(2, 0));
}

TEST_F(MergeControl, ItemsFromATapAreHintedSoon) {
    AddGenerator("SpawnerAddonConfig", ", 'maxSpawnCount': 9");
    Open({"g0 s0 .."});
    TutorialHighlightLogic hints(*board, *control);
    int shown = 0;
    hints.HintShown.Subscribe([&](auto&, auto&) { ++shown; }).Release();
    // The first click only selects the generator, so there is still a single s0 and nothing to
    // hint. The second one makes another s0, and that pair must be shown after little more than a
    // second, without the usual long wait.
    control->OnClick({0, 0});
    hints.Tick(1.1f);
    EXPECT_EQ(shown, 0);
    control->OnClick({0, 0});
    hints.Tick(1.1f);
    EXPECT_EQ(shown, 1);
}

} // namespace
