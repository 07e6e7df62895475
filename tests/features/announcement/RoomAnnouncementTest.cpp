/*
 * Checks the window that announces a new room, from its appearance at the start of the game to the
 * windows that follow it. The fixture brings the game to the level and room that call for the
 * announcement, saves and opens the game again, so the tests begin with the window on its way.
 * They then let time pass in measured steps, because the button and the cards depend on how long
 * the window has been open. A further test compares the window's template with the quests of the
 * rooms.
 */
#include "features/announcement/RoomAnnouncement.h"

#include "app/storage/StorageManager.h"
#include "engine/app/Log.h"
#include "engine/content/JsonFields.h"
#include "engine/text/Text.h"
#include "engine/ui/Image.h"
#include "features/announcement/AnnouncementWindow.h"
#include "meta/home/Home.h"
#include "meta/match3/Match3Progress.h"
#include "meta/quests/MetagameManager.h"
#include "rooms/config/RoomsData.h"
#include "tests/features/GameWithFeatures.h"
#include "ui/frames/UiManager.h"

using namespace Dodi;

namespace {

struct RoomAnnouncement : GameWithFeatures {
    // Level and room must be set and saved before Open, since the game that starts there reads
    // them from the save.
    RoomAnnouncement() : GameWithFeatures({"AnnouncementConfig"}) {
        game->progress.SetLevelNumber(AnnouncementConfig::Instance()->StartEventTriggerData.Match3LevelIndex);
        game->meta.ChangeCurrentRoom(RoomType::Kitchen10);
        game->storage.Save();
        Open();
    }
};

TEST_F(RoomAnnouncement, AppearsOncePerRoom) {
    ASSERT_TRUE(Window<AnnouncementWindow>("AnnouncementWindow"));
    // This reference leads into the window, so it must not be used once the window has closed.
    const auto& button = *Window<AnnouncementWindow>("AnnouncementWindow")->Object().FindDescendant("continueButton");
    EXPECT_FALSE(button.Get<Engine::Button>()->IsInteractable())
        << "the button must not work before the player has seen the cards";
    Play(4);
    EXPECT_TRUE(button.Get<Engine::Button>()->IsInteractable());
    Touch("continueButton");
    Play(0.5); // three cards fly, one after the other
    EXPECT_TRUE(Window<AnnouncementWindow>("AnnouncementWindow"));
    Play(0.2);
    EXPECT_FALSE(Window<AnnouncementWindow>("AnnouncementWindow"));
    // Coming home again in the same room must not bring the announcement back.
    ComeHome();
    EXPECT_FALSE(Window<AnnouncementWindow>("AnnouncementWindow"));
}

/// A link, for example, may lead the player elsewhere.
TEST_F(RoomAnnouncement, CanBeClosedWhileItsCardsAppear) {
    std::vector<std::string> errors;
    const auto listening = Engine::Log::Written().Subscribe([&](auto kind, auto& text, auto&) {
        if (kind >= Engine::LogKind::Error) errors.push_back(text);
    });
    // Early enough that the cards are still appearing.
    Play(0.8);
    auto* window = Window<AnnouncementWindow>("AnnouncementWindow");
    ASSERT_TRUE(window);
    // Closes the window directly, without its button, which does not work at first.
    game->ui.HideActiveFrame(*window);
    // Leaves time for anything still running to reach for the closed window, which would show up
    // as a logged error.
    Play(2);
    EXPECT_EQ(errors, std::vector<std::string>());
    CloseWindows();
    Play(2);
    EXPECT_FALSE(game->CurrentHome->IsRewardsChainShowing())
        << "the chain of windows must go on after the announcement was closed";
}

TEST_F(RoomAnnouncement, HasAPlaceForEachCraft) {
    const auto window = app.content.Load<AnnouncementWindow>("Frames/AnnouncementWindow");
    // The number of places is read from the template, so adding places there needs no change here.
    const int places = static_cast<int>(Engine::ToJson(*window)["places"].Size());
    for (const RoomType room : game->meta.Rooms().branches.front().roomsSequence) {
        if (!game->meta.Rooms()[room].showAnnouncement) continue;
        game->meta.ChangeCurrentRoom(room);
        const auto isCraft = [](const Quest& quest) {
            return quest.data->Action.ActionType == QuestActionData::ActionTypes::Quon;
        };
        // Spare places are fine, but a room with more crafts than places would leave some without
        // one.
        EXPECT_LE(std::ranges::count_if(game->meta.Quests().All(), isCraft), places) << Base::NameOf(room);
    }
}

TEST_F(RoomAnnouncement, Pictures) { TakePictures(); }

} // namespace
