/*
 * Runs crafts of quests inside the whole game and checks what they leave behind: quest status,
 * currency, the picture in the room and the stored picture files. A craft starts through the
 * button of its quest or by a direct switch to GameState::Quon with the result of CraftFor, and
 * game time advances only as the tests run frames. Two tests destroy `game` and call Open to
 * imitate a restart, after which quests must be looked up again. The last test plays nothing and
 * compares the names and ids of craft kinds with their configs.
 */
#include "app/economy/Currencies.h"
#include "app/storage/StorageManager.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/Texture.h"
#include "engine/time/FramePatience.h"
#include "engine/window/Window.h"
#include "meta/crafts/QuonManager.h"
#include "meta/crafts/SavedCrafts.h"
#include "meta/home/StateSwitchers.h"
#include "meta/quests/MetagameManager.h"
#include "meta/quests/QuestGraph.h"
#include "meta/quests/QuestTaskData.h"
#include "minigames/framework/Minigame.h"
#include "minigames/framework/MinigameConfig.h"
#include "minigames/framework/ui/MainPanel.h"
#include "rooms/objects/VisualComponent.h"
#include "rooms/room/RoomManager.h"
#include "rooms/room/RoomObject.h"
#include "rooms/room/RoomObjectSlot.h"
#include "rooms/save/RoomsState.h"
#include "tests/meta/home/WholeGame.h"
#include "ui/states/GameStateManager.h"

#include <set>

namespace Dodi {
namespace {

TEST_F(WholeGame, CraftedObjectAppearsInTheRoom) {
    std::optional<Engine::Window> window;
    window.emplace(app, Engine::WindowSettings{.width = 225, .height = 487, .hidden = true});
    app.drawing.isOn = false;
    game->currencies.AddSoftCurrency(100);
    const RoomQuests& quests = game->meta.Quests();
    const Quest& vase = *quests.Find("LivingRoom21.Vase");
    while (!quests.GetOpenedSlots().contains(2)) DoNextTask();

    game->meta.Quests().SetStatus(vase, QuestStatus::Started); // as if the game had ended during the craft
    // Read after the setup, so that tasks done before do not count and a second payment would show
    // as a difference.
    const int stars = game->currencies.GetSoftCurrency();

    OpenTasks()->QuestButtonClicked.Raise(vase);
    Play(4);
    ASSERT_EQ(game->states.State(), GameState::Quon);
    FinishCraft();
    ReturnFromCraft();
    EXPECT_EQ(game->currencies.GetSoftCurrency(), stars) << "a quest that was started before must not be paid again";
    EXPECT_EQ(quests.StatusOf(vase), QuestStatus::Completed);
    // Looks up the room and its object anew at each call, because a restart replaces them.
    const auto shownTexture = [&] {
        const RoomObject& object = *app.scenes.Find<RoomManager>()->CurrentRoom()->GetRoomSlot(11).GetActiveObject();
        return object.Visual()->Object().Get<Engine::SpriteRenderer>()->sprite->texture;
    };
    const auto vaseTexture = shownTexture();
    EXPECT_GT(vaseTexture->height, 400) << "the room must show the picture of the player's vase";
    // From here on `quests` and `vase` belong to a game that is gone and must not be used.
    game.reset();
    Open();
    // Another texture of the same height shows that the picture was loaded again, not just kept in
    // memory.
    EXPECT_NE(shownTexture(), vaseTexture);
    EXPECT_EQ(shownTexture()->height, vaseTexture->height) << "the picture must be there after a restart";
}

/// The phone may end the game while the pictures of a craft are still being written.
TEST_F(WholeGame, CraftedObjectIsKeptIfTheGameEndsAtOnce) {
    std::optional<Engine::Window> window;
    window.emplace(app, Engine::WindowSettings{.width = 225, .height = 487, .hidden = true});
    app.drawing.isOn = false;
    // Kept as an id, since a reference to the quest would not outlive the restart below.
    const std::string vase = "LivingRoom21.Vase";
    while (!game->meta.Quests().GetOpenedSlots().contains(2))
        game->meta.CompleteQuest(*game->meta.Quests().Current().at(0));
    game->states.SwitchToState(GameState::Quon, CraftFor(*game, *game->meta.Quests().Find(vase)));
    Play(5);
    app.The<Engine::FramePatience>().waits = false; // the game goes on while pictures are read and written
    bool isWriting = false;
    // The flag only ever turns on: a later save without pictures being written must not clear it.
    const auto finished = game->storage.StorageMarkedForSaving.Subscribe([&] { isWriting |= game->crafts.IsSaving(); });
    // Each round finishes one step and then runs up to 20 frames of 0.05 seconds, thus one second.
    // The flag is checked after each frame, so that the game is stopped while writing is still
    // under way. The limit of 60 rounds turns a craft that never saves into a failure instead of
    // an endless loop.
    for (int second = 0; second < 60 && !isWriting; ++second) {
        FinishCraftStep();
        for (int frame = 0; frame < 20 && !isWriting; ++frame) app.RunFrame(0.05);
    }
    ASSERT_TRUE(isWriting) << "the game must not stand still while the pictures are written";
    EXPECT_EQ(game->states.State(), GameState::Quon) << "the player must not see the room before the craft is saved";
    // No frame runs between the pause and the end of the game, so the writing gets no more game
    // time.
    app.Pause();
    game.reset();
    Open();
    Play(5);
    EXPECT_EQ(game->meta.Quests().StatusOf(*game->meta.Quests().Find(vase)), QuestStatus::Completed);
    EXPECT_THAT(CraftPictures::MissingNames(), testing::IsEmpty()) << "no picture may be missing";
    // Without stored pictures, the empty list of missing names would prove little.
    EXPECT_FALSE(CraftPictures::StoredNames().empty());
}

TEST_F(WholeGame, FailedCraftDoesNotBlockTheRoom) {
    const Quest& picture = *game->meta.Quests().Find("LivingRoom21.Picture");
    game->states.SwitchToState(GameState::Quon, CraftFor(*game, picture));
    Play(5);
    // Closing counts as completing the quest, although the player has not finished the craft. Play
    // must run before, as the minigame has to be in the scene to be found.
    app.scenes.Find<QuonMinigames::Minigame>()->Close();
    Play(9);
    EXPECT_EQ(game->meta.Quests().StatusOf(picture), QuestStatus::Completed);

    const Quest& vase = *game->meta.Quests().Find("LivingRoom21.Vase");
    const auto craft = CraftFor(*game, vase);
    craft->action.EnvironmentId = "nowhere";
    game->states.SwitchToState(GameState::Quon, craft);
    Play(9);
    // The player must be back in the room; staying in GameState::Quon would leave the game stuck.
    EXPECT_EQ(game->states.State(), GameState::Design);
    EXPECT_EQ(game->meta.Quests().StatusOf(vase), QuestStatus::Completed);
}

TEST_F(WholeGame, CraftsOfQuestsCannotBeClosed) {
    std::set<QuonEnumGames> kinds;
    for (const Quest& quest : game->meta.Quests().All()) {
        const QuestActionData& action = quest.data->Action;
        // Plays one quest per kind: `insert` reports false for a kind that is already in the set,
        // so of three quests with SCREWS only the first is played. CanPlay is asked first, which
        // keeps kinds that cannot be played out of `kinds` and of the count at the end.
        if (!QuonManager::CanPlay(action) || !kinds.insert(action.MinigameType).second) continue;
        game->states.SwitchToState(GameState::Quon, CraftFor(*game, quest));
        Play(5);
        auto& craft = *app.scenes.Find<QuonMinigames::Minigame>();
        EXPECT_FALSE(craft.Panel().buttonClose->Object().IsLive())
            << quest.Id() << ": closing a craft completes its quest, without the player's work";
        if (action.MinigameType == QuonEnumGames::SCREWS)
            EXPECT_TRUE(craft.Panel().buttonSkip->Object().IsLive()) << quest.Id() << " has no other way out";
        // Leaves the craft before the next quest switches to GameState::Quon again; `craft` is not
        // to be used after this.
        craft.Close();
        Play(9);
    }
    // Guards against a loop that checked nothing, as the test of the skip button runs only if such
    // a quest exists.
    EXPECT_TRUE(kinds.contains(QuonEnumGames::SCREWS));
    EXPECT_GE(kinds.size(), 3u);
}

TEST_F(WholeGame, AnalyticsUseOneNamePerCraft) {
    for (const auto kind : QuonManager::Kinds()) {
        const std::string name = QuonManager::MinigameName(kind);
        // The name also selects the config file, so a renamed kind needs a file of the same name
        // with the matching id.
        const auto config = app.content.Load<QuonMinigames::MinigameConfig>("minigames/" + name);
        EXPECT_EQ(config->minigameID, QuonManager::MinigameId(kind)) << name;
    }
}

} // namespace
} // namespace Dodi
