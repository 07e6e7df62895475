/*
 * Plays levels through their real windows and checks what the player and the host notice: results,
 * money, music, guides, tools and the back key. A test picks a level by its index or writes a
 * small board as text, launches it and drives it by touches, buttons or commands to the session,
 * where ChangeGameStateCommand is the short way to the end of a level. Checks come after a wait
 * that is long enough for the animation in question, or short enough to catch it midway. Each test
 * has a fixture of its own, but the passes of a loop inside a test share the host with its money
 * and tools. The last test writes pictures on request instead of checking.
 */
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/PictureFile.h"
#include "engine/drawing/Texture.h"
#include "engine/files/Files.h"
#include "engine/input/Hand.h"
#include "engine/sound/SoundClip.h"
#include "engine/sound/SoundSource.h"
#include "engine/text/Text.h"
#include "engine/window/Screen.h"
#include "engine/window/Window.h"
#include "match3/rules/boosters/InGameBoosters.h"
#include "match3/rules/boosters/JesterCap.h"
#include "match3/rules/boosters/LineBoosters.h"
#include "match3/rules/composition/BonusPieces.h"
#include "match3/rules/composition/LevelText.h"
#include "match3/rules/elements/Health.h"
#include "match3/rules/finish/LevelFinishSequence.h"
#include "match3/rules/generators/Bank.h"
#include "match3/rules/guide/Guide.h"
#include "match3/rules/guide/GuideSteps.h"
#include "match3/rules/matching/MoveHint.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/rules/pieces/Bomb.h"
#include "match3/rules/pieces/Rocket.h"
#include "match3/rules/playing/Commands.h"
#include "match3/rules/playing/UserInputLock.h"
#include "match3/rules/spawning/Issuance.h"
#include "match3/screen/boosters/BoosterItemView.h"
#include "match3/screen/boosters/BoostersPanelControl.h"
#include "match3/session/TutorialCheats.h"
#include "match3/view/board/GameView.h"
#include "match3/view/pool/ObjectPool.h"
#include "tests/match3/screen/session/SessionFixture.h"

#include <sstream>

using namespace Puzzle;
using namespace Puzzle::Match3;

// Walks one chain of sessions: lose, try again, win, go on to the next level, win, go home. The
// host's attempts and level index are checked in between, because the windows take them over from
// one session to the next.
TEST_F(SessionTest, LevelsFollowEachOtherUntilThePlayerLeaves) {
    bool isClosed = false;
    const auto closing = sessions.OnStopSession.Subscribe([&] { isClosed = true; });
    host.SetCurrentLevelIndex(3); // after the first level, the player always goes home
    Launch();
    ASSERT_TRUE(sessions.CurrentGame()->GetGame()->Board().IsGameplayStarted());

    End(false);
    EXPECT_EQ(host.LevelAttempts(), 1);
    Press("playButton");
    EXPECT_EQ(host.CurrentLevelIndex(), 3) << "the player has to get another try at the same level";

    EXPECT_TRUE(feedback.IsMusicPlaying());
    End(true);
    EXPECT_FALSE(feedback.IsMusicPlaying()) << "the music has to end with the level";
    EXPECT_EQ(host.LevelAttempts(), 0);
    EXPECT_EQ(host.CurrentLevelIndex(), 4);
    // The pointer returned by Load() ends with this statement. The weak pointer therefore lives on
    // just as long as something else holds the template, which makes it a probe for the release of
    // old content.
    const std::weak_ptr<Engine::SceneObject> bank = app.content.Load<Engine::SceneObject>("match3/CellObjectBank");
    EXPECT_FALSE(bank.expired());
    // The second tap may land on the start window that replaces this one. It must not press
    // anything there, so no game may be running afterwards.
    DoubleTap("playNextLevelButton");
    EXPECT_TRUE(bank.expired()) << "the templates of the old level have to leave the memory";
    EXPECT_FALSE(sessions.CurrentGame()) << "the start window of the next level has to come first";
    Press("playButton");
    EXPECT_TRUE(sessions.CurrentGame()->GetGame()->Board().IsGameplayStarted());

    End(true);
    Press("Background");
    EXPECT_TRUE(isClosed);
    EXPECT_FALSE(sessions.CurrentGame());
}

TEST_F(SessionTest, LeavingBeforeTheEndIsShownKeepsTheResult) {
    // A loss has to leave one attempt and the index 3, a win no attempt and the index 4. The index
    // is set again in each pass, because the won pass moves it on.
    for (const bool isWon : {false, true}) {
        host.SetCurrentLevelIndex(3); // a level without a guide, which the player can leave
        Launch();
        // Opens the question about leaving in advance, so that its button can be pressed at once
        // after the result, while the pieces are still falling.
        GoBack();
        const auto& matches = *sessions.CurrentGame()->GetGame()->Board().GetComponent<MatchBoardComponent>();
        // The hint supplies a swap that really matches, which sets pieces in motion. at(0) throws
        // if the board offers no move.
        const MatchHint move = matches.GetMoveHints(MatchHintHalt::None).at(0);
        sessions.CurrentGame()->Action(std::make_shared<SwipeCommand>(move.From, move.To));
        Wait(0.1);
        sessions.CurrentGame()->Action(std::make_shared<ChangeGameStateCommand>(isWon));
        Wait(0.1); // the end isn't shown yet, because pieces still fall
        Press("quitButton");
        EXPECT_EQ(host.LevelAttempts(), isWon ? 0 : 1);
        EXPECT_EQ(host.CurrentLevelIndex(), isWon ? 4 : 3);
    }
}

TEST_F(SessionTest, RewardsOfALevelAreKeptWhileTheHostCoversIt) {
    // Stands for a host that covers the level with a screen of its own: the way out is noted but
    // not carried out, so the session stays alive and keeps running below.
    struct : Match3SessionController {
        using Match3SessionController::Match3SessionController;
        void LaunchTransitionOutSession(Data) override { hasLeft = true; }
        bool hasLeft = false;
    } hosted{service};
    const auto launch = [&] {
        host.SetCurrentLevelIndex(3);
        hosted.LaunchGame(std::make_shared<Match3GameSessionData>(host.CurrentLevelData().LevelUid, true));
        Wait(1);
    };
    launch();
    Press("Settings", 1);
    Press("Quit", 0.5);
    Press("quitButton", 0.5);
    // The player has already confirmed leaving when this win arrives. Ten seconds later the
    // attempt must still be counted and no money paid.
    hosted.CurrentGame()->Action(std::make_shared<ChangeGameStateCommand>(true)); // a late win, as by a cascade
    Wait(10);
    EXPECT_EQ(host.LevelAttempts(), 1);
    EXPECT_EQ(host.Money(), 0);

    launch();
    // This is the plain reward of the level. The payment checked below has to exceed it, since the
    // unused moves are paid as well.
    const int coins = host.GetCurrentLevelCompletionReward(hosted.CurrentGame()->Difficulty()).Money;
    hosted.CurrentGame()->Action(std::make_shared<ChangeGameStateCommand>(true));
    Wait(0.5);
    Press("backButton", 0.5); // the moves that are left become pieces
    // Leaves while the remaining moves are still being turned into pieces, so what is left of the
    // reward has to be settled at once.
    hosted.CurrentGame()->Quit();
    EXPECT_TRUE(hosted.hasLeft);
    const int paid = host.Money();
    EXPECT_GT(paid, coins) << "leaving early must still pay the moves that are left";
    // The session below the cover goes on for 20 more seconds. The money must not change, or the
    // same reward would be paid twice.
    Wait(20);
    EXPECT_EQ(host.Money(), paid);
    EXPECT_EQ(host.CurrentLevelIndex(), 4);
}

TEST_F(SessionTest, BackButtonClosesWindowsOrAsksToLeave) {
    host.SetCurrentLevelIndex(3);
    const Base::Vector2 screen = app.screen.Size();
    // Leaves out a twentieth of the height at either end: on a screen 2000 high, the safe area
    // reaches from 100 to 1900.
    app.screen.SetSafeArea({0, screen.y * 0.05f, screen.x, screen.y * 0.9f}); // of a phone with a notch
    Launch();
    Press("Settings", 1);
    const auto& gear = *service.camera.CanvasUI()->Object().FindDescendant("settingsButton");
    // Press() would work on a covered button, too. Asking the hand whether it can press at that
    // place shows that neither the settings nor the safe area keep the finger away.
    const auto finger = Engine::Hand::PlaceOf(gear);
    EXPECT_TRUE(finger && Engine::Hand::CanPress(gear, *finger))
        << "the button for closing the settings has to be reachable";
    GoBack();
    EXPECT_FALSE(IsShown("Quit")) << "the back key has to close the settings first";
    EXPECT_FALSE(IsShown("quitButton"));
    // No frame runs between press and release, so code that looks only at whether the key is held
    // would miss it. GoBack() holds the key for 0.1 seconds and can't show this.
    app.input.PressKey(Engine::Key::Escape);
    app.input.ReleaseKey(Engine::Key::Escape); // in the same frame, as phones report it
    Wait(1);
    EXPECT_TRUE(IsShown("quitButton")) << "the back key has to ask whether the player wants to leave";
    GoBack();
    EXPECT_FALSE(IsShown("quitButton")) << "the back key has to close the question";
    EXPECT_TRUE(sessions.CurrentGame());
    EXPECT_EQ(host.LevelAttempts(), 0);

    // Replaces the running level by a start window, the third thing that the back key has to
    // close. Here the session has to end together with its window.
    sessions.LaunchStartLevelSession(std::make_shared<Match3GameSessionData>(host.CurrentLevelData().LevelUid, true));
    Wait(0.5);
    GoBack();
    EXPECT_FALSE(sessions.HasRunningSession()) << "the back key has to close the start window and its session";
}

TEST_F(SessionTest, CollectedPiecesFlyBehindOpenWindows) {
    // Uses up the tool, so that its button opens the window for buying instead of selecting it.
    while (host.SpendInGameBooster(InGameBoosterType::Single)) {
    }
    host.SetCurrentLevelIndex(8);
    const auto session = std::make_shared<Match3GameSessionData>("flights", true);
    // The last line of the text is row 0. Swapping columns 2 and 3 there turns "rrbr" into "rrrb",
    // a match of three red pieces that fly to the goal.
    session->SessionArgs().customLevelData =
        ReadLevelText("seeds 1\nmoves 9\ngoal 99 red\nr = chip red\nb = chip blue\ng = chip green\n"
                      "board\ngbgb\nbgbg\ngbgb\nrrbr\n");
    for (const std::string name : {"QuitLevelWindow(Clone)", "BuyInGameBoostersWindow(Clone)"}) {
        sessions.LaunchGame(session);
        Wait(5);
        Swipe({2, 0}, {3, 0});
        // Long enough for the match to burst and short enough for its pieces to be still on their
        // way when the window opens.
        Wait(0.9);
        if (name.starts_with("Quit")) {
            // GoBack() would wait for more than a second, and the pieces would have landed by
            // then.
            app.input.PressKey(Engine::Key::Escape);
            app.input.ReleaseKey(Engine::Key::Escape);
        } else {
            Press("Single", 0);
        }
        Wait(0.05);
        ASSERT_TRUE(IsShown(name));
        // Looks for the highest order among the sorting groups on the layer of the windows. If it
        // stays 0, nothing is flying and the comparison below would prove nothing, hence the
        // assertion.
        int foremostPiece = 0;
        for (auto& scene : app.scenes.All())
            for (auto& root : scene->Roots())
                for (const auto* piece : root->GetAllBelow<Engine::SortingGroup>())
                    if (piece->Layer() == Engine::SortingLayer::UI)
                        foremostPiece = std::max(foremostPiece, piece->Order());
        ASSERT_GT(foremostPiece, 0) << "no piece is flying to the goal";
        const auto& window = *service.camera.CanvasUI()->Object().FindDescendant(name);
        EXPECT_GT(window.Get<Engine::Canvas>()->Order(), foremostPiece) << name << " is covered by flying pieces";
    }
}

TEST_F(SessionTest, BackButtonPutsTheChosenToolBack) {
    host.SetCurrentLevelIndex(8);
    Launch();
    const auto& tools = *sessions.CurrentGame()->GetGame()->Board().GetComponent<IInGameBoostersBoardComponent>();
    for (const std::string tool : {"Single", "Horizontal", "Shuffle"}) {
        Press(tool, 1);
        ASSERT_TRUE(tools.SelectedBooster().HasSelected()) << tool;
        // One press of the back key does two things: it drops the selected tool together with its
        // caption, and it asks whether to leave.
        GoBack();
        EXPECT_TRUE(IsShown("quitButton"));
        EXPECT_FALSE(tools.SelectedBooster().HasSelected()) << tool;
        EXPECT_FALSE(IsShown("BoosterCaption(Clone)")) << tool;
        // Closes the question again, so that the next pass starts from the plain board.
        GoBack();
    }
}

TEST_F(SessionTest, EndOfALevelIsShownOverOpenWindows) {
    host.SetCurrentLevelIndex(3);
    // The first pass has the settings open when the level ends, the second one the question about
    // leaving.
    for (const bool isAboutToLeave : {false, true}) {
        Launch();
        Press("Settings", 1);
        if (isAboutToLeave) Press("Quit", 0.5);
        sessions.CurrentGame()->Action(std::make_shared<ChangeGameStateCommand>(true)); // a late win, as by a cascade
        Wait(2);
        EXPECT_FALSE(IsShown("Quit") || IsShown("quitButton")) << "open windows have to close when the level ends";
        EXPECT_TRUE(IsShown("ScreenWideButton(Clone)"));
        EXPECT_TRUE(IsShown("CompleteLevelWindow(Clone)"));
        GoBack();
        // Goes on frame by frame, for at most 800 frames or 20 seconds, and stops at the frame in
        // which the goals disappear. A longer fixed wait would hide a gap between the goals and
        // the victory.
        for (int frame = 0; frame < 800 && IsShown("GoalsPanel(Clone)"); ++frame) Wait(0.025);
        EXPECT_TRUE(IsShown("VictoryPanel(Clone)")) << "the victory has to be shown as soon as the goals are gone";
        EXPECT_TRUE(IsShown("Dark")) << "the screen has to be dark when the board disappears";
    }
}

TEST_F(SessionTest, PlayerWhoQuitsIsAskedToTryAgain) {
    host.SetCurrentLevelIndex(3);
    Launch();
    Press("Settings", 1);
    Press("Quit", 0.5);
    // The second tap must neither count another attempt nor press a button of the window that
    // follows. Press("playButton") then proves that this window is still open.
    DoubleTap("quitButton", 0.5);
    EXPECT_EQ(host.LevelAttempts(), 1);
    Press("playButton");
    EXPECT_TRUE(sessions.CurrentGame()->GetGame()->Board().IsGameplayStarted());
}

TEST_F(SessionTest, SecondOfTwoTapsDoesNotUseABoughtTool) {
    host.GiveMoney(10000);
    host.SetCurrentLevelIndex(8);
    // With the short pause, the second tap comes soon after the purchase, with the longer one when
    // the window has had more time to close. In neither case may it reach the board as a use of
    // the tool.
    for (const double pause : {0.15, 0.35}) {
        // The first pass leaves three tools behind. Without spending them, the button would select
        // a tool in the second pass and no window for buying would open.
        while (host.SpendInGameBooster(InGameBoosterType::Single)) {
        }
        Launch();
        Press("Single", 1);
        DoubleTap("buyButton", 1, pause); // the board lies below this button
        const Board& board = sessions.CurrentGame()->GetGame()->Board();
        EXPECT_TRUE(board.GetComponent<IInGameBoostersBoardComponent>()->SelectedBooster().HasSelected()) << pause;
        // A purchase brings three tools. A count of 2 would mean that the second tap had used one
        // on the board.
        EXPECT_EQ(host.GetInGameBoosterNumber(InGameBoosterType::Single), 3) << pause;
    }
}

TEST_F(SessionTest, ScreenOnlyBrightensAfterAPurchaseOrALesson) {
    // Brightness is read from drawn pictures, so this test needs a window with a graphics device,
    // even though it stays hidden.
    const Engine::Window window(app, {.width = 225, .height = 487, .hidden = true});
    const auto readBrightness = [&] { // of a pixel beside the board
        const auto picture = window.Device().Read();
        // With a height of 487 this is row 324, close to the left edge. The green channel alone
        // serves as the brightness.
        return picture->Pixel(2, picture->height * 2 / 3).g;
    };
    float brightness = 0;
    // Runs 30 frames, or 0.75 seconds, and compares each with the one before, so a short flicker
    // fails even if the screen ends up brighter. The caller has to store the brightness before its
    // action, because the first frame is compared with that value.
    const auto expectNoDarkerFrame = [&](const char* when) {
        for (int frame = 0; frame < 30; ++frame) {
            Wait(0.025);
            const float previous = std::exchange(brightness, readBrightness());
            EXPECT_GE(brightness, previous - 0.01f) << "in frame " << frame << " after " << when;
        }
    };
    host.GiveMoney(10000);
    host.SetCurrentLevelIndex(8);
    while (host.SpendInGameBooster(InGameBoosterType::Single)) {
    }
    Launch();
    Press("Single", 1);
    brightness = readBrightness();
    // Waits for nothing, so that the very first frame after the press is among those checked.
    Press("buyButton", 0);
    expectNoDarkerFrame("a purchase");

    host.SetCurrentLevelIndex(2);
    Launch();
    Press("Single", 2);
    const Board& board = sessions.CurrentGame()->GetGame()->Board();
    // The press above was the first step of the lesson; the second step, at index 1, names the
    // cells to tap. at() and the cast to a reference throw if the level's guide is built
    // differently, instead of letting the test pass by accident.
    const auto& lesson = *board.GetComponent<IGuideBoardComponent>()->Data().StepDatas.at(1);
    brightness = readBrightness();
    Tap(ToCell(dynamic_cast<const CustomM3GuideStepData&>(lesson).SelectionPositions.at(0)));
    expectNoDarkerFrame("a lesson");
    EXPECT_FALSE(board.GetComponent<IGuideBoardComponent>()->HasActiveTutorialStep());
}

TEST_F(SessionTest, DoubleTapOnAToolSelectsIt) {
    host.SetCurrentLevelIndex(8);
    Launch();
    // The first tap selects the tool. The second must not be taken as a wish to put it back.
    DoubleTap("Single", 1);
    const Board& board = sessions.CurrentGame()->GetGame()->Board();
    EXPECT_TRUE(board.GetComponent<IInGameBoostersBoardComponent>()->SelectedBooster().HasSelected());
}

TEST_F(SessionTest, DoubleTapOnALockedToolExplainsIt) {
    host.SetCurrentLevelIndex(8);
    // Locks the tool for the level at index 8, so that a tap explains it instead of selecting it.
    host.SetBoosterAccessibility(InGameBoosterType::Horizontal, 20);
    Launch();
    // The second tap must not close the explanation that the first one opened. A tap elsewhere, as
    // below, has to close it.
    DoubleTap("Horizontal", 0.5);
    EXPECT_TRUE(IsShown("CommonTooltip(Clone)"));
    Tap({0, 0});
    EXPECT_FALSE(IsShown("CommonTooltip(Clone)"));
}

TEST_F(SessionTest, SwipesOnTheBoardDoNotSkipTheVictory) {
    host.SetCurrentLevelIndex(3);
    Launch();
    // Takes the same steps as End(true) but stops before the celebration is skipped, because
    // skipping is what is tested here.
    sessions.CurrentGame()->Action(std::make_shared<ChangeGameStateCommand>(true));
    Wait(0.5);
    Press("backButton", 1);
    const auto* skip = service.camera.CanvasUI()->Object().FindDescendant("ScreenWideButton(Clone)");
    ASSERT_TRUE(skip && skip->IsLive());
    // The button for skipping covers the whole screen, so it receives this gesture as well. A
    // swipe moves the pointer to another cell between press and release, while Tap() leaves it in
    // place; that difference decides whether the celebration is skipped.
    Swipe({3, 3}, {4, 3});
    EXPECT_TRUE(IsShown("ScreenWideButton(Clone)")) << "the player is still trying to move pieces";
    Tap({3, 3});
    EXPECT_FALSE(IsShown("ScreenWideButton(Clone)"));
}

TEST_F(SessionTest, SecondOfTwoTapsDoesNotCloseTheVictoryWindow) {
    host.SetCurrentLevelIndex(3);
    Launch();
    sessions.CurrentGame()->Action(std::make_shared<ChangeGameStateCommand>(true));
    Wait(0.5);
    Press("backButton", 1);
    // The first tap skips the celebration and brings up the victory panel. The second one hits the
    // same place on the screen and must not dismiss it.
    DoubleTap("ScreenWideButton(Clone)", 1);
    EXPECT_TRUE(IsShown("VictoryPanel(Clone)"));
}

TEST_F(SessionTest, GuideShowsTheFirstMoveAndBlocksAllOthers) {
    // No index is set, because the level at which the host begins is the one with the guide.
    Launch();
    Wait(2);
    const Board& board = sessions.CurrentGame()->GetGame()->Board();
    const auto& guide = *board.GetComponent<IGuideBoardComponent>();
    const auto& moves = *board.GetComponent<ILevelObjectivesBoardComponent>()->ObjectivesToLose()[0];
    int touches = 0;
    // Counts the touches that get past the guide. The handler returns false, and the swipe further
    // down still has to move pieces while it is registered.
    service.userInput.Broker.Touch.Register(1, [&](auto&&...) {
        ++touches;
        return false;
    });
    ASSERT_TRUE(guide.HasActiveTutorialStep());
    EXPECT_TRUE(IsShown("NarratorPresenter(Clone)"));
    EXPECT_TRUE(IsShown("TutorialFingerPresenter(Clone)"));
    const auto* curtain = service.camera.CanvasUI()->Object().FindDescendant("Curtain");
    EXPECT_GT(curtain->LocalScale().y, 0.9f)
        << "while she narrates, a curtain has to hide the character in the panel of goals";

    const auto& step = dynamic_cast<const Match3GuideStepData&>(*guide.Data().StepDatas[0]);
    // The guide stores its positions as fixed-point numbers, which become whole columns and rows
    // here. at() throws if the step has fewer positions than the test asks for.
    const auto cell = [&](int i) {
        const FixedVector2 position = step.SwapPositions.at(static_cast<std::size_t>(i));
        return CellPosition{position.X.ToInt(), position.Y.ToInt()};
    };
    // This cell isn't part of the shown move, so the guide has to swallow the touch and the count
    // stays 0. The tap on the first cell of the move comes through and makes it 1.
    Tap({0, 0});
    EXPECT_EQ(touches, 0);
    Tap(cell(0));
    EXPECT_EQ(touches, 1);
    Swipe(cell(0), cell(1));
    Wait(0.5);
    // One move is used up, which shows that the swipe reached the rules and wasn't just let
    // through by the guide.
    EXPECT_EQ(moves.Progress(), moves.InitialValue() - 1);
    EXPECT_FALSE(IsShown("NarratorPresenter(Clone)"));
    EXPECT_FALSE(IsShown("GuideFade(Clone)"));

    // Taps anywhere on the remaining steps, once in about 1.15 seconds. The limit of 20 makes a
    // stuck guide fail the check below instead of running on forever.
    for (int i = 0; i < 20 && guide.HasActiveTutorialStep(); ++i) { // the next steps of the guide
        Wait(1);
        Tap({0, 0});
    }
    Wait(0.5);
    EXPECT_FALSE(guide.HasActiveTutorialStep());
    EXPECT_FALSE(IsShown("GuideFade(Clone)"));
    EXPECT_LT(curtain->LocalScale().y, 0.1f);
}

TEST_F(SessionTest, MoveHintsWaitUntilThePlayerCanMove) {
    // Switches on everything that delays the first move, which gives hints the most chances to
    // start too early.
    EnableEvents();
    const auto session = std::make_shared<Match3GameSessionData>("text", true);
    session->SessionArgs().customLevelData =
        ReadLevelText("moves 9\ngoal 99 red\nboard\n......\n......\n......\n......\n");
    sessions.LaunchGame(session);
    const Board& board = sessions.CurrentGame()->GetGame()->Board();
    const auto& hints = *board.GetComponent<IMoveHintBoardComponent>();
    // Polls for at most 30 seconds, since the length of the introduction depends on the events.
    // The checks below then look at the moment when the block is lifted.
    for (int i = 0; hints.IsBlock() && i < 300; ++i) Wait(0.1);
    EXPECT_FALSE(hints.IsBlock());
    EXPECT_FALSE(board.GetComponent<IUserInputLockBoardComponent>()->IsLocked());
    // The level has 9 moves and the host gives 3, so 12 shows that they were added before the
    // hints were allowed.
    EXPECT_EQ(board.GetComponent<ILevelObjectivesBoardComponent>()->UserActionObjective()->Progress(), 12)
        << "the additional moves have to come first";
    Press("Settings", 1);
    EXPECT_TRUE(hints.IsBlock()) << "no hints may run below a window";
    GoBack();
    EXPECT_FALSE(hints.IsBlock());
    host.SetPvpActiveEvent(false);
}

TEST_F(SessionTest, GuideForTheReshuffleToolPointsAtItsButton) {
    const auto session = std::make_shared<Match3GameSessionData>("lesson", true);
    // The guide has two steps: choose the tool, then confirm its use. The arrow has to move from
    // one button to the other between them.
    session->SessionArgs().customLevelData =
        ReadLevelText("moves 9\ngoal 99 red\nguide BoosterShuffle says guide_booster 3 1\n"
                      "guide BoosterShuffleApply says guide_booster_apply 3 1\n"
                      "board\n......\n......\n......\n......\n......\n......\n");
    sessions.LaunchGame(session);
    Wait(5);
    // Measures in the button's own coordinates: the arrow has to be less than one width to either
    // side and less than three heights above. For a button of 100 by 50, an arrow at (80, 120)
    // counts and one at (80, 160) doesn't.
    const auto isShownAbove = [&](const Engine::SceneObject& button) {
        const auto* arrow = service.camera.CanvasUI()->Object().FindDescendant("GuideArrow(Clone)");
        if (!arrow->IsLive()) return false;
        const Base::Vector3 offset = button.WorldToLocal(arrow->Position());
        const Base::Vector2 size = button.Rectangle()->Size();
        return std::abs(offset.x) < size.x && offset.y > 0 && offset.y < 3 * size.y;
    };
    auto& boosters = *service.camera.CanvasUI()->Object().GetBelow<IBoostersPanelControl>();
    const Engine::SceneObject& shuffleButton = boosters.GetBoosterItemView(InGameBoosterType::Shuffle)->Root();
    EXPECT_TRUE(isShownAbove(shuffleButton));
    // Chooses the tool through the panel, after which its button can't be pressed and the guide
    // has to go on to the next one.
    boosters.SelectBooster(InGameBoosterType::Shuffle);
    Wait(2);
    EXPECT_FALSE(isShownAbove(shuffleButton)) << "the guide must not point at a booster that can't be pressed";
    ASSERT_TRUE(IsShown("useButton"));
    EXPECT_TRUE(isShownAbove(*service.camera.CanvasUI()->Object().FindDescendant("useButton")));
    Press("useButton", 5);
    EXPECT_FALSE(IsShown("GuideArrow(Clone)"));
    EXPECT_FALSE(
        sessions.CurrentGame()->GetGame()->Board().GetComponent<IGuideBoardComponent>()->HasActiveTutorialStep());
}

TEST_F(SessionTest, ToolButtonsAreDisabledDuringALightning) {
    // Without a tool in stock, the button opens the window for buying, and that window is what the
    // checks below look for.
    while (host.SpendInGameBooster(InGameBoosterType::Single)) {
    }
    const auto session = std::make_shared<Match3GameSessionData>("storm", true);
    session->SessionArgs().customLevelData =
        ReadLevelText("seeds 1\nmoves 9\ngoal 99 red\nl = lightning\nboard\n......\n......\n..l...\n......\n......\n");
    sessions.LaunchGame(session);
    Wait(5);
    // The lightning stands in the middle of the five rows, at column 2 and row 2, and a tap sets
    // it off.
    Tap({2, 2});
    const auto& gear = *service.camera.CanvasUI()->Object().FindDescendant("Settings")->Get<Engine::Button>();
    EXPECT_FALSE(gear.CanBeUsed()) << "the button must not react while a lightning runs";
    // Presses the button directly even though it is disabled. The tool itself has to refuse as
    // well, so no window may open.
    Press("Single", 1);
    EXPECT_FALSE(IsShown("BuyInGameBoostersWindow(Clone)")) << "tools can't be bought while a lightning runs";
    // Together with the second above, more than four seconds have passed since the tap. The
    // lightning is over, and the same buttons have to react again.
    Wait(3.1);
    Press("Single", 1);
    EXPECT_TRUE(IsShown("BuyInGameBoostersWindow(Clone)"));
    GoBack();
    Press("Settings", 1);
    EXPECT_TRUE(IsShown("Quit"));
}

TEST_F(SessionTest, UnknownLevelLeavesNoSession) {
    // A level that isn't found throws out of LaunchGame(). The controller must not keep a
    // half-made session, and the launch below shows that it still works afterwards.
    EXPECT_THROW(sessions.LaunchGame(std::make_shared<Match3GameSessionData>("nowhere")), std::invalid_argument);
    EXPECT_FALSE(sessions.CurrentGame());
    Launch();
    EXPECT_TRUE(sessions.CurrentGame());
}

TEST_F(SessionTest, LevelCanBePreparedInAdvance) {
    // Changes the host's level as a side effect, so the host points at index 3 once both sets of
    // data are made.
    const auto data = [this](int index) {
        host.SetCurrentLevelIndex(index);
        return std::make_shared<Match3GameSessionData>(host.CurrentLevelData().LevelUid, true);
    };
    const auto prepared = data(35), other = data(3);
    // The first pass launches the level that was prepared, the second a different one. The
    // preparation must not win over the level that is asked for.
    for (const auto& wanted : {prepared, other}) {
        sessions.PrepareStartLevelSession(prepared);
        EXPECT_TRUE(sessions.IsPreparedLevelBonusLevel());
        EXPECT_EQ(sessions.PreparedLevelDifficulty(), DifficultyType::Normal);
        sessions.LaunchPreparedGameSession(wanted);
        Wait(2);
        ASSERT_TRUE(sessions.CurrentGame());
        EXPECT_EQ(sessions.CurrentGame()->SessionData()->LevelUid(), wanted->LevelUid());
    }
    // Numbers start at 1 for the first level of the chain, so 0 is free to mean that the level is
    // unknown.
    EXPECT_EQ(sessions.GetLevelIndexByLevelUid(levels.TryGetChain("test")->Levels().front().Uid()), 1);
    EXPECT_EQ(sessions.GetLevelIndexByLevelUid("nowhere"), 0);
}

TEST_F(SessionTest, RunningGameContinuesInItsSession) {
    const auto level = ReadLevelText("moves 9\ngoal 50 red\nboard\n....\n....\n....\n....\n");
    const auto game = std::make_shared<Game>(GameLevelRules(), level);
    game->Start();
    game->Board().StartGameplay();
    // Moves the game on before the session exists, so that the session has to take over a game in
    // progress instead of a fresh one.
    for (int i = 0; i < 100; ++i) game->Tick(DeltaTime(20));
    const auto data = std::make_shared<Match3GameSessionData>("mine");
    data->SessionArgs().customLevelData = level;
    data->SessionArgs().customGame = game;
    sessions.LaunchGame(data);
    Wait(1);
    // Compares addresses: the session has to use this very object, not a new game built from the
    // same level.
    EXPECT_EQ(sessions.CurrentGame()->GetGame(), game.get());
    EXPECT_TRUE(IsShown("GoalsPanel(Clone)"));
    // The preview belongs to the start of a level. This game has already started, so just its
    // goals are shown.
    EXPECT_FALSE(IsShown("PreviewWindow(Clone)"));
    EXPECT_FALSE(data->SessionArgs().customGame) << "another try must not use the old game";
}

TEST_F(SessionTest, PlayerCanBuyABoosterBeforeTheLevel) {
    host.SetCurrentLevelIndex(8);
    const auto level = std::make_shared<Match3GameSessionData>(host.CurrentLevelData().LevelUid, true);
    sessions.LaunchStartLevelSession(level);
    Wait(0.5);
    // Counts replaced sessions. The second launch passes the same data while its start window is
    // still open, so it has to be ignored.
    int changes = 0;
    const auto changing = sessions.OnReplaceSession.Subscribe([&] { ++changes; });
    sessions.LaunchStartLevelSession(level);
    EXPECT_EQ(changes, 0) << "the same start window must not be loaded twice";

    const auto booster = [&] {
        return &service.camera.CanvasUI()->Object().GetAllBelow<BoosterItemView>()[0]->Object();
    };
    booster()->Get<Engine::Button>()->Press(); // the player has none
    Wait(0.5);
    Press("buyButton", 0.5);
    // The player has too little money, so buying leads on to the bank. It is asked for more coins
    // than the player owns, which shows that the price got through.
    EXPECT_GT(host.wantedCoins, host.Money()) << "the bank has to know the price of the booster";
    // Buys coins first and then the booster, now that the money suffices.
    Press("buyButton100", 0.5);
    Press("buyButton", 0.5);
    // By now the windows for buying have been open, too. The set holds a single name if the host
    // was called for the start window alone.
    EXPECT_EQ(host.decorated, std::set<std::string>{"StartLevelWindow(Clone)"})
        << "the host must not decorate the windows of a purchase";
    DoubleTap("StartBooster(Clone)", 0); // selects it, and does not put it back
    Press("playButton", 0.1);
    // A tenth of a second after the press the start window is still on its way out. The game must
    // not exist before that has ended.
    EXPECT_FALSE(sessions.CurrentGame());
    Wait(1);
    ASSERT_TRUE(sessions.CurrentGame());
    EXPECT_TRUE(sessions.CurrentGame()->GetGame()->Board().IsGameplayStarted())
        << "after the start window, the goals are not shown again";
    EXPECT_EQ(host.GetStartBoosterActivity().size(), 1u);
    EXPECT_EQ(host.GetStateBoostersNumber(StartBoosterType::Bomb), 2);
    // Leaving takes time: the session still runs right after the call and has to be gone a second
    // later.
    sessions.LaunchTransitionOutSession(level);
    EXPECT_TRUE(sessions.HasRunningSession());
    Wait(1);
    EXPECT_FALSE(sessions.HasRunningSession());
}

TEST_F(SessionTest, AddedAndRemovedToolsVibrate) {
    host.SetCurrentLevelIndex(8);
    Launch();
    for (const auto& [change, vibrations] :
         {std::pair(ValueChangeType::Add, 2u), std::pair(ValueChangeType::Remove, 1u)}) {
        // The list of vibrations keeps growing from pass to pass, so each pass counts from its own
        // start.
        const std::size_t before = app.haptics.Played().size();
        sessions.CurrentGame()->Action(
            std::make_shared<UpdateInGameBoosterCountCommand>(change, InGameBoosterType::Single, 1));
        Wait(0.2);
        EXPECT_EQ(app.haptics.Played().size(), before + vibrations)
            << "a new booster has to be felt twice, a lost one once";
    }
}

TEST_F(SessionTest, ToolsAddedBelowAWindowAreCountedWhenItCloses) {
    host.SetCurrentLevelIndex(8);
    Launch();
    // Reads the number off the button as the player sees it, not from the host. stoi() throws if
    // the button shows something other than a number.
    const auto count = [&] {
        const auto& button = *service.camera.CanvasUI()->Object().FindDescendant("Single");
        return std::stoi(button.FindDescendant("counterText")->Get<Engine::Text>()->GetText());
    };
    const int before = count();
    GoBack();
    ASSERT_TRUE(IsShown("quitButton"));
    // The tools arrive while the question about leaving is open. The number must not change unseen
    // below it, so it goes up by 2 when the window closes.
    sessions.CurrentGame()->Action(
        std::make_shared<UpdateInGameBoosterCountCommand>(ValueChangeType::Add, InGameBoosterType::Single, 2));
    Wait(1);
    EXPECT_EQ(count(), before);
    GoBack();
    EXPECT_EQ(count(), before + 2);
}

TEST_F(SessionTest, PieceFromBoughtMovesArrivesVisibly) {
    host.SetCurrentLevelIndex(8);
    Launch();
    host.GiveMoney(5000);
    // Takes one offer in advance, because it is the one after it that comes with a rocket.
    host.BuyCurrentAdditionalStepsLot(); // the next moves bring a rocket
    sessions.CurrentGame()->Action(std::make_shared<ChangeGameStateCommand>(false));
    Wait(2.5);
    const auto rockets = [&] {
        return std::ranges::count_if(sessions.CurrentGame()->GetGame()->Board().AllCells(), [](const Cell& cell) {
            return cell.GetFirstObject<IColorlessRocketCellObject>() != nullptr;
        });
    };
    Press("purchaseButton", 0);
    // Follows the window frame by frame, for at most 2.5 seconds, so that the next check falls
    // right after it has disappeared, while the piece must still be missing.
    for (int frame = 0; frame < 100 && IsShown("purchaseButton"); ++frame) Wait(0.025);
    Wait(0.2);
    EXPECT_EQ(rockets(), 0) << "the piece must not arrive before the board is visible";
    Wait(2);
    EXPECT_EQ(rockets(), 1);
}

TEST_F(SessionTest, BoughtMovesCanBePlayed) {
    host.SetCurrentLevelIndex(8);
    const auto level = std::make_shared<Match3GameSessionData>("bought moves", true);
    // The same board as for the flying pieces: swapping columns 2 and 3 of the lowest row makes
    // three red pieces, so the swipe is a valid move.
    level->SessionArgs().customLevelData =
        ReadLevelText("seeds 1\nmoves 9\ngoal 99 red\nr = chip red\nb = chip blue\ng = chip green\n"
                      "board\ngbgb\nbgbg\ngbgb\nrrbr\n");
    sessions.LaunchGame(level);
    Wait(5);
    host.GiveMoney(5000);
    sessions.CurrentGame()->Action(std::make_shared<ChangeGameStateCommand>(false));
    Wait(2.5);
    Press("purchaseButton", 3);
    const Board& board = sessions.CurrentGame()->GetGame()->Board();
    const ILevelObjective& moves = *board.GetComponent<ILevelObjectivesBoardComponent>()->UserActionObjective();
    // Read after the purchase, so the check doesn't depend on how many moves an offer brings. One
    // swipe has to cost exactly one of them, which shows that the board takes input again.
    const int count = moves.Progress();
    Swipe({2, 0}, {3, 0});
    Wait(1);
    EXPECT_EQ(moves.Progress(), count - 1);
}

TEST_F(SessionTest, HostEventsChangeTheStartOfALevel) {
    app.The<TutorialCheats>().IsEnabled = false; // else a guide would come first
    // Indexed by the bool of the loop: 0 holds the values without events, 1 those with them.
    int moves[2];
    Base::Vector3 positions[2]; // of the board
    for (const bool isChanged : {false, true}) {
        // The host keeps its events once they are on, so the pass without them has to come first.
        if (isChanged) EnableEvents();
        Launch();
        Wait(10);
        const Board& board = sessions.CurrentGame()->GetGame()->Board();
        int pieces = 0, tickets = 0;
        for (const Cell& cell : board.AllCells())
            for (const ICellObject* object : cell.Objects()) {
                // Adds 1 for an object whose type is among the bonus pieces and 0 for any other.
                // The three boosters of the win streak have to appear as three pieces.
                pieces += std::ranges::count(BonusPieces(), object->TypeId());
                if (auto* ticket = object->GetComponent<IVantorreTicketCellObjectComponent>())
                    tickets += ticket->IsActive();
            }
        EXPECT_EQ(pieces, isChanged ? 3 : 0);
        EXPECT_EQ(tickets > 0, isChanged);
        // Taken after ten more seconds, when the board has to be back at its place even if an
        // event moved it during the introduction.
        positions[isChanged] = service.gameView.Object().Position();
        moves[isChanged] = board.GetComponent<ILevelObjectivesBoardComponent>()->UserActionObjective()->Progress();
    }
    EXPECT_EQ(moves[1], moves[0] + 3);
    EXPECT_EQ(positions[1], positions[0]) << "the board has to end at its usual place";
    host.SetPvpActiveEvent(false);
}

TEST_F(SessionTest, GivenMovesFlyInFrontOfTheirCounter) {
    app.The<TutorialCheats>().IsEnabled = false; // else a guide would come first
    host.SetPersonalRewardAdditionalMoves(3);
    // Launch() would wait for four seconds, in which the flight of the moves could be missed.
    sessions.LaunchGame(std::make_shared<Match3GameSessionData>(host.CurrentLevelData().LevelUid));
    const auto orderOf = [this](const char* name) {
        // Compares the canvases that contain the objects, since their order decides what is drawn
        // in front.
        return service.camera.CanvasUI()->Object().FindDescendant(name)->GetAbove<Engine::Canvas>()->Order();
    };
    ASSERT_TRUE(app.RunUntil([this] { return IsShown("AdditionalMoves(Clone)"); }, 0.025));
    EXPECT_GT(orderOf("AdditionalMoves(Clone)"), orderOf("GoalsPanel(Clone)"));
}

TEST_F(SessionTest, BankPaysItsAmountAtTheStartOfTheLevel) {
    const auto session = std::make_shared<Match3GameSessionData>("bank", true);
    // The last line of the text is row 0, so the vault lies at cell {0, 0}, where the test looks
    // it up.
    session->SessionArgs().customLevelData = ReadLevelText("v = vault 60\nmoves 9\ngoal 1 vault\nboard\n****\n....\n"
                                                           "....\nv...\n");
    sessions.LaunchGame(session);
    Wait(1);
    const Game& game = *sessions.CurrentGame()->GetGame();
    const int coins = game.Board().GetCell({0, 0})->GetFirstObject<IBankCellObject>()->RewardCoin();
    const LevelCompletionReward reward = host.GetCurrentLevelCompletionReward(0);
    // A refresh by the host recomputes the reward. The bank's coins have to be added again and
    // must not be lost with the old value.
    host.NeedRefresh.Raise();
    Wait(0.1);
    EXPECT_EQ(game.Board().GetComponent<IMetaGameBoardComponent>()->CurrentLevelCompletionReward.Money,
              reward.Money + coins);
    sessions.CurrentGame()->Action(std::make_shared<ChangeGameStateCommand>(true));
    Wait(0.5);
    Press("backButton", 15);
    // Not an exact amount, because the moves that are left pay coins of their own on top.
    EXPECT_GE(host.Money(), reward.Money + coins);
}

TEST_F(SessionTest, BonusLevelShowsStars) {
    host.SetCurrentLevelIndex(35);
    Launch();
    const Board& board = sessions.CurrentGame()->GetGame()->Board();
    // Makes sure that the level at index 35 really is a bonus level, without which the stars
    // checked below would mean nothing.
    ASSERT_TRUE(board.GetComponent<ILevelObjectivesBoardComponent>()->BonusLevelObjective());
    sessions.CurrentGame()->Action(std::make_shared<ChangeGameStateCommand>(true));
    Wait(0.5);
    Press("backButton", 15);
    EXPECT_TRUE(IsShown("playNextLevelButton"));
    EXPECT_TRUE(IsShown("Stars"));
}

TEST_F(SessionTest, RestartRemovesEverythingOfTheOldGame) {
    // With sound off, no effects would be running, and the check that none survive the restart
    // would have nothing to find.
    sounds.SetSoundEnabled(true);
    Launch();
    // Taken 4 seconds after the launch. The second list is taken at the same age of the new game,
    // 0.3 and 3.7 seconds after its launch, so both show the same stage.
    const std::vector<std::string> objectsAtStart = ActiveObjects();
    PlayOn(7);
    auto& board = const_cast<Game&>(*sessions.CurrentGame()->GetGame()).Board();
    // Hits all cells at once to fill the screen with effects. The two checks that follow confirm
    // that there is something to clean up.
    for (Cell& cell : board.AllCells()) Hit(&cell, Damage(board.Game(), DamageType::Explosion, 1));
    Wait(0.1); // everything bursts, flies and is heard
    EXPECT_NE(ActiveObjects(), objectsAtStart);
    EXPECT_GT(sounds.ActiveCount(), 2u);

    sessions.LaunchGame(std::make_shared<Match3GameSessionData>(host.CurrentLevelData().LevelUid));
    Wait(0.3);
    for (auto* sound : app.scenes.FindAll<Engine::SoundSource>()) {
        // Looping sounds are left out, as music may go on. Of the others, just the one that
        // announces the new goals may be heard this early.
        const std::string name = sound->IsPlaying() && !sound->loop ? sound->clip->Name() : "";
        EXPECT_TRUE(name.empty() || name == "GoalsShow") << name << " belongs to the old game";
    }
    Wait(3.7);
    EXPECT_EQ(ActiveObjects(), objectsAtStart);
}

TEST_F(SessionTest, KnowsThePreviousAndNextLevel) {
    sessions.LaunchGame(std::make_shared<Match3GameSessionData>("test/0002.bytes", true));
    const auto& session = *sessions.CurrentGame();
    EXPECT_EQ(session.GetNextLevelSessionData()->LevelUid(), "test/0003.bytes");
    EXPECT_EQ(session.GetPrevLevelSessionData()->LevelUid(), "test/0001.bytes");
    EXPECT_EQ(session.GetLevelSessionData("test/0010.bytes")->LevelUid(), "test/0010.bytes");
    // An unknown level falls back to the one being played.
    EXPECT_EQ(session.GetLevelSessionData("nowhere")->LevelUid(), "test/0002.bytes");
    sessions.CurrentGame()->StartNextLevelAfterTime();
    Wait(0.2);
    // Asks the controller again instead of using the reference above, since the session behind it
    // gets replaced. The change has to come between 0.2 and 0.5 seconds after the call.
    EXPECT_EQ(sessions.CurrentGame()->SessionData()->LevelUid(), "test/0002.bytes");
    Wait(0.3);
    EXPECT_EQ(sessions.CurrentGame()->SessionData()->LevelUid(), "test/0003.bytes");
}

TEST_F(SessionTest, CheatSessionCanRecreateItsViews) {
    // Stops the level and launches it anew, then returns how many views came from the pool. That
    // number has to belong to a single launch, or it couldn't fall in the last call.
    const auto countReusedViews = [this] {
        sessions.StopCurrentSession();
        sessions.LaunchGameplayCheatSession(ConstructSessionData(host.CurrentLevelData().LevelUid, true));
        return service.objectPool.StatInstPool;
    };
    // Fills the pool. Its result is ignored, because views can be reused from the second launch
    // on.
    countReusedViews();
    const int reused = countReusedViews();
    EXPECT_GT(reused, 50);
    // With the pool emptied, views are created again. Some reuse within one launch is still fine,
    // so the limit is half of the former number and not zero.
    sessions.SetNeedClearCache(true);
    EXPECT_LT(countReusedViews(), reused / 2);
    Wait(1);
}

TEST_F(SessionTest, FlyingPieceReservesItsPlaceUntilItLands) {
    for (const bool leavesEarly : {false, true}) {
        Launch();
        auto& game = const_cast<Game&>(*dynamic_cast<Match3GameSession&>(*sessions.CurrentGame()).GetGame());
        // The lock stands for the reserved place. It has to hold while the bomb is in the air and
        // to be released when it lands or when the session stops in mid-flight; otherwise the
        // place would stay blocked.
        const auto lock = std::make_shared<ReleasableLock>();
        ASSERT_TRUE(game.Board().GetComponent<ICellObjectIssuanceBoardComponent>()->IssueImmediateFromPosition(
            ColorlessBombCellObjectData(), {0, 0}, lock));
        Wait(0.1);
        EXPECT_TRUE(lock->IsValid());
        if (leavesEarly)
            sessions.StopCurrentSession();
        else
            Wait(2);
        EXPECT_FALSE(lock->IsValid());
    }
}

TEST_F(SessionTest, MoveFliesToEachBoosterItBecomes) {
    Launch();
    // Counts by the beginning of the name, since the rest of it may differ.
    const auto flying = [&] {
        return std::ranges::count_if(ActiveObjects(), [](auto& name) { return name.starts_with("FlyingMove"); });
    };
    const Board& board = sessions.CurrentGame()->GetGame()->Board();
    // Raises the event of the finish sequence by hand, so that one flight can be watched without
    // ending the level.
    board.GetComponent<ILevelFinishSequenceBoardComponent>()->InGameBoosterSpawned.Raise({4, 4}, 2);
    Wait(0.1);
    EXPECT_EQ(flying(), 1);
    Wait(2);
    EXPECT_EQ(flying(), 0);
}

/// Mixing needs three pieces of a colour.
TEST_F(SessionTest, ToolWithoutAnEffectIsNotSpent) {
    host.SetCurrentLevelIndex(8);
    for (const bool canMix : {false, true}) {
        const auto level = std::make_shared<Match3GameSessionData>("mixing", true);
        // The larger board has four red and four green pieces around a rocket. The smaller one has
        // one red and two green, too few of either colour.
        level->SessionArgs().customLevelData =
            ReadLevelText("seeds 1\nmoves 9\ngoal 99 red\nr = chip red\ng = chip green\nb = rocket across\nboard\n" +
                          std::string(canMix ? "rgr\ngbg\nrgr\n" : "rg\nbg\n"));
        sessions.LaunchGame(level);
        Wait(5);
        const int count = host.GetInGameBoosterNumber(InGameBoosterType::Shuffle);
        sessions.CurrentGame()->Action(std::make_shared<ActivateJesterCapBoosterCommand>(true));
        Wait(5);
        // The bool counts as 1 or 0: the tool is spent when the pieces could be mixed, and the
        // number stays the same when they couldn't.
        EXPECT_EQ(host.GetInGameBoosterNumber(InGameBoosterType::Shuffle), count - canMix);
    }
}

/// When the rake has left the screen, it ends for the rules, too.
TEST_F(SessionTest, ColumnToolEndsWhenItHasLeftTheBoard) {
    Launch();
    auto& session = *sessions.CurrentGame();
    const Board& board = session.GetGame()->Board();
    // The rake is on its way as long as some cell holds its object, so this asks the rules and not
    // the view.
    const auto isRakeMoving = [&] {
        for (const Cell& cell : board.AllCells())
            if (cell.GetFirstObject<IBoosterBulletCellObject>()) return true;
        return false;
    };
    session.Action(std::make_shared<SelectBoosterCommand>(BoosterChoice{InGameBoosterType::Vertical}));
    Wait(0.1);
    session.Action(std::make_shared<TapCommand>(CellPosition{4, 4}));
    Wait(0.1);
    EXPECT_TRUE(isRakeMoving());
    // Starts at 0.1 for the wait before the check above. The limit of 3 seconds ends the loop if
    // the rake never disappears, and the upper bound below then fails.
    double seconds = 0.1;
    for (; isRakeMoving() && seconds < 3; seconds += 0.025) Wait(0.025);
    EXPECT_GT(seconds, 0.6) << "the rake has to cross its whole column";
    EXPECT_LT(seconds, 1.7) << "the rake has to end when it has left the board";
}

/// Saves pictures of a level, for developers who change how it looks. LEVEL names the level, or a file with its text.
/// PICTURES is the folder for the pictures. ACTS is a list of "end" (plays on to the end of the level), "play SECONDS",
/// "wait SECONDS", "press BUTTON", "select BOOSTER", "tap X Y", "swipe X1 Y1 X2 Y2", "hit X Y", "win", "lose",
/// "picture", and "film SECONDS STEP" (a picture every STEP seconds). SIZE is the size of the screen, such as
/// 1536x2048, if it isn't a phone's. EVENTS switches all events of the host on. With EVENTS or FROM_THE_START, ACTS
/// begin with the level, else 4 seconds later.
TEST_F(SessionTest, Pictures) {
    const char *level = std::getenv("LEVEL"), *folder = std::getenv("PICTURES"), *acts = std::getenv("ACTS");
    // All three variables are needed. A normal test run sets none of them and skips this test.
    if (!level || !folder || !acts) GTEST_SKIP();
    Engine::WindowSettings settings{.hidden = true};
    if (const char* size = std::getenv("SIZE")) std::sscanf(size, "%dx%d", &settings.width, &settings.height);
    Engine::Window window(app, settings);
    // Drawing is off between pictures, which makes long stretches of play faster.
    app.drawing.isOn = false; // except for pictures
    int pictures = 0;
    const auto takePicture = [&] {
        app.drawing.isOn = true;
        // One very short frame draws the picture and leaves the game practically where it was.
        app.RunFrame(0.001);
        app.drawing.isOn = false;
        // Numbers count up from 000, so sorting the files by name gives the order in which they
        // were taken.
        Engine::Files::Write(Base::Format("{0}/{1:D3}.png", folder, pictures++), ToPng(*window.Device().Read()));
    };
    const bool isText = std::string_view(level).ends_with(".txt");
    if (!isText) host.SetCurrentLevel(level);
    if (std::getenv("EVENTS")) EnableEvents();
    const auto started = std::make_shared<Match3GameSessionData>(isText ? "text" : level, isText);
    if (isText) started->SessionArgs().customLevelData = ReadLevelText(Engine::Files::Read(level).value());
    sessions.LaunchGame(started);
    if (!std::getenv("EVENTS") && !std::getenv("FROM_THE_START")) Wait(4);
    auto& session = dynamic_cast<Match3GameSession&>(*sessions.CurrentGame());
    std::istringstream words(acts);
    // Each act reads its own values from the same stream. If one is missing or isn't a number, no
    // branch fits and the test fails with the name of the act.
    for (std::string act; words >> act;) {
        std::string name;
        double seconds = 0, step = 0;
        CellPosition cell, to;
        if (act == "end") {
            // The time is just an upper limit, since PlayOn() stops as soon as the level is won or
            // lost.
            PlayOn(2'500);
        } else if (act == "play" && words >> seconds) {
            PlayOn(seconds);
        } else if (act == "wait" && words >> seconds) {
            Wait(seconds);
        } else if (act == "press" && words >> name) {
            // Doesn't wait, so that a following "film" or "picture" catches what happens right
            // after the press.
            Press(name, 0);
        } else if (act == "select" && words >> name) {
            session.Action(
                std::make_shared<SelectBoosterCommand>(BoosterChoice{Base::ValueOf<InGameBoosterType>(name)}));
        } else if (act == "tap" && words >> cell.X >> cell.Y) {
            Tap(cell);
        } else if (act == "swipe" && words >> cell.X >> cell.Y >> to.X >> to.Y) {
            Swipe(cell, to);
        } else if (act == "hit" && words >> cell.X >> cell.Y) {
            auto& game = const_cast<Game&>(*session.GetGame());
            Hit(game.Board().GetCell(cell), Damage(game, DamageType::Explosion, 1));
        } else if (act == "win" || act == "lose") {
            session.Action(std::make_shared<ChangeGameStateCommand>(act == "win"));
        } else if (act == "picture") {
            takePicture();
        } else if (act == "film" && words >> seconds >> step) {
            // The picture comes after the step: "film 1 0.25" saves four, at 0.25, 0.5, 0.75 and 1
            // second. Wait() rounds a step up to whole frames of 0.025 seconds, so a step of 0.03
            // really takes 0.05.
            for (double time = 0; time < seconds; time += step) {
                Wait(step);
                takePicture();
            }
        } else {
            FAIL() << act;
        }
    }
}
