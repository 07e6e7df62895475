/*
 * Plays through the merge event as a player would: the button at home, the board, the album, the
 * pass, payments, saves and the end of the event. The fixture prepares a home screen with a
 * running event; tests then shape the event by writing to its save, act through raised signals,
 * touches or direct calls, and let frames run so that the game can react. The board exists as a
 * scene just while it is open, so what a test wants on it is either saved before it opens or
 * changed through its controller afterwards. A derived fixture kills the game and compares what it
 * loads with what was on screen, and another opens the board in the middle of a tutorial.
 */
#include "app/analytics/Analytics.h"
#include "app/downloads/AssetManager.h"
#include "app/economy/Currencies.h"
#include "app/economy/LivesManager.h"
#include "app/economy/MultiplierManager.h"
#include "app/economy/RewardEnroller.h"
#include "app/features/FeaturesManager.h"
#include "app/settings/SettingsManager.h"
#include "app/shop/PurchaseManager.h"
#include "app/shop/Shop.h"
#include "app/storage/StorageManager.h"
#include "base/Find.h"
#include "base/Random.h"
#include "base/Text.h"
#include "developer/Fingers.h"
#include "engine/files/Files.h"
#include "engine/input/Hand.h"
#include "engine/input/Input.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Ui.h"
#include "engine/window/Screen.h"
#include "features/battlepass/BattlePassSkins.h"
#include "features/battlepass/BattlePassWindows.h"
#include "features/common/AlikeRewards.h"
#include "features/common/EventWidget.h"
#include "features/merge/MergeEventScreen.h"
#include "features/merge/MergeFeatureController.h"
#include "features/merge/MergeStartWindow.h"
#include "match3/rules/matching/MoveHint.h"
#include "match3/screen/guide/TutorialBubble.h"
#include "match3/screen/host/LevelPlayer.h"
#include "match3/screen/session/Match3GameSession.h"
#include "merge/rules/Generators.h"
#include "merge/window/MainWindow.h"
#include "merge/window/ShopPopup.h"
#include "meta/account/TechnicalUiManager.h"
#include "meta/home/Home.h"
#include "meta/home/LevelStart.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/Match3Progress.h"
#include "sdk/notifications/NotificationManager.h"
#include "tests/features/GameWithFeatures.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardsWindow.h"
#include "ui/shop/BankScreen.h"
#include "ui/states/GameStateManager.h"
#include "ui/tutorials/Tips.h"
#include "ui/widgets/Buttons.h"
#include "ui/widgets/LiveText.h"
#include "ui/widgets/Tooltips.h"
#include "ui/windows/MessageWindow.h"
#include "widgets/Counter.h"

#include <set>

using namespace Dodi;

namespace {

// Base of the fixtures here. Its accessors look things up again on each call instead of keeping
// references, so they go on working after the game was opened again or another event has begun.
struct MergeEvent : GameWithFeatures {
    // The order matters. EnterMeta lets an event begin, and Save() takes the last event of the
    // list, so the two fields of the save can be written just after that. ComeHome comes last,
    // because it shows whatever windows and tutorials the save still asks for.
    MergeEvent() : GameWithFeatures({"MergeFeatureConfig"}) {
        // Level 10 is high enough for the event; with level 8 its button shows a lock, as
        // ButtonCanBeLockedAndUnlocked checks.
        game->progress.SetLevelNumber(10);
        Feature().EnterMeta(GameState::Design);
        // Without this mark the first homecoming would show the tutorial that points at the
        // button. Tests that want it call Clear_ByCheats, which makes the next homecoming begin a
        // fresh event.
        Save().StartMetaTutorialShown = true;
        // An invitation that counts as shown just now keeps MergeStartWindow away.
        // NewPlayersAreInvitedRepeatedly empties this date to get the window back, and expects it
        // again 14 days later.
        Save().EventStartWindowDisplayDateTime = game->now();
        ComeHome();
    }
    MergeFeatureController& Feature() { return *game->features.FindFeature<MergeFeatureController>(); }
    // The save of the newest event, by its place in the list. That is usually the running one, but
    // not if an older event has come back; Event().Save is then a different object. The list must
    // not be empty.
    MergeEventSave& Save() { return game->storage.GetOrCreateItem<MergeFeatureSave>().Events.back(); }
    // The running event. There is none between the payment of the final rewards and the next
    // homecoming, so tests that may meet this moment check CurrentEvent() first.
    EventInstance& Event() { return *Feature().CurrentEvent(); }
    /// Completes stages, from the second one on, until the player has so many cards.
    void CollectCards(std::size_t count) {
        // Stage 0 is left out on purpose, so that its card remains for ClaimLastCard. The loop
        // ends when enough cards are there and has no other limit: with 18 cards in the collection
        // and one of them at stage 0, 17 is the highest useful count.
        for (int stage = 1; Save().CollectedCards.size() < count; ++stage) {
            // Adds just the points that are missing for this stage. If the player has 25 points
            // and the stage needs 20, the difference of -5 becomes 0, so points are not taken
            // away.
            Event().AddQuestPoints(std::max(Event().PointsFor(stage) - Save().questPoints, 0));
            Event().ClaimRewardsStage(stage);
        }
    }
    // Claims stage 0, which CollectCards skips. After CollectCards(17) this is the 18th card and
    // completes the album. The claim goes through the screen, so the windows that celebrate it
    // appear as well.
    void ClaimLastCard() {
        Feature().Album().Show();
        Play(1);
        Window<MergeEventScreen>("MergeEventScreen")->OnClaim(0);
    }
    // Null while the board is not open, for example after GoHome. The helpers below dereference it
    // without a check and so need GoToBoard first.
    MergeGame::MergeController* Board() { return app.scenes.Find<MergeGame::MergeController>(); }
    // Switching takes several frames, during which the old state may still be reported; the three
    // seconds let it finish.
    void GoToBoard() {
        game->states.SwitchToState(GameState::Merge);
        Play(3);
    }
    void GoHome() {
        game->states.SwitchToState(GameState::Design);
        Play(3);
    }
    void CompleteFirstOrder() {
        // Copied, because completing the order changes the list of active quests that the name
        // comes from. There must be at least one active order.
        const std::string chain = Board()->Quests().ActiveQuests().front().ChainID();
        Board()->Quests().CompleteByCheat(chain);
        Play(4);
    }
    /// Adds what the first order wants, and hands it in. Does nothing if the board is full.
    void HandInFirstOrder() {
        MergeGame::BoardLogic& board = Board()->Board();
        // A copy again, since the order is still read after objects have been spawned and while it
        // is being completed.
        const MergeGame::QuestsManager::Quest order = Board()->Quests().ActiveQuests().front();
        // Spawns as many objects as each target asks for. The free cells near the cell (4, 4) are
        // asked for again before each object, because the one before has just taken the first of
        // them.
        for (const auto& target : order.Stage.StageList)
            for (int i = 0; i < target.Count; ++i)
                if (const auto free = board.GetFreeCells(*board.GetCell(4, 4)); !free.empty())
                    board.SpawnAt({target.Stage, target.Type, {}}, *free.front());
        // Unlike CompleteByCheat, this hands in the order by the regular way, which needs the
        // wanted objects on the board. The result is ignored, so callers may use it as an attempt.
        Board()->Quests().CompleteQuest(order.ChainID());
    }
    /// Adds a hungry pig and a full one.
    void SpawnPigs() {
        // Stage 0 goes to column 2 and stage 1 to column 2 + 2 * 1 = 4, both in row 4, so the two
        // pigs have a cell between them.
        for (const int stage : {0, 1})
            Board()->Board().SpawnAt({stage, MergeGame::ObjectType::DefaultObject15PigPink, {}},
                                     *Board()->Board().GetCell(2 + 2 * stage, 4));
        Play(1);
    }
    // Moves the clock by the exact, fractional number of days that is left, so now equals EndDate.
    // The game notices the end in the frames that callers play afterwards.
    void WaitForTheEnd() { PassDays((Save().EndDate - game->now()).TotalDays()); }
    // Replaces the saved tutorials by a new record in which each flow of the config is finished.
    // It writes to the saved game, so it belongs before the board opens.
    void CompleteTutorials() {
        auto& tutorials = Save().Game.State.Tutorials.emplace();
        for (auto& flow : app.content.Load<MergeGame::TutorialsConfig>("merge/TutorialsConfig")->Flows)
            tutorials.Save.TutorStepInfos.push_back({flow.FlowID, true});
        // The main tutorial has a mark of its own beside the list of flows, and both must agree.
        tutorials.IsMainTutorialCompleted = true;
    }
};

// Fixture for single steps of the tutorials. It writes the tutorial and the objects it speaks of
// into the save, and lets the board start from there, instead of playing through all the steps
// before.
struct MergeLessons : MergeEvent {
    /// Opens the board in the middle of a tutorial. Everything that it may explain lies in the given row.
    void StartTutorial(const std::string& flow, int step, int row) {
        // The board must be closed before its save is changed, or it would go on with the state it
        // already holds. This also lets a test start several tutorials one after another.
        if (Board()) GoHome();
        CompleteTutorials();
        // Binds references to the two members of the saved tutorials, so the assignments below
        // change the save itself.
        auto& [tutorials, isMainCompleted] = *Save().Game.State.Tutorials;
        // CompleteTutorials has finished all flows, so the wanted one is opened again. The flow
        // must exist in the config, because the result of the search is dereferenced.
        Base::FindBy(tutorials.TutorStepInfos, flow, &MergeGame::TutorialsData::TutorFlowInfo::FlowID)->IsCompleted =
            false;
        // The step is an index into the Steps of the flow, counted from 0: step 1 of "flow_main"
        // is the one that TextPositionIsConfigurable changes with Steps.at(1).
        tutorials.ActiveFlowID = flow;
        tutorials.ActiveFlowStep = step;
        // Other flows start with the main tutorial behind them. Just "flow_main" itself needs it
        // to be unfinished.
        isMainCompleted = flow != "flow_main";
        using enum MergeGame::ObjectType;
        auto& state = Save().Game.State;
        // Emplace discards what was in the cell, so the row looks the same whatever the board held
        // before. The returned reference lets the caller add more to the object, as is done for
        // the bubble.
        const auto put = [&](int column, MergeGame::ObjectType type, int stage) -> MergeGame::ObjectData& {
            return state.Board->GetCell(column, row)->Object.emplace(MergeGame::ObjectData{stage, type, {}});
        };
        // Clears the blockers from exactly the five columns that get an object below, so that the
        // objects can be used at once. Column 3 stays as it is.
        for (int column : {1, 2, 4, 5, 6}) state.Board->GetCell(column, row)->Blocker.reset();
        put(1, DefaultObject15PigPink, 0), put(5, DefaultObject7Accelerators, 1);
        // Two plants of the same type and stage form a pair that can be merged.
        put(2, DefaultObject8Plants, 0), put(4, DefaultObject8Plants, 0);
        // The sweets sit in a bubble with a time one hour ahead, for the lessons about bubbles.
        put(6, DefaultObject3Sweets, 4).ListOf<MergeGame::BubbleAddonData>() = {
            {true, game->now() + Base::TimeSpan::FromHours(1)}};
        // One item on the stack, for lessons that speak about it. The assignment replaces whatever
        // was there.
        Save().Game.Stack.Save.StackSaveInfos = {{.Type = DefaultObject8Plants}};
        // Comes last, because the board reads its objects, its stack and the active step from the
        // save when it opens.
        GoToBoard();
    }
};

// Follows a newcomer from the first sight of the button to the board, then checks that the
// tutorial does not come back: not after the visit, and not after two days.
TEST_F(MergeEvent, NewEventLeadsToItsBoardOnce) {
    // Drops the running event, together with the marks that the fixture has set, so that the next
    // homecoming begins an event as for a new player.
    Feature().Clear_ByCheats();
    EXPECT_TRUE(Feature().IsNeedLockInputBeforeShowChain())
        << "the input must be locked, since the event is about to begin";
    ComeHome();
    // The game is opened anew with the tutorial still unanswered, so the tutorial has to come
    // again after a restart.
    Open(); // the player hasn't followed the tutorial yet
    Play(3);
    const BaseFrame* const tutorial = game->ui.FindActiveFrame("MergeButtonTutorial");
    ASSERT_TRUE(tutorial);
    // Looks through all texts of the interface, because the announcement of full energy is not
    // tied to one window.
    for (const auto* text : game->ui.Object().GetAllBelow<Engine::Text>())
        EXPECT_NE(text->GetText(), Engine::Translate("merge.widget.fullenergy"))
            << "a player who doesn't know the board must not read about energy";
    // The tutorial counts as shown once it has led somewhere, not when it appears; otherwise a
    // restart at this point would lose it.
    EXPECT_FALSE(Save().StartMetaTutorialShown);
    tutorial->Object().GetBelow<Tips>()->Touched.Raise(true); // touches beside the button
    Play(3);
    EXPECT_EQ(game->states.State(), GameState::Merge);
    GoHome();
    EXPECT_FALSE(game->ui.Tutorials->Served() || game->ui.Windows->Served());
    PassDays(2);
    ComeHome();
    EXPECT_FALSE(game->ui.Tutorials->Served() || game->ui.Windows->Served()) << "the tutorial must not be shown again";
    // Makes eleven days since the visit to the board. Two days bring nothing, while eight are
    // enough in ReturningPlayersGetAGift.
    PassDays(9);
    ComeHome();
    EXPECT_TRUE(game->ui.FindActiveFrame(Event().Config.BackToGameWindow))
        << "after a longer absence there must be a gift";
}

// The two dates belong to different events. Each set takes one value per event, and insert reports
// false for a value that is already there, so a text, an emblem or an album window shared by both
// events fails the test.
TEST_F(MergeEvent, EachThemeIsPresentedInItsOwnWay) {
    std::set<std::string> texts;
    std::set<std::shared_ptr<Engine::Sprite>> emblems;
    std::set<std::string> albumWindows;
    for (const Base::DateTime date : {Base::DateTime(2027, 1, 14), Base::DateTime(2027, 2, 4)}) {
        // The clock is set before the old event is dropped, because the date decides which event
        // begins at the next homecoming.
        SetClock(date);
        Feature().Clear_ByCheats();
        ComeHome();
        const BaseFrame* const tutorial = game->ui.FindActiveFrame("MergeButtonTutorial");
        ASSERT_TRUE(tutorial);
        const std::string text =
            tutorial->Object().GetBelow<Puzzle::Match3::TutorialBubble>()->Object().GetBelow<Engine::Text>()->GetText();
        EXPECT_THAT(text, testing::HasSubstr(" ")) << "a key without a text";
        EXPECT_TRUE(texts.insert(text).second) << text;

        const auto* button = game->CurrentHome->Screen()->Object().FindDescendant("MergeWidget(Clone)");
        ASSERT_TRUE(button);
        const auto& emblem = button->FindChild("Icon")->Get<Engine::Image>()->GetSprite();
        EXPECT_TRUE(emblems.insert(emblem).second) << "the button must show the emblem of the event";

        CompleteTutorials();
        // 17 cards here and the one of stage 0 from ClaimLastCard make the whole collection of 18,
        // which is what opens the album window.
        CollectCards(17);
        ClaimLastCard();
        const std::string& albumWindow = Event().Config.AlbumCompleteWindow;
        EXPECT_TRUE(albumWindows.insert(albumWindow).second) << albumWindow;
        // Other windows, such as the one for the card, come first. Each round tries to dismiss one
        // and waits half a second, so the album window gets up to 20 * 0.5 = 10 seconds to appear.
        // The loop stops as soon as it is there, so it is not dismissed itself.
        for (int i = 0; i < 20 && !game->ui.FindActiveFrame(albumWindow); ++i) TryTouch("Dim"), Play(0.5);
        EXPECT_TRUE(game->ui.FindActiveFrame(albumWindow));
        CloseWindows();
    }
}

// December has snow in both years and January in neither, though events of both months are played
// in winter. The snow object must exist on each board; just its active state differs.
TEST_F(MergeEvent, SnowLiesBehindTheBoardInWinterOnly) {
    for (const Base::DateTime date : {Base::DateTime(2026, 12, 30), Base::DateTime(2027, 1, 14),
                                      Base::DateTime(2027, 12, 20), Base::DateTime(2028, 1, 10)}) {
        SCOPED_TRACE(date.ToText());
        SetClock(date);
        // Each date needs an event of its own, otherwise the board of the event from the round
        // before would be shown.
        Feature().Clear_ByCheats();
        ComeHome();
        CompleteTutorials();
        GoToBoard();
        const auto* snow = Board()->Object().FindDescendant("Background")->FindChild("Snow");
        ASSERT_TRUE(snow);
        EXPECT_EQ(snow->IsActive(), date.Month() == 12);
        GoHome();
    }
}

/// Players often tap twice to close a window.
TEST_F(MergeEvent, BoardIsNotOpenedByTapsThatCloseAWindow) {
    const auto* button = game->CurrentHome->Screen()->Object().FindDescendant("MergeWidget(Clone)");
    ASSERT_TRUE(button);
    // The place is taken while nothing covers the button. The window opened below lies over it, so
    // the same spot first closes the window and later hits the button.
    const Base::Vector2 place = *Engine::Hand::PlaceOf(*button);
    // The y coordinate is turned around, because the tap command counts from the top: on a screen
    // 1000 high, a button at y = 200 is tapped at 800. The space at the end lets further commands
    // be appended.
    const std::string tap = Base::Format("tap {0} {1} ", place.x, app.screen.Size().y - place.y);
    game->CurrentHome->Screen()->OnGemsPressed.Raise();
    Play(2);
    ASSERT_TRUE(game->ui.FindActiveFrame("EarnStarsWindow"));
    // The first tap closes the window. The second one comes 0.45 seconds later, when the button is
    // already uncovered, and must still not count for it.
    Follow(tap + "wait 0.45 " + tap + "wait 3");
    EXPECT_FALSE(game->ui.FindActiveFrame("EarnStarsWindow"));
    EXPECT_EQ(game->states.State(), GameState::Design);
    // One more tap at the same spot opens the board. This proves that the coordinates were right
    // and that the earlier tap was held back rather than missed.
    Follow(tap + "wait 3");
    EXPECT_EQ(game->states.State(), GameState::Merge);
}

// Level 8 must leave the button visible with a lock, level 10 must remove the lock. Without the
// event dropped first, the button would have no locked case to show.
TEST_F(MergeEvent, ButtonCanBeLockedAndUnlocked) {
    Feature().Clear_ByCheats();
    for (const bool isLocked : {true, false}) {
        game->progress.SetLevelNumber(isLocked ? 8 : 10);
        if (!isLocked) Feature().EnterMeta(GameState::Design); // lets an event begin
        bool isDone = false;
        // Unlock reports its end through the callback, which writes to a local variable. The half
        // second below lets it finish within this round of the loop.
        Feature().Unlock([&] { isDone = true; });
        Play(0.5);
        const auto* button = game->CurrentHome->Screen()->Object().FindDescendant("MergeWidget(Clone)");
        ASSERT_TRUE(isDone && button && button->IsActive());
        EXPECT_EQ(button->FindDescendant("Lock")->IsActive(), isLocked);
    }
}

TEST_F(MergeEvent, ScreenCanHaveALargeButton) {
    CompleteTutorials();
    MetaScreen& screen = *game->CurrentHome->Screen();
    // The large button is copied onto the screen before ComeHome, since the homecoming decides
    // which of the two buttons is shown.
    auto& large = Engine::Copy(*app.content.Load<MetaScreenMergeButton>("meta/MergeButton"), &screen.Object());
    ComeHome();
    const auto* widget = screen.Object().FindDescendant("MergeWidget(Clone)");
    EXPECT_FALSE(widget && widget->IsActive()) << "with a large button, the small one must be hidden";
    // Reads the text anew at each call, so a failing check also prints what the button shows at
    // that moment.
    const auto stateText = [&] { return large.Object().FindDescendant("State")->GetBelow<Engine::Text>()->GetText(); };
    EXPECT_NE(stateText().find('d'), std::string::npos) << "the button must show the remaining days: " << stateText();
    large.Object().Get<Engine::Button>()->Press();
    Play(3);
    EXPECT_EQ(game->states.State(), GameState::Merge);
}

// Deletes one object, leaves through the exit button, opens the game again and expects the board
// without that object. The test does not call storage.Save() itself.
TEST_F(MergeEvent, KeepsTheBoardWhileThePlayerIsAway) {
    CompleteTutorials();
    GoToBoard();
    ASSERT_EQ(game->states.State(), GameState::Merge);
    // Taken before the deletion, so the restored board must hold exactly one object less.
    const std::size_t count = Board()->Board().ObjectsList().size();
    MergeGame::ObjectLogic& removed = *Board()->Board().ObjectsList().front();
    Board()->Board().DeleteObject(removed, {});
    Window<MergeGame::MainWindow>("MergeScreen")->OnExitRequest.Raise();
    Play(3);
    EXPECT_EQ(game->states.State(), GameState::Design);
    // Leaving must remove the whole scene, not just hide it, so the board seen later is one built
    // from the save.
    EXPECT_FALSE(Board());

    Open();
    ComeHome();
    GoToBoard();
    EXPECT_EQ(Board()->Board().ObjectsList().size(), count - 1);
}

// One setting governs the hints of two different games. Both are checked with the hints off and
// on, and the on case proves that the off case was silent because of the setting and not for lack
// of a possible move.
TEST_F(MergeEvent, HintsOfLevelsAndBoardFollowTheSetting) {
    CompleteTutorials();
    game->progress.SetLevelNumber(20); // a level without a tutorial
    for (const bool isOn : {false, true}) {
        game->settings.SetHintActive(isOn);
        game->states.SwitchToState(GameState::Match3);
        Play(10);
        // The cast to a reference throws if the current game is of another kind, so the test fails
        // here instead of reading something wrong below.
        const auto& level = dynamic_cast<Puzzle::Match3::Match3GameSession&>(*game->levels.CurrentGame());
        EXPECT_EQ(level.GetGame()->Board().GetComponent<Puzzle::Match3::IMoveHintBoardComponent>()->IsBlock(), !isOn);
        GoToBoard();
        // Two equal plants give the board at least one pair to hint at.
        for (const int column : {2, 4})
            Board()->Board().SpawnAt({0, MergeGame::ObjectType::DefaultObject8Plants, {}},
                                     *Board()->Board().GetCell(column, 4));
        int pairs = 0;
        const auto counting = Board()->Hints().HintShown.Subscribe([&](auto&, auto&) { ++pairs; });
        // Hints come after the player has been idle for a while, and twelve seconds are enough for
        // one.
        Play(12);
        EXPECT_EQ(pairs > 0, isOn);
        GoHome();
    }
}

// A player may start the game with a wrong clock and correct it later. Nothing may be lost on the
// way: neither the cards, the paid pass and the event itself, nor the time of endless lives.
TEST_F(MergeEvent, WrongClockDuringOneVisitTakesNothing) {
    CompleteTutorials();
    // Gives the player three things that a wrong clock could take: the premium pass, a card, and
    // 90 days of endless lives.
    Event().Pass->ActivatePremium();
    Save().CollectedCards = {"own"};
    // The card was written straight into the save, so the storage has to be told that this item
    // has changed.
    game->storage.MarkForSaving<MergeFeatureSave>();
    game->lives.StartOrExtendInfinityLivesMode(Base::TimeSpan::FromDays(90), ExpenseType::Free, "test");
    game->storage.Save();
    // Covers small and large errors in both directions. The step of -20'000 days goes back about
    // 54 years, and 30 days lead ahead of the current date.
    for (const double days : {-0.5, -2.0, -10.0, -20'000.0, 30.0}) {
        SCOPED_TRACE(testing::Message() << "the clock was wrong by " << days << " days");
        // First the clock goes wrong, then it is put right by the opposite change, so the two
        // visits together take no time. Both do a full start, a homecoming and a save, so a wrong
        // decision made in between would be written down.
        for (const double change : {days, -days}) {
            PassDays(change);
            Open();
            ComeHome();
            AcceptAll();
            CloseWindows();
            game->storage.Save();
        }
        // Must stop the test on failure, because Event() dereferences this pointer.
        ASSERT_TRUE(Feature().CurrentEvent());
        EXPECT_EQ(Event().Save.CollectedCards, std::vector<std::string>{"own"});
        EXPECT_TRUE(Event().Save.BattlePass.IsPremiumActive && !Event().Save.IsCompleted);
        // Of 90 days, more than 89 must remain after each correction; a loss of even one visit
        // with a wrong clock would show here.
        EXPECT_GT(game->lives.InfinityLivesModeTimeLeft().TotalDays(), 89);
    }
}

// A save may name an event that the config does not know. Such an entry stays in the list, and a
// new event begins after it, which makes two.
TEST_F(MergeEvent, UnknownEventDoesNotBlockANewOne) {
    Save().ConfigId = "Gone";
    for (int start = 0; start < 2; ++start) {
        // Saves the unknown name in the first round and the seven points in the second, each time
        // before the game is opened again.
        game->storage.Save();
        Open();
        ComeHome();
        EXPECT_EQ(game->storage.GetOrCreateItem<MergeFeatureSave>().Events.size(), 2u);
        // Points are added in the first round alone. If the second start had begun yet another
        // event, both the count of two and the seven points would be gone.
        if (start == 0) Event().AddQuestPoints(7);
    }
    EXPECT_EQ(Event().Save.questPoints, 7) << "the event must go on after a restart";
}

/// Older versions of the game have garden parties at the time of evenings of lanterns.
TEST_F(MergeEvent, PlayersFinishAGardenPartyOfAnOlderVersion) {
    // Turns the running event into one of the older kind, which ends on 2 February. On 20 January
    // it is still running and must be continued, although the calendar now has another event for
    // that day.
    Save().ConfigId = "Garden13";
    Save().EndDate = {2027, 2, 2};
    SetClock({2027, 1, 20});
    game->storage.Save();
    Open();
    ComeHome();
    EXPECT_EQ(Event().Config.Id, "Garden13");
    SetClock({2027, 2, 24});
    // The date is past the end, so these visits have to show the results, pay them and begin the
    // next event. Each visit accepts and closes whatever it brings.
    for (int visit = 0; visit < 3; ++visit) ComeHome(), AcceptAll(), CloseWindows();
    EXPECT_EQ(Event().Config.Id, "Lanterns15");
}

// Follows one balance through its sources: 10 at the start, 30 by time, 20 by a won level, then
// the limit of 100, and 20 more on top of it.
TEST_F(MergeEvent, EnergyIsRestoredByTimeAndLevels) {
    Save().energy = 10;
    // A twenty-fourth of a day is 60 minutes, which at one energy per two minutes gives 30.
    PassDays(1.0 / 24);
    Play(1);
    EXPECT_EQ(Save().energy, 10 + 30) << "one energy must come back every two minutes";
    // Despite its name, this call changes the save: 40 becomes 60.
    game->match3.PredictCurrentLevelCompletionReward(1, 0); // a hard level was won
    EXPECT_EQ(Save().energy, 40 + 20);
    CompleteTutorials();
    GoToBoard();
    Play(2); // until the energy has landed
    EXPECT_EQ(Board()->Board().Energy.Amount(), 60);
    GoHome();
    // A whole day would bring 720 energy at this rate, but what comes back by time stops at 100.
    PassDays(1);
    Play(1);
    EXPECT_EQ(Save().energy, 100);
    Feature().CompleteMatch3(true, 1);
    EXPECT_EQ(Save().energy, 120) << "won energy may exceed the limit of energy that comes back";
}

// The refill happens while a message lies over the button. The announcement has to wait for the
// message to close, and then depends on whether the energy is still full.
TEST_F(MergeEvent, FullEnergyIsAnnouncedWhenNothingCoversTheButton) {
    CompleteTutorials();
    const auto isAnnounced = [this] {
        return std::ranges::any_of(game->ui.Object().GetAllBelow<Engine::Text>(), [](auto* text) {
            return text->GetText() == Engine::Translate("merge.widget.fullenergy");
        });
    };
    for (const bool isUsed : {true, false}) { // whether energy is used before the window closes
        Save().energy = 10;
        MessageWindow::Open(MessageType::NoInternetConnection, [] {});
        PassDays(1);
        Play(4);
        EXPECT_EQ(Save().energy, Event().GetMaxEnergy());
        EXPECT_FALSE(isAnnounced()) << "a window covers the button";
        // One energy less than the limit is enough to make the announcement untrue, so it must be
        // dropped instead of being shown late.
        if (isUsed) --Save().energy;
        CloseWindows();
        Play(4);
        EXPECT_EQ(isAnnounced(), !isUsed);
    }
}

// Plays a level started from the board and returns. The save holds the rewards at once, while the
// counters on the board lag behind until the flying rewards have landed.
TEST_F(MergeEvent, RewardsOfALevelFlyToTheBoard) {
    CompleteTutorials();
    Save().energy = 10;
    // Gives one doubled play, which the single level below uses up.
    game->multiplier.IncreaseAvailablePlaysCount(1);
    GoToBoard();
    EXPECT_TRUE(Board()->Board().Host.IsMultiplierActive());
    // Returns after 1.5 seconds at the board, while the rewards are still in the air. The caller
    // plays three more seconds to see them land.
    const auto comeBack = [this] {
        game->states.SwitchToState(GameState::Match3);
        Play(3);
        PlayLevel(true);
        game->states.SwitchToState(GameState::Merge);
        Play(1.5);
    };
    // What the board shows, as opposed to the save and the balance of currencies, which already
    // include the rewards.
    const auto counted = [this] {
        return std::pair(Board()->Board().Energy.Amount(), Board()->Board().Coins.Amount());
    };
    comeBack();
    EXPECT_FALSE(Board()->Board().Host.IsMultiplierActive()) << "the doubling must be used up";
    // Pairs are compared by energy first and by coins just when the energy is equal. With 10 shown
    // and 30 saved, the energy alone decides.
    EXPECT_LT(counted(), std::pair(Save().energy, game->currencies.GetHardCurrency()));
    EXPECT_FALSE(game->ui.Popups->Served()) << "no window may cover the board";
    const auto isVisible = [this](const char* button) {
        return Window<MergeGame::MainWindow>("MergeScreen")->Object().FindChild(button)->IsLive();
    };
    EXPECT_FALSE(isVisible("Buttons/Play/Button") || isVisible("Close"))
        << "nothing must seem to lead away while the rewards fly";
    Play(3);
    EXPECT_TRUE(isVisible("Buttons/Play/Button") && isVisible("Close"));
    EXPECT_EQ(counted(), std::pair(Save().energy, game->currencies.GetHardCurrency()));
    // The flight at the board has used up the reward that home would otherwise show, but the mark
    // for something new must remain for the home screen.
    const WonReward& won = game->match3.LastRewardToPay;
    EXPECT_TRUE(won.IsNewAtHome && !won.HasPendingReward())
        << "home must know of the news, though no coins are left to fly there";
}

TEST_F(MergeEvent, BoardLeadsToTheNextLevelLikeTheHomeScreen) {
    // Opens the window of the level at home first and hides it. The board then has to use the same
    // window without the home screen behind it.
    StartLevel(*game);
    Play(1);
    ASSERT_TRUE(game->ui.FindActiveFrame("LevelBriefingWindow"));
    game->ui.Windows->Hide();
    CompleteTutorials();
    GoToBoard();
    Window<MergeGame::MainWindow>("MergeScreen")->OnMach3StartRequest.Raise();
    Play(3); // until the window of the level has been refreshed, now without the home screen
    while (game->lives.CurrentLivesCount() > 0) game->lives.DecrementLivesCount();
    // With no lives left, the play button must open the window for lives and not the level.
    Touch("playButton");
    Play(1);
    EXPECT_TRUE(game->ui.FindActiveFrame("LivesWindow")) << "the lives window must open at the board, too";
    game->ui.Windows->Hide();
    game->lives.RefillLivesCount();
    Play(1);
    // The same button starts the level after the refill, so the window of the level has survived
    // the detour.
    Touch("playButton");
    Play(3);
    EXPECT_EQ(game->states.State(), GameState::Match3);
}

// The first round has no network at all, the second has one that brings nothing. Both must end in
// the same message, and its button must lead home.
TEST_F(MergeEvent, PlayerWithoutInternetIsLedHomeIfTheBoardIsNotDownloaded) {
    const auto packages = app.content.Load<AssetPackagesConfig>("online/AssetPackagesConfig");
    packages->address = "http://127.0.0.1:1";
    packages->packages["merge"] = {100, "none"};
    for (const auto network : {Engine::Reachability::None, Engine::Reachability::Local}) {
        app.web.SetReachability(network);
        game->states.SwitchToState(GameState::Merge);
        // Without a network the message comes almost at once. With one, the game must first find
        // out that the download is stalled, which needs far more time.
        Play(app.web.IsOnline() ? 40 : 2); // a network may seem fine and bring nothing
        const TechnicalWindowView* const message = game->technicalWindows.Find(TechnicalWindow::InternetNeeded);
        ASSERT_TRUE(message);
        message->yesButton->Press();
        Play(3);
        EXPECT_EQ(game->states.State(), GameState::Design);
        // No switch may be left hanging, since the next round asks for the board again.
        EXPECT_FALSE(game->states.IsStateSwitching());
    }
}

// Feeds the detector with the number of bytes still missing and the time in seconds. It must tell
// a slow or repeated download, which makes progress, from one that brings nothing useful.
TEST(MergePackages, DownloadIsStalledOnlyWhileNothingUsefulArrives) {
    StallDetector detector;
    double now = 100;
    // Lets a part of 1000 bytes arrive steadily. Returns true if the download was stalled at the end.
    const auto receive = [&](int bytes, int seconds) {
        // Sends one update per second, with the missing bytes falling evenly. For receive(700, 70)
        // they go 1000, 990 and so on down to 300. The time runs on from call to call, while each
        // call starts again at 1000 bytes, like a new attempt. The seconds are a divisor and must
        // not be 0.
        bool isStalled = false;
        for (int second = 0; second <= seconds; ++second)
            isStalled = detector.Update(1000 - bytes * second / seconds, now++);
        return isStalled;
    };
    EXPECT_FALSE(receive(700, 70));
    EXPECT_FALSE(receive(600, 60)) << "an attempt may take long to come as far as the one before";
    // Nothing arrives in 41 updates, so the missing bytes stay at 1000 and the download counts as
    // stalled.
    EXPECT_TRUE(receive(0, 40));
    EXPECT_FALSE(receive(300, 30)) << "bytes arrive again";
    bool isStalled = false;
    // Each attempt ends after 50 bytes and three updates. Bytes arrive all the time, but over 20
    // attempts, which take a minute, none gets further than the first.
    for (int attempt = 0; attempt < 20; ++attempt) isStalled = receive(50, 2);
    EXPECT_TRUE(isStalled) << "short answers to each attempt are no progress";
    EXPECT_FALSE(receive(900, 90));
    // Five attempts of 16 updates each reach 400 bytes and break off. This is much more than the
    // short answers above, yet still less than the 900 bytes reached just before.
    for (int attempt = 0; attempt < 5; ++attempt) isStalled = receive(400, 15);
    EXPECT_TRUE(isStalled) << "the player must be able to leave if the connection breaks each time";
    // A last attempt gets down to 50 missing bytes, further than any before, so the detector must
    // let it go on after having reported a stall.
    EXPECT_FALSE(receive(950, 95));
}

TEST_F(MergeEvent, PlayerWithoutFurtherLevelsIsLedHome) {
    CompleteTutorials();
    GoToBoard();
    // Lies far beyond the last level, so the button that starts a level has nothing to open and
    // must bring the player home.
    game->progress.SetLevelNumber(100'000);
    Window<MergeGame::MainWindow>("MergeScreen")->OnMach3StartRequest.Raise();
    Play(3);
    EXPECT_EQ(game->states.State(), GameState::Design);
}

// While the tutorial is shown, swipes and taps on other cards must not end it. The loop taps one
// card after another until the right one has ended it.
TEST_F(MergeEvent, TutorialEndsOnlyAtItsHighlightedCard) {
    CompleteTutorials();
    // CompleteTutorials covers the tutorials of the board; the one of this screen has its own mark
    // in the save.
    Save().EventScreenFirstOpenTutorialShown = false;
    Feature().Album().Show();
    Play(4);
    const auto& screen = Window<MergeEventScreen>("MergeEventScreen")->Object();
    const auto& tutorial = *screen.GetBelow<Tips>();
    ASSERT_TRUE(tutorial.IsShown());
    const Base::Vector2 middle = app.screen.Size() / 2.0f;
    for (const float distance : {500.0f, -500.0f}) {
        // The lambda is no coroutine itself: it returns the routine made by Swipe, so its captures
        // are needed just during the call.
        app.scenes.routines.Start(
            [=]() -> Engine::Routine { return Engine::Hand::Swipe(middle, middle + Base::Vector2(0, distance)); });
        Play(1);
    }
    int pressed = 0;
    for (const auto* stage : screen.GetAllBelow<MergeEventScreenRewardItem>()) {
        const auto place = Engine::Hand::PlaceOf(stage->Row());
        // Rows that have no place on the screen can't be touched and are skipped, and so are the
        // rest once the tutorial has ended.
        if (!place || !tutorial.IsShown()) continue;
        app.scenes.routines.Start([=] { return Engine::Hand::Tap(*place); });
        Play(0.5);
        ++pressed;
    }
    EXPECT_FALSE(tutorial.IsShown());
    // More than one tap means that at least the first one hit a card and left the tutorial open.
    EXPECT_GT(pressed, 1);
}

// Twenty points reach stages 0 and 1. The claims are checked first for one reward, then for the
// whole collection with its prize.
TEST_F(MergeEvent, QuestPointsGiveRewardsAndCards) {
    Event().AddQuestPoints(20);
    EXPECT_TRUE(Event().IsReached(1));
    EXPECT_FALSE(Event().IsReached(2));
    EXPECT_EQ(Event().Pass->ActualLevel(), 1);
    Feature().Album().Show();
    Play(3);
    auto* screen = Window<MergeEventScreen>("MergeEventScreen");
    ASSERT_TRUE(screen);
    const int energy = Save().energy;
    screen->OnClaim(0);
    // The repeated claim of stage 0 and the one of stage 2, which is not reached yet, must give
    // nothing. So the energy grows by 10 once, and the save lists one card and one claimed stage.
    screen->OnClaim(0);
    screen->OnClaim(2);
    EXPECT_EQ(Save().energy, energy + 10);
    EXPECT_EQ(Save().CollectedCards, std::vector<std::string>{"garden.1"});
    EXPECT_EQ(Save().ClaimedRewards, std::vector<int>{0});
    const auto showsCard = [this] { return game->ui.FindActiveFrame("MergeCardRewardWindow") != nullptr; };
    Play(0.5);
    EXPECT_FALSE(showsCard()) << "the card must be shown after the energy";
    Play(1);
    EXPECT_TRUE(showsCard());
    Play(4);
    // Inactive cards are included, so the whole collection is checked and not just the cards in
    // view. A frame belongs to rare cards and to no others.
    for (const auto* card : screen->Object().GetAllBelow<MergeCollectionCard>(Engine::Inactive::Too))
        EXPECT_EQ(card->Object().FindChild("Back/Frame") != nullptr, card->Card()->Rarity == CardRarity::Rare);

    // Take all cards, each once, and the prize for the whole collection.
    const int coins = game->currencies.GetHardCurrency();
    Event().AddQuestPoints(2000);
    // Goes on from stage 1, as stage 0 is claimed already, and stops when no stage is left that
    // would give a card. The 2000 points must be enough to reach each stage on the way.
    for (int stage = 1; Event().NextGivingCard(); ++stage) screen->OnClaim(stage);
    EXPECT_EQ(Save().CollectedCards.size(), 18u);
    EXPECT_GE(game->currencies.GetHardCurrency(), coins + 500);
    // The list of stages must grow with the claims: after 18 claimed stages, for example, it must
    // have at least 21.
    EXPECT_GE(Event().StagesCount(), static_cast<int>(Save().ClaimedRewards.size()) + 3)
        << "there must always be three more stages";
}

TEST_F(MergeEvent, BadgesOfTheBoardCountWhatWaits) {
    CompleteTutorials();
    Event().AddQuestPoints(4);
    GoToBoard();
    const auto badge = [this](const char* button) {
        return Window<MergeGame::MainWindow>("MergeScreen")->Object().FindChild(button)->IsActive();
    };
    EXPECT_TRUE(badge("Buttons/Cards/Button/Badge"));
    EXPECT_TRUE(badge("Album/Badge")) << "the first reward of the pass must have a badge";
    // Takes both waiting rewards directly, without opening their screens, so the board itself has
    // to notice the change and remove its badge.
    Event().ClaimRewardsStage(0);
    Event().Pass->Claim(0, BattlePassController::Track::Free);
    Event().AddQuestPoints(1);
    Play(0.1);
    EXPECT_FALSE(badge("Album/Badge"));
}

TEST_F(MergeEvent, ButtonShowsRewardsBeforeTheCoverOpens) {
    CompleteTutorials();
    GoToBoard();
    Event().AddQuestPoints(20);
    Play(3);
    // The loop below moves in steps of one twentieth of a second and stops at the first one in
    // which home is the current state. The switch is then still going on, which is the moment that
    // this test is about.
    game->states.SwitchToState(GameState::Design);
    while (game->states.State() != GameState::Design) Play(0.05);
    ASSERT_TRUE(game->states.IsStateSwitching()) << "the cover must still be there";
    const auto* button = game->CurrentHome->Screen()->Object().FindDescendant("MergeWidget(Clone)");
    ASSERT_TRUE(button && button->IsActive());
    EXPECT_TRUE(button->FindDescendant("Badge")->IsActive());
}

// The regular pass and the pass of the event have different looks. The event's screen must keep
// its own, while the bank opened from the same board must show the regular season.
TEST_F(MergeEvent, ShopSellsTheCurrentSeasonPass) {
    // Gives the regular pass a look that can't be mistaken for the one of the event.
    BattlePassSkinChangerManager::Instance().ApplySkin("battlepass.name.jungle");
    const auto seasonOf = [this](const char* window) {
        return BattlePassSkinChangeRouter::SeasonAt(Window<BaseFrame>(window)->Object());
    };
    CompleteTutorials();
    GoToBoard();
    auto* board = Window<MergeGame::MainWindow>("MergeScreen");
    board->OnEventScreenRequest.Raise();
    Play(2);
    EXPECT_EQ(seasonOf("MergeBattlePassScreen"), "christmasmerge");
    const auto& landscape = *Window<BaseFrame>("MergeBattlePassScreen")->Object().FindDescendant("Landscape");
    EXPECT_EQ(landscape.Get<Engine::Image>()->GetSprite(),
              app.content.Load<Engine::Sprite>("features/battlepass/christmas/Landscape"))
        << "the first visit must show the landscape of the party";
    game->ui.Windows->Hide();
    board->OnBankRequest.Raise();
    Play(2);
    EXPECT_EQ(seasonOf("BankScreen"), "jungle");
}

// The invitation comes at the first homecoming and again after 14 days, but not twice on the same
// day.
TEST_F(MergeEvent, NewPlayersAreInvitedRepeatedly) {
    Save().EventStartWindowDisplayDateTime = {};
    for (const double days : {0.0, 14.0}) {
        PassDays(days);
        ComeHome();
        EXPECT_TRUE(game->ui.FindActiveFrame("MergeStartWindow"));
        CloseWindows();
        // A second homecoming without any time passing must find the invitation marked as shown.
        ComeHome();
        EXPECT_FALSE(game->ui.Windows->Served());
    }
}

// The energy tells which gifts were paid: after eight days it has come back to 100, and the first
// gift adds 40, which gives 140.
TEST_F(MergeEvent, ReturningPlayersGetAGift) {
    // The visit matters, since the length of the absence is counted from the last time at the
    // board.
    GoToBoard();
    GoHome();
    PassDays(8);
    ComeHome();
    EXPECT_TRUE(game->ui.FindActiveFrame(Event().Config.BackToGameWindow));
    // A restart with the gift not yet taken must neither pay it nor lose it.
    game->storage.Save();
    Open();
    ComeHome();
    EXPECT_LT(Save().energy, 140) << "the gift must wait until the player takes it";
    EXPECT_THAT(AcceptAll(), testing::Contains(Event().Config.BackToGameWindow));
    Play(3);
    EXPECT_EQ(game->states.State(), GameState::Merge);
    EXPECT_EQ(Save().energy, 140);
    GoHome();
    EXPECT_EQ(Save().energy, 140) << "the gift must be paid only once";

    // The energy is above the limit at 140, so time adds nothing. The 80 that lead to 220 come
    // from the second gift, which is twice the first one.
    PassDays(10);
    ComeHome();
    AcceptAll();
    Play(3);
    EXPECT_EQ(Save().energy, 220) << "a longer absence must bring more, within the same event";
}

// Ends the event while the player is at the board, then follows the payment and the next event. A
// restart at the end must not pay again.
TEST_F(MergeEvent, PaysOnceAtTheEnd) {
    Event().AddQuestPoints(20);
    Save().BattlePass.IsPremiumActive = true;
    const int coins = game->currencies.GetHardCurrency();
    CompleteTutorials();
    GoToBoard();
    WaitForTheEnd();
    Play(4);
    EXPECT_EQ(game->states.State(), GameState::Design) << "the end of the event must lead the player home";
    ComeHome(); // the results are shown after the next level
    AcceptAll();
    EXPECT_FALSE(Feature().CurrentEvent());
    ComeHome();
    auto& all = game->storage.GetOrCreateItem<MergeFeatureSave>().Events;
    // The finished event stays in the list with its mark, and the new one is added behind it. From
    // here on, Save() means the new event, which must start without points and without the premium
    // pass.
    ASSERT_EQ(all.size(), 2u) << "the next event must have begun";
    EXPECT_TRUE(all.front().IsFinishRewardClaimed);
    EXPECT_EQ(Save().questPoints, 0);
    EXPECT_FALSE(Save().BattlePass.IsPremiumActive);
    const int paid = game->currencies.GetHardCurrency();
    EXPECT_GT(paid, coins + 100);
    Open();
    ComeHome();
    EXPECT_EQ(game->currencies.GetHardCurrency(), paid);
}

// The coins are paid at once, but the counter of the home screen may count up just when the player
// can see it.
TEST_F(MergeEvent, CoinsOfAGoldenPassBoughtAtTheEndAreCountedVisibly) {
    Event().AddQuestPoints(50);
    // Ending the event by its date leaves the player at home with rewards to collect, which makes
    // the button open the last offer of the pass.
    Save().EndDate = game->now();
    Play(1);
    Touch("MergeWidget(Clone)");
    Play(1);
    ASSERT_TRUE(game->ui.FindActiveFrame("BattlePassBuyPremiumLastChance"));
    const auto& counter =
        *game->CurrentHome->Screen()->Object().FindDescendant("Coins")->Get<MetaScreenStatisticsContainer>();
    const int coins = counter.Count();
    const int bonus = Event().Config.BattlePass.BuyPremiumBonus.RewardInfos.at(0).Amount;
    // Copied before the purchase, because the name is used at the end, when the event may be
    // finished and Event() would have nothing to refer to.
    const std::string finishWindow = Event().Config.FinishWindow;
    Touch("acceptButton");
    Play(5);
    ASSERT_TRUE(game->ui.FindActiveFrame("MessageWindow"));
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + bonus);
    EXPECT_EQ(counter.Count(), coins) << "the message covers the counter";
    Touch("continueButton");
    Play(0.5);
    EXPECT_FALSE(game->ui.IsCovered());
    EXPECT_EQ(counter.Count(), coins + bonus);
    // The results of the event follow after the coins have been counted, so the two don't overlap.
    Play(1);
    EXPECT_TRUE(game->ui.FindActiveFrame(finishWindow));
}

TEST_F(MergeEvent, ButtonStaysUntilTheRewardsArePaid) {
    // Searches again at each call, because the state of the button changes between the checks.
    const auto button = [this] { return game->CurrentHome->Screen()->Object().FindDescendant("MergeWidget(Clone)"); };
    Event().AddQuestPoints(20);
    Save().EndDate = game->now();
    Play(1);
    // The event is over, but its button must stay as long as it is the way to the rewards.
    ASSERT_TRUE(button()->IsLive());
    EXPECT_EQ(button()->Get<EventWidget>()->State().Object().GetBelow<Engine::Text>()->GetText(),
              Engine::Translate("merge.widget.completed"));
    Touch("MergeWidget(Clone)");
    Play(1);
    EXPECT_TRUE(game->ui.Popups->Served()) << "the last offer of the pass, or the rewards, must be shown";
    EXPECT_FALSE(button()->IsLive());
}

// Rewards that need a board can't be used after the end. They are put aside in the save and must
// move to the next event, where visiting the board pays them out.
TEST_F(MergeEvent, UnusedBoardRewardsWaitForTheNextEvent) {
    // Many points and the premium pass leave a lot of unclaimed rewards, among them some for the
    // board.
    Event().AddQuestPoints(1000);
    Save().BattlePass.IsPremiumActive = true;
    WaitForTheEnd();
    Play(4);
    // Arrives after the end but before the payment, so Save() is still the finished event and
    // holds it as unclaimed.
    game->rewards.ApplyReward({"MergeObject", "DefaultObject6Caskets", 1, "0"}, "apology");
    EXPECT_EQ(Save().NonClaimedApologyRewards.size(), 1u) << "the board of the finished event can't be played any more";
    ComeHome();
    AcceptAll();
    ComeHome();
    ASSERT_EQ(game->storage.GetOrCreateItem<MergeFeatureSave>().Events.size(), 2u);
    // A copy taken from the new event, to which the rewards must have moved. What is of use
    // elsewhere, like coins, must have been paid already, so just types that begin with "Merge"
    // may remain.
    const auto kept = Save().NonClaimedApologyRewards;
    EXPECT_FALSE(kept.empty());
    for (auto& reward : kept) EXPECT_TRUE(reward.Type.starts_with("Merge")) << reward.Type;
    const int energy = Save().energy;
    CompleteTutorials();
    // Leads the player to the board, where the list must be emptied and its energy added.
    FollowHands();
    EXPECT_TRUE(Save().NonClaimedApologyRewards.empty());
    EXPECT_GT(Save().energy, energy);
}

/// The player follows the tutorial's hand.
TEST_F(MergeEvent, NewcomerLearnsToMerge) {
    GoToBoard();
    int merges = 0;
    // The handler takes any further arguments, because events carry different data. A comparison
    // is added as 0 or 1, so just merges are counted.
    const auto counting = Board()->Board().Happened.Subscribe(
        [&](MergeGame::EventType event, auto&&...) { merges += event == MergeGame::EventType::ItemsMerged; });
    // Twelve steps are the limit for a tutorial that gets nowhere. The loop ends with the first
    // merge, so the count must be exactly one.
    for (int step = 0; step < 12 && merges == 0; ++step) {
        // This lambda is a coroutine and would lose its captures when the temporary object is
        // gone, so it captures nothing.
        const auto doing = app.scenes.routines.Start([]() -> Engine::Routine { co_await FollowTutorialHand(); });
        while (doing.IsRunning()) Play(0.05);
    }
    EXPECT_EQ(merges, 1);
}

// A gift for the board that arrives at home must leave the energy unchanged until the board opens.
// Then it is at least 20 more, as energy may also come back by time.
TEST_F(MergeEvent, ApologyRewardsArePaidOnTheBoard) {
    CompleteTutorials();
    const int energy = Save().energy;
    game->rewards.ApplyReward({"MergeCurrency", "MergeEnergy", 20}, "apology");
    EXPECT_EQ(Save().energy, energy);
    GoToBoard();
    EXPECT_GE(Save().energy, energy + 20);
}

TEST_F(MergeEvent, GiftsReachAnEventThatReturnsAfterANewerOne) {
    // Hides the event by giving it an unknown name, and keeps the real one to restore it below.
    const std::string id = std::exchange(Save().ConfigId, "Gone");
    game->storage.Save();
    Open();
    ComeHome(); // another event begins
    auto& events = game->storage.GetOrCreateItem<MergeFeatureSave>().Events;
    ASSERT_EQ(events.size(), 2u);
    // Both events are known now, with the older one in front. The gift applied next arrives before
    // the restart that lets the older event run again.
    events.front().ConfigId = id;
    game->rewards.ApplyReward({"MergeCurrency", "MergeEnergy", 20}, "apology");
    game->storage.Save();
    Open();
    ComeHome();
    // Read through Event(), because Save() would give the newer event, which isn't running.
    const int energy = Event().Save.energy;
    // The second visit would show a gift that was left in the save and paid again.
    for (int visit = 0; visit < 2; ++visit) {
        GoToBoard();
        EXPECT_EQ(Event().Save.energy, energy + 20) << "the gift must arrive once";
        GoHome();
    }
    EXPECT_NE(&Event().Save, &Save()) << "the older event must run";
}

TEST_F(MergeEvent, ManyPointsAreCountedQuickly) {
    Event().AddQuestPoints(1'000'000);
    // The number of stages reached, so the last reached one has the index reached - 1. Its points
    // must fit into the million, and those of the next must not. More than 5'000 stages means that
    // a stage costs less than 200 points on average.
    const int reached = Event().ReachedStages();
    EXPECT_GT(reached, 5'000);
    EXPECT_TRUE(Event().IsReached(reached - 1));
    EXPECT_LE(Event().PointsFor(reached - 1), 1'000'000);
    EXPECT_GT(Event().PointsFor(reached), 1'000'000);
}

TEST_F(MergeEvent, EndsWhileThePlayerIsOnTheWayToTheBoard) {
    CompleteTutorials();
    game->states.SwitchToState(GameState::Merge);
    // The event ends before any frame of the switch has run. The way to the board can't be called
    // back at that point, so the game has to bring the player home by itself.
    Save().EndDate = game->now();
    Play(6);
    EXPECT_EQ(game->states.State(), GameState::Design);
}

// Leaves the board while the store is still working. The purchase must wait in the save and be
// delivered at the next visit.
TEST_F(MergeEvent, PurchasesAreDeliveredAnywhere) {
    CompleteTutorials();
    GoToBoard();
    auto& bank = Board()->Bank();
    ASSERT_EQ(bank.ActiveBigBundles().size(), 1u);
    const MergeGame::BigBankBundle& bundle = *bank.ActiveBigBundles().front();
    std::size_t items = 0;
    // An entry stands for several objects by its count, so two entries of 3 and 2 put 5 items on
    // the stack. The sum is taken here because the bundle belongs to the bank of the board, which
    // is closed below.
    for (auto& item : bundle.objectBundleItems) items += static_cast<std::size_t>(item.count);
    bank.TryBuyInApp(bundle.id);
    Play(0.1);
    GoHome(); // before the store has answered
    Play(8);
    // Measured while the purchase is pending, so none of its items is on the stack yet.
    const std::size_t before = Save().Game.Stack.Save.StackSaveInfos.size();
    EXPECT_TRUE(Save().PendingData);
    // The message of the store would otherwise remain over the screen.
    if (auto* message = game->ui.FindActiveFrame("MessageWindow")) game->ui.HideActiveFrame(*message);
    GoToBoard();
    EXPECT_FALSE(Save().PendingData);
    EXPECT_EQ(Board()->Stack().CollectData().Save.StackSaveInfos.size(), before + items);
    GoHome();
    // Writes another kind of pending purchase by hand: an offer that pays 50 coins, as if it had
    // been bought at home.
    Save().PendingData = {.IsMergeOffer = true, .Id = "merge_offer", .Offer = MergeGame::OfferInfo{.coinsCount = 50}};
    const int coins = game->currencies.GetHardCurrency();
    GoToBoard();
    EXPECT_EQ(game->currencies.GetHardCurrency(), coins + 50)
        << "purchases made outside of the board must be delivered, too";
}

/// Returns what must always be saved together, as "coins energy points | board | stack".
std::string DescribeState(const MergeEventSave& event, const MergeGame::StartGameData& board, int coins) {
    // For example, 100 coins, 60 energy and 5 points, with one cell that holds type 7, stage 0, in
    // a bubble, and one item of type 7, stage 1, on the stack, give "100 60 5 | 7.0o, | 7.1".
    std::string sum = Base::Format("{0} {1} {2} |", coins, event.energy, event.questPoints);
    for (auto& row : board.State.Board->Cells.Rows)
        for (auto& cell : row.Row) {
            if (!cell) continue;
            // The bubble belongs to the object, so an empty cell has none.
            const auto* bubble = cell->Object ? cell->Object->Find<MergeGame::BubbleAddonData>() : nullptr;
            if (cell->Object) sum += Base::Format(" {0}.{1}", int(cell->Object->Type), cell->Object->Stage);
            sum += cell->Blocker ? Base::Format("b{0}", cell->Blocker->Stage) : "";
            // Each existing cell ends with a comma, even an empty one, so an object that moves to
            // another cell changes the text.
            sum += bubble && bubble->IsBubbled ? "o," : ",";
        }
    sum += " |";
    for (auto& item : board.Stack.Save.StackSaveInfos)
        sum += Base::Format(" {0}.{1}", int(item.Type), item.ObjectStage);
    return sum;
}

/// Fixture for games that are killed at any moment.
struct MergeEventWithKills : MergeEvent {
    std::set<std::string> seenStates; // all states that the player has seen

    void Remember() {
        // Does nothing without a board, as there is no state in view to remember.
        if (Board()) seenStates.insert(DescribeState(Save(), Board()->GetState(), game->currencies.GetHardCurrency()));
    }
    void PlayAndRemember(double seconds) {
        // Goes frame by frame, because the game may save in any of them and each state that was in
        // view is a valid one to return to.
        for (double time = 0; time < seconds; time += 0.05) {
            app.RunFrame(0.05);
            Remember();
        }
    }
    /// Does a random act at the board, if it is possible now.
    void Act(Base::Random& random) {
        using namespace MergeGame;
        MergeController& merge = *Board();
        BoardLogic& board = merge.Board();
        // Objects that are busy, for example in an animation, are left alone, as a player couldn't
        // use them either.
        std::vector<ObjectLogic*> items;
        for (auto& item : board.ObjectsList())
            if (!item->Busy) items.push_back(item.get());
        // The upper bound is excluded, so the number is a valid index. There must be at least one
        // free object.
        ObjectLogic& chosen = *items[std::size_t(random.Integer(0, int(items.size())))];
        // Gives 0 to 11: three numbers each for tapping the letterbox and for merging, one each
        // for webs, bubbles, removing, energy and the shop with the stack, and one that either
        // saves or hands in an order. Tapping and merging so come up most often.
        const int act = random.Integer(0, 12);
        if (act < 3) {
            for (ObjectLogic* item : items)
                if (item->Type == ObjectType::DefaultObject1Mail) return board.Tap(*item);
        } else if (act < 6) {
            // Looks for the first object that fits the chosen one and merges just that pair. Both
            // sides are asked, and if nothing fits, the act passes without effect.
            for (ObjectLogic* other : items)
                if (other->CanMergeIn(chosen) && chosen.CanMergeOut(*other)) return board.Merge(chosen, *other->Cell);
        } else if (act == 6) {
            board.TryBuyWeb(chosen);
        } else if (act == 7) {
            for (ObjectLogic* item : items)
                if (item->IsBubbled()) item->Get<BubbleAddon>()->PopBubble();
        } else if (act == 8) {
            merge.Control().SetSelected(&chosen);
            merge.Control().OnRemoveButtonPressed();
            // A second press brings the removed object back, and it follows in one of two cases,
            // so both outcomes get saved.
            if (random.Integer(0, 2)) merge.Control().OnRemoveButtonPressed();
        } else if (act == 9) {
            merge.Energy().TryBuy();
        } else if (act == 10) {
            if (const auto sold = merge.Bank().SmallItems(); !sold.empty())
                merge.Bank().TryBuyHardCurrency(sold.front()->id);
            merge.Stack().OnStackClicked();
        } else if (random.Integer(0, 3) == 0) {
            // An extra save at an odd moment catches changes that are written in parts: coins
            // without the object that they paid for, for example.
            game->storage.Save(); // saves the game, as features may do at any time
        } else {
            HandInFirstOrder();
        }
    }
};

TEST_F(MergeEventWithKills, CoinsEnergyAndBoardStayConsistent) {
    CompleteTutorials();
    // Plenty of energy and coins, so that taps and purchases don't run out before the last round.
    Save().energy = 2000;
    game->currencies.AddHardCurrency(100000, ExpenseType::Free, "test");
    // The fixed seed makes each run do the same acts, so a failure can be repeated.
    Base::Random random(7);
    GoToBoard();
    for (int kill = 0; kill < 5; ++kill) {
        ASSERT_EQ(game->states.State(), GameState::Merge);
        // Just states since the last start count. The current one is added at once, because the
        // game may be killed before anything new has been saved.
        seenStates.clear();
        Remember();
        for (int act = random.Integer(5, 60); act > 0; --act) {
            Act(random);
            // Comes before the next frame as well, since an act may save at once.
            Remember();
            // Waits for 0 to 0.35 seconds, so acts also fall into animations that are still
            // running.
            PlayAndRemember(0.05 * random.Integer(0, 8));
            if (act % 16 == 0) CloseWindows();
        }
        // Kills the game with the file as it is at this moment, without a last save.
        Kill(ReadSaveFile());
        // The board isn't open after the start, so its state is taken from the save.
        const std::string now = DescribeState(Save(), Save().Game, game->currencies.GetHardCurrency());
        EXPECT_TRUE(seenStates.contains(now))
            << "the game continues in a state that the player has never seen: " << now;
        CloseWindows();
        GoToBoard();
    }
    // Shows that orders were really handed in, and that their progress has come through the kills.
    EXPECT_GT(Board()->Quests().PassedQuestsCount(), 0);
}

// Once the list of delivered transactions is on disk, the store may consider the purchase done.
// The same file must then already hold the goods.
TEST_F(MergeEventWithKills, PurchasesAreSavedBeforeTheStoreIsTold) {
    CompleteTutorials();
    GoToBoard();
    const int energy = Save().energy;
    const std::string id = Board()->Bank().ActiveBigBundles().front()->id;
    std::size_t items = 0;
    for (auto& item : Board()->Bank().ActiveBigBundles().front()->objectBundleItems) items += std::size_t(item.count);
    Board()->Bank().TryBuyInApp(id);
    std::string file;
    // Keeps the first file that names a delivered transaction, and ignores later ones, which might
    // have been completed afterwards.
    const auto saving = game->storage.StorageSaved.Subscribe([&](auto&) {
        const auto* shop = game->storage.GetItem<ShopStorage>();
        if (file.empty() && shop && !shop->DeliveredTransactions.empty()) file = ReadSaveFile();
    });
    // Gives the purchase up to 200 * 0.05 = 10 seconds. An empty file means that no such save
    // came, which ends the test below.
    for (int i = 0; i < 200 && file.empty(); ++i) Play(0.05);
    ASSERT_FALSE(file.empty());
    Kill(file);
    // All items must be on the stack of the game that starts from that early file, and the energy
    // of the bundle must be in the save.
    EXPECT_EQ(Save().Game.Stack.Save.StackSaveInfos.size(), items);
    EXPECT_GE(Save().energy, energy + 40);
}

// Another save replaces the one that the open board was started from. The energy bought on the old
// board must not find its way into it.
TEST_F(MergeEventWithKills, SaveOfAnotherAccountClosesTheBoard) {
    CompleteTutorials();
    game->storage.Save();
    const std::string other = game->storage.FormatJson();
    GoToBoard();
    const int energy = Save().energy;
    Board()->Energy().TryBuy();
    ASSERT_TRUE(game->storage.ParseJson(other));
    Play(1);
    // Gives a board that is still alive the chance to write its state, which would show as changed
    // energy below.
    game->storage.Save();
    EXPECT_EQ(Save().energy, energy) << "the old board must not change the new save";
    GoHome();
    EXPECT_EQ(game->states.State(), GameState::Design);
}

TEST_F(MergeEventWithKills, AnotherSaveMayArriveAfterAClaimInThePass) {
    CompleteTutorials();
    GoToBoard();
    Feature().Pass().ShowEventScreen();
    Play(5);
    auto* const screen = Window<BattlePassScreen>("MergeBattlePassScreen");
    ASSERT_TRUE(screen);
    screen->OnClaim(0, BattlePassScreen::Track::Free);
    // Reads back the same data, which still replaces the objects behind the open screen. A claim
    // made just before must not leave anything that refers to the old ones.
    ASSERT_TRUE(game->storage.ParseJson(game->storage.FormatJson()));
    Play(1);
    GoHome();
    EXPECT_EQ(game->states.State(), GameState::Design);
}

TEST_F(MergeEventWithKills, SaveOfAnotherAccountMayArriveBeforeTheBoardIsShown) {
    const std::string other = game->storage.FormatJson();
    game->states.SwitchToState(GameState::Merge);
    // Stops in the short time after the game of the board has started and before its screen is
    // shown; the check below makes sure that this moment was met.
    app.RunUntil([this] { return Board() && Board()->GameStarted(); }, 0.05);
    ASSERT_FALSE(game->ui.FindActiveFrame("MergeScreen"));
    ASSERT_TRUE(game->storage.ParseJson(other));
    Play(3);
    GoHome();
    EXPECT_EQ(game->states.State(), GameState::Design);
}

// Buys the pass from the shop of the board and follows the windows after it. The coins on display
// must change once, at the right window, and the limit of energy must rise.
TEST_F(MergeEvent, GoldenPassRaisesTheEnergyLimit) {
    CompleteTutorials();
    GoToBoard();
    Window<MergeGame::MainWindow>("MergeScreen")->ShowShop();
    Play(1);
    auto* shop = Window<MergeGame::ShopPopup>("MergeShopPopup");
    ASSERT_TRUE(shop);
    shop->Object().GetBelow<MergeGame::PassOffer>()->BuyPressed.Raise();
    Play(1);
    EXPECT_TRUE(game->ui.FindActiveFrame("BattlePassBuyPremiumWindow"));

    const int maxEnergy = Event().GetMaxEnergy(), coins = game->currencies.GetHardCurrency();
    int shownCoins = coins;
    Touch("acceptButton");
    // Touches its way forward for up to 40 * 0.5 = 20 seconds, until the wanted window is there.
    // After each step the shown coins may not be lower than before, and the last value is kept for
    // the checks between the calls.
    const auto leadsTo = [&](const char* window) {
        for (int i = 0; i < 40 && !game->ui.FindActiveFrame(window); ++i) {
            TryTouch({"acceptButton", "continueButton", "Dim"});
            Play(0.5);
            const int previous = std::exchange(shownCoins, Board()->Board().Coins.Amount());
            EXPECT_GE(shownCoins, previous) << "the coins must be counted once";
        }
        return game->ui.FindActiveFrame(window) != nullptr;
    };
    EXPECT_TRUE(leadsTo("MergeBattlePassActivateWindow")) << "the purchase must be celebrated";
    EXPECT_EQ(shownCoins, coins) << "the coins of the pack must not be counted before it is opened";
    EXPECT_TRUE(leadsTo("MergeBattlePassScreen")) << "the pass must open after the purchase";
    EXPECT_EQ(shownCoins, coins + Event().Config.BattlePass.CoinsForBuyers());
    // The pass is given a second time, yet the limit may rise by 20 just once. With a limit of
    // 100, the energy ends at 100 + 20 + 100 = 220.
    game->rewards.ApplyReward({"MergeBattlePass", "Premium", 1}, "test");
    EXPECT_EQ(Event().GetMaxEnergy(), maxEnergy + 20);
    EXPECT_EQ(Save().energy, maxEnergy + 20 + 100) << "energy must be full, with the gift on top";
}

TEST_F(MergeEvent, CoinsOfALatePaymentAreShownWhenTheOfferCloses) {
    CompleteTutorials();
    GoToBoard();
    const int coins = game->currencies.GetHardCurrency();
    const auto openOffer = [this] {
        Window<MergeGame::MainWindow>("MergeScreen")->OnPremiumRequest.Raise("");
        Play(1);
        return game->ui.FindActiveFrame("BattlePassBuyPremiumWindow") != nullptr;
    };
    // The store answers that the payment will come later, so accepting the offer brings a message
    // but no pass.
    game->shop.store.Answer = PurchaseItemResultCode::DeferredPrePurchased;
    ASSERT_TRUE(openOffer());
    Touch("acceptButton");
    Play(4);
    Touch("continueButton");
    Play(1);
    ASSERT_TRUE(openOffer());
    // The payment arrives while the offer is open again. The offer has become pointless and must
    // close, and the coins on the board must be up to date without a further touch.
    game->shop.store.PayDeferred();
    Play(2);
    EXPECT_FALSE(game->ui.FindActiveFrame("BattlePassBuyPremiumWindow"));
    EXPECT_EQ(Board()->Board().Coins.Amount(), coins + Event().Config.BattlePass.CoinsForBuyers());
}

TEST_F(MergeEvent, ShopOffersNothingForLongerThanTheEventLasts) {
    CompleteTutorials();
    // 1.505 hours are 1 hour, 30 minutes and 18 seconds. The seconds leave room for the four that
    // are played until the shop is open, so the timer still shows 30 minutes.
    PassDays((Save().EndDate - game->now()).TotalDays() - 1.505 / 24);
    GoToBoard();
    Window<MergeGame::MainWindow>("MergeScreen")->ShowShop();
    Play(1);
    auto* shop = Window<MergeGame::ShopPopup>("MergeShopPopup");
    ASSERT_TRUE(shop);
    const auto& timer = *shop->Object().GetBelow<MergeGame::BigBundle>()->Object().FindChild("Timer");
    EXPECT_TRUE(timer.IsLive());
    EXPECT_EQ(timer.GetBelow<Engine::Text>()->GetText(), "1h 30m ");
}

// The first attempt has no network and must return to the offer with the energy unchanged. The
// second one succeeds, adds 300 energy and leaves no offer behind.
TEST_F(MergeEvent, RefusedPurchaseCanBeRepeatedAfterTheMessage) {
    CompleteTutorials();
    GoToBoard();
    const int energy = Save().energy;
    const auto isOffered = [this] { return game->ui.FindActiveFrame("MergeOfferEnergy") != nullptr; };
    // The offer must be hidden from the touch until the message is confirmed, so that it can't be
    // pressed again while the store is working.
    const auto buy = [&] { // until the answer of the store is shown
        Touch("Buy");
        for (int i = 0; i < 100 && !game->ui.FindActiveFrame("MessageWindow"); ++i) {
            EXPECT_FALSE(isOffered());
            Play(0.05);
        }
        EXPECT_FALSE(isOffered());
        Play(0.5);
        Touch("continueButton");
        Play(1);
    };
    Board()->EnergyOffer().TryShow();
    Play(1);
    app.web.SetReachability(Engine::Reachability::None);
    buy();
    EXPECT_TRUE(isOffered());
    EXPECT_EQ(Save().energy, energy);
    app.web.SetReachability(Engine::Reachability::Local);
    buy();
    EXPECT_FALSE(isOffered());
    EXPECT_EQ(Save().energy, energy + 300);
}

TEST_F(MergeEvent, GoldenPassCanGiveLivesUntilTheNextEvent) {
    // Switches on a bonus that this event doesn't have by itself. The config is constant for the
    // game, hence the cast.
    const_cast<bool&>(Event().Config.BattlePass.HasBuyPremiumBonus) = true;
    const int lives = game->lives.MaxLivesCount();
    game->rewards.ApplyReward({"MergeBattlePass", "Premium", 1}, "test");
    EXPECT_EQ(game->lives.MaxLivesCount(), lives + 3);
    EXPECT_EQ(CommonSavedData::ProfileFrame(), "avatar_frame_violet");
    WaitForTheEnd();
    Play(1);
    ComeHome();
    AcceptAll();
    // The first homecoming shows the results and the second begins the next event. By then the
    // three extra lives and the frame of the profile must be gone.
    ComeHome();
    EXPECT_EQ(game->lives.MaxLivesCount(), lives);
    EXPECT_EQ(CommonSavedData::ProfileFrame(), "");
}

// Spending and receiving must come in a single change with both sides filled in, not as one report
// for the coins and another for the energy.
TEST_F(MergeEvent, EnergyForCoinsIsReportedAsOneExchange) {
    CompleteTutorials();
    GoToBoard();
    std::vector<GameValuesChange> changes;
    const auto listening = game->consumables.Changed.Subscribe([&](auto& change) { changes.push_back(change); });
    const int price = Board()->Energy().GetCurrentPurchasePrice();
    ASSERT_TRUE(Board()->Energy().TryBuy());
    ASSERT_EQ(changes.size(), 1u);
    EXPECT_EQ(changes[0].FreeSpent, "{\"hard_currency\":" + std::to_string(price) + "}")
        << "the coins of a new player must count as free";
    EXPECT_EQ(changes[0].PaidReceived, R"({"mnrg":30})");
    EXPECT_EQ(changes[0].Reason, "merge_merge_bank");
}

TEST_F(MergeEvent, AnalyticsKnowWhyCurrenciesChange) {
    using namespace MergeGame;
    CompleteTutorials();
    game->currencies.AddHardCurrency(1000, ExpenseType::Free, "test");
    GoToBoard();
    BoardLogic& board = Board()->Board();
    MergeControlLogic& control = Board()->Control();
    std::string reportedChanges;
    std::vector<int> balances;
    const auto listening = game->consumables.Changed.Subscribe([&](auto& change) {
        // Puts the reason and the four amounts of each change into one text. Amounts that are
        // empty add nothing, which is why the bubble opened for free appears as its reason alone.
        reportedChanges +=
            change.Reason + (change.FreeSpent + change.PaidSpent + change.FreeReceived + change.PaidReceived) + ' ';
        balances.push_back(game->currencies.GetHardCurrency());
    });
    const int coins = game->currencies.GetHardCurrency();
    EXPECT_TRUE(board.TryBuyWeb(*board.GetCell(1, 4)->ChildObject));
    // The listener reads the balance while the change is being reported, so the old value proves
    // the order.
    EXPECT_EQ(balances, std::vector<int>{coins}) << "the event must come before the price is taken";
    ObjectLogic& chest = board.SpawnAt({0, ObjectType::DefaultObject6Caskets, {}}, *board.GetCell(2, 3));
    // Asked before the recharge, as the price belongs to the state before it.
    const std::string price = std::to_string(chest.Get<TimedGeneratorAddon>()->GetCurrentRechargeCost());
    EXPECT_TRUE(chest.Get<TimedGeneratorAddon>()->Recharge());
    control.SetSelected(&board.SpawnAt({0, ObjectType::DefaultObject8Plants, {}}, *board.GetCell(4, 4)));
    control.OnRemoveButtonPressed();
    // The second press takes back the removal, so destroying and restoring each appear in the text
    // with one coin.
    control.OnRemoveButtonPressed();
    ObjectLogic& sweets = board.SpawnAt({4, ObjectType::DefaultObject3Sweets, {}}, *board.GetCell(4, 3));
    auto& bubble = *sweets.Get<BubbleAddon>();
    bubble.SetBubbled();
    bubble.SetBubblePoppingPrice(0);
    EXPECT_TRUE(bubble.PopBubble());
    Board()->Quests().CompleteByCheat("Welcome");
    EXPECT_EQ(reportedChanges,
              "web{\"hard_currency\":5} recharge{\"hard_currency\":" + price +
                  "} merge_object_destroy{\"hard_currency\":1} merge_object_restore{\"hard_currency\":1} "
                  "bubble merge_quest{\"mnrg\":5} ")
        << "quest points must not be reported";
}

// The clock is set to the same moment for both cases, so just the time left differs. An offer
// needs more than 50 minutes, appears with 70, and then ends together with the event.
TEST_F(MergeEvent, OfferNeedsEnoughTimeBeforeTheEnd) {
    CompleteTutorials();
    const auto hasOffer = [this](double minutesLeft) {
        SetClock(Base::DateTime(2026, 12, 26, 9, 0, 0)); // within the days of the offer
        Save().EndDate = game->now() + Base::TimeSpan::FromMinutes(minutesLeft);
        Feature().Offer().CheckState();
        return Save().MergeOffer.has_value();
    };
    EXPECT_FALSE(hasOffer(50));
    EXPECT_TRUE(hasOffer(70));
    EXPECT_EQ(Save().MergeOffer->endTime, Save().EndDate);
}

TEST_F(MergeEvent, OfferIsShownOnceAfterTheTutorials) {
    SetClock(Base::DateTime(2026, 12, 26, 9, 0, 0)); // within the days of the offer
    // Visits the board once, looks for the window, and returns home with everything closed. Three
    // such visits follow: one before the tutorials are done, one that shows the offer, and one
    // that must not repeat it.
    const auto isProposed = [this] {
        GoToBoard();
        const BaseFrame* const window = game->ui.FindActiveFrame("MergeOfferWindow");
        if (window) // which has no sound of its own
            EXPECT_NE(ButtonPlaySound::SoundOf(*window->Object().FindChild("Panel/closeButton")->Get<Engine::Button>()),
                      "");
        CloseWindows();
        GoHome();
        return window != nullptr;
    };
    EXPECT_FALSE(isProposed());
    CompleteTutorials();
    EXPECT_TRUE(isProposed());
    EXPECT_FALSE(isProposed());
}

TEST_F(MergeEvent, OpenOfferClosesAfterALatePayment) {
    SetClock(Base::DateTime(2026, 12, 26, 9, 0, 0)); // within the days of the offer
    CompleteTutorials();
    ComeHome();
    CloseWindows();
    // As for the pass, the first attempt is answered with a payment that comes later, so the offer
    // can be opened again and is in view when the payment arrives.
    game->shop.store.Answer = PurchaseItemResultCode::DeferredPrePurchased;
    const auto openOffer = [this] {
        Touch("MergeOfferWidget(Clone)");
        Play(1);
        return game->ui.FindActiveFrame("MergeOfferWindow") != nullptr;
    };
    ASSERT_TRUE(openOffer());
    Touch("Buy");
    Play(4);
    Touch("continueButton");
    Play(1);
    ASSERT_TRUE(openOffer());
    const int coins = game->currencies.GetHardCurrency();
    game->shop.store.PayDeferred();
    Play(1);
    EXPECT_GT(game->currencies.GetHardCurrency(), coins);
    EXPECT_FALSE(game->ui.FindActiveFrame("MergeOfferWindow")) << "its price would do nothing";
}

TEST_F(MergeEvent, NewLevelsAreAnnouncedAfterTheTutorials) {
    Event().AddQuestPoints(80);
    // Raises the signal of a new level by hand, so both cases differ just in the state of the
    // tutorials.
    const auto isToldOfLevel = [this] {
        GoToBoard();
        Window<MergeGame::MainWindow>("MergeScreen")->Flights().LevelReached.Raise();
        Play(1);
        return game->ui.FindActiveFrame(Event().Config.LevelUpWindow) != nullptr;
    };
    EXPECT_FALSE(isToldOfLevel());
    GoHome();
    CompleteTutorials();
    EXPECT_TRUE(isToldOfLevel());

    const auto& album = *Window<MergeGame::MainWindow>("MergeScreen")->Object().GetBelow<MergeGame::AlbumButton>();
    // Looks every half second whether the reminder is visible, up to the given time. Inactive
    // objects are included in the search, because the tooltip exists before it is shown.
    const auto isReminded = [&](double seconds) {
        const auto* reminder = album.Object().GetBelow<MomentaryTooltip>(Engine::Inactive::Too);
        for (double time = 0; time < seconds && !reminder->IsSeen(); time += 0.5) Play(0.5);
        return reminder->IsSeen();
    };
    EXPECT_FALSE(isReminded(40)) << "the window of the new level covers the reminder";
    Touch("Dim");
    // Ten seconds are enough once the window is gone, though forty weren't with the window in
    // front.
    EXPECT_TRUE(isReminded(10));
}

TEST_F(MergeEvent, RewardsHaveNoSummerFlowersInWinter) {
    ASSERT_EQ(Event().Config.MergeSkinType, MergeGame::MergeSkinType::Christmas);
    const auto& config = Event().Config;
    for (const auto& window :
         {config.LevelUpWindow, config.FinishWindow, config.BackToGameWindow, config.AlbumCompleteWindow}) {
        // Opens each of the four windows directly with a plain reward, as they would otherwise
        // need a level, the end of the event, an absence and a full album.
        RewardsWindow::Open(*game, {.rewards = {RewardInfo::HardCurrency(50)}, .window = window});
        Play(1);
        const auto* frame = game->ui.FindActiveFrame(window);
        ASSERT_TRUE(frame) << window;
        EXPECT_EQ(frame->Object().FindDescendant("Garden 1")->Get<Engine::Image>()->GetSprite(),
                  app.content.Load<Engine::Sprite>("merge/BushesWinter"))
            << window;
        // Each window must be gone before the next one is opened, which may take several touches
        // while its rewards are shown.
        for (int touch = 0; touch < 10 && game->ui.FindActiveFrame(window); ++touch) TryTouch("Dim"), Play(1);
    }
}

TEST_F(MergeEvent, CoinsFromAWindowAreCountedAfterLanding) {
    CompleteTutorials();
    GoToBoard();
    const auto& coins = Board()->Board().Coins;
    for (const char* window : {"BattlePassMergeRewardWindow", "VictoryCoinsWindow"}) { // the second one counts itself
        const int before = coins.Amount();
        // The coins are in the balance from here on, but the counter of the board must wait until
        // the window has sent them there.
        game->rewards.ApplyReward(RewardInfo::HardCurrency(50), "LevelUp", false);
        RewardsWindow::Open(*game, {.rewards = {RewardInfo::HardCurrency(50)}, .window = window});
        Play(1);
        EXPECT_EQ(coins.Amount(), before) << window;
        for (int touch = 0; touch < 10 && game->ui.FindActiveFrame(window); ++touch) TryTouch("Dim"), Play(1);
        // Exactly 50 more, so the coins that a window counts itself must not be counted by the
        // board as well.
        EXPECT_EQ(coins.Amount(), before + 50) << window;
    }
}

TEST_F(MergeEvent, QuestsAreReportedToAnalytics) {
    CompleteTutorials();
    std::string sentEvents;
    // Keeps just the events of quests, of the pass, and of entering and leaving the board, in the
    // order in which they were sent. Quests also add their name and the list of those still
    // active.
    const auto listening = game->analytics.Sent.Subscribe([&](auto& name, const Engine::Json& values) {
        if (name.starts_with("event_quest"))
            sentEvents += name + values["merge_quest_id"].ToText() + values["merge_quest_active"].ToText() + ' ';
        else if (name.ends_with("_merge") || name.starts_with("event_pass"))
            sentEvents += name + ' ';
    });
    GoToBoard();
    // Gives the first order the plant that it wants, so it can be handed in by the regular way.
    Board()->Board().SpawnAt({1, MergeGame::ObjectType::DefaultObject8Plants, {}}, *Board()->Board().GetCell(4, 4));
    ASSERT_TRUE(Board()->Quests().CompleteQuest("Welcome"));
    GoHome();
    // The score of the pass must come before the end of the quest. At that point no quest is
    // active, hence the empty braces, and the next quest starts after it.
    EXPECT_THAT(
        sentEvents,
        testing::MatchesRegex("enter_event_merge event_quest_start\"Welcome_0\".* event_pass_score "
                              "event_quest_finished\"Welcome_0\"\"\\{\\}\" event_quest_start.*_0.* exit_event_merge "));
}

TEST_F(MergeEvent, SchedulesReminders) {
    // Half of the event is over or the player has been away for more than a day: each has its own
    // reminder. They are scheduled when the app goes to the background.
    Save().EndDate = game->now() + Base::TimeSpan::FromDays(4);
    Save().LastPlayDate = game->now() - Base::TimeSpan::FromHours(30);
    app.Pause();
    std::vector<std::string> texts;
    for (auto& notification : Modules::General::SystemNotifications::Instance().Scheduled)
        texts.push_back(notification.notificationText);
    for (const char* term : {"merge.pushnotification.half_of_event", "merge.pushnotification.claim"})
        EXPECT_THAT(texts, testing::Contains(Engine::Translate(term)));
}

TEST(MergeFinishRewards, RewardsOfOneTypeAreSummedUp) {
    // The two amounts of coins become one reward of 10 + 5 = 15. The endless lives come first in
    // the result, although coins came first in the input.
    const auto merged = MergeRewards(std::vector<RewardInfo>{
        {"Currency", "Hard", 10}, {"Lives", "Infinity", 1}, {"Currency", "Hard", 5}, {"MergeObject", "A", 1, "2"}});
    ASSERT_EQ(merged.size(), 3u);
    EXPECT_EQ(merged[0].Type, "Lives");
    EXPECT_EQ(merged[1].Amount, 15);
}

TEST_F(MergeEvent, OpeningTheAlbumCompletesItsTutorial) {
    GoToBoard();
    const auto isOver = [this] { return Board()->Tutorials().IsTutorialComplete("flow_album"); };
    EXPECT_FALSE(isOver());
    Feature().Pass().ShowEventScreen();
    // Checked without playing a frame, so the tutorial must end in the same call that opens the
    // screen.
    EXPECT_TRUE(isOver());
}

TEST_F(MergeEvent, LongChainsFitInTheirWindow) {
    CompleteTutorials();
    GoToBoard();
    const auto& config = Board()->Board().Config;
    // The chain with the most stages needs the most room in the window. The list of chains must
    // not be empty, since the result is dereferenced.
    const auto longest =
        *std::ranges::max_element(config.ObjectStagesConfigs, {}, [](auto& chain) { return chain->Stages.size(); });
    Window<MergeGame::MainWindow>("MergeScreen")->ShowItem({longest->Type, 0});
    Play(1);
    const Engine::SceneObject& panel = *game->ui.FindActiveFrame("MergeChainPopup")->Object().FindChild("Panel");
    const auto edgesOf = [&](const char* name) { return panel.FindChild(name)->Rectangle()->WorldCorners(); };
    const auto& items = *panel.FindChild("Items");
    const auto first = items.Child(0).Rectangle()->WorldCorners();
    const auto last = items.Child(items.ChildCount() - 1).Rectangle()->WorldCorners();
    // Corner 0 is a lower and corner 1 an upper one, with y growing upwards. So the top of the
    // first item must lie below the ribbon, and the bottom of the last one above the part about
    // its sources.
    EXPECT_LT(first[1].y, edgesOf("Ribbon")[0].y);
    EXPECT_GT(last[0].y, edgesOf("DropsFrom")[1].y);
}

// Each act has a name and does one thing, so that a picture can be reached by a chain of acts.
// Some, like "taught" or "tired", just prepare the save for the acts that follow.
TEST_F(MergeEvent, Pictures) {
    const MergeGame::KnownObjectInfo ofLongestChain{MergeGame::ObjectType::DefaultObject8Plants, 8},
        letterbox{MergeGame::ObjectType::DefaultObject1Mail, 0};
    TakePictures({{"merge", [this] { GoToBoard(); }},
                  {"invite",
                   [this] {
                       Feature().Clear_ByCheats();
                       ComeHome();
                   }},
                  {"reopen", [this] { Open(); }},
                  {"learn", [this] { CompleteTutorials(); }},
                  {"serve", [this] { CompleteFirstOrder(); }},
                  {"pigs", [this] { SpawnPigs(); }},
                  {"choose", [this] { Board()->Control().SetSelected(Board()->Board().ObjectsList().back().get()); }},
                  {"points", [this] { Event().AddQuestPoints(30); }},
                  {"reached", [this] { Window<MergeGame::MainWindow>("MergeScreen")->Flights().LevelReached.Raise(); }},
                  {"cards", [this] { Feature().Album().Show(); }},
                  {"pass", [this] { Feature().Pass().ShowEventScreen(); }},
                  {"shop", [this] { Window<MergeGame::MainWindow>("MergeScreen")->ShowShop(); }},
                  {"chain", [=, this] { Window<MergeGame::MainWindow>("MergeScreen")->ShowItem(ofLongestChain); }},
                  {"generator", [=, this] { Window<MergeGame::MainWindow>("MergeScreen")->ShowItem(letterbox); }},
                  {"offer", [this] { Window<MergeGame::MainWindow>("MergeScreen")->OnPremiumRequest.Raise(""); }},
                  {"energy", [this] { Window<MergeGame::MainWindow>("MergeScreen")->ShowEnergyPopup(true); }},
                  {"taught", [this] { Save().EventScreenFirstOpenTutorialShown = true; }},
                  {"album", [this] { CollectCards(9); }}, // half of the cards
                  {"last",
                   [this] {
                       CollectCards(17);
                       ClaimLastCard();
                   }},
                  {"golden",
                   [this] {
                       BattlePassPremiumActivateWindow::Open(
                           game->ui, "MergeBattlePassActivateWindow", "The photo pass is yours!", "",
                           [](auto& window) { window.SetPremiumMergeEnergy(20, 100); }, [] {});
                   }},
                  {"start",
                   [this] {
                       MergeStartWindow::Open(game->ui, {.eventName = Event().Config.NameKey,
                                                         .emblem = Event().Config.Emblem,
                                                         .place = Event().Config.InvitationPlace,
                                                         .timeLeft = Feature().TimeUntil(Save().EndDate),
                                                         .answer = [](bool) {}});
                   }},
                  {"claim", [this] { Window<MergeEventScreen>("MergeEventScreen")->OnClaim(0); }},
                  {"coins", // paid by a window
                   [this] {
                       game->rewards.ApplyReward(RewardInfo::HardCurrency(50), "LevelUp", false);
                       RewardsWindow::Open(*game, {.rewards = {RewardInfo::HardCurrency(50)}});
                   }},
                  {"won",
                   [this] {
                       game->states.SwitchToState(GameState::Match3);
                       Play(3);
                       PlayLevel(true);
                       game->states.SwitchToState(GameState::Merge);
                   }},
                  {"over", [this] { Save().EndDate = game->now(); }},
                  {"ending", [this] { Save().EndDate = game->now() + Base::TimeSpan::FromSeconds(60); }},
                  {"lanterns", // the party with fireflies
                   [this] {
                       SetClock({2027, 1, 14});
                       Feature().Clear_ByCheats();
                   }},
                  {"tired", [this] { Save().energy = 0; }},
                  {"fill", // the whole board
                   [this] {
                       for (MergeGame::CellLogic* cell : Board()->Board().AllCells())
                           if (Board()->Board().IsFree(*cell))
                               Board()->Board().SpawnAt({2, MergeGame::ObjectType::DefaultObject8Plants, {}}, *cell);
                   }},
                  {"bag", // puts items on the stack
                   [this] {
                       // Twelve items with the stages 0 to 4 in turn, so the stack shows different
                       // pictures.
                       for (int i = 0; i < 12; ++i)
                           Board()->Stack().Push({MergeGame::ObjectType::DefaultObject8Plants, i % 5, false});
                   }},
                  {"nearly", // the next order brings a new level of the pass
                   [this] {
                       const int level = Event().Pass->ActualLevel();
                       // Leaves exactly one point to the next level. With a goal of 30 and a
                       // progress of 12 it adds 17, which makes 29.
                       Event().AddQuestPoints(Event().Pass->Goal(level) - Event().Pass->Progress(level) - 1);
                       // Comes after the points, so levels that they have reached count as
                       // rewarded and just the one still to come is announced.
                       Save().LastReceivedLevelUpReward = Event().ReachedLevel();
                   }},
                  {"order", [this] { HandInFirstOrder(); }}});
}

TEST_F(MergeLessons, TextPositionIsConfigurable) {
    // Changes the loaded config and not a copy, and does so before the tutorial starts, because
    // the bubble is placed when its step is shown.
    auto& step = app.content.Load<MergeGame::TutorialsConfig>("merge/TutorialsConfig")->Flows.front().Steps.at(1);
    step.Look.TextPlace = {{0.5f, 0.5f}};
    StartTutorial("flow_main", 1, 4);
    // Half of the width and height means the middle of the parent, so the bubble may be off its
    // centre by no more than one unit.
    const auto& bubble = game->ui.Tutorials->Served()->Object().GetBelow<Puzzle::Match3::TutorialBubble>()->Object();
    EXPECT_NEAR(bubble.LocalPosition().y, bubble.Parent()->Rectangle()->OwnRect().Center().y, 1)
        << "the bubble must be above the letterbox";
}

TEST_F(MergeLessons, HighlightedButtonsWork) {
    StartTutorial("flow_bubble", 1, 4);
    Follow("press Bubble/Body/Buy");
    EXPECT_TRUE(std::ranges::none_of(Board()->Board().ObjectsList(), [](auto& item) { return item->IsBubbled(); }));
    StartTutorial("flow_shop_start", 1, 4);
    Follow("press Shop/Button wait 2");
    int bought = 0;
    // Adds 1 for a purchase that is marked as part of a tutorial and 0 for others, so a regular
    // purchase would fail the check.
    const auto counting =
        Board()->Bank().Delivered.Subscribe([&](auto& purchase) { bought += purchase.IsFromTutorial; });
    Follow("press SmallBundle/Buy");
    EXPECT_EQ(bought, 1);
}

TEST_F(MergeLessons, DoubleTapThatEndsALessonPaysForNothing) {
    // Sends two real touches to the same spot, each held for 0.05 seconds. The place is taken once
    // before the first, because the button may be gone or mean something else at the second.
    const auto tapTwice = [this](const Engine::SceneObject* button, double pause) {
        const auto place = button ? Engine::Hand::PlaceOf(*button) : std::nullopt;
        ASSERT_TRUE(place);
        for (int i = 0; i < 2; ++i) {
            app.input.BeginTouch(1, *place);
            Play(0.05);
            app.input.EndTouch(1, *place);
            Play(pause);
        }
        Play(1);
    };
    int payments = 0;
    // Counts presses of any control named "Buy", in the panel of the board as well as in the shop.
    const auto counting =
        app.ui.Pressed.Subscribe([&](const Engine::Control& control) { payments += control.Object().Name() == "Buy"; });
    // A very quick double tap and a slower one. The first tap ends the lesson, and the second must
    // not reach the real button behind it in either case.
    for (const double pause : {0.1, 0.4}) {
        StartTutorial("flow_bubble", 1, 4);
        Play(2);
        tapTwice(Window<MergeGame::MainWindow>("MergeScreen")->Object().FindChild("Item/Buttons/Buy"), pause);
        EXPECT_FALSE(Board()->Tutorials().HasActiveTutorial());
        EXPECT_EQ(payments, 0) << "for the bubble, pause " << pause;
        StartTutorial("flow_shop_start", 1, 4);
        Follow("press Shop/Button wait 2");
        tapTwice(game->ui.Object().FindDescendant("BigBundle(Clone)")->FindChild("Buy"), pause);
        EXPECT_FALSE(Board()->Tutorials().HasActiveTutorial());
        EXPECT_EQ(payments, 0) << "in the shop, pause " << pause;
    }
}

// StartTutorial puts a pig, an accelerator, two plants and a bubble in the row. The lesson about
// space must choose one of the plants as the thing to give up.
TEST_F(MergeLessons, PresentsAreNotSelectedToBeThrownAway) {
    StartTutorial("flow_space", 2, 4);
    const MergeGame::ObjectLogic* const selected = Board()->Control().SelectedObject();
    ASSERT_TRUE(selected);
    EXPECT_EQ(selected->Type, MergeGame::ObjectType::DefaultObject8Plants) << "not the alarm clock, which is newer";
}

/// Takes pictures of each step of each tutorial. Acts are named like "flow_main.1", for the middle of the board, or
/// "flow_main.1.low", for its first row.
TEST_F(MergeLessons, Pictures) {
    std::map<std::string, std::function<void()>> acts{
        {"shop", [this] { Window<MergeGame::MainWindow>("MergeScreen")->ShowShop(); }}};
    // Captures the flow by value, so the acts stay valid after the loops have ended. Steps start
    // at 1, and each gets two acts, for row 4 and for row 0.
    for (const auto& flow : app.content.Load<MergeGame::TutorialsConfig>("merge/TutorialsConfig")->Flows)
        for (int step = 1; step < std::ssize(flow.Steps); ++step)
            for (const int row : {4, 0})
                acts[Base::Format("{0}.{1}{2}", flow.FlowID, step, row ? "" : ".low")] = [=, this] {
                    StartTutorial(flow.FlowID, step, row);
                };
    TakePictures(acts);
}

} // namespace
