/*
 * Checks what the board announces or counts around a level: start boosters, added moves, duels,
 * gains, tickets, object statistics, masks and editor data. Most tests build a level, subscribe to
 * a component's signals, send the command that sets up the event, and compare what was signalled
 * after the level has run for some time. Subscriptions come before the commands, or early signals
 * would be missed. Commands that prepare the start have to be sent before Begin().
 */
#include "match3/rules/blockers/Boxes.h"
#include "match3/rules/composition/BonusPieces.h"
#include "match3/rules/events/Announcements.h"
#include "match3/rules/events/BoardMask.h"
#include "match3/rules/events/EditorMarkers.h"
#include "match3/rules/events/LevelInfo.h"
#include "match3/rules/events/SpecialObjectCounter.h"
#include "match3/rules/events/Vantorre.h"
#include "match3/rules/events/WinStreak.h"
#include "match3/rules/finish/LevelFinishSequence.h"
#include "match3/rules/objectives/LevelSettings.h"
#include "match3/rules/pieces/ColorLightning.h"
#include "match3/rules/playing/BoardStatus.h"
#include "match3/rules/playing/GameCommands.h"
#include "match3/rules/playing/UserInputLock.h"
#include "match3/rules/spawning/Spawner.h"
#include "tests/match3/rules/playing/Play.h"

#include <gtest/gtest.h>

using namespace Play;

namespace {

/// Level before its first move, so that tests can still send the commands that announce events.
struct NewLevel : Player {
    // Keeps the subscriptions for as long as the level lives. As a member of the derived class it
    // is destroyed before the Player base.
    Base::Connections events;

    using Player::Player;

    // Each call also runs the level by 10, so commands sent one after another act at different
    // times. Tests that need simultaneous commands call game.Action() directly.
    template <class T>
    void Send(T command) {
        game.Action(std::make_shared<T>(std::move(command)));
        Run(10);
    }
    void Begin() { Send(StartGameplayCommand()); }
    bool IsInputLocked() { return board.GetComponent<IUserInputLockBoardComponent>()->IsLocked(); }

    // Dead objects are skipped because they can stay in their cells for a while after their death.
    template <class T>
    int CountOf() {
        int count = 0;
        for (Cell& cell : board.AllCells())
            for (ICellObject* object : cell.Objects())
                if (dynamic_cast<T*>(object) && !object->IsDead()) ++count;
        return count;
    }
    // Compares type ids with the list of BonusPieces(), so one count covers all kinds of pieces.
    // Unlike CountOf(), it doesn't look at whether an object is dead.
    int BonusPieceCount() {
        int count = 0;
        for (Cell& cell : board.AllCells())
            for (const ICellObject* object : cell.Objects())
                count += std::ranges::count(BonusPieces(), object->TypeId());
        return count;
    }
    // A ticket is a component of another object, so the objects are searched for it, and only
    // active tickets add to the count.
    int TicketCount() {
        int count = 0;
        for (Cell& cell : board.AllCells())
            for (const ICellObject* object : cell.Objects())
                if (const auto* ticket = object->GetComponent<IVantorreTicketCellObjectComponent>())
                    count += ticket->IsActive();
        return count;
    }
};

// Each row is the one above moved on by one chip, so cells that share a side differ in colour and
// nothing matches at the start.
const std::vector<std::string> rowsWithoutMatch = {"rgbrgb", "gbrgbr", "brgbrg", "rgbrgb", "gbrgbr", "brgbrg"};

} // namespace

TEST(WinStreak, ReplacesChipsByBoostersBeforeTheFirstMove) {
    using enum StartBoosterType;
    NewLevel level(rowsWithoutMatch);
    auto& streak = *level.board.GetComponent<IWinStreakBoardComponent>();
    std::vector<const Cell*> targets;
    bool isUnlocked = false;
    std::string signals;
    level.events += streak.BeforeFly.Subscribe([&] { signals += '<'; });
    level.events += streak.AfterFly.Subscribe([&] { signals += '>'; });
    level.events += streak.ReplaceObjectStarted.Subscribe([&](const Cell& cell, auto...) { targets.push_back(&cell); });
    level.events += streak.UserUnlocked.Subscribe([&] { isUnlocked = true; });
    level.Send(WinStreakCommand(2, {Bomb, Rocket, ColorBall}));
    level.Begin();
    // The two runs enclose the moment of unlocking: the input is still locked after about 2'500
    // and free after about 4'500.
    level.Run(2'500);
    EXPECT_FALSE(isUnlocked);
    EXPECT_TRUE(level.IsInputLocked());
    level.Run(2'000);
    EXPECT_TRUE(isUnlocked);
    EXPECT_FALSE(level.IsInputLocked());
    EXPECT_EQ(level.BonusPieceCount(), 3);
    // Each '<' is a departure and each '>' a landing. The number of pieces in the air goes 1, 2,
    // 1, 2, 1, 0, so it reaches zero only at the end.
    EXPECT_EQ(signals, "<<><>>") << "a piece has to leave before the last one lands";
    ASSERT_EQ(targets.size(), 3u);
    for (const Cell* a : targets) // they keep apart where there is room
        for (const Cell* b : targets) {
            // The larger of both offsets has to exceed 1, which rules out diagonal neighbours too:
            // {0, 0} and {1, 1} would give 1 and fail, {0, 0} and {2, 1} give 2. Comparing a cell
            // with itself is let through.
            const CellOffset distance = a->Position() - b->Position();
            EXPECT_TRUE(a == b || std::max(std::abs(distance.X), std::abs(distance.Y)) > 1) << a->Position().ToString();
        }
}

// Covers both ends: streak level 0 brings no pieces, and level 1 brings five bombs for a board of
// four chips, of which four find a place. In both cases the start must still be unlocked, and just
// once.
TEST(WinStreak, LevelStartsWithoutPiecesOrRoom) {
    for (const int streakLevel : {0, 1}) {
        NewLevel level({"rrgr"});
        int unlocked = 0;
        level.events +=
            level.board.GetComponent<IWinStreakBoardComponent>()->UserUnlocked.Subscribe([&] { ++unlocked; });
        level.Send(WinStreakCommand(streakLevel, std::vector(5, StartBoosterType::Bomb)));
        level.Begin();
        level.Run(10'000);
        EXPECT_EQ(unlocked, 1);
        EXPECT_FALSE(level.IsInputLocked());
        EXPECT_EQ(level.BonusPieceCount(), 4 * streakLevel);
    }
}

TEST(PersonalReward, ShowsAddedMovesWithoutStartingATurn) {
    struct Case {
        int Moves, Additional, Reduced, AtStart;
    };
    // The expected value is Moves - Reduced, but not below 10: 25 - 5 = 20, while 25 - 20 = 5 and
    // 8 - 1 = 7 both become 10. Additional never enters it.
    for (const Case& c : {Case{25, 0, 0, 25}, Case{25, 3, 0, 25}, Case{25, 0, 5, 20}, Case{25, 0, 20, 10},
                          Case{25, 2, 5, 20}, Case{8, 0, 1, 10}}) {
        // The goal asks for violet chips, which the rows don't contain, so the level isn't won
        // while the test waits.
        NewLevel level(MakeLevel(rowsWithoutMatch, {Collect(99, ColorEnum::Violet)}, {Moves(c.Moves)}));
        int shown = 0;
        level.events += level.board.GetComponent<IPersonalRewardBoardComponent>()->Show.Subscribe(
            [&](int moves) { shown = moves; });
        bool hasTurn = false; // must stay false, or conveyors and frogs would move
        level.events += level.board.GetComponent<IBoardStatusBoardComponent>()->StatusChanged.Subscribe(
            [&](auto&&...) { hasTurn = true; });
        level.Send(PersonalRewardInitCommand(c.Additional, c.Reduced));
        EXPECT_EQ(level.MovesLeft(), c.AtStart);
        level.Begin();
        level.Run(5'000);
        EXPECT_EQ(shown, c.Additional);
        EXPECT_EQ(level.IsInputLocked(), c.Additional > 0)
            << "the input has to stay locked while the screen shows the moves";
        EXPECT_EQ(level.MovesLeft(), c.AtStart) << "the screen adds the moves, not the rules";
        EXPECT_FALSE(hasTurn);
        // This is also sent when no moves were added. The input was free already then and has to
        // stay so.
        level.Send(PersonalRewardConsumeCommand());
        level.Run(2'000); // what else comes before the first move
        EXPECT_FALSE(level.IsInputLocked());
    }
}

TEST(Duel, IsAnnouncedBeforeTheLevelStarts) {
    const auto startOf = [](bool isDuel) {
        NewLevel level(rowsWithoutMatch);
        bool isShown = false;
        Time start;
        level.events += level.board.GetComponent<IPvpEventBoardComponent>()->Show.Subscribe([&] { isShown = true; });
        // UserUnlocked fires without a WinStreakCommand as well, so it serves as the mark for the
        // start of the level.
        level.events += level.board.GetComponent<IWinStreakBoardComponent>()->UserUnlocked.Subscribe(
            [&] { start = level.game.CurrentTime(); });
        level.Send(PvpEventInitCommand(isDuel));
        level.Begin();
        EXPECT_EQ(isShown, isDuel);
        if (isDuel) {
            level.Run(10'000);
            // A default Time means that the signal has not fired yet.
            EXPECT_EQ(start, Time()) << "the level has to wait for the screen";
            level.Send(PvpEventCompleteCommand());
        }
        level.Run(10'000);
        return start.Milliseconds;
    };
    // The duel is completed only after a run of 10'000, so its start has to come that much later.
    // The tolerance of 100 absorbs small steps such as the 10 that Send() adds.
    EXPECT_NEAR(startOf(true), startOf(false) + 10'000, 100);
}

TEST(Duel, PaysForChipsHitByALightningAndForRemainingMoves) {
    for (const auto difficulty : {DifficultyType::Normal, DifficultyType::Hard}) {
        const int score = difficulty == DifficultyType::Normal ? 1 : 2;
        // The last string is the row with y = 0. The lightning replaces the green chip at {0, 0},
        // which leaves red chips at {1, 0}, {3, 0} and {0, 1}.
        auto data = MakeLevel({"gbgb", "rgbg", "grgr"});
        data->GameData->BoardData->GetCellDataAt(0, 0).Objects = {std::make_shared<ColorLightningCellObjectData>()};
        auto settings = std::make_shared<LevelSettingsBoardComponentData>();
        settings->Difficulty = difficulty;
        data->GameData->BoardData->BoardComponents.push_back(settings);
        NewLevel level(data);
        int points = 0, maxShown = 0;
        level.events += level.board.GetComponent<IEventNotificationBoardComponent>()->PvpAffectedObject.Subscribe(
            [&](int gained) { points += gained; });
        level.events += level.board.CellObjectAdded.Subscribe([&](ICellObject& object) {
            // The pointer is captured by value because it is a local variable of the outer
            // callback, which has returned by the time the count changes. Each update overwrites
            // maxShown, so it ends as the last count shown.
            if (auto* shown = dynamic_cast<IPvpEventNotificationCellObject*>(&object))
                level.events += shown->CountUpdated.Subscribe([&, shown] { maxShown = shown->Data().Count; });
        });
        level.Send(PvpEventInitCommand(true));
        level.Swipe({0, 0}, {1, 0}); // swaps the lightning with one of three red chips
        level.Run(3'000);
        // Three red chips pay 3 points on normal and 6 on hard difficulty. The moves paid below
        // bring 5 each on both.
        EXPECT_EQ(points, 3 * score);
        EXPECT_EQ(maxShown, 3 * score);
        EXPECT_EQ(level.CountOf<IPvpEventNotificationCellObject>(), 0);

        // The points of the lightning are cleared, so that the sums below contain nothing but the
        // payment for moves.
        points = 0;
        int whenPaid = 0;
        level.events += level.board.GetComponent<ILevelFinishSequenceBoardComponent>()->RewardPredicted.Subscribe(
            [&](auto&) { whenPaid = points; });
        // Read before the level is won, because the payment is for the moves left at that moment.
        const int moves = level.MovesLeft();
        level.Send(HitCellCommand({3, 0})); // pieces still fall when the level is won
        level.Send(ChangeGameStateCommand(true));
        EXPECT_EQ(points, 5 * moves) << "moves have to be paid at once";
        level.Settle();
        // The same sum after settling shows that the moves are not paid a second time during the
        // finish.
        EXPECT_EQ(points, 5 * moves);
        EXPECT_EQ(whenPaid, points) << "all points have to be there before the reward is computed";
    }
}

TEST(EventNotification, SumsUpTheGainsOfOneMatch) {
    using enum EventNotificationType;
    NewLevel level({"gbgb", "rrgr", "gbrb"});
    std::vector<int> shown;
    int gained = 0;
    level.events += level.board.GetComponent<IEventNotificationBoardComponent>()->AffectedObject.Subscribe(
        [&](auto&) { ++gained; });
    level.events += level.board.CellObjectAdded.Subscribe([&](ICellObject& object) {
        if (const auto* data = dynamic_cast<const EventNotificationCellObjectData*>(&object.GetData()))
            shown.push_back(data->Count);
    });
    level.Send(RegisterEventNotificationObjectCommand(Destroyed, std::make_shared<ChipCellObjectData>(ColorEnum::Red)));
    // The swap brings the red chip from {2, 0} up into the row "rrgr", which makes four in a row.
    // That gives four gains but a single notification with the count 4.
    level.Swipe({2, 0}, {2, 1});
    level.Settle();
    EXPECT_EQ(gained, 4);
    EXPECT_EQ(shown, std::vector{4});

    // Only red is registered at this point, so the green chip adds neither a gain nor a
    // notification.
    level.Send(HitCellCommand({0, 0})); // green
    level.Send(
        RegisterEventNotificationObjectCommand(Destroyed, std::make_shared<ChipCellObjectData>(ColorEnum::Blue)));
    // This gain happens away from the earlier match and later, so it gets its own notification:
    // the counts are 4, then 1, and not 5.
    level.Send(HitCellCommand({1, 0})); // blue, by itself
    level.Run(100);
    EXPECT_EQ(gained, 5);
    EXPECT_EQ(shown, (std::vector{4, 1}));
    EXPECT_EQ(level.CountOf<EventNotification>(), 0);
}

TEST(EventNotification, SumsUpLaterGainsAtThePlaceOfAMatch) {
    NewLevel level({"gbgb", "rrgr", "gbrb"});
    std::vector<int> shown;
    level.events += level.board.CellObjectAdded.Subscribe([&](ICellObject& object) {
        if (const auto* data = dynamic_cast<const EventNotificationCellObjectData*>(&object.GetData()))
            shown.push_back(data->Count);
    });
    level.Send(RegisterEventNotificationObjectCommand(EventNotificationType::Destroyed,
                                                      std::make_shared<ChipCellObjectData>(ColorEnum::Blue)));
    level.Swipe({2, 0}, {2, 1}); // red chips match, and blue ones take their places
    level.Settle();
    // The top row "gbgb" has dropped to y = 1, so blue chips lie at x = 1 and x = 3. Both hits are
    // sent without running the level in between, and they have to share one notification although
    // the cells don't touch. The red match itself shows nothing, as only blue is registered.
    for (const int x : {1, 3}) level.game.Action(std::make_shared<HitCellCommand>(CellPosition(x, 1)));
    level.Run(100);
    EXPECT_EQ(shown, std::vector{2});
}

TEST(Tickets, AreAttachedToChipsAndCollectedWithThem) {
    struct Case {
        int Percent, Min;
        ColorEnum Ignored;
        int Expected;
    };
    // There are 36 chips, 12 of each colour.
    for (const Case& c : {Case{10, 5, ColorEnum::Violet, 5}, Case{50, 5, ColorEnum::Violet, 18},
                          Case{100, 5, ColorEnum::Red, 24}, Case{0, 0, ColorEnum::Violet, 0}}) {
        NewLevel level(rowsWithoutMatch);
        int collected = 0;
        level.events +=
            level.board.GetComponent<IVantorreBoardComponent>()->TicketDestroyed.Subscribe([&] { ++collected; });
        VantorreInitCommand init;
        init.IsActive = true;
        init.PercentForSpawnTicket = c.Percent;
        init.MinTicketInStart = c.Min;
        init.IgnoreCellObjects = {std::make_shared<ChipCellObjectData>(c.Ignored)};
        level.Send(init);
        EXPECT_EQ(level.TicketCount(), c.Expected);
        for (int x = 0; x < 6; ++x)
            for (int y = 0; y < 6; ++y) level.Send(HitCellCommand({x, y}));
        level.Run(1'000);
        EXPECT_EQ(collected, c.Expected);
    }
}

TEST(Tickets, DrawNoRandomNumbersWithoutATournament) {
    NewLevel withCommand(rowsWithoutMatch), withoutCommand(rowsWithoutMatch);
    withCommand.Send(VantorreInitCommand());
    // Replaces the 10 that Send() runs in the other level, so that both are equally far when they
    // are hit.
    withoutCommand.Run(10);
    for (NewLevel* level : {&withCommand, &withoutCommand}) level->Send(HitCellCommand({0, 0}));
    // The next random numbers agree only if both levels have drawn equally many. An extra draw by
    // the command would change all later random results of a level without a tournament.
    EXPECT_EQ(withCommand.game.GetRandom(), withoutCommand.game.GetRandom());
}

TEST(LevelInfo, CountsEqualObjectsFromTheFirstRequestOn) {
    NewLevel level({"RRG", "rgb"});
    const auto& info = *level.board.GetComponent<ILevelInfoCheatBoardComponent>();
    EXPECT_TRUE(info.CacheObjectInfo().empty());
    level.Send(StartLevelInfoCommand());
    const auto countOf = [&](ColorEnum color) {
        const ChipCellObjectData chip(color);
        for (auto& object : info.CacheObjectInfo())
            if (object.ObjectData->Equals(&chip)) return object.Count;
        // Tells a colour that was never listed (-1) from one that is listed but has no chips left
        // (0), as blue is after the hit below.
        return -1;
    };
    EXPECT_EQ(countOf(ColorEnum::Red), 3);
    EXPECT_EQ(countOf(ColorEnum::Blue), 1);
    EXPECT_EQ(countOf(ColorEnum::Violet), -1);
    EXPECT_EQ(info.SpawnerObjects().size(), 5u); // once for all spawners that use the default preset
    level.Send(HitCellCommand({2, 0}));
    EXPECT_EQ(countOf(ColorEnum::Blue), 0);
}

TEST(BoardMask, HidesPiecesAboveTheBoard) {
    NewLevel level({"rRr", "rgG"});
    std::vector<CellPosition> hidden;
    level.events +=
        level.board.GetComponent<IMaskBoardComponent>()->Make.Subscribe([&](auto& positions) { hidden = positions; });
    level.Send(MaskBoardRepositionCommand());
    // The pieces lie at {1, 1} and {2, 0}, and the cell above each is reported. {1, 2} is beyond
    // the two rows, while {2, 1} holds a chip.
    EXPECT_EQ(hidden, (std::vector{CellPosition{1, 2}, CellPosition{2, 1}}))
        << "cells with a piece have to be hidden, too";
}

TEST(EditorMarkers, ListCellsForTheEditor) {
    const auto rules = MakeRules();
    rules->Add<EditorCellsBoardComponentFeature>();
    rules->Add<LevelEditorExtBoardComponentFeature>();
    Player editor(MakeLevel({"rg", "b."}), rules);
    EXPECT_TRUE(editor.board.GetComponent<LevelEditorExt>());
    const auto& listed = editor.board.GetComponent<EditorCellsBoardComponent>()->AllCells();
    ASSERT_EQ(listed.size(), 4u);
    // Compares addresses, so the list has to refer to the board's own cells, in the same order and
    // including the one without a chip.
    EXPECT_TRUE(std::ranges::equal(listed, editor.board.AllCells(), [](auto* a, auto& b) { return a == &b; }));
}

TEST(SpecialObjectCounter, ReportsAddedAndRemovedElements) {
    const auto rules = MakeRules();
    rules->Add<EditorSpecialObjectCounterBoardComponentFeature>();
    Player editor(MakeLevel({"rg"}), rules);
    int added = 0, removed = 0;
    Base::Connections events;
    const auto& counter = *editor.board.GetComponent<IEditorSpecialObjectCounterBoardComponent>();
    events += counter.GoalsEntityAdded.Subscribe([&](auto&) { ++added; });
    events += counter.GoalsEntityRemoved.Subscribe([&](auto&) { ++removed; });
    // Each element is attached and released again, so one that counts raises both counters by one.
    for (auto& element : Records{std::make_shared<BoxCellObjectData>(1), std::make_shared<SpawnerCellObjectData>()}) {
        ICellObject* object = editor.game.Factory().Build(*element);
        editor.At(0, 0).Attach(*object);
        object->Release();
    }
    EXPECT_EQ(added, 1); // spawners don't count
    EXPECT_EQ(removed, 1);
}
