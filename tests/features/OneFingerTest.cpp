/*
 * Checks that the tutorial's hand alone is enough to open the boxes of two rooms and to wipe the
 * dust off at home. Each fixture brings the game to the point where the hand is needed, and the
 * tests then repeat its gestures through FollowHandUntil(). They fail if a few gestures bring no
 * progress.
 */
#include "app/economy/Currencies.h"
#include "developer/Fingers.h"
#include "features/cleaning/CleaningWindow.h"
#include "meta/home/Home.h"
#include "meta/match3/Match3Progress.h"
#include "meta/quests/MetagameManager.h"
#include "meta/screens/TasksWindow.h"
#include "rooms/config/RoomType.h"
#include "tests/features/PlayerWithFingers.h"
#include "ui/frames/UiManager.h"

using namespace Dodi;

namespace {

/// Player who can't read: they only do what the tutorials' hand shows.
struct OneFingerAtHome : PlayerWithFingers {
    using PlayerWithFingers::PlayerWithFingers;

    template <class Done>
    bool FollowHandUntil(Done isDone, int times) {
        // The condition is checked before each gesture, so none is made once it holds, and with 4
        // as the limit the hand is followed at most four times.
        for (; times > 0 && !isDone(); --times) {
            RunRoutine([]() -> Engine::Routine { co_await FollowTutorialHand(); });
            Play(0.5);
        }
        return isDone();
    }
};

struct OneFingerWithBoxes : OneFingerAtHome {
    OneFingerWithBoxes() : OneFingerAtHome({"LeaderboardsConfig"}) {
        game->progress.SetLevelNumber(30);
        game->currencies.AddSoftCurrency(100); // stars
    }
};

TEST_F(OneFingerWithBoxes, UnpacksThem) {
    for (const RoomType room : {RoomType::LivingRoom21, RoomType::Kitchen10}) {
        if (game->meta.CurrentRoomType() != room) game->meta.ChangeCurrentRoom(room);
        RoomQuests& quests = game->meta.Quests();
        // Reads the first current quest, so it may only be called while there is one. The loop
        // below therefore asks for empty() first.
        const auto isBox = [&] {
            return quests.Current().at(0)->data->Action.ActionType == QuestActionData::ActionTypes::Box;
        };
        while (!quests.Current().empty() && !isBox()) game->meta.CompleteQuest(*quests.Current().at(0));
        // The loop also ends when the quests run out without a box, and then there would be
        // nothing to unpack.
        ASSERT_FALSE(quests.Current().empty());
        ComeHome();
        CloseWindows();
        const std::size_t before = quests.Completed().size();
        game->CurrentHome->ShowQuestsWindow();
        Play(1);
        // The cast to a reference throws if another window is open, which fails the test.
        dynamic_cast<TasksWindow&>(*game->ui.Windows->Served()).QuestButtonClicked.Raise(*quests.Current().at(0));
        Play(3);
        EXPECT_TRUE(FollowHandUntil([&] { return quests.Completed().size() > before; }, 4))
            << "the box in room " << int(room) << " stays closed";
        Play(5);
    }
}

struct OneFingerWithDust : OneFingerAtHome {
    OneFingerWithDust() : OneFingerAtHome({"CleaningUpMinigameConfig"}) {
        game->progress.SetLevelNumber(10);
        // The progress is written first, and the two days pass while the game is closed, so the
        // player returns after an absence.
        game->storage.Flush();
        Close();
        PassDays(2);
        Open();
    }
};

TEST_F(OneFingerWithDust, WipesItOff) {
    const auto* window = Window<CleaningWindow>("CleaningWindow");
    ASSERT_TRUE(window);
    const auto& dust = *window->Object().GetBelow<ScratchCardMask>();
    // Each round must reveal more than 0.01 beyond the last one within six gestures: from 0.30, it
    // must get above 0.31. So the loop can't go on without progress.
    for (float before = 0; !dust.IsRevealed(); before = dust.RevealProgress()) {
        const auto isCleaner = [&] { return dust.IsRevealed() || dust.RevealProgress() > before + 0.01f; };
        ASSERT_TRUE(FollowHandUntil(isCleaner, 6)) << "the hand wipes off no more than " << before;
    }
}

} // namespace
