/*
 * Plays the whole game through the WholeGame fixture and checks its rules: rooms renovated with
 * stars, crafts, levels and their rewards, boosters, win streaks, windows and ads. The tests act
 * as the player or a level would, by raising events of screens, pressing buttons or notifying
 * match3, then let time pass with Play and look at balances, quests, windows and states. Direct
 * calls such as SetLevelNumber and CompleteQuest shorten the way to the point where a rule begins.
 * Where something has to last, the game is destroyed and started again with Open. The times given
 * to Play belong to the checks, as some must fall before the end of an animation and others after
 * it.
 */
#include "app/analytics/Analytics.h"
#include "app/configs/GameConfigs.h"
#include "app/device/MemoryUsage.h"
#include "app/economy/BoostersManager.h"
#include "app/economy/Currencies.h"
#include "app/economy/LivesManager.h"
#include "app/economy/MultiplierManager.h"
#include "app/features/FeaturesManager.h"
#include "app/log/LogTransmitter.h"
#include "app/settings/SettingsManager.h"
#include "app/storage/StorageManager.h"
#include "engine/app/Device.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/Texture.h"
#include "engine/input/Hand.h"
#include "engine/sound/Haptics.h"
#include "engine/text/Languages.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/window/Window.h"
#include "match3/rules/objectives/LevelSettings.h"
#include "match3/rules/playing/GameCommands.h"
#include "match3/screen/boosters/BoosterItemView.h"
#include "match3/screen/host/ContentSources.h"
#include "match3/screen/host/LevelPlayer.h"
#include "match3/screen/session/LevelReports.h"
#include "match3/screen/session/Match3GameSession.h"
#include "match3/screen/windows/WindowControls.h"
#include "match3/screen/windows/WindowFactories.h"
#include "meta/crafts/CraftedThings.h"
#include "meta/home/StateSwitchers.h"
#include "meta/match3/Campaign.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/LevelKinds.h"
#include "meta/match3/LevelRewards.h"
#include "meta/match3/Match3Progress.h"
#include "meta/match3/WinStreakManager.h"
#include "meta/quests/MetagameManager.h"
#include "meta/quests/QuestGraph.h"
#include "meta/quests/QuestTaskData.h"
#include "meta/screens/LabelX2Control.h"
#include "meta/screens/LevelWindows.h"
#include "meta/screens/MetaButtons.h"
#include "meta/screens/MetaHudScreen.h"
#include "meta/screens/WinStreak.h"
#include "minigames/framework/Minigame.h"
#include "rooms/config/RoomSoundSettings.h"
#include "rooms/config/RoomsData.h"
#include "rooms/locations/LocationsScreen.h"
#include "rooms/objects/AnimationModule.h"
#include "rooms/objects/VisualComponent.h"
#include "rooms/room/Room.h"
#include "rooms/room/RoomManager.h"
#include "rooms/room/RoomObject.h"
#include "rooms/room/RoomObjectSlot.h"
#include "rooms/save/RoomsState.h"
#include "tests/meta/home/WholeGame.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"
#include "ui/transitions/Transitions.h"
#include "ui/widgets/Tooltips.h"

#include <set>

namespace Dodi {
namespace {

using testing::ElementsAre;

// The setting has to take effect without a frame being played. The answer for levels is asked
// twice around a change of platform, so it must not be remembered from the first call.
TEST_F(WholeGame, VibratesOnlyForThoseWhoWantIt) {
    EXPECT_TRUE(app.haptics.IsOn()) << "from the start on, not only in levels";
    game->settings.SetHapticActive(false);
    EXPECT_FALSE(app.haptics.IsOn());

    EXPECT_TRUE(game->match3.IsHapticAvailable());
    app.device.platform = Engine::PlatformKind::Android;
    EXPECT_FALSE(game->match3.IsHapticAvailable());
    EXPECT_TRUE(game->match3.HasHapticSwitch()) << "the settings of a level have it on each device that can";
}

TEST_F(WholeGame, StarsRenovateTheRoom) {
    ASSERT_EQ(game->states.State(), GameState::Design);
    game->progress.SetLevelNumber(2);
    // Leaves exactly one star: from a balance of 10 this spends 10 - 1 = 9. The next task uses it
    // up, which makes the refusal below possible.
    game->currencies.TrySpendSoftCurrency(game->currencies.GetSoftCurrency() - 1);
    const RoomQuests& quests = game->meta.Quests();
    DoNextTask();
    EXPECT_EQ(quests.Completed().size(), 2u);
    EXPECT_EQ(game->currencies.GetSoftCurrency(), 0);

    Tasks()->QuestButtonClicked.Raise(*quests.Current().at(0));
    Play(0.5);
    // The count is the same as before the press, so the refused task must leave the progress
    // untouched and bring the window about stars in its place.
    EXPECT_EQ(quests.Completed().size(), 2u) << "no stars, no work";
    ASSERT_TRUE(game->ui.Windows->Served());
    EXPECT_EQ(game->ui.Windows->Served()->Type(), "EarnStarsWindow");
    game->ui.Windows->Hide();

    game->currencies.AddSoftCurrency(100);
    const int coins = game->currencies.GetHardCurrency();
    while (!quests.Current().empty()) DoNextTask();
    // Checked before FinishRoom has been called, so the coins must be booked with the last task
    // and must not wait for the player to collect them.
    EXPECT_GT(game->currencies.GetHardCurrency(), coins) << "the finished room is rewarded, whatever happens now";

    game.reset();
    Open();
    // Two things are checked after the restart: the quests, which are saved, and the state of the
    // screen, which has to be worked out from them again.
    EXPECT_TRUE(game->meta.Quests().IsRoomComplete()) << "it lasts";
    EXPECT_EQ(Screen().State(), MetaScreenState::Complete) << "the way on is open";
}

/// Hears where the player goes.
struct RoomWatcher final : FeatureController, IRoomChangeHandler {
    struct Config final : RemoteConfigForControllerWithInstance<Config> {
        Config() { enable = true; }
    };
    explicit RoomWatcher(const Config& config) : FeatureController("RoomWatcher", config) {}

    // Holds the latest change alone: the room left, the room entered and whether it is a preview.
    // The next change overwrites it, so a test has to look in between.
    std::tuple<RoomType, RoomType, bool> last;
    void RoomChanged(RoomType from, RoomType to, bool isPreview) override { last = {from, to, isPreview}; }

protected:
    // Both outcomes are reported at once, so a test need not play frames before the feature counts
    // as active or inactive.
    void Activate(Outcome done) override { done(true); }
    void Deactivate(Outcome done, bool) override { done(false); }
};

// Goes through the main sequence to its end, then looks at the first room again as a preview.
// Three things must agree on the way: the current room in the progress, the room in the scene, and
// the events sent to analytics.
TEST_F(WholeGame, OneRoomLeadsToTheNext) {
    // The feature receives its config by reference; being static, the config outlives the game
    // that owns the feature.
    static const RoomWatcher::Config config;
    auto& watcher = game->features.AddFeature<RoomWatcher>(config);
    watcher.TryActivate(Engine::Completion<>([] {}));
    const auto& sequence = game->meta.Rooms()[BranchType::Main].roomsSequence;
    const auto shown = [this] { return app.scenes.Find<RoomManager>()->CurrentRoom()->Type; };
    std::vector<std::string> told;
    const auto listening = game->analytics.Sent.Subscribe([&](const std::string& event, const Engine::Json&) {
        // Placing an object is no step from room to room, though its event begins with room_ as
        // well. Let through, it would upset the exact lists below.
        const bool isStep = event.starts_with("room_") && event != "room_object_placed";
        if (isStep || event == "timelapse_seen") told.push_back(event);
    });
    game->currencies.AddSoftCurrency(100);
    for (const RoomType room : sequence) {
        ASSERT_EQ(game->meta.CurrentRoomType(), room);
        EXPECT_EQ(shown(), room);
        // The first and the last task of the room go the usual way and those between are completed
        // directly, which keeps the test short but still ends the room as in play.
        DoNextTask();
        const RoomQuests& quests = game->meta.Quests();
        // Leaves one quest over: with 12 quests the last direct completion happens at 10 done,
        // since 11 + 1 < 12 no longer holds.
        for (const Quest& quest : quests.All())
            if (quests.Completed().size() + 1 < quests.All().size()) game->meta.CompleteQuest(quest);
        DoNextTask();
        FinishRoom();
        // The exchange empties the list while handing it over, so the next check sees just the
        // events of its own step. ElementsAre accepts nothing besides these, and in this order.
        EXPECT_THAT(std::exchange(told, {}), ElementsAre("room_finish", "room_complete", "timelapse_seen"));
        // The last room has nothing after it, so the screen takes another state and the loop ends
        // before the button for a new room is pressed.
        const bool isLast = room == sequence.back();
        ASSERT_EQ(Screen().State(), isLast ? MetaScreenState::CompleteComingSoon : MetaScreenState::Complete);
        if (isLast) break;
        Screen().OnNewPressed.Raise();
        Play(6);
        EXPECT_THAT(std::exchange(told, {}), ElementsAre("room_start"));
        // room is still the one just left, while the progress already names the next. The flag is
        // false because this is a real move and no preview.
        EXPECT_EQ(watcher.last, std::tuple(room, game->meta.CurrentRoomType(), false));
    }
    // Pairs an event with the window it must open once no room is left. Pointers are used so that
    // the screen's own events are raised.
    for (const auto& [pressed, window] : {std::pair(&Screen().OnGemsPressed, "EarnStarsWindow"),
                                          std::pair(&Screen().ComingSoonPressed, "ProjectComingSoonWindow")}) {
        pressed->Raise();
        Play(0.5);
        EXPECT_TRUE(game->ui.FindActiveFrame(window)) << window;
        game->ui.Windows->Hide();
    }
    // A preview replaces the room in the scene and is told to the watcher, but it must not move
    // the player's progress.
    game->ui.Tabs->Find<LocationsScreen>("LocationsScreen")->PreviewRoomClicked.Raise(sequence.front());
    Play(5);
    EXPECT_EQ(shown(), sequence.front());
    EXPECT_EQ(watcher.last, std::tuple(sequence.back(), sequence.front(), true));
    EXPECT_FALSE(game->ui.Popups->Served()) << "he looks on";
    // The popup may not be there at once, which is checked above, but it has to come within 60
    // seconds. Its action for the back button then ends the preview.
    for (int second = 0; second < 60 && !game->ui.Popups->Served(); ++second) Play(1);
    game->ui.Popups->Served()->OnCloseRequestedByBackButton()();
    Play(5);
    EXPECT_EQ(shown(), sequence.back());
    EXPECT_EQ(game->meta.CurrentRoomType(), sequence.back()) << "he has only looked";
    // The return is told as a change from the last room to itself: the preview did not alter the
    // current room, so both ends are the same and the flag is false again.
    EXPECT_EQ(watcher.last, std::tuple(sequence.back(), sequence.back(), false));
    const Quest& done = *game->meta.Quests().Completed().front();
    game->meta.UncompleteQuest(done);
    // The quest is looked for by its address, so taking it back has to move the same object from
    // the completed ones to the current ones.
    EXPECT_THAT(game->meta.Quests().Current(), testing::Contains(&done)) << "developers let him do it again";
}

TEST_F(WholeGame, TheCoinsOfAFinishedRoomComeOutOfItsChest) {
    const RoomQuests& quests = game->meta.Quests();
    while (quests.Completed().size() + 1 < quests.All().size()) game->meta.CompleteQuest(*quests.Current().at(0));
    // Leaves a note of a finished craft in the storage, as if the player had made the last work
    // but the quest had not been completed yet. The round trip below enters home again, and home
    // must act on the note.
    game->storage.GetOrCreateItem<QuonStorage>().FinishedQuest = quests.Current().at(0)->Id(); // the player made it
    game->storage.MarkForSaving<QuonStorage>();
    const int coins = game->currencies.GetHardCurrency();
    for (const GameState state : {GameState::Match3, GameState::Design}) {
        game->states.SwitchToState(state);
        Play(2);
    }
    EXPECT_TRUE(quests.IsRoomComplete());
    EXPECT_GT(game->currencies.GetHardCurrency(), coins);
    game->CurrentHome->Display().RefreshCounters(); // as features do
    // The balance already holds the reward while the counter still shows the old sum, even after a
    // refresh. FinishRoom lets the counter catch up, and then both agree.
    EXPECT_EQ(ShownCoins(), coins);
    FinishRoom();
    EXPECT_EQ(ShownCoins(), game->currencies.GetHardCurrency());
}

// Compares the quests with the content they point to, room by room, so that a missing text, icon
// or object is found here and not by a player.
TEST_F(WholeGame, QuestsBringWhatTheirRoomsHave) {
    auto& rooms = *app.scenes.Find<RoomManager>();
    for (const RoomType type : game->meta.Rooms()[BranchType::Main].roomsSequence) {
        game->meta.ChangeCurrentRoom(type);
        // Both calls are needed: the first switches to the quests of the room, the second puts the
        // matching room into the scene. The lookups below take ids from the one and slots from the
        // other.
        ASSERT_TRUE(rooms.Initialize(type, {}));
        const auto& quests = game->meta.Quests().All();
        EXPECT_GE(quests.size(), 10u);
        for (const Quest& quest : quests) {
            EXPECT_TRUE(app.languages.Find(quest.data->TextId)) << quest.Id();
            EXPECT_TRUE(app.content.Load<Engine::Sprite>(quest.data->IconRef.Address())) << quest.Id();
            // A slot or object that the room lacks shows itself by an exception, so one statement
            // covers both lookups.
            for (const auto& result : quest.data->QuestCompleteResults)
                EXPECT_NO_THROW(rooms.CurrentRoom()->GetRoomSlot(result.SlotId).GetObjectById(result.ObjectId));
        }
    }
}

TEST_F(WholeGame, ARoomThatIsNoLongerThereIsLeft) {
    // Puts into the save a room that the player can no longer be in. Reload has to replace it with
    // the first room instead of trying to open it.
    game->storage.GetOrCreateItem<RoomsStorage>().roomsStates.CurrentRoomId = RoomType::Volcano;
    game->meta.Reload();
    EXPECT_EQ(game->meta.CurrentRoomType(), RoomType::LivingRoom21);
}

TEST_F(WholeGame, WhatThePlayerHasMadeStandsInHisRoom) {
    std::optional<Engine::Window> window;
    window.emplace(app, Engine::WindowSettings{.width = 225, .height = 487, .hidden = true});
    app.drawing.isOn = false;
    game->currencies.AddSoftCurrency(100);
    const RoomQuests& quests = game->meta.Quests();
    const Quest& vase = *quests.Find("LivingRoom21.Vase");
    while (!quests.GetOpenedSlots().contains(2)) DoNextTask();

    // The first try is given up halfway. The quest must then be Started, neither open as before
    // nor completed, so that the player can take it up again.
    Tasks()->QuestButtonClicked.Raise(vase);
    Play(4);
    ASSERT_EQ(game->states.State(), GameState::Quon);
    auto& craft = *app.scenes.Find<QuonMinigames::Minigame>();
    craft.Close();
    Play(5);
    ASSERT_EQ(game->states.State(), GameState::Design);
    EXPECT_EQ(quests.StatusOf(vase), QuestStatus::Started) << "it can be made later";
    // Read after the first try, which has taken the price. An unchanged balance after the second
    // try shows that the work is not charged twice.
    const int stars = game->currencies.GetSoftCurrency();

    Tasks()->QuestButtonClicked.Raise(vase);
    Play(4);
    FinishCraft();
    LookAtWork();
    EXPECT_EQ(game->currencies.GetSoftCurrency(), stars) << "it was paid for";
    EXPECT_EQ(quests.StatusOf(vase), QuestStatus::Completed);
    // Looks up the room at every call, because the restart below replaces the scene and a
    // reference kept from before would dangle.
    const auto shown = [&] {
        const RoomObject& object = *app.scenes.Find<RoomManager>()->CurrentRoom()->GetRoomSlot(11).GetActiveObject();
        return object.Visual()->Object().Get<Engine::SpriteRenderer>()->sprite->texture;
    };
    const auto made = shown();
    EXPECT_GT(made->height, 400) << "a picture of its own";
    game.reset();
    Open();
    // Another texture of the same height: the picture has been brought back from what was saved,
    // and is not the object that the earlier game held.
    EXPECT_NE(shown(), made);
    EXPECT_EQ(shown()->height, made->height) << "it lasts";
}

TEST_F(WholeGame, WhatWasMadeComesAlsoIntoTheNextGame) {
    const std::string vase = "LivingRoom21.Vase";
    while (!game->meta.Quests().GetOpenedSlots().contains(2))
        game->meta.CompleteQuest(*game->meta.Quests().Current().at(0));
    // Reports the craft as made without playing it. The game is destroyed right afterwards, before
    // home could complete the quest, so the next game has to do it from the saved state.
    CraftFor(*game, *game->meta.Quests().Find(vase))->done(true); // and the player closes the game
    game.reset();
    Open();
    Play(5);
    EXPECT_EQ(game->meta.Quests().StatusOf(*game->meta.Quests().Find(vase)), QuestStatus::Completed);
}

// Two rounds show that a level can be entered again after it was quit. Either one costs a life,
// hence lives - 2, and the number of the level stays at 1.
TEST_F(WholeGame, LevelsAreLeftForHome) {
    const int lives = game->lives.CurrentLivesCount();
    for (int round = 0; round < 2; ++round) {
        game->states.SwitchToState(GameState::Match3);
        Play(3);
        ASSERT_EQ(game->states.State(), GameState::Match3);
        ASSERT_TRUE(game->levels.CurrentGame());
        game->levels.CurrentGame()->Quit();
        Play(3);
        ASSERT_EQ(game->states.State(), GameState::Design);
    }
    EXPECT_EQ(game->lives.CurrentLivesCount(), lives - 2);
    EXPECT_EQ(game->progress.GetMainBranchLevelNumber(), 1);
}

// Takes the music heard at home as the reference, goes to three places in turn, and requires the
// same music after the way back.
TEST_F(WholeGame, AtHomeItIsTheMusicOfHome) {
    using namespace Modules::Sound;
    const auto music = [this] {
        std::vector<const Engine::SoundClip*> heard;
        for (const auto* sound : app.scenes.FindAll<AudioSourceWrapper>())
            if (sound->IsPlaying() && sound->TypeOfSound() == SoundType::Music)
                heard.push_back(sound->Source().clip.get());
        return heard;
    };
    while (game->meta.Quests().Completed().size() < 2) DoNextTask();
    const auto home = music();
    ASSERT_EQ(home.size(), 1u);
    const std::pair<const char*, std::function<void()>> ways[] = {
        {"another screen", [this] { game->ui.Tabs->ShowTab("LocationsScreen"), Play(3); }},
        {"a level", [this] { game->states.SwitchToState(GameState::Match3), Play(5); }},
        {"a craft",
         [this] {
             Tasks()->QuestButtonClicked.Raise(*game->meta.Quests().Find("LivingRoom21.Picture"));
             Play(5);
             EXPECT_EQ(game->states.State(), GameState::Quon);
         }},
    };
    for (const auto& [where, go] : ways) {
        go();
        const bool isHome = game->states.State() == GameState::Design;
        // Counts how often the clip of home is playing: once on a screen of home, where it must
        // run on undisturbed, and not at all in a level or a craft.
        EXPECT_EQ(std::ranges::count(music(), home.front()), isHome) << where;
        if (isHome)
            game->ui.Tabs->ShowTab("MetaScreen");
        else if (auto* craft = app.scenes.Find<QuonMinigames::Minigame>())
            craft->Close();
        else
            game->levels.CurrentGame()->Quit();
        Play(5);
        EXPECT_EQ(game->states.State(), GameState::Design);
        // Compares complete lists, so a clip from the place just left that still plays is an error
        // even when the music of home is back.
        EXPECT_EQ(music(), home) << "after " << where;
    }
}

TEST_F(WholeGame, LevelsArePlayedWhereThePlayerWorks) {
    const auto sprite = [this](const char* name) { return app.content.Load<Engine::Sprite>(name); };
    // The background of a level follows the room: the same picture name is taken from the general
    // folder in the first room and from the kitchen's folder after the change.
    EXPECT_EQ(game->match3.GetCurrentLevelBackground(), sprite("levels/Garden"));
    game->meta.ChangeCurrentRoom(RoomType::Kitchen10);
    EXPECT_EQ(game->match3.GetCurrentLevelBackground(), sprite("levels/kitchen/Garden"));
    int level = 1;
    // Moves forward from level 1 to the first one of type Bank and gives up at 100. Its own
    // background must win over that of the kitchen, which is still the current room.
    while (level < 100 && game->levelKinds.Current().type != Puzzle::Match3::LevelType::Bank)
        game->progress.SetLevelNumber(++level);
    EXPECT_EQ(game->match3.GetCurrentLevelBackground(), sprite("levels/Bank")) << level;
}

TEST_F(WholeGame, APaidTaskHasNoPriceAnyMore) {
    game->currencies.AddSoftCurrency(9);
    // Four quests are completed directly to reach one that costs more than a single star. The
    // assertion after them stops the test if the prices no longer fit that.
    for (int i = 0; i < 4; ++i) game->meta.CompleteQuest(*game->meta.Quests().Current().at(0));
    const Quest& next = *game->meta.Quests().Current().at(0);
    ASSERT_GT(next.Price, 1);
    TasksWindow* window = Tasks();
    // Looked up before the press, so that the same button is watched while it shrinks to nothing.
    const auto* button = window->Object().FindDescendant(next.Id())->FindChild("Button");
    window->QuestButtonClicked.Raise(next);
    Play(0.9); // all stars have landed
    EXPECT_EQ(button->LocalScale(), Base::Vector3::Zero);
}

TEST_F(WholeGame, FinishedTasksLeaveAndNewOnesComeBeforeAnyCanBePressed) {
    DoNextTask();
    TasksWindow& window = *Tasks();
    const auto isListed = [&](const char* task) { return window.Object().FindDescendant(task) != nullptr; };
    const auto& group = *window.Object().Get<Engine::CanvasGroup>();
    EXPECT_TRUE(isListed("LivingRoom21.Clean"));
    // Joined by an or, so both must be false: the new task is not there yet and the window is
    // still locked.
    EXPECT_FALSE(isListed("LivingRoom21.Walls") || group.IsInteractable());
    Play(1.9);
    EXPECT_FALSE(isListed("LivingRoom21.Clean") || group.IsInteractable());
    EXPECT_TRUE(isListed("LivingRoom21.Walls") && isListed("LivingRoom21.Floor"));
    Play(0.5);
    EXPECT_TRUE(group.IsInteractable());

    // Filling up to 14 of 14 is animated. A step to 1 of 14 would run backwards, so it has to
    // appear without an animation. The wait of 0.2 seconds lets the first one, 0.1 long, end
    // before.
    EXPECT_TRUE(window.PlayProgressAnimation(14, 14, 0.1f).Exists());
    Play(0.2);
    EXPECT_FALSE(window.PlayProgressAnimation(1, 14, 0.1f).Exists()) << "after a full bar another one is there at once";
}

// Reads the content without entering the rooms: from a room to its quest graph, from a node to its
// task, and from the results of the task to slot, object and sound. A wrong id at one of these
// steps is reported with the id of the quest.
TEST_F(WholeGame, EachTaskBringsSomethingThatIsThereAndHeard) {
    const auto* tasks = QuestTaskDataConfig::Instance();
    for (const RoomPrefab& room : game->meta.Rooms()[BranchType::Main].rooms) {
        const auto place = app.content.Load<Room>(room.assetReferenceRoom.Address());
        // Inactive slots are included, because parts of a room may be switched off until their
        // quest is done, and a search for active ones would miss them.
        const auto slots = place->Object().GetAllBelow<RoomObjectSlot>(Engine::Inactive::Too);
        const auto graph = app.content.Load<QuestGraph>(room.questGraph);
        for (const QuestNode* node : graph->GetQuestNodes()) {
            const std::string& id = node->QuestId;
            const QuestTaskData* task = tasks->GetItem(id);
            ASSERT_TRUE(task) << id;
            // A translation equal to its own term is taken as a missing one.
            EXPECT_NE(Engine::Translate(task->TextId), task->TextId);
            for (const auto& [type, slotId, objectId] : task->QuestCompleteResults) {
                // The number in a result is matched with the id of a slot and not with its
                // position in the list. The assertion is needed because the iterator is followed
                // next.
                const auto slot = std::ranges::find(slots, slotId, &RoomObjectSlot::AnalyticsId);
                ASSERT_NE(slot, slots.end()) << id << " names the slot " << slotId;
                const auto things = (*slot)->Object().GetAllBelow<RoomObject>(Engine::Inactive::Too);
                EXPECT_TRUE(std::ranges::find(things, objectId, &RoomObject::Id) != things.end()) << id;
                EXPECT_NE(place->SoundSettings()->GetSound(slotId, objectId, RoomSoundType::Appear), "") << id;
            }
        }
    }
}

TEST_F(WholeGame, ALevelThatCannotBeginLeadsHome) {
    // A number for which no level can begin, so the switch to Match3 breaks off on the way.
    game->progress.SetLevelNumber(100'000);
    game->states.SwitchToState(GameState::Match3);
    Play(5);
    EXPECT_EQ(game->states.State(), GameState::Design);
    // Being in Design is not enough: a transition that still covered the screen or a switch left
    // unfinished would keep the player from going on.
    EXPECT_FALSE(game->states.IsStateSwitching() || game->transitions.IsShown());
    EXPECT_TRUE(Tasks()) << "he can go on";
}

TEST_F(WholeGame, ACraftThatCannotBeginOrBreaksOffHoldsUpNoRoom) {
    const Quest& picture = *game->meta.Quests().Find("LivingRoom21.Picture");
    // Starts the craft straight from a payload and not from the window of tasks. Closing it must
    // complete the quest here, while a craft opened from that window and closed is left Started.
    game->states.SwitchToState(GameState::Quon, CraftFor(*game, picture));
    Play(5);
    app.scenes.Find<QuonMinigames::Minigame>()->Close();
    Play(9);
    EXPECT_EQ(game->meta.Quests().StatusOf(picture), QuestStatus::Completed);

    const Quest& vase = *game->meta.Quests().Find("LivingRoom21.Vase");
    const auto craft = CraftFor(*game, vase);
    // Names an environment that does not exist, so the craft cannot be set up. The game has to
    // come home and count the quest as done, or the rest of the room would stay out of reach.
    craft->action.EnvironmentId = "nowhere";
    game->states.SwitchToState(GameState::Quon, craft);
    Play(9);
    EXPECT_EQ(game->states.State(), GameState::Design);
    EXPECT_EQ(game->meta.Quests().StatusOf(vase), QuestStatus::Completed);
}

// Asks for the kind of a level by its uid and works it out from the level's board as well. For the
// first 100 levels of the campaign both answers must agree in difficulty and type.
TEST_F(WholeGame, WhatALevelIsLikeIsKnownBeforeItIsPlayed) {
    using namespace Puzzle::Match3;
    std::set<LevelType> types;
    for (int number = 1; number <= 100; ++number) {
        const std::string uid = game->campaign.LevelUid(number);
        const auto level = game->levels.Preview(uid);
        const LevelKind kind = game->levelKinds.Of(uid);
        EXPECT_EQ(kind.difficulty, DifficultyOf(level->Board())) << uid;
        EXPECT_EQ(kind.type, TypeOf(level->Board())) << uid;
        types.insert(kind.type);
    }
    // Guards the comparison above: if the 100 levels were of a single type, it would say little
    // about telling them apart.
    EXPECT_THAT(types, testing::IsSupersetOf({LevelType::Common, LevelType::Bonus, LevelType::Bank}));
}

// Plays level 7 while the player stands at level 1. The start must name the chosen level, but the
// events that count steps of the campaign must stay out, and level 1 must still be the next one.
TEST_F(WholeGame, AnyLevelCanTakeTheTurnOfTheNextOne) {
    std::string played, counted;
    const auto listening = game->analytics.Sent.Subscribe([&](const std::string& event, const Engine::Json& values) {
        if (event == "level_start") played = values["lvl_uid"].Text();
        if (event == "m3_start" || event == "m3_finish") counted += event;
    });
    const std::string next = game->campaign.LevelUid(1), other = game->campaign.LevelUid(7);
    // The payload carries the uid of the level to play; a switch without it leads to the level
    // whose turn it is.
    game->states.SwitchToState(GameState::Match3, std::make_shared<Match3EndContentSwitchPayload>(other));
    Play(5);
    EXPECT_EQ(played, other);
    game->states.SwitchToState(GameState::Design);
    Play(4);
    EXPECT_EQ(game->campaign.LevelUid(1), next);
    EXPECT_EQ(counted, "") << "it is no step on the player's way";
}

TEST_F(WholeGame, ALinkOpensWhatItNames) {
    const auto open = [this](const char* name) {
        app.OpenedByLink.Raise(std::string("game://home?open=") + name);
        Play(1);
    };
    open("rooms");
    EXPECT_EQ(game->ui.Tabs->Served()->Type(), "MetaScreen") << "newcomers are left in peace";
    game->progress.SetLevelNumber(5);
    for (int i = 0; i < 2; ++i) game->meta.CompleteQuest(*game->meta.Quests().Current().at(0));
    // The same link as before: what has changed is the level number and the two completed quests,
    // so it is the progress that lets it through.
    open("rooms");
    EXPECT_EQ(game->ui.Tabs->Served()->Type(), "LocationsScreen");
    game->ui.Tabs->ShowTab("MetaScreen", true);
    open("minigames");
    ASSERT_TRUE(game->ui.Windows->Served());
    EXPECT_EQ(game->ui.Windows->Served()->Type(), "TasksWindow");
}

// Turning away and coming back arrive as two signals each. One report may follow from either pair,
// first 1 and then 0.
TEST_F(WholeGame, APlayerWhoTurnsAwayIsCountedOnce) {
    std::string told;
    const auto listening = game->analytics.Sent.Subscribe([&](const std::string& event, const Engine::Json& values) {
        if (event == "game_pause") told += values["is_paused"].Text();
    });
    app.FocusLost.Raise();
    app.Pause();
    app.FocusGained.Raise();
    app.Resume();
    EXPECT_EQ(told, "10");
}

TEST_F(WholeGame, WhoComesBackToAFullDeviceWaitsUntilThereIsRoom) {
    game->progress.SetLevelNumber(5);
    game->meta.CompleteQuest(*game->meta.Quests().Current().at(0)); // no newcomer
    EXPECT_TRUE(LogTransmitter::GetAllLogNames().empty()) << "nobody has left yet";
    game->memory.IsNeedToCleanupResources = true;
    app.Pause();
    app.Resume();
    // Must be asked before time passes. The player is in Design before and after, so just the
    // running switch shows that the game is loaded afresh to free memory.
    EXPECT_TRUE(game->states.IsSwitchingTo(GameState::Design));
    Play(5);
    // The flag has to be cleared by the clean-up, or the next return would send the player through
    // it again.
    EXPECT_FALSE(game->memory.IsNeedToCleanupResources);
    EXPECT_EQ(game->states.State(), GameState::Design);
    app.Pause();
    EXPECT_EQ(LogTransmitter::GetAllLogNames().size(), 1u);
    app.Resume();
    EXPECT_EQ(game->states.State(), GameState::Design) << "there is room now";
}

TEST_F(WholeGame, AVictoryCountsThoughTheGameIsClosedDuringTheCelebration) {
    const int stars = game->currencies.GetSoftCurrency();
    game->states.SwitchToState(GameState::Match3);
    Play(3);
    // Wins the level by a command. One second later the game is destroyed in the middle of the
    // celebration, so the new level number and the star must have been saved with the victory
    // itself and not at its end.
    game->levels.CurrentGame()->Action(std::make_shared<Puzzle::Match3::ChangeGameStateCommand>(true));
    Play(1);
    game.reset();
    Open();
    EXPECT_EQ(game->progress.GetMainBranchLevelNumber(), 2);
    EXPECT_EQ(game->currencies.GetSoftCurrency(), stars + 1);
}

TEST_F(WholeGame, AVictoryBringsWhatItCameToInTheEnd) {
    using Puzzle::Match3::LevelType;
    game->progress.SetLevelNumber(20);
    // The usual sum is asked for after the level number is set, so that it belongs to the level
    // that is awarded below.
    const int usual = game->levelRewards.Of(0, LevelType::Common).Money;
    struct Case {
        LevelType type;
        int expected, found, coins;
    };
    // An award counts what was found and not what was predicted: with 7 expected, finding 9 pays
    // usual + 9 and finding 5 pays usual + 5. Levels of type Bank and Bonus pay what was found
    // without the usual sum.
    for (const Case& level : {Case{LevelType::Common, 7, 9, usual + 9}, Case{LevelType::Common, 7, 5, usual + 5},
                              Case{LevelType::Bank, 0, 40, 40}, Case{LevelType::Bonus, 30, 30, 30}}) {
        // Read anew for every case, because the rewards of the cases add up in one game.
        const int coins = game->currencies.GetHardCurrency(), stars = game->currencies.GetSoftCurrency();
        game->match3.Notify(Puzzle::Match3::StartLevelEvent(1, 20, level.type));
        game->match3.PredictCurrentLevelCompletionReward(0, level.expected);
        game->match3.AwardCurrentLevelCompletionReward(0, level.found);
        EXPECT_EQ(game->currencies.GetHardCurrency(), coins + level.coins) << level.found;
        EXPECT_EQ(game->currencies.GetSoftCurrency(), stars + 1);
        // Take hands out the reward that home has yet to show. It must be the same sum that was
        // just booked.
        EXPECT_EQ(game->match3.LastRewardToPay.Take()->coins, level.coins);
    }
}

TEST_F(WholeGame, TheLastDoubledPlayCountsUntilThePlayerIsHome) {
    // One doubled play is added, yet the factor must be 2 in two levels running, because the state
    // does not change between them. The switch to Match3 afterwards is what has to bring it back
    // to 1.
    game->multiplier.IncreaseAvailablePlaysCount(1);
    for (int level = 0; level < 2; ++level) { // the second one follows without a way home
        game->match3.Notify(Puzzle::Match3::StartLevelEvent(1, 20));
        EXPECT_EQ(game->multiplier.MultiplierFactor(), 2);
        game->match3.AwardCurrentLevelCompletionReward(0, 0);
    }
    game->states.SwitchToState(GameState::Match3); // a window at home leads on to the next level at once
    Play(3);
    EXPECT_EQ(game->multiplier.MultiplierFactor(), 1);
}

TEST_F(WholeGame, ALostLevelIsNotedAsHardAsItWas) {
    using namespace Puzzle::Match3;
    // The difficulty comes with the start as the number 1, and the event of the loss carries none.
    // It must therefore be kept from the start to be noted as Hard.
    game->match3.Notify(StartLevelEvent(1, 20, LevelType::Common, 1));
    game->match3.Notify(LevelLoseEvent());
    EXPECT_EQ(Match3Progress::Data().CurrentLevelData.CurrentLevelDifficulty, LevelDifficulty::Hard);
}

TEST_F(WholeGame, CoinsAreSoldAtHomeAndInLevels) {
    // Serves for the tab at home and for the window in levels, which name their buttons alike. The
    // second press goes to whatever window the purchase has brought up.
    const auto buy = [this](const BaseFrame* bank) {
        bank->Object().FindDescendant("buyButton")->Get<Engine::Button>()->Press();
        Play(4);
        game->ui.Windows->Served()->Object().FindDescendant("continueButton")->Get<Engine::Button>()->Press();
        Play(0.5);
    };
    const int coins = game->currencies.GetHardCurrency();
    Screen().OnCoinsPressed.Raise();
    Play(1);
    EXPECT_EQ(game->ui.Tabs->Served()->Type(), "BankScreen");
    buy(game->ui.Tabs->Served());
    const int more = game->currencies.GetHardCurrency();
    EXPECT_GT(more, coins);
    game->ui.Windows->Hide();
    game->ui.Tabs->ShowTab("MetaScreen", true);

    game->states.SwitchToState(GameState::Match3);
    Play(3);
    Puzzle::Match3::ContentRepository assets;
    Puzzle::Match3::LanguageSource texts;
    // Builds the bank in the way levels get their windows, through the factory's interface, so the
    // purchase goes by way of match3 and not of the screens of home.
    Puzzle::Match3::Match3UIWindowFactory ofLevels(app.scenes.Add("Level"), game->match3, assets, texts);
    Puzzle::Match3::IUIWindowFactory& windows = ofLevels;
    auto* bank = windows.Construct<Puzzle::Match3::IBankWindowControl>("BankWindow");
    bool isBack = false;
    bank->Setup(nullptr, [&] { isBack = true; });
    bank->Show();
    Play(0.5);
    buy(game->ui.Windows->Served());
    EXPECT_GT(game->currencies.GetHardCurrency(), more);
    // Buying leaves the bank open, so that the player can buy again. The callback that leads back
    // to the level waits for the closeButton.
    EXPECT_FALSE(isBack);
    game->ui.Windows->Served()->Object().FindDescendant("closeButton")->Get<Engine::Button>()->Press();
    Play(1);
    EXPECT_TRUE(isBack);
    const int all = game->currencies.GetHardCurrency();
    game.reset();
    Open();
    EXPECT_EQ(game->currencies.GetHardCurrency(), all);
}

TEST_F(WholeGame, ANewBoosterFliesToTheButtonOfTheNextLevel) {
    // Goes into a level and home again, and returns the window about a new booster, or null if the
    // way home did not bring it up.
    const auto come = [this] {
        for (const GameState state : {GameState::Match3, GameState::Design}) {
            game->states.SwitchToState(state);
            Play(3);
        }
        return game->ui.FindActiveFrame("UnlockBoosterWindow");
    };
    const auto accept = [this] {
        game->ui.Windows->Served()->Object().FindDescendant("acceptButton")->Get<Engine::Button>()->Press();
        Play(0.5);
    };
    game->progress.SetLevelNumber(5);
    EXPECT_FALSE(come()) << "only right after the level that introduces it";
    // Number 4 brings the window and number 5 does not, so the current number has to match
    // exactly; having passed it is not enough.
    game->progress.SetLevelNumber(4);
    const int trowels = game->boosters.GetInGameBoosterCount(InGameBoosterType::Single);
    ASSERT_TRUE(come());
    accept();
    EXPECT_TRUE(game->ui.FindActiveFrame("UnlockBoosterRewardWindow"));
    // While the booster flies, the chain of rewards must count as running, and three seconds later
    // it must be over.
    EXPECT_TRUE(game->CurrentHome->IsRewardsChainShowing());
    Play(3);
    EXPECT_FALSE(game->CurrentHome->IsRewardsChainShowing());
    EXPECT_EQ(game->boosters.GetInGameBoosterCount(InGameBoosterType::Single), trowels) << "he had them already";
    // The number is still 4, so the window stays away because it has been shown, not because the
    // level is wrong.
    EXPECT_FALSE(come()) << "once";

    game->progress.SetLevelNumber(19);
    ASSERT_TRUE(come());
    // Home is entered again while the window is open. The button must still lead on, though the
    // room that was there when the window opened has been replaced.
    game->states.SwitchToState(GameState::Design); // another room takes the place of this one
    Play(3);
    accept();
    EXPECT_TRUE(game->ui.FindActiveFrame("UnlockBoosterRewardWindow"));
}

// Follows the sum of coins: the first touch gives 1, three touches at the same moment give 1 more,
// and of nine touches a second apart just three still pay. That makes 1 + 1 + 3 = 5, the whole
// supply of this object.
TEST_F(WholeGame, ThingsInTheRoomGiveTheirCoinsOneByOne) {
    auto& room = *app.scenes.Find<RoomManager>()->CurrentRoom();
    RoomObject& sofa = *room.GetRoomSlot(5).GetActiveObject();
    const int coins = game->currencies.GetHardCurrency();
    room.RoomObjectClicked.Raise(sofa);
    Play(0.1);
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 1);
    // No time passes between these touches, so they fall into the pause that follows a coin.
    for (int touch = 0; touch < 3; ++touch) room.RoomObjectClicked.Raise(sofa);
    Play(2);
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 2) << "touches right after a coin count as one";
    for (int touch = 0; touch < 9; ++touch) {
        room.RoomObjectClicked.Raise(sofa);
        Play(1);
    }
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 5) << "nothing is left in it";
}

TEST_F(WholeGame, WhatSwaysGoesOnAfterATouch) {
    constexpr int plant = 10;
    auto& rooms = *app.scenes.Find<RoomManager>();
    // Puts the object in place without a quest and gives it two seconds to appear, so that the
    // touch meets it at rest.
    rooms.BuyRoomSlot(plant, 1);
    Play(2);
    RoomObject& object = *rooms.CurrentRoom()->GetRoomSlot(plant).GetActiveObject();
    rooms.CurrentRoom()->RoomObjectClicked.Raise(object);
    Play(2);
    // The touch may play an animation of its own. After two seconds the idle one must be running
    // again, or the object would stand still from then on.
    EXPECT_TRUE(object.Animations().IsPlayingAnimation(AnimationModule::IdleAnimation));
}

TEST_F(WholeGame, WhoHasNoLivesIsSoldSomeAsSoonAsHeWantsToPlay) {
    game->progress.SetLevelNumber(20);
    game->currencies.AddHardCurrency(5000, ExpenseType::Free, "test");
    while (game->lives.CurrentLivesCount() > 0) game->lives.DecrementLivesCount();
    // Starts from the open briefing. The bomb chosen in an earlier try must be forgotten by then,
    // so it is checked first and chosen again afterwards.
    const auto play = [this] {
        auto* briefing = dynamic_cast<LevelBriefingWindow*>(game->ui.Windows->Served());
        ASSERT_TRUE(briefing);
        EXPECT_FALSE(game->boosters.IsSelected(StartBoosterType::Bomb)) << "he chooses anew each time";
        game->boosters.SelectStartBooster(StartBoosterType::Bomb, true);
        briefing->OnPlayPressed.Raise();
        Play(1);
    };
    Screen().OnLevelPressed.Raise();
    Play(1);
    const int coins = game->currencies.GetHardCurrency();
    // Closing the window of lives and refilling must both lead back to the briefing, because the
    // next play() begins there. The lives are still 0 right after the press; the refill arrives
    // during the four seconds that follow.
    for (const char* button : {"closeButton", "Refill"}) {
        play();
        ASSERT_TRUE(game->ui.FindActiveFrame("LivesWindow"));
        game->ui.Windows->Served()->Object().FindDescendant(button)->Get<Engine::Button>()->Press();
        EXPECT_EQ(game->lives.CurrentLivesCount(), 0) << "first he sees a heart fly";
        Play(4);
    }
    // The sum was read before both rounds, so closing the window must have been free and the
    // refill must have been charged once.
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins - game->data.LivesRefillCost);
    play();
    Play(2);
    EXPECT_EQ(game->states.State(), GameState::Match3);
}

TEST_F(WholeGame, WhoBuysCoinsForABoosterComesBackToIt) {
    // Touches the place on the screen instead of pressing the button by a call, so the button must
    // be found at a place where a finger can reach it. The tap runs as a routine over several
    // frames, for which Play gives the time.
    const auto tap = [this](const char* name) {
        const auto* object = game->ui.Windows->Served()->Object().FindDescendant(name);
        const auto place = object ? Engine::Hand::PlaceOf(*object) : std::nullopt;
        ASSERT_TRUE(place) << name;
        app.scenes.routines.Start([place] { return Engine::Hand::Tap(*place); });
        Play(1);
    };
    const auto tapBooster = [&](StartBoosterType type) {
        for (auto* item : game->ui.Windows->Served()->Object().GetAllBelow<Puzzle::Match3::BoosterItemView>())
            if (item->BoosterType() == type) item->Object().SetName("wanted");
        tap("wanted");
    };
    game->progress.SetLevelNumber(30);
    // Uses up the bombs by choosing one and taking it for a level until none is left. With the
    // coins spent as well, the bomb can be had just by way of the bank.
    while (game->boosters.GetStartBoostersCount(StartBoosterType::Bomb) > 0) {
        game->boosters.SelectStartBooster(StartBoosterType::Bomb, true);
        game->boosters.TakeBoostersToSpawn();
    }
    game->currencies.TrySpendHardCurrency(game->currencies.GetHardCurrency(), "test");
    Play(3); // something new is shown to him first
    Screen().OnLevelPressed.Raise();
    Play(1);
    tapBooster(StartBoosterType::Rocket);
    tapBooster(StartBoosterType::Bomb);
    // In the first round the player leaves the bank without buying, in the second he buys. Both
    // must end at the briefing he came from.
    for (const bool buysCoins : {false, true}) {
        tap("buyButton");
        ASSERT_TRUE(game->ui.FindActiveFrame("BankScreen"));
        if (buysCoins) {
            tap("buyButton");
            Play(3);
            tap("continueButton");
        }
        // After a purchase the bank may have gone by itself, so it is closed just when it is still
        // there.
        if (game->ui.FindActiveFrame("BankScreen")) tap("closeButton");
        ASSERT_TRUE(game->ui.FindActiveFrame("LevelBriefingWindow"));
    }
    // The same button that led to the bank twice now finds enough coins and buys the booster.
    tap("buyButton");
    EXPECT_GT(game->boosters.GetStartBoostersCount(StartBoosterType::Bomb), 0);
    EXPECT_TRUE(game->boosters.IsSelected(StartBoosterType::Rocket)) << "he had chosen it before";

    game->ui.Windows->Hide();
    Screen().OnLevelPressed.Raise();
    Play(1);
    // The choice of the rocket outlasts the way through the bank, but not the closing of the
    // briefing.
    EXPECT_FALSE(game->boosters.IsSelected(StartBoosterType::Rocket));
}

// Opens the briefing twice at the level that unlocks the choice of boosters. The hint may be
// visible the first time alone, and closing the window then counts as the end of the tutorial:
// ends is 1 at first and 0 afterwards.
TEST_F(WholeGame, ThePlayerLearnsWhereBoostersAreChosen) {
    game->progress.SetLevelNumber(BaseDataConfig::Instance()->LevelThatActivatesBoostersSelection);
    for (const bool isFirstTime : {true, false}) {
        Screen().OnLevelPressed.Raise();
        Play(1);
        auto* window = dynamic_cast<LevelBriefingWindow*>(game->ui.Windows->Served());
        ASSERT_TRUE(window);
        int ends = 0;
        const auto end = window->OnBoosterTutorialFinish.Subscribe([&] { ++ends; });
        EXPECT_EQ(window->Object().FindDescendant("tutorial")->Get<StaticTooltip>()->Visible(), isFirstTime);
        // Two calls in one: the first pair of brackets fetches the action for the back button, the
        // second runs it.
        window->OnCloseRequestedByBackButton()();
        Play(1);
        EXPECT_EQ(ends, isFirstTime ? 1 : 0);
    }
}

TEST_F(WholeGame, ThePlayerIsLedToHisFirstBank) {
    game->meta.CompleteQuest(*game->meta.Quests().Current().at(0));
    const Tips& tips = game->ui.Screens->Find<MetaHudScreen>("MetaHudScreen")->Tutorial();
    const auto isMarked = [this] { return Screen().LevelButton().Object().FindChild("Robbery")->IsActive(); };
    // One level before the bank: neither the mark on the button nor the hint may show yet.
    game->progress.SetLevelNumber(52);
    Play(4); // the chain of the level's button breaks
    EXPECT_FALSE(isMarked() || tips.IsShown());
    game->progress.SetLevelNumber(53);
    // Enters home again as if the player came from a level, which saves playing one.
    game->CurrentHome->Enter(GameState::Match3);
    Play(5);
    EXPECT_EQ(Screen().State(), MetaScreenState::Robbery);
    EXPECT_TRUE(isMarked() && tips.IsShown());
    EXPECT_TRUE(game->CurrentHome->IsRewardsChainShowing()) << "all else waits until he has been there";

    Screen().OnLevelPressed.Raise();
    Play(1);
    EXPECT_TRUE(game->ui.FindActiveFrame("LevelBriefingRobbery"));
    game->ui.Windows->Hide();
    Play(1);
    EXPECT_FALSE(tips.IsShown()) << "he knows the way now";
    EXPECT_FALSE(game->CurrentHome->IsRewardsChainShowing());
    // The hint goes once the player has opened the briefing, but the mark on the button stays, as
    // the level is still to be played.
    EXPECT_TRUE(isMarked());
}

TEST_F(WholeGame, TheWindowOfALevelShowsTheWinStreak) {
    // Opens the briefing, counts the stages in which the named part is active, and closes it
    // again. IsActive adds 1 or 0, and inactive stages are searched too, so hidden ones cannot
    // slip out of the count.
    const auto count = [this](const char* part) {
        Screen().OnLevelPressed.Raise();
        Play(1);
        int shown = 0;
        for (const auto* stage :
             game->ui.Windows->Served()->Object().GetAllBelow<WinStreakStage>(Engine::Inactive::Too))
            shown += stage->Object().FindDescendant(part)->IsActive();
        game->ui.Windows->Hide();
        Play(0.5);
        return shown;
    };
    game->progress.SetLevelNumber(game->data.AnnounceLevelForWinStreak);
    // At the level of the announcement every stage must show its lock, so the count equals the
    // number of steps.
    EXPECT_EQ(count("Lock"), game->winStreak.StepCount()) << "it is announced";
    game->progress.SetLevelNumber(game->data.LevelThatActivatesWinstreakEvents);
    game->winStreak.GiveStreak(2);
    // With a streak of 2 exactly two stages count as reached, and no lock may be left. The streak
    // is then also the one thing named among the losses.
    EXPECT_EQ(count("Reached"), 2);
    EXPECT_EQ(count("Lock"), 0);
    EXPECT_EQ(game->match3.GetLosses().size(), 1u) << "it would be lost with the level";
}

TEST_F(WholeGame, OnlyWhoMayHaveAWinStreakSeesItFall) {
    for (const bool isOpen : {false, true}) {
        // Tests both sides of the limit: if the streak begins at level 30, the rounds use 29 and
        // 30, and the panel may appear in the second alone.
        game->progress.SetLevelNumber(game->data.LevelThatActivatesWinstreakEvents - (isOpen ? 0 : 1));
        // Both rounds get a window of their own, so a panel found there cannot stem from the round
        // before.
        auto& above = game->ui.Windows->Root().AddChild("Window").AddChild("Above");
        game->match3.RestartShown(above);
        EXPECT_EQ(above.GetBelow<WinStreakPanel>() != nullptr, isOpen);
    }
}

TEST_F(WholeGame, TheWinStreakFollowsWhenTheFlowerOfTheVictoryHasBloomed) {
    game->progress.SetLevelNumber(game->data.LevelThatActivatesWinstreakEvents + 1);
    game->winStreak.GiveStreak(1);
    Puzzle::Match3::ContentRepository assets;
    Puzzle::Match3::LanguageSource texts;
    Puzzle::Match3::Match3UIWindowFactory ofLevels(game->ui.Windows->Root(), game->match3, assets, texts);
    Puzzle::Match3::IUIWindowFactory& windows = ofLevels;
    auto& victory = *windows.Construct<Puzzle::Match3::IVictoryWindowControl>("VictoryPanel");
    victory.Setup(50, 1, nullptr, nullptr);
    victory.Show();
    // Searches below the window at every call, since the panel is added some time after the window
    // is shown.
    const auto isShown = [&] { return victory.Root()->GetBelow<WinStreakPanel>() != nullptr; };
    Play(0.5);
    EXPECT_FALSE(isShown());
    // Half a second has passed without the panel. With the scale at 0 the time of the game stands
    // still, so the rest of the wait has to run on unscaled time for the panel to come.
    app.clock.SetScale(0); // the game may be frozen
    Play(0.5);
    EXPECT_TRUE(isShown());
}

TEST_F(WholeGame, TheWindowsOfBoostersSayWhatTheDesignerHasWritten) {
    Puzzle::Match3::ContentRepository assets;
    Puzzle::Match3::LanguageSource texts;
    Puzzle::Match3::Match3UIWindowFactory ofLevels(game->ui.Windows->Root(), game->match3, assets, texts);
    Puzzle::Match3::IUIWindowFactory& windows = ofLevels;
    // The settings are handed out as const, so the cast is needed to give the bomb another title.
    // This has to happen before the offer is built and set up, which must take its title from here
    // and not from a fixed term.
    auto& settings =
        const_cast<BoosterSettings<StartBoosterType>&>(*game->boosters.Settings.Find(StartBoosterType::Bomb));
    settings.NameTerm = "booster_row_title";
    auto& offer = *windows.Construct<Puzzle::Match3::IBuyStartBoosterWindowControl>();
    offer.Setup(StartBoosterType::Bomb, nullptr, nullptr);
    // True if at least one text below the window, active or not, equals the translation of the
    // term. Translations are compared because the term itself is not what is shown.
    const auto says = [&](const std::string& term) {
        return std::ranges::any_of(offer.Root()->GetAllBelow<Engine::Text>(Engine::Inactive::Too),
                                   [&](auto* text) { return text->GetText() == Engine::Translate(term); });
    };
    EXPECT_TRUE(says(settings.NameTerm));
    EXPECT_TRUE(says(settings.DescriptionTerm));
}

TEST_F(WholeGame, WhoGoesOnFromALevelSeesWhatTheNextOneBrings) {
    game->progress.SetLevelNumber(game->data.LevelThatActivatesWinstreakEvents);
    auto& window = game->ui.Windows->Root().AddChild("Window");
    // The window is a bare object, so the panel of the streak and the label must be put there by
    // this call. It takes the difficulty as a number, hence the cast.
    game->match3.NextLevelShown(window, static_cast<int>(LevelDifficulty::SuperHard));
    EXPECT_TRUE(window.GetBelow<WinStreakPanel>());
    ASSERT_TRUE(window.GetBelow<LabelX2Control>());
    EXPECT_TRUE(window.FindDescendant("coinReward")->IsActive());
}

TEST_F(WholeGame, WhoGoesOnFromALevelLearnsWhereBoostersAreChosenToo) {
    std::vector<std::string> told;
    // Keeps the events of the booster tutorial alone, so that other reports sent meanwhile do not
    // disturb the comparison at the end.
    const auto listening = game->analytics.Sent.Subscribe([&](auto& name, auto&) {
        if (name.starts_with("level_boost")) told.push_back(name);
    });
    game->progress.SetLevelNumber(BaseDataConfig::Instance()->LevelThatActivatesBoostersSelection);
    auto& window = game->ui.Windows->Root().AddChild("Window");
    for (int opened = 0; opened < 2; ++opened) // again after that of a booster
        game->match3.NextLevelShown(window, static_cast<int>(LevelDifficulty::Simple));
    const auto hints = window.GetAllBelow<StaticTooltip>();
    // Two calls on the same window may leave just one hint. A second one would cover the first and
    // start the tutorial twice.
    ASSERT_EQ(hints.size(), 1u);
    Play(1);
    EXPECT_TRUE(hints[0]->Visible());
    // It is the hiding of the hint that has to report the end of the tutorial, as the window stays
    // open.
    hints[0]->Hide();
    Play(0.1);
    EXPECT_EQ(told, (std::vector<std::string>{"level_boost_tutorial_start", "level_boost_tutorial_finish"}));
}

TEST_F(WholeGame, AnAdMayFollowAVictory) {
    std::vector<std::string> told;
    const auto listening = game->analytics.Sent.Subscribe([&](auto& name, auto&) { told.push_back(name); });
    game->progress.SetLevelNumber(25);
    // Plays the way into a level, a victory worth 30 and the way home, and returns the object of
    // the ad, or null if none was shown.
    const auto win = [this] {
        game->states.SwitchToState(GameState::Match3);
        Play(3);
        game->match3.AwardCurrentLevelCompletionReward(0, 30);
        game->states.SwitchToState(GameState::Design);
        Play(4);
        return app.scenes.FindObject("LocalAd");
    };
    const int coins = game->currencies.GetHardCurrency();
    Engine::SceneObject* ad = win();
    ASSERT_TRUE(ad);
    // The counter keeps the sum from before the victory while the ad covers the screen; the reward
    // stays with LastRewardToPay until the ad is gone.
    EXPECT_EQ(ShownCoins(), coins);
    EXPECT_TRUE(game->match3.LastRewardToPay.IsToCome()) << "it flies when the player looks";
    Play(10);
    ad->FindDescendant("Close")->Get<Engine::Button>()->Press();
    Play(1);
    auto* rewards = game->ui.GetFrame("InterstitialRewardWindow");
    ASSERT_TRUE(rewards) << "he gets something for his time";
    // Ten touches, 0.7 seconds apart, carry the window of the reward to its end and leave time for
    // the reward that had to wait.
    for (int touch = 0; touch < 10; ++touch)
        rewards->Object().FindDescendant("Dim")->Get<Engine::Button>()->Press(), Play(0.7);
    EXPECT_FALSE(game->match3.LastRewardToPay.IsToCome());
    EXPECT_FALSE(win()) << "not each time";
    EXPECT_TRUE(std::ranges::count(told, "game_values_change"));
    // Two victories but one started ad: analytics must agree with the scene, where the second
    // victory showed none.
    EXPECT_EQ(std::ranges::count(told, "ad_inter_start"), 1);
}

// Announces the start and the victory without playing. Whatever the start takes from the lives,
// the victory must have given back.
TEST_F(WholeGame, WhoWinsALevelHasAsManyLivesAsBefore) {
    const int lives = game->lives.CurrentLivesCount();
    game->match3.Notify(Puzzle::Match3::StartLevelEvent(1, 20));
    game->match3.AwardCurrentLevelCompletionReward(0, 0);
    EXPECT_EQ(game->lives.CurrentLivesCount(), lives);
}

TEST_F(WholeGame, TwoVictoriesAndALossAreNoStreak) {
    // One above the level that opens the streak, so that the victories count from the first on.
    game->progress.SetLevelNumber(game->winStreak.ActivationLevel() + 1);
    for (int i = 0; i < 2; ++i) {
        game->match3.Notify(Puzzle::Match3::StartLevelEvent(1, 20));
        game->match3.AwardCurrentLevelCompletionReward(0, 0);
    }
    game.reset();
    Open();
    // Two victories make step 2, read after a restart. The loss then takes the streak back to 0
    // and not just one step down.
    EXPECT_EQ(game->winStreak.GetStepIndex(), 2) << "it lasts";
    game->match3.Notify(Puzzle::Match3::StartLevelEvent(1, 20));
    game->match3.Notify(Puzzle::Match3::LevelLoseEvent());
    EXPECT_EQ(game->winStreak.GetStepIndex(), 0);
}

TEST_F(WholeGame, TheSecondOfferOfMovesIsDearer) {
    game->currencies.AddHardCurrency(100000, ExpenseType::Free, "test");
    // Read before buying, since the purchase puts the next, dearer lot in place of this one. The
    // large sum given first keeps the purchase from failing for want of coins.
    const int first = game->match3.GetCurrentAdditionalStepsLot().Price;
    ASSERT_TRUE(game->match3.BuyCurrentAdditionalStepsLot());
    EXPECT_GT(game->match3.GetCurrentAdditionalStepsLot().Price, first);
}

} // namespace
} // namespace Dodi
