/*
 * Plays the elimination event from its invitation to its payout in a running game, and checks the
 * saved state, the windows and the coins. The fixture sets the date and the level, and Begin then
 * activates the feature and starts a challenge. Played levels and passing time move the saved
 * state through ActiveCompetition, Won or Lost, Cooldown and WaitingStart. A won or lost result
 * stays in the save until its windows have been gone through, so a test plays a level first and
 * calls GoThroughWindows after it. Tests of a restart write the storage or kill the game, and must
 * activate the features again before they look at the state.
 */
#include "app/analytics/Analytics.h"
#include "app/economy/Currencies.h"
#include "app/features/FeaturesManager.h"
#include "app/storage/StorageManager.h"
#include "base/Text.h"
#include "engine/drawing/Sprite.h"
#include "engine/input/Input.h"
#include "engine/scene/Copy.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "features/common/EventWidget.h"
#include "features/elimination/TropicalQuestFeatureController.h"
#include "features/elimination/TropicalQuestWindows.h"
#include "match3/screen/host/LevelPlayer.h"
#include "match3/screen/session/Match3GameSession.h"
#include "match3/session/BrixMetaGame.h"
#include "match3/session/Match3Events.h"
#include "meta/home/Home.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/Match3Progress.h"
#include "tests/features/GameWithFeatures.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"
#include "ui/widgets/Tooltips.h"
#include "widgets/Counter.h"

#include <set>

using namespace Dodi;
using Base::DateTime;

namespace {

struct TropicalQuest : GameWithFeatures {
    TropicalQuest() : GameWithFeatures({"TropicalQuestFeatureConfig"}) {
        // Nine in the morning lies three hours before noon, when the next event may begin. Tests
        // that let a part of a day pass count on this start.
        SetClock(DateTime(2026, 12, 21, 9));
        game->progress.SetLevelNumber(55);
    }
    // The result of the search is dereferenced at once, so the feature must exist in the current
    // game. Calling this anew after Open or Kill, instead of keeping the reference, gives the
    // controller of the game that runs then.
    TropicalQuestFeatureController& Quest() { return *game->features.FindFeature<TropicalQuestFeatureController>(); }
    TropicalQuestFeatureSave& State() { return Save<TropicalQuestFeatureSave>(); }
    // The order matters: the feature is activated and gets half a second to settle, then it is
    // told that the player is at home, and only then is there a competition whose challenge can
    // start. Afterwards the state is ActiveCompetition and levels count.
    void Begin() {
        game->features.TryActivate([] {});
        Play(0.5);
        Quest().EnterMeta(GameState::Initializing);
        Quest().CurrentCompetition()->StartChallenge();
    }
    /// Presses the event's button at home.
    void PressButton() { game->ui.Object().GetBelow<EventWidget>()->Object().Get<Engine::Button>()->Press(); }
    /// Comes home after a level and opens the islands. Returns null if they are not shown.
    const Engine::SceneObject* OpenIslands() {
        // Entering home from the state Match3 stands for the return from a level. The four seconds
        // let the arrival end, so that the button can be pressed.
        game->CurrentHome->Enter(GameState::Match3);
        Play(4);
        PressButton();
        Play(1.5);
        const auto* screen = game->ui.FindActiveFrame("TropicalQuestEventScreen");
        return screen ? &screen->Object() : nullptr;
    }
    /// Goes through all that is shown after a level. Returns the names of the windows.
    std::vector<std::string> GoThroughWindows() {
        // The usual case: the windows are started by the feature's own step after a level. The
        // other overload takes any other start, for example a request to try again.
        return GoThroughWindows([this](auto done) { Quest().CheckExtraStep(Engine::Completion<>(done)); });
    }
    // Hands begin a callback, then looks every half second which windows are open and touches what
    // leads on, until the callback has been called. It gives up after 60 rounds, which is 30
    // seconds of game time, and then fails the test but still returns what it has seen.
    std::vector<std::string> GoThroughWindows(const std::function<void(std::function<void()> done)>& begin) {
        std::vector<std::string> seen;
        // The flag is shared with the callback because the callback may outlive this call: if the
        // loop gives up, a late answer must not write to a variable that is gone.
        const auto isDone = std::make_shared<bool>(false);
        begin([isDone] { *isDone = true; });
        for (int i = 0; i < 60 && !*isDone; ++i) {
            Play(0.5);
            // Each name is added once, when it is first noticed, so the size of the result counts
            // different windows and not how often or how long they were open.
            for (const char* name : {"TropicalQuestEventScreen", "TropicalQuestFinishRewardWindow"})
                if (game->ui.FindActiveFrame(name) && std::ranges::find(seen, name) == seen.end()) seen.push_back(name);
            TryTouch({"Continue", "Go", "Dim"});
        }
        EXPECT_TRUE(*isDone);
        return seen;
    }
};

TEST_F(TropicalQuest, RemainingPlayersShareTheTreasure) {
    Begin();
    const auto& config = TropicalQuestFeatureConfig::Instance()->Data;
    // Holds the number of opponents after the previous stage. The loop demands that it falls with
    // every won level, and the prize is worked out from its last value.
    int before = config.InitialOpponentsCount;
    std::string sentEvents;
    const auto listening = game->analytics.Sent.Subscribe([&](auto& name, auto&) {
        // The prefix has 27 characters, so only the last part of the name is kept. Six events are
        // expected for five stages, because the last level reports the win as well as its stage.
        if (name.starts_with("event_lavaquest_tournament_")) sentEvents += name.substr(27) + ' ';
    });
    for (int stage = 1; stage <= config.StagesCount(); ++stage) {
        EXPECT_EQ(State().CurrentState, EventState::ActiveCompetition);
        PlayLevel();
        EXPECT_LT(State().CurrentOpponentsCount, before);
        before = State().CurrentOpponentsCount;
    }
    ASSERT_EQ(State().CurrentState, EventState::Won);
    EXPECT_EQ(sentEvents, "stage stage stage stage win stage ");
    // Read after the last level and before the windows, so that the difference found below is the
    // prize alone.
    const int coins = game->currencies.GetHardCurrency();
    EXPECT_EQ(GoThroughWindows().size(), 2u);
    // The treasure is divided among the remaining opponents and the player, rounded down. With a
    // treasure of 1000 and 6 opponents left, the player would get 1000 / 7 = 142.
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + config.FinalCashReward / (before + 1));
    EXPECT_EQ(State().CurrentState, EventState::Cooldown);
    const auto* islands = OpenIslands();
    ASSERT_TRUE(islands);
    EXPECT_EQ(islands->FindDescendant("Players")->GetBelow<Engine::Text>()->GetText(),
              Base::Format("{0}/{1}", before + 1, config.InitialOpponentsCount))
        << "the player has reached the treasure, too";
    // A tenth of a day is 2 hours and 24 minutes. From nine o'clock the first step leads to about
    // 11:24, still before noon, and the second one to about 13:48.
    PassDays(0.1);
    Play(1);
    EXPECT_EQ(State().CurrentState, EventState::Cooldown) << "the next event must not begin before noon";
    PassDays(0.1);
    Play(1);
    EXPECT_EQ(State().CurrentState, EventState::WaitingStart);
}

TEST_F(TropicalQuest, TreasureIsCountedBeforeTheCoinsOfTheLastLevel) {
    Begin();
    for (int stage = 0; stage < TropicalQuestFeatureConfig::Instance()->Data.StagesCount(); ++stage) PlayLevel();
    // The coins of the last level are already in the balance but still wait to be shown. They must
    // be more than zero, or the comparison at the end could not tell the two amounts apart.
    const int won = game->match3.LastRewardToPay.Coins();
    ASSERT_GT(won, 0);
    Quest().CheckExtraStep({});
    Play(9);
    const auto& counter = *Window<TropicalQuestPlayersWindow>("TropicalQuestFinishRewardWindow")
                               ->Object()
                               .GetBelow<MetaScreenStatisticsContainer>();
    // The counter has to start without the coins of the level. If the balance were 500 with 20 of
    // them from the level, it would have to show 480.
    EXPECT_EQ(counter.Count(), game->currencies.GetHardCurrency() - won);
}

TEST_F(TropicalQuest, PlayerWhoDeclinesIsInvitedOncePerEvent) {
    const auto isInvited = [this] {
        ComeHome();
        return game->ui.FindActiveFrame("TropicalQuestStartWindow") != nullptr;
    };
    // Each round is a new event: a lost level brings the first invitation, the player closes it,
    // and a second return home on the same day must stay quiet. Five days show that the refusal is
    // forgotten with each new event.
    for (int day = 0; day < 5; ++day) {
        PassDays(1);
        Play(2); // the event of the day before has ended
        PlayLevel(false);
        ASSERT_TRUE(isInvited()) << "day " << day;
        Touch("closeButton");
        Play(1);
        EXPECT_FALSE(isInvited()) << "day " << day;
    }
    EXPECT_TRUE(State().HasNotify) << "the button must still have its badge";
    PressButton();
    Play(1);
    EXPECT_FALSE(State().HasNotify) << "the badge must disappear when the player opens the window";
}

TEST_F(TropicalQuest, SwitchedOffEventLeavesNoWindowOpen) {
    ComeHome();
    // Touches its way from home to the search for opponents, for at most 20 times a quarter of a
    // second. The loop stops as soon as the window is there, so that the event is switched off
    // during the search.
    for (int i = 0; i < 20 && !game->ui.FindActiveFrame("TropicalQuestSearchOpponentsWindow"); ++i) {
        TryTouch({"playButton", "acceptButton"});
        Play(0.25);
    }
    ASSERT_TRUE(game->ui.FindActiveFrame("TropicalQuestSearchOpponentsWindow"));
    Quest().TryDeactivate({}, true);
    Play(2);
    EXPECT_FALSE(game->ui.Windows->Served())
        << "the window of the islands must not open for an event that is switched off";
}

TEST_F(TropicalQuest, EliminatedPlayersStandOnLoosePlaces) {
    const auto& island = Engine::Copy(*app.content.Load<TropicalQuestEventsScreenIsland>("features/elimination/Island"),
                                      &game->ui.Object());
    // Asks for places for six players of whom two drop out. The four who stay come first and get
    // fixed places, and the two others follow on loose ones.
    const auto places = island.PlacesFor(6, 2);
    ASSERT_EQ(places.size(), 6u);
    const std::set<float> fixedPlaces{-160, -96, -32, 32}; // x of the fixed places in the row behind
    // The fixed places are 64 apart, and positions are compared relative to the middle of the
    // island. Index 4 is the first loose place: its -139 lies between the fixed -160 and -96.
    for (std::size_t i = 0; i < 4; ++i) EXPECT_TRUE(fixedPlaces.contains(places[i].x - island.Middle().x)) << i;
    EXPECT_FLOAT_EQ(places[4].x - island.Middle().x, -139);
    EXPECT_EQ(island.PlacesFor(island.OpponentPlaceCount(), 5).size(), std::size_t(island.OpponentPlaceCount()))
        << "a full island must have room for all, also if more drop out than there are loose places";
}

TEST_F(TropicalQuest, RemainingPlayersJumpToTheNextIsland) {
    Begin();
    PlayLevel();
    // A small number is forced after the level, so that each remaining opponent can be shown and
    // the avatars can be counted exactly.
    State().CurrentOpponentsCount = 4;
    Quest().CheckExtraStep(Engine::Completion<>([] {}));
    Play(0.3);
    const auto* screen = game->ui.FindActiveFrame("TropicalQuestEventScreen");
    ASSERT_TRUE(screen);
    // One avatar is the player's own and is taken off. At first 4 opponents who stay and 2 or 3
    // who drop out make 7 or 8 avatars, and after the jump 5 are left.
    const auto count = [&] { return static_cast<int>(screen->Object().GetAllBelow<IslandAvatar>().size()) - 1; };
    EXPECT_THAT(count(), testing::AnyOf(4 + 2, 4 + 3)) << "two or three more players must be shown, who drop out then";
    Play(6);
    EXPECT_EQ(count(), 4);
}

TEST_F(TropicalQuest, OneLostLevelEndsTheEvent) {
    Begin();
    PlayLevel();
    // One level is won, so the player would now lose the second of five stages.
    EXPECT_EQ(Quest().LoseItemInfo()->Amount, "2/5");
    EXPECT_EQ(game->match3.GetCurrentLevelBackground(), app.content.Load<Engine::Sprite>("backgrounds/Lagoon"));
    EXPECT_EQ(GoThroughWindows().size(), 1u);
    PlayLevel(false);
    EXPECT_EQ(State().CurrentState, EventState::Lost);
    GoThroughWindows();
    EXPECT_EQ(State().CurrentState, EventState::Cooldown);
    EXPECT_FALSE(Quest().LoseItemInfo());
    // Both dates are put into the list before the first round runs. The second one is therefore
    // the time before the clock was set to 1970, and the loop ends with the clock restored.
    for (const DateTime shown : {DateTime(1970, 1, 1), app.clock.UtcNow()}) { // the device loses its date for a while
        SetClock(shown);
        Play(1);
        EXPECT_EQ(State().CurrentState, EventState::Cooldown) << shown.ToText();
    }
    // The date jumps back by half a year, far before the moment when the pause began. The second
    // of play lets the game notice this before the next 31 minutes pass, written here as a
    // fraction of a day.
    SetClock(DateTime(2026, 6, 1, 9)); // the clock was ahead
    Play(1);
    PassDays(31.0 / 24 / 60);
    Play(1);
    EXPECT_EQ(State().CurrentState, EventState::WaitingStart)
        << "after half an hour the player must be able to try again";
}

TEST_F(TropicalQuest, WorksWithOneVisibleOpponent) {
    // Must be set before Begin, so that the competition starts with the limit. One win and one
    // loss then lead through both ways in which the islands are shown.
    Changeable<TropicalQuestFeatureConfig>().Data.MaxVisibleOpponents = 1;
    Begin();
    for (const bool isWin : {true, false}) {
        PlayLevel(isWin);
        EXPECT_EQ(GoThroughWindows().size(), 1u);
    }
    EXPECT_EQ(State().CurrentState, EventState::Cooldown);
}

TEST_F(TropicalQuest, LastPictureOfALevelDoesNotReappearAfterTheIslands) {
    Begin();
    game->states.SwitchToState(GameState::Match3);
    Play(3);
    ASSERT_TRUE(game->levels.CurrentGame());
    game->levels.CurrentGame()->Quit();
    Play(1);
    // The islands have to appear while the state is still Match3, after the level itself has been
    // removed. Otherwise its last picture could be seen again when they close.
    EXPECT_TRUE(game->ui.FindActiveFrame("TropicalQuestEventScreen"));
    EXPECT_EQ(game->states.State(), GameState::Match3);
    EXPECT_FALSE(game->levels.CurrentGame());
}

TEST_F(TropicalQuest, EachRequestToTryAgainIsAnswered) {
    Begin();
    PlayLevel(false);
    int firstAnswers = 0;
    // Two requests arrive before the first is answered. The counter proves the answer to the first
    // one, and GoThroughWindows proves that to the second, since it fails if done is never called.
    // Both together must open the islands just once.
    const auto seen = GoThroughWindows([&](auto done) {
        game->match3.CheckRestartExtraSteps([&] { ++firstAnswers; });
        game->match3.CheckRestartExtraSteps(done);
    });
    EXPECT_EQ(seen.size(), 1u);
    EXPECT_EQ(firstAnswers, 1);
}

TEST_F(TropicalQuest, PlayerCanLeaveWhileTheOthersJump) {
    Begin();
    PlayLevel();
    bool isDone = false;
    Quest().CheckExtraStep(Engine::Completion<>([&] { isDone = true; }));
    // One second is well within the jump, for which another test waits six seconds. The touch must
    // end it, close the screen and call the completion within 0.2 seconds.
    Play(1);
    Touch("Continue");
    Play(0.2);
    EXPECT_TRUE(isDone);
    EXPECT_FALSE(game->ui.FindActiveFrame("TropicalQuestEventScreen"));
}

TEST_F(TropicalQuest, TouchedIslandShowsItsPlayers) {
    Begin();
    PlayLevel();
    const auto* screen = OpenIslands();
    ASSERT_TRUE(screen);
    const auto tooltipText = [screen] {
        return screen->GetBelow<TextTooltip>()->Object().GetBelow<Engine::Text>()->GetText();
    };
    // The opponents plus the player, in the current language. This text must not appear during the
    // explanations, but must appear when the island is touched after them.
    const std::string playersOnIsland =
        Base::Format(Engine::Translate("tropicalquest.eventwindow.tutorial4"), State().CurrentOpponentsCount + 1);
    // At first, each of these islands is explained in turn
    for (const char* island : {"Island 1", "Island 2", "Island 6"}) {
        // An island has a canvas of its own only while it is explained, so the component tells
        // whether it is lifted above the rest.
        const auto& lifted = *screen->FindChild(island);
        EXPECT_TRUE(lifted.Get<Engine::Canvas>()) << island;
        EXPECT_NE(tooltipText(), playersOnIsland)
            << "the rules must be explained, also on the island where the player stands";
        Play(0.5); // the player reads the text
        app.input.PressMouse();
        Play(0.1);
        app.input.ReleaseMouse();
        Play(0.4);
        EXPECT_FALSE(lifted.Get<Engine::Canvas>()) << island;
    }
    EXPECT_FALSE(screen->GetBelow<TextTooltip>()->Visible());
    Touch("Island 2");
    EXPECT_EQ(tooltipText(), playersOnIsland);
}

TEST_F(TropicalQuest, AbandonedLevelCountsAsLost) {
    Begin();
    // The level starts but never gets a result, and that start is written to the storage. After
    // the restart the event must go straight to Cooldown, without waiting in Lost for a window.
    Quest().StartMatch3();
    game->storage.Flush();
    Open();
    game->features.TryActivate([] {});
    Play(0.5);
    game->CurrentHome->Enter(GameState::Initializing);
    Play(0.5);
    EXPECT_EQ(State().CurrentState, EventState::Cooldown);
}

TEST_F(TropicalQuest, WinCountsIfTheGameEndsDuringTheCelebration) {
    Begin();
    game->match3.Notify(Puzzle::Match3::StartLevelEvent(1, 20));
    // No completion of the level is reported before the game is killed: the predicted reward must
    // be enough for the win to count. After the restart level 55 has become 56, and the event
    // stands at stage 1.
    game->match3.PredictCurrentLevelCompletionReward(0, 0);
    Kill();
    game->features.TryActivate([] {});
    Play(0.5);
    game->CurrentHome->Enter(GameState::Initializing);
    EXPECT_EQ(game->progress.GetMainBranchLevelNumber(), 56);
    EXPECT_EQ(State().CurrentState, EventState::ActiveCompetition);
    EXPECT_EQ(State().CurrentStage, 1);
}

/// The game was closed after the last move, before the islands were shown. They must be shown after the next level.
TEST_F(TropicalQuest, ResultIsShownAfterARestart) {
    // Stores the state, starts the game again and brings the player home. The lambda reaches the
    // game through the fixture at each call, so it works with the new game after Open.
    const auto comeBack = [this] {
        game->storage.Flush();
        Open();
        game->features.TryActivate([] {});
        Play(0.5);
        game->CurrentHome->Enter(GameState::Initializing);
        Play(1);
    };
    Begin();
    while (State().CurrentState == EventState::ActiveCompetition) PlayLevel();
    ASSERT_EQ(State().CurrentState, EventState::Won);
    const int coins = game->currencies.GetHardCurrency();
    // Kept before the restart and before the stages change, because the prize paid later must be
    // the one that was won.
    const int prize = Quest().CurrentCompetition()->GetFinalCashReward();
    auto& stages = Changeable<TropicalQuestFeatureConfig>().Data.OpponentsStages;
    stages.push_back(stages.back()); // a server may add a stage at any time
    comeBack();
    ASSERT_EQ(State().CurrentState, EventState::Won);
    // The lost level only triggers the windows. It must not turn the stored win into a loss, and
    // the additional stage must not reopen the competition.
    PlayLevel(false);
    GoThroughWindows();
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + prize);
    EXPECT_EQ(State().CurrentState, EventState::Cooldown);

    PassDays(1.1);
    Play(1);
    Quest().CurrentCompetition()->StartChallenge();
    PlayLevel(false);
    ASSERT_EQ(State().CurrentState, EventState::Lost);
    comeBack();
    // The opposite case: a won level after a stored loss must show the islands alone, without the
    // window for the reward.
    PlayLevel();
    EXPECT_EQ(GoThroughWindows(), std::vector<std::string>{"TropicalQuestEventScreen"});
    EXPECT_EQ(State().CurrentState, EventState::Cooldown) << "after the result there must be a pause";
}

TEST_F(TropicalQuest, EndsWhenTheTimeIsUp) {
    Begin();
    PlayLevel();
    const int opponents = State().CurrentOpponentsCount;
    Quest().StartMatch3(); // the time must also run out during a level
    // 1.3 days are 31 hours and 12 minutes, which is longer than the event lasts. The start of a
    // level beforehand must not hold up its end.
    PassDays(1.3);
    Play(1);
    // This reference is used until the second challenge has started, but not after Open below,
    // which brings a new game.
    auto& competition = *Quest().CurrentCompetition();
    EXPECT_EQ(State().CurrentState, EventState::Cooldown);
    // The stage and the number of opponents at the end are kept for the result that the player has
    // yet to see.
    EXPECT_EQ(competition.LooseStageNumber, 1);
    EXPECT_EQ(competition.LooseOpponentsCount, opponents);
    PlayLevel();
    EXPECT_EQ(State().CurrentState, EventState::Cooldown) << "a level after the end must not count";
    competition.SetCheckedLoseState();
    Play(1);
    EXPECT_EQ(State().CurrentState, EventState::WaitingStart)
        << "when the player has seen the result, the next event must begin";

    competition.StartChallenge();
    PassDays(1.3);
    Play(1);
    ASSERT_EQ(State().CurrentState, EventState::Cooldown);
    game->CurrentHome->Enter(GameState::Match3);
    Play(3);
    EXPECT_FALSE(game->ui.FindActiveFrame("TropicalQuestEventScreen"))
        << "the islands must not open by themselves when the time has run out";
    game->storage.Flush();
    Open();
    game->features.TryActivate([] {});
    Play(0.5);
    game->CurrentHome->Enter(GameState::Initializing);
    EXPECT_EQ(State().CurrentState, EventState::WaitingStart) << "after a restart the result must count as seen";
}

TEST_F(TropicalQuest, Pictures) {
    // Each name stands for a step that can be combined with others to reach a scene for a picture.
    // Steps such as quit or widget need an earlier one, because they expect a level or the home
    // screen.
    TakePictures(
        {{"begin", [this] { Begin(); }},
         {"widget", [this] { PressButton(); }},
         {"enter",
          [this] {
              game->features.TryActivate([] {}), Play(0.5), game->CurrentHome->Enter(GameState::Match3), Play(4);
          }},
         {"play", [this] { game->states.SwitchToState(GameState::Match3); }},
         {"quit", [this] { game->levels.CurrentGame()->Quit(); }},
         {"win", [this] { PlayLevel(); }},
         {"lose", [this] { PlayLevel(false); }},
         {"late", [this] { Quest().CurrentCompetition()->OnReadyToClaimRewards(); }}, // the reward waits at home
         {"step", [this] { Quest().CheckExtraStep(Engine::Completion<>([] {})); }}});
}

} // namespace
