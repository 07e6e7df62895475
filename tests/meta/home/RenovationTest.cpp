/*
 * Plays the renovation of rooms from the list of tasks to the last room, and checks the content
 * that it needs. Most tests raise the events behind buttons or call the managers directly, then
 * run frames until windows, stars and animations have caught up, and compare the saved progress
 * with what the screen shows. The durations given to Play are therefore part of the checks:
 * several look at a moment in the middle of an animation. Unless a test changes it, the fixture
 * has already completed the first quest of the first room and the game is at home.
 */
#include "app/analytics/Analytics.h"
#include "app/economy/Currencies.h"
#include "app/features/FeaturesManager.h"
#include "app/features/Hooks.h"
#include "app/storage/StorageManager.h"
#include "engine/app/Log.h"
#include "engine/drawing/Texture.h"
#include "engine/input/Hand.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "meta/GameSounds.h"
#include "meta/crafts/SavedCrafts.h"
#include "meta/match3/Match3Progress.h"
#include "meta/quests/MetagameManager.h"
#include "meta/quests/QuestGraph.h"
#include "meta/quests/QuestTaskData.h"
#include "meta/screens/MetaButtons.h"
#include "rooms/config/RoomSoundSettings.h"
#include "rooms/config/RoomsData.h"
#include "rooms/locations/LocationsScreen.h"
#include "rooms/objects/AnimationModule.h"
#include "rooms/room/Room.h"
#include "rooms/room/RoomManager.h"
#include "rooms/room/RoomObject.h"
#include "rooms/room/RoomObjectSlot.h"
#include "rooms/save/RoomsState.h"
#include "sdk/sound/AudioSourceWrapper.h"
#include "tests/meta/home/WholeGame.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"
#include "ui/widgets/ScrollFocus.h"

#include <algorithm>

namespace Dodi {
namespace {

using testing::ElementsAre;

// All nine requests come before the next frame, so they compete with each other, and just one
// source whose name starts with "Voice" may exist afterwards.
TEST_F(WholeGame, OneVoiceSpeaksAtATime) {
    for (int object = 0; object < 9; ++object) game->sounds.PlayVoiceOver(&VoiceOverConfig::setup);
    app.RunFrame(0.01);
    EXPECT_EQ(std::ranges::count_if(app.scenes.FindAll<Modules::Sound::AudioSourceWrapper>(),
                                    [](const auto* sound) { return sound->Object().Name().starts_with("Voice"); }),
              1);
}

TEST_F(WholeGame, StarsPayForQuestsUntilTheRoomIsFinished) {
    ASSERT_EQ(game->states.State(), GameState::Design);
    game->progress.SetLevelNumber(2);
    // Leaves exactly one star, which the next task uses up. Two quests are completed then, because
    // the fixture has completed the first one without payment.
    game->currencies.TrySpendSoftCurrency(game->currencies.GetSoftCurrency() - 1);
    const RoomQuests& quests = game->meta.Quests();
    DoNextTask();
    EXPECT_EQ(quests.Completed().size(), 2u);
    EXPECT_EQ(game->currencies.GetSoftCurrency(), 0);

    OpenTasks()->QuestButtonClicked.Raise(*quests.Current().at(0));
    Play(0.5);
    EXPECT_EQ(quests.Completed().size(), 2u) << "without stars no quest may be done";
    ASSERT_TRUE(game->ui.Windows->Served());
    EXPECT_EQ(game->ui.Windows->Served()->Type(), "EarnStarsWindow");
    game->ui.Windows->Hide();

    game->currencies.AddSoftCurrency(100);
    const int coins = game->currencies.GetHardCurrency();
    while (!quests.Current().empty()) DoNextTask();
    EXPECT_GT(game->currencies.GetHardCurrency(), coins) << "the reward for the room must be paid at once";

    // Open completes the first quest by itself only if none is completed, so a finished room here
    // can come only from the save.
    game.reset();
    Open();
    EXPECT_TRUE(game->meta.Quests().IsRoomComplete()) << "the finished room must be in the save";
    EXPECT_EQ(Screen().State(), MetaScreenState::Complete) << "the button for the next room must be shown";
}

/// Feature that records the last change of the room.
struct RoomWatcher final : FeatureController, IRoomChangeHandler {
    struct Config final : RemoteConfigForControllerWithInstance<Config> {
        Config() { enable = true; }
    };
    explicit RoomWatcher(const Config& config) : FeatureController("RoomWatcher", config) {}

    std::tuple<RoomType, RoomType, bool> lastChange;
    void RoomChanged(RoomType from, RoomType to, bool isPreview) override { lastChange = {from, to, isPreview}; }

protected:
    void Activate(Outcome done) override { done(true); }
    void Deactivate(Outcome done, bool) override { done(false); }
};

TEST_F(WholeGame, FinishedRoomLeadsToTheNext) {
    static const RoomWatcher::Config config;
    auto& watcher = game->features.AddFeature<RoomWatcher>(config);
    watcher.TryActivate(Engine::Completion<>([] {}));
    const auto& sequence = game->meta.Rooms()[BranchType::Main].roomsSequence;
    const auto shownRoom = [this] { return app.scenes.Find<RoomManager>()->CurrentRoom()->Type; };
    std::vector<std::string> events;
    const auto connection = game->analytics.Sent.Subscribe([&](const std::string& event, const Engine::Json&) {
        // Placed objects are left out because they would mix with the steps of the room. The time
        // lapse is named separately, as its event lacks the prefix "room_".
        const bool isStep = event.starts_with("room_") && event != "room_object_placed";
        if (isStep || event == "timelapse_seen") events.push_back(event);
    });
    const auto finishing = game->meta.OnFinishRoomFlowComplete.Subscribe([&] { events.push_back("end"); });
    game->currencies.AddSoftCurrency(100);
    for (const RoomType room : sequence) {
        ASSERT_EQ(game->meta.CurrentRoomType(), room);
        EXPECT_EQ(shownRoom(), room);
        DoNextTask();
        const RoomQuests& quests = game->meta.Quests();
        // Completes quests directly until one is left, which saves the time of playing them all.
        // With 14 quests the calls stop at 13 completed. The last quest must go through
        // DoNextTask, so that the finale is played as for a player.
        for (const Quest& quest : quests.All())
            if (quests.Completed().size() + 1 < quests.All().size()) game->meta.CompleteQuest(quest);
        DoNextTask();
        FinishRoom();
        // Taking the events out leaves an empty list, so the check after the next room starts sees
        // only what came later. ElementsAre also checks their order.
        EXPECT_THAT(std::exchange(events, {}), ElementsAre("room_finish", "room_complete", "timelapse_seen", "end"));
        const bool isLast = room == sequence.back();
        ASSERT_EQ(Screen().State(), isLast ? MetaScreenState::CompleteComingSoon : MetaScreenState::Complete);
        if (isLast) break;
        Screen().OnNewPressed.Raise();
        Play(6);
        EXPECT_THAT(std::exchange(events, {}), ElementsAre("room_start"));
        EXPECT_EQ(watcher.lastChange, std::tuple(room, game->meta.CurrentRoomType(), false));
    }
    // After the last room there is no next one to start, so these buttons must open windows
    // instead. Each window is hidden before the next button is pressed.
    for (const auto& [pressed, window] : {std::pair(&Screen().OnGemsPressed, "EarnStarsWindow"),
                                          std::pair(&Screen().ComingSoonPressed, "ProjectComingSoonWindow")}) {
        pressed->Raise();
        Play(0.5);
        EXPECT_TRUE(game->ui.FindActiveFrame(window)) << window;
        game->ui.Windows->Hide();
    }
    // A preview changes only the room that is shown. The watcher must be told so by its last
    // value, while the current room of the game stays the last of the sequence.
    game->ui.Tabs->Find<LocationsScreen>("LocationsScreen")->PreviewRoomClicked.Raise(sequence.front());
    Play(5);
    EXPECT_EQ(shownRoom(), sequence.front());
    EXPECT_EQ(watcher.lastChange, std::tuple(sequence.back(), sequence.front(), true));
    EXPECT_FALSE(game->ui.Popups->Served()) << "the player must be able to look at the room for some time";
    // Waits up to 60 seconds for the popup that ends the preview, then closes it as the back
    // button would.
    for (int second = 0; second < 60 && !game->ui.Popups->Served(); ++second) Play(1);
    game->ui.Popups->Served()->OnCloseRequestedByBackButton()();
    Play(5);
    EXPECT_EQ(shownRoom(), sequence.back());
    EXPECT_EQ(game->meta.CurrentRoomType(), sequence.back()) << "a preview must not change the current room";
    // The return is reported as a change from the current room to itself, not from the previewed
    // room, and no longer as a preview.
    EXPECT_EQ(watcher.lastChange, std::tuple(sequence.back(), sequence.back(), false));
    const Quest& done = *game->meta.Quests().Completed().front();
    game->meta.UncompleteQuest(done);
    EXPECT_THAT(game->meta.Quests().Current(), testing::Contains(&done))
        << "a quest that developers reset must be open again";
}

TEST_F(WholeGame, CoinsOfAFinishedRoomFlyFromItsChest) {
    const RoomQuests& quests = game->meta.Quests();
    while (quests.Completed().size() + 1 < quests.All().size()) game->meta.CompleteQuest(*quests.Current().at(0));
    // As if the player had finished the craft for it
    game->storage.GetOrCreateItem<QuonStorage>().FinishedQuest = quests.Current().at(0)->Id();
    game->storage.MarkForSaving<QuonStorage>();
    const int coins = game->currencies.GetHardCurrency();
    // Leaving home and coming back makes the home screen take up the finished quest written to the
    // storage above, which completes the room.
    for (const GameState state : {GameState::Match3, GameState::Design}) {
        game->states.SwitchToState(state);
        Play(2);
    }
    EXPECT_TRUE(quests.IsRoomComplete());
    EXPECT_GT(game->currencies.GetHardCurrency(), coins);
    // The coins are already owned here, but the counter must keep the old number even when it is
    // refreshed, until FinishRoom opens the chest and they have flown.
    game->CurrentHome->Display().RefreshCounters(); // as features do
    EXPECT_EQ(ShownCoins(), coins);
    FinishRoom();
    EXPECT_EQ(ShownCoins(), game->currencies.GetHardCurrency());
}

TEST_F(WholeGame, RoomsContainAllObjectsOfTheirQuests) {
    auto& rooms = *app.scenes.Find<RoomManager>();
    for (const RoomType type : game->meta.Rooms()[BranchType::Main].roomsSequence) {
        game->meta.ChangeCurrentRoom(type);
        ASSERT_TRUE(rooms.Initialize(type, {}));
        const auto& quests = game->meta.Quests().All();
        EXPECT_GE(quests.size(), 10u);
        for (const Quest& quest : quests) {
            EXPECT_TRUE(app.languages.Find(quest.data->TextId)) << quest.Id();
            EXPECT_TRUE(app.content.Load<Engine::Sprite>(quest.data->IconRef.Address())) << quest.Id();
            // Looking up a slot or an object that the room lacks throws, so a wrong id in a quest
            // fails here with no further comparison.
            for (const auto& result : quest.data->QuestCompleteResults)
                EXPECT_NO_THROW(rooms.CurrentRoom()->GetRoomSlot(result.SlotId).GetObjectById(result.ObjectId));
        }
    }
}

TEST_F(WholeGame, MissingRoomIsReplacedByTheFirst) {
    game->storage.GetOrCreateItem<RoomsStorage>().roomsStates.CurrentRoomId = RoomType::Volcano;
    game->meta.Reload();
    EXPECT_EQ(game->meta.CurrentRoomType(), RoomType::LivingRoom21);
}

TEST_F(WholeGame, PaidQuestShowsNoPrice) {
    game->currencies.AddSoftCurrency(9);
    for (int i = 0; i < 4; ++i) game->meta.CompleteQuest(*game->meta.Quests().Current().at(0));
    const auto open = game->meta.Quests().Current();
    // Takes the most expensive open quest. It must cost more than one star, so that several stars
    // fly to the button and the price could wrongly come back between their landings.
    const Quest& next = **std::ranges::max_element(open, {}, &Quest::Price);
    ASSERT_GT(next.Price, 1);
    TasksWindow* window = OpenTasks();
    const auto* button = window->Object().FindDescendant(next.Id())->FindChild("Button");
    window->QuestButtonClicked.Raise(next);
    Play(0.9); // until all stars have landed
    EXPECT_EQ(button->LocalScale(), Base::Vector3::Zero);
}

// Follows the list in three steps. Half a second after opening it still shows the finished quest,
// 2.4 seconds later the new ones have replaced it, and only after another half second does the
// window accept touches.
TEST_F(WholeGame, FinishedQuestsLeaveTheListBeforeNewOnesAppear) {
    DoNextTask();
    TasksWindow& window = *OpenTasks();
    const auto isListed = [&](const char* task) { return window.Object().FindDescendant(task) != nullptr; };
    const auto& group = *window.Object().Get<Engine::CanvasGroup>();
    EXPECT_TRUE(isListed("LivingRoom21.Clean"));
    EXPECT_FALSE(isListed("LivingRoom21.Walls") || group.IsInteractable());
    Play(2.4);
    EXPECT_FALSE(isListed("LivingRoom21.Clean") || group.IsInteractable());
    EXPECT_TRUE(isListed("LivingRoom21.Walls") && isListed("LivingRoom21.Floor"));
    Play(0.5);
    EXPECT_TRUE(group.IsInteractable());

    EXPECT_TRUE(window.PlayProgressAnimation(14, 14, 0.1f).Exists());
    Play(0.2);
    EXPECT_FALSE(window.PlayProgressAnimation(1, 14, 0.1f).Exists())
        << "from a full bar to a new one there must be no animation";
}

TEST_F(WholeGame, NewQuestsAppearWhenThePanelHasSpaceForThem) {
    DoNextTask();
    const auto& list = *OpenTasks()->Object().FindDescendant("Viewport");
    // A row may already be in the list while it is transparent, and then its position doesn't
    // matter. A row without a group has no transparency of its own and counts as seen.
    const auto isSeen = [](const QuestTaskView* row) {
        const auto* group = row->Object().Get<Engine::CanvasGroup>();
        return !group || group->Alpha() > 0;
    };
    for (int frame = 0; frame < 150; ++frame) {
        app.RunFrame(1.0 / 60);
        for (const auto* row : list.GetAllBelow<QuestTaskView>()) {
            // The bounds of the row are converted to the coordinates of the viewport before they
            // are compared. A visible row may stick out by less than 9 units: with a lower edge at
            // -400, its bottom must stay above -409. All 150 frames, 2.5 seconds, are checked.
            const float bottom = TransformBoundsTo(*row->Object().Rectangle(), *list.Rectangle()).y;
            ASSERT_TRUE(!isSeen(row) || bottom > list.Rectangle()->OwnRect().y - 9) << row->Object().Name();
        }
    }
    EXPECT_EQ(list.GetAllBelow<QuestTaskView>().size(), 2u);
}

TEST_F(WholeGame, EachQuestAddsAnObjectWithASound) {
    const auto* tasks = QuestTaskDataConfig::Instance();
    for (const RoomPrefab& room : game->meta.Rooms()[BranchType::Main].rooms) {
        const auto roomTemplate = app.content.Load<Room>(room.assetReferenceRoom.Address());
        // Inactive objects are included, since a template may hold slots and objects that are
        // switched off until they are bought.
        const auto slots = roomTemplate->Object().GetAllBelow<RoomObjectSlot>(Engine::Inactive::Too);
        const auto graph = app.content.Load<QuestGraph>(room.questGraph);
        for (const QuestNode* node : graph->GetQuestNodes()) {
            const std::string& id = node->QuestId;
            const QuestTaskData* task = tasks->GetItem(id);
            ASSERT_TRUE(task) << id;
            // A translation equal to its own key counts as missing.
            EXPECT_NE(Engine::Translate(task->TextId), task->TextId);
            for (const auto& [type, slotId, objectId] : task->QuestCompleteResults) {
                const auto slot = std::ranges::find(slots, slotId, &RoomObjectSlot::AnalyticsId);
                ASSERT_NE(slot, slots.end()) << id << " names the slot " << slotId;
                const auto objects = (*slot)->Object().GetAllBelow<RoomObject>(Engine::Inactive::Too);
                EXPECT_TRUE(std::ranges::find(objects, objectId, &RoomObject::Id) != objects.end()) << id;
                EXPECT_NE(roomTemplate->SoundSettings()->GetSound(slotId, objectId, RoomSoundType::Appear), "") << id;
            }
        }
    }
}

// The sofa has five coins. The first tap brings one, three taps without a frame between them bring
// one more, and of the nine slow taps three bring the rest: 1 + 1 + 3 = 5. The other six must
// bring nothing.
TEST_F(WholeGame, TouchedObjectsGiveTheirCoinsOneByOne) {
    auto& room = *app.scenes.Find<RoomManager>()->CurrentRoom();
    RoomObject& sofa = *room.GetRoomSlot(5).GetActiveObject();
    const int coins = game->currencies.GetHardCurrency();
    room.RoomObjectClicked.Raise(sofa);
    Play(0.1);
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 1);
    for (int touch = 0; touch < 3; ++touch) room.RoomObjectClicked.Raise(sofa);
    Play(2);
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 2) << "taps right after a coin must bring nothing";
    for (int touch = 0; touch < 9; ++touch) {
        room.RoomObjectClicked.Raise(sofa);
        Play(1);
    }
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 5) << "after its last coin the object must bring nothing";
}

// A touch plays its own animation on the object; two seconds later the idle one must be running
// again, or the plant would stand still.
TEST_F(WholeGame, SwayingObjectsContinueAfterATouch) {
    constexpr int plant = 10;
    auto& rooms = *app.scenes.Find<RoomManager>();
    rooms.BuyRoomSlot(plant, 1);
    Play(2);
    RoomObject& object = *rooms.CurrentRoom()->GetRoomSlot(plant).GetActiveObject();
    rooms.CurrentRoom()->RoomObjectClicked.Raise(object);
    Play(2);
    EXPECT_TRUE(object.Animations().IsPlayingAnimation(AnimationModule::IdleAnimation));
}

TEST_F(WholeGame, QuickTapsStartAQuest) {
    Engine::Hand hand;
    hand.Follow("press TasksButton press LivingRoom21.Clean/Button", "a quick finger");
    while (hand.IsBusy()) app.RunFrame(0.05);
    EXPECT_EQ(hand.Error(), "");
    Play(0.1);
    // Only a tenth of a second has passed since the taps, so the quest is started but not yet
    // completed.
    EXPECT_EQ(game->meta.Quests().StatusOf(*game->meta.Quests().Find("LivingRoom21.Clean")), QuestStatus::Started);
}

TEST_F(WholeGame, TasksButtonCountsAvailableStars) {
    game->currencies.TrySpendSoftCurrency(game->currencies.GetSoftCurrency());
    const MetaScreenTasksButton& button = Screen().TasksButton();
    const auto& badge = *button.Object().FindDescendant("Badge");
    EXPECT_FALSE(badge.IsActive());
    // The star is added with false as second argument, and the badge must show it after a refresh
    // even though it hasn't landed.
    game->currencies.AddSoftCurrency(1, false);
    game->CurrentHome->Display().RefreshCounters();
    EXPECT_TRUE(badge.IsActive()) << "the badge must count a star that is still flying";

    game->currencies.AddSoftCurrency(20);
    const auto number = [&] { return badge.GetBelow<Engine::Text>()->GetText(); };
    const auto tasks = [&] { return std::to_string(game->meta.GetQuestsCountReadyToComplete()); };
    const std::string before = number();
    OpenTasks()->QuestButtonClicked.Raise(*game->meta.Quests().Find("LivingRoom21.Clean"));
    // Runs for at most 200 steps of 0.05 seconds, which is 10 seconds. Until the button starts to
    // fill, a refresh must not give away the new number, although the quest may already be
    // completed.
    for (int frame = 0; frame < 200 && !button.IsFilling(); ++frame, Play(0.05)) {
        game->CurrentHome->Display().RefreshCounters();
        if (!button.IsFilling()) ASSERT_EQ(number(), before) << frame;
    }
    EXPECT_NE(tasks(), before);
    EXPECT_EQ(number(), tasks());
}

TEST_F(WholeGame, FinishedBoxClosesAndLeavesItsObjectVisible) {
    game->currencies.AddSoftCurrency(9);
    const Quest& plant = *game->meta.Quests().Find("LivingRoom21.Plant");
    OpenTasks()->QuestButtonClicked.Raise(plant);
    Play(4);
    // The cast to a reference throws if another kind of window is served, so the test can't go on
    // with the wrong one.
    dynamic_cast<TutorialWindow&>(*game->ui.Tutorials->Served()).Skip().Clicked.Raise();
    EXPECT_EQ(game->meta.Quests().StatusOf(plant), QuestStatus::Completed);
    // The box is skipped, yet the interface must stay hidden for a full second, 20 frames of 0.05,
    // so that nothing covers the new object.
    for (int frame = 0; frame < 20; ++frame, app.RunFrame(0.05)) ASSERT_FALSE(game->ui.IsShown()) << frame;
    Play(5);
    EXPECT_TRUE(game->ui.IsShown());
}

TEST_F(WholeGame, PlayerWithoutStarsIsSentToALevel) {
    while (game->meta.Quests().Completed().size() < 3) DoNextTask();
    game->progress.SetLevelNumber(2);
    const Quest& picture = *game->meta.Quests().Find("LivingRoom21.Picture");
    game->currencies.AddSoftCurrency(picture.Price);
    ASSERT_TRUE(game->meta.TryStartQuest(picture)); // as if the game had ended after the start of this quest
    game->currencies.TrySpendSoftCurrency(game->currencies.GetSoftCurrency());
    const auto current = game->meta.Quests().Current();
    // The started quest is already paid for, so it could go on without stars. Another one is
    // needed to run into the lack of them.
    const auto otherQuest = std::ranges::find_if(current, [&](auto* quest) { return quest->Id() != picture.Id(); });
    OpenTasks()->QuestButtonClicked.Raise(**otherQuest);
    Play(0.5);
    EXPECT_TRUE(game->ui.FindActiveFrame("EarnStarsWindow"));
}

TEST_F(WholeGame, OffersWaitUntilThePlayerHasSeenHowToEarnStars) {
    game->progress.SetLevelNumber(2);
    game->currencies.TrySpendSoftCurrency(game->currencies.GetSoftCurrency());
    OpenTasks()->QuestButtonClicked.Raise(*game->meta.Quests().Current().at(0));
    Play(0.5);
    int offers = 0;
    // Offers are counted by the text that the game writes to its log when it enters this state.
    const auto offering = Engine::Log::Written().Subscribe(
        [&](auto, const std::string& text, auto&) { offers += text == "ExtraEnterMetaAfterEverythingState"; });
    game->ui.Windows->Show("ProjectComingSoonWindow", ShowingQueueType::OutOfQueue);
    Play(0.5);
    EXPECT_EQ(offers, 0) << "the window is only covered, and will return";
    // The first Hide closes the window on top, and the window about stars returns. The second
    // closes that one too, and only then may the offers come, exactly once.
    for (int window = 0; window < 2; ++window) {
        game->ui.Windows->Hide();
        Play(0.5);
    }
    EXPECT_EQ(offers, 1);
}

} // namespace
} // namespace Dodi
