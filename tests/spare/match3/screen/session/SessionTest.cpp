#include "engine/app/Application.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/input/EventDispatcher.h"
#include "engine/input/Input.h"
#include "engine/scene/Scenes.h"
#include "engine/sound/SoundClip.h"
#include "engine/sound/SoundSource.h"
#include "engine/ui/Canvas.h"
#include "engine/window/Window.h"
#include "match3/rules/board/Chip.h"
#include "match3/rules/boosters/InGameBoosters.h"
#include "match3/rules/boosters/LineBoosters.h"
#include "match3/rules/boosters/MetaGameComponent.h"
#include "match3/rules/elements/Health.h"
#include "match3/rules/events/Vantorre.h"
#include "match3/rules/finish/LevelFinishSequence.h"
#include "match3/rules/generators/Bank.h"
#include "match3/rules/guide/Guide.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/rules/pieces/Bomb.h"
#include "match3/rules/playing/Commands.h"
#include "match3/rules/playing/GameCommands.h"
#include "match3/rules/playing/GameState.h"
#include "match3/rules/spawning/Issuance.h"
#include "match3/screen/boosters/BoosterItemView.h"
#include "match3/screen/host/ContentSources.h"
#include "match3/screen/host/MetaGame.h"
#include "match3/screen/session/Match3GameSession.h"
#include "match3/screen/session/Match3Service.h"
#include "match3/screen/session/Match3SessionController.h"
#include "match3/screen/touch/GameplaySessionUserInput.h"
#include "match3/session/RulesFactory.h"
#include "match3/session/levels/FileBasedRepositoryBackend.h"
#include "match3/view/board/GameView.h"
#include "match3/view/board/MainCamera.h"
#include "match3/view/feedback/FeedbackTable.h"
#include "match3/view/feedback/LevelFeedback.h"
#include "match3/view/pool/ObjectPool.h"
#include "puzzle/levels/LevelRepository.h"
#include "sdk/RegisterSdk.h"
#include "sdk/services/ServiceRoot.h"
#include "sdk/sound/AudioSourceWrapper.h"
#include "serializer/DataClasses.h"
#include "spare/match3/screen/session/SessionHandlers.h"
#include "tests/match3/rules/composition/SeededPlayer.h"
#include "tests/sdk/TestApplication.h"

#include <sstream>

using namespace Puzzle;
using namespace Puzzle::Match3;

namespace {

struct HostWithBank : MetaGame {
    using MetaGame::MetaGame;
    int wanted = 0; // coins
    int ends = 0;   // starts and ends of levels that it has heard of
    void Notify(const IMatch3Event& event) override {
        ends += dynamic_cast<const StartLevelEvent*>(&event) || dynamic_cast<const FinishLevelEvent*>(&event);
        MetaGame::Notify(event);
    }
    bool ShowBank(int newWanted, std::function<void()> closed) override {
        wanted = newWanted;
        return MetaGame::ShowBank(newWanted, closed);
    }
};

struct SessionTest : testing::Test, IFeatureRepository {
    TestApplication app{"build/content"};
    Modules::General::ServiceRoot services;
    OrderedSerializer::DataClasses classes = MakeClasses();
    LevelRepository levels{std::make_shared<FileBasedRepositoryBackend>("build/content/levels", false),
                           DataSerializer(classes)};
    HostWithBank host{app.content.Load<MetaGameSettings>("match3/MetaGameSettings")};
    ContentRepository assets;
    LanguageSource texts;
    Modules::Sound::SoundManager sounds{app.content.Load<Modules::Sound::AudioSourceWrapper>("SoundSource").get(), 24,
                                        true};
    LevelFeedback feedback{sounds, app.content.Load<FeedbackTable>("match3/FeedbackTable")};
    Match3Service service{{host, levels, *this, assets, texts, feedback}};
    Match3SessionController sessions{service};

    OrderedSerializer::DataClasses MakeClasses() {
        Modules::General::RegisterSdk(app.content);
        Match3Service::Register(app.content);
        app.scenes.Create("Game");
        app.scenes.Add("EventSystem").Add<Engine::EventDispatcher>();
        OrderedSerializer::DataClasses all;
        AddMatch3Classes(all);
        return all;
    }
    SessionTest() { host.SetupLevelRepository(levels, "test"); }

    std::shared_ptr<const GameRules> rules = ConstructRules(RulesFactory::LoadSettings(app.content)); // as in the game
    std::shared_ptr<const GameRules> GetRules(const GameData*) override { return rules; }

    /// As a finger does it.
    /// The names of all that can be seen, in their order.
    /// As somebody does who never thinks.
    /// Ends the present level, and waits for the window that says so.
    bool IsShown(const std::string& name) {
        const auto* found = service.camera.CanvasUI()->Object().FindDescendant(name);
        return found && found->IsLive();
    }
};

} // namespace

TEST_F(SessionTest, AHostPutsALevelTogetherFromSingleJobs) {
    Match3Api api(service);
    int finished = 0;
    const auto counting = api.SessionFinished.Subscribe([&] { ++finished; });
    const auto wait = [&](double seconds) {
        for (double time = 0; time < seconds; time += 0.025) {
            api.Update();
            app.RunFrame(0.025);
            api.LateUpdate();
        }
    };
    const auto gameOf = [](const Session& session) -> const Game& {
        return session.GetHandler<GameConstructSessionHandler>()->GameObserver();
    };
    const std::string first = host.CurrentLevelData().LevelUid;
    EXPECT_ANY_THROW(api.StartGame("nowhere"));
    EXPECT_FALSE(api.CurrentSession());

    api.StartGame(first);
    wait(2);
    EXPECT_TRUE(gameOf(*api.CurrentSession()).Board().IsGameplayStarted());
    EXPECT_TRUE(IsShown("BoostersPanel(Clone)"));
    const Session* played = api.CurrentSession();
    auto& ui = dynamic_cast<Match3GameUI&>(played->GetHandler<IGameUISSessionHandler>()->GameUI());
    ui.SFXToggled.Raise(false); // by the player's switch
    EXPECT_FALSE(sounds.IsSoundEnabled());
    ui.SFXToggled.Raise(true);
    EXPECT_TRUE(played->GetHandler<ControllerSessionHandler>()->StartNextSession());
    EXPECT_NE(api.CurrentSession(), played);
    EXPECT_NE(api.CurrentSession()->Params().LevelUid, first);
    wait(1);

    struct WithoutWindows : GameSession {
        Handlers BuildHandlers() const override {
            Handlers all = GameSession::BuildHandlers();
            for (auto& handler : all)
                if (dynamic_cast<GameUISessionHandler*>(handler.get()))
                    handler = std::make_unique<MockGameUISessionHandler>();
            return all;
        }
    };
    api.MakeSession = [] { return std::make_unique<WithoutWindows>(); };
    api.StartGame(first);
    wait(2);
    EXPECT_FALSE(IsShown("BoostersPanel(Clone)") || IsShown("GoalsPanel(Clone)"));
    EXPECT_GT(gameOf(*api.CurrentSession()).CurrentTime(), Time::Zero);

    api.MakeSession = [] { return std::make_unique<CheatGameSession>(); };
    api.StartGame(first);
    wait(0.5);
    EXPECT_TRUE(gameOf(*api.CurrentSession()).IsCheatMode());
    api.StopCurrentSession();
    wait(1);
    EXPECT_FALSE(service.gameView.IsEnabled() || IsShown("GoalsPanel(Clone)"));
    EXPECT_EQ(finished, 2);
    EXPECT_EQ(host.ends, 0) << "a host that puts it together says itself what counts as a try";

    struct ForAWhile : GameSession {
        Handlers BuildHandlers() const override {
            Handlers all = GameSession::BuildHandlers();
            all.push_back(std::make_unique<TestRunAllLevelsByTimeSessionHandler>(0.5f));
            return all;
        }
    };
    api.MakeSession = [] { return std::make_unique<ForAWhile>(); };
    api.StartGame(first);
    wait(1.2);
    EXPECT_EQ(api.CurrentSession()->Params().LevelUid, levels.TryGetChain("test")->Levels()[2].Uid());
}
