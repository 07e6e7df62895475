/*
 * Plays levels through Match3Api in the way a host does, calling its updates around each frame.
 * The test starts a level, moves on to the next one and then swaps the MakeSession factory to run
 * sessions with other handlers. The API, the fixture's service and the single wait helper are
 * shared by all steps, so each step begins in the state that the previous one left.
 */
#include "match3/view/board/GameView.h"
#include "spare/match3/screen/session/SessionHandlers.h"
#include "tests/match3/screen/session/SessionFixture.h"

using namespace Puzzle;
using namespace Puzzle::Match3;

TEST_F(SessionTest, HostCanStartALevelStepByStep) {
    Match3Api api(service);
    int finished = 0;
    const auto counting = api.SessionFinished.Subscribe([&] { ++finished; });
    const auto wait = [&](double seconds) {
        // Update comes before the frame and LateUpdate after it, and the small step lets waits of
        // a second or two run through many frames.
        for (double time = 0; time < seconds; time += 0.025) {
            api.Update();
            app.RunFrame(0.025);
            api.LateUpdate();
        }
    };
    // Looks the game up anew on each call, because starting another level replaces the session and
    // its handlers.
    const auto gameOf = [](const Session& session) -> const Game& {
        return session.GetHandler<GameConstructSessionHandler>()->GameObserver();
    };
    const std::string first = host.CurrentLevelData().LevelUid;
    EXPECT_ANY_THROW(api.StartGame("nowhere"));
    // A start that fails must not leave a half-built session behind.
    EXPECT_FALSE(api.CurrentSession());

    api.StartGame(first);
    wait(2);
    EXPECT_TRUE(gameOf(*api.CurrentSession()).Board().IsGameplayStarted());
    EXPECT_TRUE(IsShown("BoostersPanel(Clone)"));
    // After StartNextSession this pointer serves only for comparing addresses.
    const Session* played = api.CurrentSession();
    auto& ui = dynamic_cast<Match3GameUI&>(played->GetHandler<IGameUISSessionHandler>()->GameUI());
    ui.SFXToggled.Raise(false); // the player turns the sounds off
    EXPECT_FALSE(sounds.IsSoundEnabled());
    ui.SFXToggled.Raise(true);
    EXPECT_TRUE(played->GetHandler<ControllerSessionHandler>()->StartNextSession());
    EXPECT_NE(api.CurrentSession(), played);
    EXPECT_NE(api.CurrentSession()->Params().LevelUid, first);
    wait(1);

    struct WithoutWindows : GameSession {
        Handlers BuildHandlers() const override {
            Handlers all = GameSession::BuildHandlers();
            // The mock takes the place of the original handler in the list, so the order of the
            // other handlers stays the same.
            for (auto& handler : all)
                if (dynamic_cast<GameUISessionHandler*>(handler.get()))
                    handler = std::make_unique<MockGameUISessionHandler>();
            return all;
        }
    };
    // The factory is used from the next StartGame on; the session that is running is not affected.
    api.MakeSession = [] { return std::make_unique<WithoutWindows>(); };
    api.StartGame(first);
    wait(2);
    EXPECT_FALSE(IsShown("BoostersPanel(Clone)") || IsShown("GoalsPanel(Clone)"));
    // The game has to advance even though no panels are shown.
    EXPECT_GT(gameOf(*api.CurrentSession()).CurrentTime(), Time::Zero);

    api.MakeSession = [] { return std::make_unique<CheatGameSession>(); };
    api.StartGame(first);
    wait(0.5);
    EXPECT_TRUE(gameOf(*api.CurrentSession()).IsCheatMode());
    api.StopCurrentSession();
    wait(1);
    EXPECT_FALSE(service.gameView.IsEnabled() || IsShown("GoalsPanel(Clone)"));
    // Four sessions have been started by now, so the event is not raised once for each of them.
    EXPECT_EQ(finished, 2);
    EXPECT_EQ(host.levelReports, 0) << "these sessions do not report the start and the end of a level to the host";

    struct HalfASecondPerLevel : GameSession {
        Handlers BuildHandlers() const override {
            Handlers all = GameSession::BuildHandlers();
            all.push_back(std::make_unique<TestRunAllLevelsByTimeSessionHandler>(0.5f));
            return all;
        }
    };
    api.MakeSession = [] { return std::make_unique<HalfASecondPerLevel>(); };
    api.StartGame(first);
    wait(1.2);
    // At half a second a level, 1.2 s cover two full levels (1.0 s) and a part of the third, which
    // has index 2.
    EXPECT_EQ(api.CurrentSession()->Params().LevelUid, levels.TryGetChain("test")->Levels()[2].Uid());
}
