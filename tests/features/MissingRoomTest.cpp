/*
 * Checks that a player can finish the first room, get a finished craft counted and keep working
 * buttons in a preview, although that room's template can't be found. The fixture changes the
 * room's link in the loaded config, completes quests until one is left, saves, and only then opens
 * the game. The tests start from there and judge the outcome by the room index, the quests and the
 * input lock.
 */
#include "app/economy/Currencies.h"
#include "engine/content/Content.h"
#include "engine/drawing/Drawing.h"
#include "engine/scene/Scenes.h"
#include "meta/crafts/SavedCrafts.h"
#include "meta/home/Home.h"
#include "meta/match3/Match3Progress.h"
#include "meta/quests/MetagameManager.h"
#include "rooms/config/RoomsData.h"
#include "rooms/locations/LocationsScreen.h"
#include "rooms/room/RoomManager.h"
#include "tests/features/PlayerWithFingers.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"

using namespace Dodi;

namespace {

/// The template of the first room is missing.
struct MissingRoom : PlayerWithFingers {
    MissingRoom() : PlayerWithFingers({"LeaderboardsConfig"}) {
        // Taken by reference, so that the link changes in the loaded config itself, before Open()
        // starts the game with it.
        auto& room = app.content.Load<RoomsData>("rooms/RoomsData")->branches.at(0).rooms.at(0);
        room.assetReferenceRoom = Engine::AssetLink<Engine::SceneObject>("rooms/Nowhere/Room");
        game->progress.SetLevelNumber(30);
        game->currencies.AddSoftCurrency(100);
        // Leaves one quest open: of 10 quests, 9 get completed, since 8 + 1 < 10 still holds but 9
        // + 1 < 10 does not.
        for (auto& quests = game->meta.Quests(); quests.Completed().size() + 1 < quests.All().size();)
            game->meta.CompleteQuest(*quests.Current().at(0));
        game->storage.Save();
        Open();
        // With this seed the player stays at home
        random = Base::Random(static_cast<std::uint64_t>(Setting("SEED", 2)));
        app.drawing.isOn = false;
    }
    void GoOnToTheNextRoom() {
        // The limit of 2000 steps makes a stuck game fail at the check below instead of running
        // forever.
        for (int step = 0; step < 2000 && game->meta.CurrentRoomIndex() == 0; ++step) Renovate();
        EXPECT_EQ(game->meta.CurrentRoomIndex(), 1);
        Play(5);
        EXPECT_FALSE(game->ui.UiInput->IsLockAllInput());
    }
};

TEST_F(MissingRoom, PlayerFinishesTheRoom) { GoOnToTheNextRoom(); }

TEST_F(MissingRoom, FinishedCraftCompletesItsQuest) {
    const RoomQuests& quests = game->meta.Quests();
    // Stands for a craft that has been finished but whose quest is not completed yet. That must
    // happen in the Design state, not in the preview.
    Save<QuonStorage>().FinishedQuest = quests.Current().at(0)->Id();
    game->ui.Tabs->Find<LocationsScreen>("LocationsScreen")->PreviewRoomClicked.Raise(game->meta.GetNextRoomType());
    Play(5);
    EXPECT_TRUE(app.scenes.Find<RoomManager>()->CurrentRoom()) << "the template of the next room exists";
    EXPECT_FALSE(quests.IsRoomComplete()) << "the finished craft belongs to the first room, not to the preview";
    game->states.SwitchToState(GameState::Design);
    Play(5);
    EXPECT_TRUE(quests.IsRoomComplete());
    GoOnToTheNextRoom();
}

TEST_F(MissingRoom, PreviewKeepsItsButtons) {
    game->ui.Tabs->Find<LocationsScreen>("LocationsScreen")->PreviewRoomClicked.Raise(game->meta.CurrentRoomType());
    Play(5);
    const auto* screen = game->ui.Screens->Served();
    EXPECT_TRUE(screen && screen->Type() == "MetaHudScreen");
    EXPECT_FALSE(game->ui.UiInput->IsLockAllInput());
}

} // namespace
