/*
 * Plays levels and moves the clock to check three events: a cascade whose steps fill with pieces
 * from won levels, pinatas that fill with candies for wins, and extra moves earned by a series of
 * wins. A typical test brings the player home, changes the config, the save or the date, plays a
 * level or reports its course by hand, and then compares windows, buttons, coins and saved
 * progress. References to saves and configs reach into the running game, so writing through them
 * creates a state without playing up to it.
 */
#include "app/configs/GameConfigs.h"
#include "app/economy/Currencies.h"
#include "app/economy/MultiplierManager.h"
#include "app/features/Hooks.h"
#include "app/storage/StorageManager.h"
#include "engine/drawing/Sprite.h"
#include "engine/input/Hand.h"
#include "engine/input/Input.h"
#include "engine/ui/Image.h"
#include "features/cascade/CascadeEventController.h"
#include "features/cascade/CascadeWindows.h"
#include "features/missionbonus/MissionBonusController.h"
#include "features/missionbonus/MissionBonusWindow.h"
#include "features/pinata/PinataController.h"
#include "features/pinata/PinataWindows.h"
#include "match3/screen/windows/LossesPlate.h"
#include "meta/home/Home.h"
#include "meta/home/LevelStart.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/Match3Progress.h"
#include "meta/quests/MetagameManager.h"
#include "meta/screens/LevelWindows.h"
#include "meta/screens/MetaButtons.h"
#include "meta/screens/MetaScreen.h"
#include "sdk/notifications/NotificationManager.h"
#include "tests/features/GameWithFeatures.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardView.h"
#include "ui/rewards/RewardsWindow.h"
#include "ui/states/GameStateManager.h"

using namespace Dodi;

namespace {

/// Player who has unlocked all events, on a Tuesday morning.
struct CollectingEvents : GameWithFeatures {
    CollectingEvents() : GameWithFeatures({"CascadeEventControllerConfig", "PinataConfig", "MissionBonusConfig"}) {
        // Offsets in days count from this hour. After 2.5 days it is Thursday 21:00, when the next
        // cascade event can begin; after 2.25 days it is Thursday 15:00, which lies between two
        // events.
        SetClock(Base::DateTime(2026, 12, 22, 9));
        game->progress.SetLevelNumber(70);
    }

    /// Plays a level with this number of event pieces, and comes home.
    void Collect(int pieces, bool isWon = true, double secondsAtHome = 12) {
        // The pieces are reported from the callback, so they belong to the level being played and
        // count or are lost with its result.
        PlayLevel(isWon, [&] {
            for (int i = 0; i < pieces; ++i) game->match3.Notify(Puzzle::Match3::CellObjectEventAffectedEvent(nullptr));
        });
        GoHome(secondsAtHome);
        // A stay of one second or less leaves the windows open, for tests that want to look at
        // them.
        if (secondsAtHome > 1) CloseWindows();
    }
    /// Enters a level. Other levels can then be played with PlayLevel(), without coming home.
    void EnterLevel() {
        game->states.SwitchToState(GameState::Match3);
        Play(3);
    }
    void LeaveLevel() {
        // Goes through the state manager, as the counterpart of EnterLevel(). GoHome() enters the
        // home directly instead and suits levels that were played without EnterLevel().
        game->states.SwitchToState(GameState::Design);
        Play(12);
    }
    void GoHome(double seconds = 12) {
        game->CurrentHome->Enter(GameState::Match3);
        Play(seconds);
    }
};

TEST_F(CollectingEvents, PiecesOfWonLevelsFillSteps) {
    ComeHome();
    CloseWindows();
    auto& save = Save<CascadeEventStorage>();
    ASSERT_EQ(save.CascadeEventId, "strawberries");
    ASSERT_EQ(game->match3.GetEventObjects().size(), 1u);

    Collect(10, false);
    EXPECT_EQ(save.CascadeEventCurrentStepProgress, 0) << "pieces of a lost level must not count";
    const auto collect = [this](int pieces) {
        for (int i = 0; i < pieces; ++i) game->match3.Notify(Puzzle::Match3::CellObjectEventAffectedEvent(nullptr));
    };
    // The level is reported step by step here, because PlayLevel() gives no chance to add pieces
    // between the prediction of the reward and its payment. The 7 pieces before and the 3 after
    // the prediction must both count, which makes 10.
    game->match3.Notify(Puzzle::Match3::StartLevelEvent(1, 20));
    collect(7);
    game->match3.PredictCurrentLevelCompletionReward(0, 0);
    collect(3); // found while the victory is celebrated
    game->match3.AwardCurrentLevelCompletionReward(0, 0);
    GoHome();
    CloseWindows();
    EXPECT_EQ(save.CascadeEventCurrentStepProgress, 10);
    const int coins = game->currencies.GetHardCurrency();
    // The total rises from 10 to 50 and fills two steps at once, hence the window for multiple
    // rewards. Steps 0 and 1 take 45 pieces together, so 5 remain for step 2. One second at home
    // keeps Collect() from closing the window.
    Collect(40, true, 1);
    Play(20);
    EXPECT_TRUE(Window<RewardsWindow>("CascadeMultipleRewardWindow"));
    EXPECT_FALSE(game->ui.UiInput->IsLockAllInput())
        << "the input must not be locked while the window waits for a touch";
    EXPECT_TRUE(save.CascadeEventAppliedRewardSteps.empty()) << "the reward must not be paid before it is taken";
    // Leaves the reward untaken and plays on, to see that it is offered again instead of being
    // lost or paid silently.
    EnterLevel();
    LeaveLevel();
    EXPECT_TRUE(Window<RewardsWindow>("CascadeMultipleRewardWindow"))
        << "the window must return when the player comes home";
    Touch("Dim");
    Play(5);
    CloseWindows();
    EXPECT_EQ(save.CascadeEventCurrentStep, 2);
    EXPECT_EQ(save.CascadeEventCurrentStepProgress, 5);
    EXPECT_EQ(save.CascadeEventAppliedRewardSteps, (std::vector{0, 1}));
    EXPECT_EQ(save.TotalProgress, 50) << "each piece must count once";
    EXPECT_GT(game->currencies.GetHardCurrency(), coins);
}

TEST_F(CollectingEvents, StepsCanHaveTheirOwnLook) {
    auto& config = Changeable<CascadeEventControllerConfig>();
    const std::string chest = "features/dailyreward/ChestWood";
    // Changed before the player comes home, so that the event is shown with this look from the
    // start.
    config.cascadeEventsConfigs[0].steps[0].PackRewardInfo.PackRewardViewId = chest; // the step has nothing but coins
    config.cascadeLoseRewardOutOfMovesBubbleRef = "match3/parts/LossPrize";
    ComeHome();
    CloseWindows();
    game->match3.Notify(Puzzle::Match3::StartLevelEvent(1, 20));
    for (int i = 0; i < 15; ++i) game->match3.Notify(Puzzle::Match3::CellObjectEventAffectedEvent(nullptr));
    // A copy of the window under the game's UI is enough to test the plate, without quitting a
    // real level.
    auto& quitWindow =
        Engine::Copy(*app.content.Load<Engine::SceneObject>("match3/QuitLevelWindow"), &game->ui.Object());
    auto& plate = *quitWindow.FindDescendant("Losses")->Get<Puzzle::Match3::LossesPlate>();
    // The plate is asked twice because the second warning must reuse or replace what the first one
    // made. Inactive objects are counted below as well, so hidden leftovers would be found, too.
    for (int warning = 0; warning < 2; ++warning) {
        EXPECT_TRUE(plate.Warn(game->match3));
        Play(1);
    }
    EXPECT_LE(plate.Object().GetAllBelow<Puzzle::Match3::LossItem>(Engine::Inactive::Too).size(), 2u);
    const auto bubbles = plate.Object().GetAllBelow<Puzzle::Match3::LossPrizeBubble>(Engine::Inactive::Too);
    EXPECT_EQ(bubbles.size(), 1u) << "there must be one bubble for the event";
    quitWindow.DestroyNow();

    // 15 pieces fill exactly the first step, so the window for a single reward is expected here.
    // It may follow other animations, which is why the loop waits for up to 10 seconds instead of
    // a fixed time.
    Collect(15, true, 1);
    for (int i = 0; i < 20 && !Window<RewardsWindow>("CascadeRewardWindow"); ++i) Play(0.5);
    auto* rewardWindow = Window<RewardsWindow>("CascadeRewardWindow");
    ASSERT_TRUE(rewardWindow);
    const RewardView* const reward = rewardWindow->Object().GetBelow<RewardView>();
    ASSERT_TRUE(reward);
    EXPECT_EQ(reward->Icon().GetSprite(), app.content.Load<Engine::Sprite>(chest));
}

TEST_F(CollectingEvents, WindowsMarkDoubledPieces) {
    ComeHome();
    CloseWindows();
    // Without an available play, the briefing would have no multiplier to touch.
    game->multiplier.IncreaseAvailablePlaysCount(1);
    StartLevel(*game);
    Play(1);
    auto* briefing = Window<LevelBriefingWindow>("LevelBriefingWindow");
    ASSERT_TRUE(briefing);
    Touch("multiplier");
    Play(1);
    EXPECT_EQ(briefing->Object().GetAllBelow<RewardView>().size(), 2u)
        << "there must be a picture for strawberries and one for candies";
}

TEST_F(CollectingEvents, UnpaidStepsArePaidWhileTheEventLasts) {
    for (const bool isOver : {false, true}) {
        ComeHome();
        auto& save = Save<CascadeEventStorage>();
        // Step 1 with an empty list of paid steps means that step 0 was filled but its reward
        // never arrived.
        save.CascadeEventCurrentStep = 1;
        save.CascadeEventAppliedRewardSteps.clear();
        game->storage.MarkForSaving<CascadeEventStorage>();
        // The change must be stored before Open(), since the reopened game is the one that has to
        // notice the unpaid step.
        game->storage.Save();
        const int coins = game->currencies.GetHardCurrency();
        if (isOver) PassDays(10);
        Open();
        // The first step is worth 50 coins. After 10 days the event is over and the same gap in
        // the save pays nothing.
        EXPECT_EQ(game->currencies.GetHardCurrency(), coins + (isOver ? 0 : 50));
    }
}

TEST_F(CollectingEvents, DamagedSaveIsRepaired) {
    // One number lies below the valid steps, the other is the largest int, where adding one more
    // step would overflow.
    for (const int step : {-5, 0x7fffffff}) {
        ComeHome();
        Save<CascadeEventStorage>().CascadeEventCurrentStep = step;
        game->storage.InvalidateCache();
        game->storage.Save();
        Open();
        // Progress is added on top of the damaged number, so the check covers counting with it as
        // well as loading it. A number that had wrapped around would be negative.
        Collect(10);
        EXPECT_GE(Save<CascadeEventStorage>().CascadeEventCurrentStep, 0);
    }
}

TEST_F(CollectingEvents, WindowsCloseWhenTheEventIsSwitchedOff) {
    ComeHome();
    CloseWindows();
    ASSERT_TRUE(TryTouch("CascadeControl"));
    Play(1);
    ASSERT_TRUE(Window<CascadeEventStartWindow>("CascadeEventStartWindow"));
    // The start window is still open at this moment, so the feature has to take its own window
    // down when it goes.
    game->features.FindFeature<CascadeEventController>()->TryDeactivate({}, true);
    Play(1);
    EXPECT_FALSE(game->ui.Windows->Served());
}

TEST_F(CollectingEvents, SwitchedOffFeatureBeginsNoOtherEvent) {
    ComeHome();
    CloseWindows();
    auto& save = Save<CascadeEventStorage>();
    // With a step behind the player, the button opens the window of the running event instead of
    // the start window.
    save.CascadeEventCurrentStep = 1;
    ASSERT_TRUE(TryTouch("CascadeControl"));
    Play(1);
    ASSERT_TRUE(Window<CascadeEventWindow>("CascadeEventWindow"));
    PassDays(2.5); // on Thursday evening, when the next event could begin
    game->features.FindFeature<CascadeEventController>()->TryDeactivate({}, true);
    Play(1);
    EXPECT_FALSE(game->ui.Windows->Served());
    // Closing the window of an event that is over would normally be the moment for the next one to
    // begin. A feature that is switched off must leave the old id in place.
    EXPECT_EQ(save.CascadeEventId, "strawberries");
}

TEST_F(CollectingEvents, EventContinuesForARunningLevel) {
    ComeHome();
    CloseWindows();
    auto& save = Save<CascadeEventStorage>();
    game->match3.Notify(Puzzle::Match3::StartLevelEvent(1, 20));
    // A loss is listed only once pieces have been found, so a level without pieces has nothing to
    // warn about.
    EXPECT_TRUE(game->match3.GetLosses().empty());
    game->match3.Notify(Puzzle::Match3::CellObjectEventAffectedEvent(nullptr));
    ASSERT_EQ(game->match3.GetLosses().size(), 1u);
    EXPECT_EQ(game->match3.GetLosses()[0].Amount, "1");
    EXPECT_FALSE(game->match3.GetLosses()[0].Prize);
    // The first step needs 15 pieces. With 14 saved, the single piece of this level would fill it,
    // so losing the level also means losing the prize.
    save.CascadeEventCurrentStepProgress = 14;
    EXPECT_TRUE(game->match3.GetLosses()[0].Prize)
        << "the loss must name the reward of the step that the pieces would fill";
    // Goes back to 0, so that the piece won below doesn't fill the step and bring a reward window.
    save.CascadeEventCurrentStepProgress = 0;
    EnterLevel();
    // The event's time runs out while the player is in the level. Its pieces must still appear in
    // the next attempts, because the player hasn't come home in between.
    PassDays(2.5);    // on Thursday evening
    PlayLevel(false); // the player loses, and tries again
    EXPECT_EQ(game->match3.GetEventObjects().size(), 1u);
    PlayLevel(true, [&] { game->match3.Notify(Puzzle::Match3::CellObjectEventAffectedEvent(nullptr)); });
    // Three levels were begun, and pieces were found in two of them. The piece of the level that
    // was never completed is left out, so the total is 1 and not 2.
    EXPECT_EQ(save.TotalProgress, 1);
    LeaveLevel();
    EXPECT_EQ(save.CascadeEventId, "flowers") << "the next event must begin after the player has seen the result";
    EXPECT_TRUE(Window<CascadeEventStartWindow>("CascadeEventStartWindow"));
    CloseWindows();
    EXPECT_TRUE(TryTouch("CascadeControl"));
    // Thursday 21:00 plus 6.7 days is 13:48 on the following Thursday.
    PassDays(6.7); // on Thursday afternoon, between two events
    CloseWindows();
    GoHome();
    CloseWindows();
    EXPECT_FALSE(TryTouch("CascadeControl"));
}

TEST_F(CollectingEvents, CascadeIsNotAnnouncedAfterItsEnd) {
    game->progress.SetLevelNumber(21);
    ComeHome();
    CloseWindows();
    ASSERT_TRUE(TryTouch("CascadeControl"));
    Play(1);
    CloseWindows();
    // The game stays open while the clock moves, so the button has to vanish without a restart or
    // another return home.
    PassDays(2.25); // on Thursday afternoon, between two events
    Play(3);
    EXPECT_FALSE(TryTouch("CascadeControl")) << "the button of an event that is over must disappear";
}

TEST_F(CollectingEvents, PinataIsNotAnnouncedAfterItsEnd) {
    game->progress.SetLevelNumber(24);
    ComeHome();
    CloseWindows();
    ASSERT_TRUE(TryTouch("PinataWidget"));
    Play(1);
    CloseWindows();
    // The pinata outlasts the cascade event of the same week, so this test waits until Friday
    // 9:00. The game isn't reopened here either.
    PassDays(3); // on Friday
    Play(3);
    EXPECT_FALSE(TryTouch("PinataWidget"));
}

TEST_F(CollectingEvents, RemindersFitTheEventOfThePlayer) {
    SetClock(Base::DateTime(2026, 12, 24, 18)); // on Thursday
    ComeHome();
    ASSERT_EQ(Save<CascadeEventStorage>().CascadeEventId, "flowers");
    const auto reminders = [this] {
        std::map<std::string, int> days; // by the ids of the reminders
        // The list is read between the pause and the resumption, since reminders are meant for the
        // time when the player is away. Calling this again gives the list for the current config
        // and progress.
        app.Pause();
        for (auto& reminder : Modules::General::SystemNotifications::Instance().Scheduled)
            if (reminder.notificationId.find(".event.key") != std::string::npos)
                days[reminder.notificationId] = reminder.fireDate.Day();
        app.Resume();
        return days;
    };
    // The numbers are days of December. From Thursday the 24th, the daily reminder comes on Friday
    // the 25th, that of the last day on Sunday the 27th, and the next event starts on Monday the
    // 28th.
    const std::pair<std::string, int> daily{"notification.daily.active.event.key0", 25};
    const std::pair<std::string, int> lastDay{"notification.last.day.event.key", 27};
    const std::string nextStart = "notification.start.event.key";
    EXPECT_THAT(reminders(), testing::UnorderedElementsAre(daily, lastDay, testing::Pair(nextStart, 28)));
    // Day 3 is Wednesday, which moves the next start from the 28th to the 30th. The two reminders
    // of the running event must keep their days.
    for (auto& event : Changeable<CascadeEventControllerConfig>().cascadeEventsConfigs) event.EventStartDayOfWeek = 3;
    EXPECT_THAT(reminders(), testing::UnorderedElementsAre(daily, lastDay, testing::Pair(nextStart, 30)))
        << "reminders of the running event must not depend on the start of the next one";
    // This score is large enough to fill the remaining steps, so there is nothing left to win in
    // the running event.
    game->features.FindFeature<CascadeEventController>()->AddScore_ByCheats(10'000);
    EXPECT_THAT(reminders(), testing::UnorderedElementsAre(testing::Pair(nextStart, 30)))
        << "players who have all prizes must only be reminded of the next event";
}

TEST_F(CollectingEvents, WindowOfALevelClosesWhenTheEventEnds) {
    ComeHome();
    CloseWindows();
    // A tenth of a second at home keeps Collect() from closing the windows. The one about the
    // level appears later, so the loop below looks for it for up to 10 seconds.
    Collect(10, true, 0.1);
    const auto isShown = [this] { return Window<BaseFrame>("CascadeLevelCompleteWindow") != nullptr; };
    for (int i = 0; i < 100 && !isShown(); ++i) Play(0.1);
    ASSERT_TRUE(isShown());
    // Ends the event at this moment by its saved end, without moving the clock, so nothing else
    // that depends on the date changes.
    Save<CascadeEventStorage>().CascadeEventEndsTime = game->now();
    game->CurrentHome->Enter(GameState::Design);
    Play(8);
    EXPECT_FALSE(isShown()) << "what the level has brought must disappear, as it covers the buttons";
}

TEST_F(CollectingEvents, HomeScreenGoesOnWhenAnEventEndsWithItsLastPieces) {
    ComeHome();
    CloseWindows();
    Collect(10, true, 0.1);
    // The object is kept and asked directly later, because a button that is hidden can't be found
    // by touching it.
    const auto* button = game->ui.Object().FindDescendant("CascadeControl(Clone)");
    ASSERT_TRUE(button && button->IsActive());
    int droppedCompletions = 0;
    const auto listening = Engine::Log::Written().Subscribe([&](auto, const std::string& text, auto&) {
        // Adds 1 for a log line that begins this way and 0 otherwise. Such a line means that
        // something was waiting for an end that was never reported, which would hold up the rest
        // of the home screen.
        droppedCompletions += text.starts_with("A Completion was destroyed");
    });
    // The date changes while the pieces of the level are still being shown, so the end of the
    // event meets a running animation.
    PassDays(2.2); // on Thursday afternoon, between two events
    Play(8);
    EXPECT_FALSE(button->IsActive()) << "the button must disappear after the animation";
    EXPECT_EQ(droppedCompletions, 0) << "the button must report the end of its animation";
}

TEST_F(CollectingEvents, PlayerWhoLosesTheLastLevelSeesTheResult) {
    for (const bool isFull : {false, true}) {
        // The previous round ends a week and a half-day after this date, so the clock is set back
        // to give both rounds the same first event.
        SetClock(Base::DateTime(2026, 12, 22, 9));
        ComeHome();
        CloseWindows();
        auto& save = Save<CascadeEventStorage>();
        ASSERT_EQ(save.CascadeEventId, "strawberries");
        // The logic works on the live save, so raising the step until IsFull() is true also
        // changes what the game sees. In the round that isn't full, the step stays where it is.
        CascadeEventLogic event(CascadeEventControllerConfig::Instance()->cascadeEventsConfigs[0], save);
        while (isFull && !event.IsFull()) ++save.CascadeEventCurrentStep;
        event.TakeStepsToPay();
        EnterLevel();
        // The event ends during the level. A lost level adds nothing, yet the player must still be
        // shown how the event came out.
        PlayLevel(false, [&] { Save<CascadeEventStorage>().CascadeEventEndsTime = game->now(); });
        LeaveLevel();
        ASSERT_TRUE(Window<CascadeEventWindow>("CascadeEventWindow"))
            << (isFull ? "with" : "without") << " all steps filled";
        PassDays(2.5); // on Thursday evening
        // Although it is Thursday evening and the next event could begin, closing the result only
        // clears the id. The new event has to wait for GoHome().
        game->ui.Windows->Hide();
        Play(1);
        EXPECT_EQ(save.CascadeEventId, "");
        GoHome();
        EXPECT_EQ(save.CascadeEventId, "flowers") << "the next event must begin at the next visit";
        PassDays(5); // the second event is over when the first one comes again
        Open();
    }
}

/// Other windows were shown when the player came home, so they haven't been told yet that the event is over.
TEST_F(CollectingEvents, StepFilledAfterTheEndIsPaid) {
    ComeHome();
    CloseWindows();
    auto& maxGreetings = Changeable<FeaturesConfig>().MaxPopupsChainCountAtTime;
    // With no greetings allowed, the player comes home without hearing about the end. The old
    // limit is kept in order to restore it below.
    const int shippedGreetings = std::exchange(maxGreetings, 0);
    EnterLevel();
    PlayLevel(false, [&] { Save<CascadeEventStorage>().CascadeEventEndsTime = game->now(); });
    LeaveLevel();
    ASSERT_FALSE(TryTouch("CascadeControl"));
    maxGreetings = shippedGreetings;
    std::map<std::string, int> payments;
    const auto counting = CountPayments(payments);
    // 15 pieces fill the first step although the end has passed. The event was not concluded in
    // front of the player, so the step must be paid, and just once.
    Collect(15, true, 1);
    AcceptAll();
    EXPECT_EQ(payments["cascade_event_task_complete"], 1);
}

TEST_F(CollectingEvents, PinataBeginsAgainAfterTheClockWasAhead) {
    SetClock(Base::DateTime(2026, 12, 20, 9)); // two days before the event
    // Moves the clock before opening, so the date is judged at the start of the game, and returns
    // the state that the visit leaves behind.
    const auto visit = [this](double daysLater) {
        PassDays(daysLater);
        Open();
        ComeHome();
        CloseWindows();
        return Save<PinataStorage>().StateType;
    };
    EXPECT_EQ(visit(2), PinataState::InProgress);
    // The clock goes back from Tuesday to Sunday, before the start of the event. The visits that
    // follow show that it rests there and begins anew on Tuesday, instead of counting as already
    // finished.
    visit(-2); // ends the event
    EXPECT_EQ(visit(0), PinataState::Rest);
    EXPECT_EQ(visit(2), PinataState::InProgress);
}

TEST_F(CollectingEvents, LevelGivesNoCandyAfterTheEndOfThePinata) {
    ComeHome();
    CloseWindows();
    auto& save = Save<PinataStorage>();
    // Pinatas don't need event pieces: a won level brings one candy even with 0 pieces.
    Collect(0);
    ASSERT_EQ(save.CandiesProgress, 1);
    // The clock reaches Friday inside the level, so the win comes after the end. The candy from
    // before is dropped with the old event, and the id moves on to the next pinata event.
    PlayLevel(true, [&] { PassDays(3); });
    EXPECT_EQ(save.CandiesProgress, 0) << "without a full pinata, the event must end without candies";
    EXPECT_EQ(save.PinataId, 1);
}

TEST_F(CollectingEvents, NoCandyFliesToAFinishedPinata) {
    ComeHome();
    CloseWindows();
    auto& save = Save<PinataStorage>();
    // A full pinata may still be broken after the end
    save.CandiesProgress = PinataConfig::Instance()->PinataInfos[0].Candies;
    // The candies already fill the first pinata, but while the event lasts a win must still have
    // its animation.
    PlayLevel();
    const auto& pinata = *game->features.FindFeature<PinataController>();
    EXPECT_TRUE(pinata.HasEndLevelAnimation());
    PlayLevel(true, [&] { PassDays(3); }); // the next level follows without coming home
    // The full pinata keeps the event from ending outright. It stays as completed so that the
    // pinata can be broken, but takes no more candies, so none may fly.
    EXPECT_EQ(save.StateType, PinataState::Completed);
    EXPECT_FALSE(pinata.HasEndLevelAnimation());
}

/// The touch also skips the flights. What follows them must not lock the button before the finger is lifted.
TEST_F(CollectingEvents, LevelButtonCanBePressedWhileRewardsFly) {
    for (int i = 0; i < 4; ++i) game->meta.CompleteQuest(*game->meta.Quests().Current().at(0)); // ends the tutorials
    ComeHome();
    CloseWindows();
    const auto run = [this](int frames) {
        // Counts single frames of a 60th of a second, because the result depends on how many
        // frames the finger stays down.
        for (; frames > 0; --frames) app.RunFrame(1 / 60.0);
    };
    // The loop covers touches from one frame, about 17 ms, to six frames, about 100 ms. The
    // rewards are started anew for each length.
    for (int heldFrames = 1; heldFrames <= 6; ++heldFrames) {
        Save<MissionBonusSave>().CurrentProgress = 0; // the bonus would open a window
        PlayLevel();
        game->CurrentHome->Enter(GameState::Match3);
        for (int i = 0; i < 600 && game->ui.UiInput->IsLockAllInput(); ++i) run(1); // until the coins have landed
        run(10);
        // Guards the test itself: if the rewards were already over, the touch would no longer fall
        // among them and would prove nothing.
        ASSERT_TRUE(game->CurrentHome->IsRewardsChainShowing());
        const auto place = Engine::Hand::PlaceOf(game->CurrentHome->Screen()->LevelButton().Object());
        app.input.BeginTouch(0, *place);
        run(heldFrames);
        app.input.EndTouch(0, *place);
        run(30);
        EXPECT_TRUE(game->ui.FindActiveFrame("LevelBriefingWindow")) << "held for " << heldFrames << " frames";
        CloseWindows();
    }
}

TEST(PinataChain, KnowsTheCandiesBeforeTheLastLevel) {
    std::vector<PinataInfo> pinatas(2);
    for (PinataInfo& pinata : pinatas) pinata.Candies = 4;
    PinataStorage save;
    save.CandiesProgress = 5; // two of them are on the way to the first pinata
    // The first pinata holds 4, so the 5 saved candies count as 4. Leaving out the 2 of the last
    // level gives 5 - 2 = 3. Subtracting after the cut at 4 would wrongly give 2.
    EXPECT_EQ(PinataChain(pinatas, save).Earned(), 4);
    EXPECT_EQ(PinataChain(pinatas, save).Earned(2), 3);
}

TEST_F(CollectingEvents, FullPinataIsBroken) {
    ComeHome();
    CloseWindows();
    auto& save = Save<PinataStorage>();
    ASSERT_EQ(save.StateType, PinataState::InProgress);
    const auto& pinatas = PinataConfig::Instance()->PinataInfos;
    Collect(0, false);
    EXPECT_EQ(save.CandiesProgress, 0);
    // One candy comes with a win, so it takes as many wins as the pinata holds candies. The lost
    // level above brought none.
    for (int i = 0; i < pinatas[0].Candies; ++i) Collect(0);
    EXPECT_EQ(save.CandiesProgress, pinatas[0].Candies);
    const int coins = game->currencies.GetHardCurrency();
    Touch("PinataWidget(Clone)");
    Play(1);
    ASSERT_TRUE(Window<PinataMainWindow>("PinataMainWindow"));
    Touch("playButton");
    Play(1);
    ASSERT_TRUE(Window<RewardsWindow>("PinataRewardWindow"));
    EXPECT_FALSE(Window<PinataMainWindow>("PinataMainWindow"))
        << "the window must be closed, since it would cover the coins";
    EXPECT_EQ(save.PinataProgress, 0) << "the pinata must stay full until its reward is taken";
    // Touches repeatedly during the animation, as an impatient player would. TryTouch() is used
    // since the target may be missing at some of these moments, and the extra touches must not
    // break a second pinata.
    for (int i = 0; i < 7; ++i) TryTouch("Dim"), Play(0.4);
    Play(1);
    Touch("Dim");
    Play(8);
    EXPECT_EQ(save.PinataProgress, 1) << "the pinata must be broken only once";
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + pinatas[0].RewardInfos[0].Amount);

    CloseWindows();
    // Fills the second pinata at once instead of winning its levels. Candies are counted over the
    // whole chain, so those of the first pinata stay in the number.
    save.CandiesProgress += pinatas[1].Candies;
    Touch("PinataWidget(Clone)");
    Play(1);
    Touch("playButton");
    Play(2);
    // One touch starts the break, and the rest has to run by itself.
    Touch("Break");
    Play(4);
    Touch("Dim");
    Play(8);
    EXPECT_EQ(save.PinataProgress, 2) << "the pinata must also break without touches";

    // Jumps to the last pinata with more than enough candies, and then past the end of the event.
    // What remains is a full pinata that hasn't been broken.
    save.PinataProgress = static_cast<int>(pinatas.size()) - 1;
    save.CandiesProgress = 1000;
    PassDays(10);
    GoHome();
    Collect(0);
    EXPECT_EQ(save.StateType, PinataState::Completed) << "the event must stay while a full pinata is left";
    // Counts the last pinata as broken without its window, so nothing is left to win and the event
    // is free to end.
    ++save.PinataProgress;
    CloseWindows();
    Touch("PinataWidget(Clone)"); // shows the pinata, if the player hasn't seen it yet
    Play(1);
    CloseWindows();
    EXPECT_EQ(save.PinataId, 0) << "the next event must not begin before the player has seen the end";
    Collect(0);
    EXPECT_EQ(save.PinataId, 1);
}

TEST_F(CollectingEvents, WonLevelsGiveMoreMovesUntilALoss) {
    Changeable<MissionBonusConfig>().M3MovesRealReward = 3; // 5 more moves are shown, and the level begins with 2 fewer
    ComeHome();
    CloseWindows();
    auto& save = Save<MissionBonusSave>();
    // The fifth win in a row activates the bonus. The check at the top of the loop shows that the
    // four wins before it don't add moves yet.
    for (int i = 0; i < 5; ++i) {
        EXPECT_EQ(game->match3.GetAdditionalMovesOnStart(), 0);
        Collect(0, true, 16);
        CloseWindows();
    }
    EXPECT_TRUE(save.IsBonusActive);
    EXPECT_EQ(game->match3.GetAdditionalMovesOnStart(), 5);
    EXPECT_EQ(game->match3.GetReducedMovesOnStart(), 2);
    save.NeedShowRewardWindow = true; // as if the player hadn't been home since the victory
    // The extra moves wait until the player has been shown the bonus, while the level is already
    // shortened by 2. A defeat in this state must not cost the bonus, as it hasn't helped yet.
    EXPECT_EQ(game->match3.GetAdditionalMovesOnStart(), 0);
    EXPECT_EQ(game->match3.GetReducedMovesOnStart(), 2);
    Collect(0, false);
    CloseWindows();
    EXPECT_EQ(game->match3.GetAdditionalMovesOnStart(), 5) << "a bonus must not be lost before it has added moves";
    // This level did begin with the 5 extra moves, so losing it uses up the bonus and sets the
    // progress back to 0.
    Collect(0, false);
    EXPECT_EQ(game->match3.GetAdditionalMovesOnStart(), 0);
    EXPECT_EQ(game->match3.GetReducedMovesOnStart(), 2) << "the level must keep its fewer moves until the player wins";
    EXPECT_EQ(save.CurrentProgress, 0);

    save.IsBonusActive = true;
    PlayLevel();
    // Reopens after a win to see that the bonus was stored. The save is asked for again after each
    // Open() instead of being read through the reference above.
    Open();
    EXPECT_TRUE(Save<MissionBonusSave>().IsBonusActive) << "the bonus must be in the save";
    // The level is begun but no result is reported before the game is opened again.
    game->match3.Notify(Puzzle::Match3::StartLevelEvent(1, 20));
    Open();
    EXPECT_FALSE(Save<MissionBonusSave>().IsBonusActive) << "closing the game in a level must count as a defeat";

    Save<MissionBonusSave>().CurrentProgress = 3;
    game->features.FindFeature<MissionBonusFeatureController>()->TryDeactivate({}, true);
    EXPECT_EQ(Save<MissionBonusSave>().CurrentProgress, 0) << "the switch for developers must reset the progress";
}

TEST_F(CollectingEvents, LockedBonusShowsItsLevel) {
    // At level 65 the feature is still locked: its button is there, but the window behind it shows
    // a lock.
    game->progress.SetLevelNumber(65);
    ComeHome();
    CloseWindows();
    Touch("MissionBonusWidget");
    Play(1);
    const auto* window = Window<MissionBonusMainWindow>("LightBallMainWindow");
    ASSERT_TRUE(window);
    EXPECT_TRUE(window->Object().FindDescendant("Lock")->IsActive());
    Touch("playButton");
    Play(1);
    EXPECT_TRUE(Window<BaseFrame>("LevelBriefingBonus")) << "the button must lead to level 65, a bonus level";
    CloseWindows();
    game->features.FindFeature<MissionBonusFeatureController>()->TryDeactivate({}, true);
    EXPECT_FALSE(TryTouch("MissionBonusWidget")) << "the button must disappear with the feature";
    Open();
    // Features take their turn one after another when they are activated. The empty callback
    // leaves the end of that chain unused, and the short waits look at the home screen early in
    // it.
    game->features.TryActivate([] {});
    Play(0.5);
    game->CurrentHome->Enter(GameState::Initializing);
    Play(0.2);
    EXPECT_TRUE(TryTouch("MissionBonusWidget")) << "the button must be there before the feature has its turn";
}

TEST_F(CollectingEvents, BackButtonClosesTheWindowAboutALostBonus) {
    // The window is opened directly, because losing a bonus first would take several levels.
    game->ui.Windows->Show("MissionBonusLostBonusWindow");
    Play(1);
    game->ui.UiInput->OnBackButtonPressed.Raise();
    Play(1);
    EXPECT_FALSE(game->ui.Windows->Served());
}

TEST_F(CollectingEvents, Pictures) {
    // The scenes build on each other, so their order matters. The stays of 0.05 seconds keep
    // Collect() from closing what the pictures should show.
    TakePictures({{"win", [this] { Collect(25, true, 0.05); }},
                  {"many", [this] { Collect(95, true, 0.05); }},
                  {"step",
                   [this] {
                       // Writes the progress straight into the save, so the steps move on without
                       // a level.
                       const auto& config = CascadeEventControllerConfig::Instance()->cascadeEventsConfigs[0];
                       CascadeEventLogic(config, Save<CascadeEventStorage>()).AddProgress(60);
                   }},
                  {"double", [this] { game->multiplier.IncreaseAvailablePlaysCount(1); }},
                  {"briefing", [this] { StartLevel(*game); }},
                  {"candies", [this] { Save<PinataStorage>().CandiesProgress += 6; }},
                  {"begin",
                   [this] {
                       // Begins a level with pieces and an active bonus and leaves it unfinished,
                       // so that the warning in the next scene has something to lose.
                       game->match3.Notify(Puzzle::Match3::StartLevelEvent(1, 20));
                       for (int i = 0; i < 50; ++i)
                           game->match3.Notify(Puzzle::Match3::CellObjectEventAffectedEvent(nullptr));
                       Save<MissionBonusSave>().IsBonusActive = true;
                   }},
                  {"lose",
                   [this] {
                       auto& window = Engine::Copy(*app.content.Load<Engine::SceneObject>("match3/QuitLevelWindow"),
                                                   &game->ui.Object());
                       window.FindDescendant("Losses")->Get<Puzzle::Match3::LossesPlate>()->Warn(game->match3);
                   }},
                  {"close", [this] { CloseWindows(); }}});
}

} // namespace
