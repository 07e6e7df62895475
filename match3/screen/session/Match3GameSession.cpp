#include "match3/screen/session/Match3GameSession.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/scene/Copy.h"
#include "engine/time/Clock.h"
#include "engine/ui/Canvas.h"
#include "match3/rules/movement/Stability.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/playing/Commands.h"
#include "match3/rules/playing/GameState.h"
#include "match3/screen/session/Match3Service.h"
#include "match3/screen/touch/GameplaySessionUserInput.h"
#include "match3/screen/touch/TooltipsController.h"
#include "match3/screen/windows/SettingsItemView.h"
#include "match3/screen/windows/UIConfig.h"
#include "match3/session/BrixMetaGame.h"
#include "match3/view/board/GameView.h"
#include "match3/view/board/MainCamera.h"
#include "match3/view/feedback/LevelFeedback.h"
#include "match3/view/pool/ObjectPool.h"
#include "puzzle/data/LevelData.h"
#include "puzzle/game/Game.h"
#include "puzzle/levels/LevelRepository.h"

#include <algorithm>
#include <stdexcept>

namespace Puzzle::Match3 {

Match3GameSession::Match3GameSession() = default;
Match3GameSession::~Match3GameSession() = default;

const ILevelObjectivesBoardComponent& Match3GameSession::Objectives() const {
    return *game->Board().GetComponent<ILevelObjectivesBoardComponent>();
}

std::shared_ptr<const LevelData> Match3GameSession::LoadLevelData() const {
    const auto& args = dynamic_cast<Match3GameSessionArgs&>(data->SessionArgs());
    if (args.customLevelData) return args.customLevelData;
    const Level* level = service->host.levels.TryFindLevel(args.levelUid);
    auto levelData = level ? level->Data() : nullptr;
    if (!levelData)
        throw std::invalid_argument(Base::Format("Can't find level with uid={0} in repository", args.levelUid));
    return levelData;
}

void Match3GameSession::StartSession(IMatch3SessionsController& sessionsController,
                                     std::shared_ptr<IMatch3SessionData> newData) {
    controller = &sessionsController;
    data = std::move(newData);
    const auto level = LoadLevelData();
    game = std::make_unique<Puzzle::Game>(service->host.features.GetRules(level->GameData.get()), level);
    reports.emplace(service->host.metaGame, *game);
    const auto& state = *game->Board().GetComponent<IGameStateBoardComponent>();
    events += state.Win.Subscribe([this](auto) { end = End::Won; });
    events += state.Lose.Subscribe([this](auto) { end = End::Lost; });

    game->Start();
    ViewContext& context = service->viewContext;
    context.Init(false, *this, service->viewFactory, service->objectPool, level);
    context.AddCustomObject<IBrixMetaGame>(service->host.metaGame);
    context.AddCustomObject<IUIWindowFactory>(service->windowFactory);
    context.AddCustomObject<IObjectIconFactory>(service->iconFactory);
    context.AddCustomObject<IFeedback>(service->host.feedback);
    context.UiRootCanvas = service->camera.CanvasUI();
    service->gameView.Init(*game, context);
    service->gameView.FinishInit();
    SetupInput();

    SetupUI();
}

void Match3GameSession::SetupUI() {
    const Match3Host& host = service->host;
    auto& tooltips = Object().Add<TooltipsController>();
    ui.emplace(
        game->Board(), [this]() -> IGameController& { return *this; }, service->windowFactory, service->iconFactory,
        host.metaGame, tooltips);
    events += ui->MusicToggled.Subscribe([&host](bool isOn) { host.feedback.SetMusicOn(isOn); });
    events += ui->SFXToggled.Subscribe([&host](bool isOn) { host.feedback.SetEffectsOn(isOn); });
    events += ui->HapticToggled.Subscribe([&host](bool isOn) { host.feedback.SetVibrationOn(isOn); });
    events += ui->MusicDamped.Subscribe([&host](bool isDamped) { host.feedback.SetMusicDamped(isDamped); });
    events += ui->PlayNextLevel.Subscribe([this] {
        controller->LaunchGame(
            std::make_shared<Match3GameSessionData>(service->host.metaGame.CurrentLevelData().LevelUid));
    });

    ui->GetGoalsPanel(); // makes room for the bank, like all panels

    auto& content = Engine::App().content;
    settingsButton =
        &Engine::Copy(*content.Load<SettingsItemView>("match3/SettingsButton"), &service->camera.CanvasUI()->Object());
    settingsButton->Init(content.Load<UIConfig>("match3/UIConfig")->CommonSkin, [this] { ui->ToggleSettingsPanel(); });
    ui->CreateSettingsPanel([this] { ui->ShowQuitWindow(Objectives().ObjectivesToWin(), [this] { Quit(); }, {}); });

    if (dynamic_cast<Match3GameSessionArgs&>(data->SessionArgs()).skipGoalsPreview)
        ui->StartGamePlay();
    else
        ui->ShowGoalsPreview(service->viewContext, Objectives());
}

/// It may have stopped half-way through the start.
void Match3GameSession::StopSession() {
    events.Clear();
    ui.reset();
    reports.reset();
    if (settingsButton) settingsButton->Object().Destroy();
    if (game && service->gameView.IsEnabled()) service->gameView.Destroy();
    service->userInput.Broker = {};
    Object().Destroy();
}

void Match3GameSession::Tick(DeltaTime dTime) { game->Tick(dTime); }

void Match3GameSession::Action(std::shared_ptr<const ICommand> command) { game->Action(std::move(command)); }

void Match3GameSession::SetupInput() {
    GameplaySessionUserInput& input = service->userInput;
    input.Init(service->camera.Camera(), game->Board());
    const auto play = [this](auto command) {
        if (end == End::None) Action(std::make_shared<decltype(command)>(std::move(command)));
        return true;
    };
    const auto isMain = [](const HeldKeys& keys) { return std::ranges::find(keys, Engine::Key::Mouse0) != keys.end(); };
    input.Broker.Tap.Register(
        0, [=](Puzzle::CellPosition cell, const HeldKeys& keys) { return !isMain(keys) || play(TapCommand(cell)); });
    input.Broker.Drag.Register(
        0, [=](Puzzle::CellPosition cell, const HeldKeys& keys) { return !isMain(keys) || play(DragCommand(cell)); });
    input.Broker.Swipe.Register(0, [=](Puzzle::CellPosition from, Puzzle::CellPosition to, Base::Vector2 offset,
                                       const HeldKeys&) { return play(SwipeCommand(from, to, {offset.x, offset.y})); });
    input.Broker.KeyPressed.Register(0, [this](const HeldKeys& keys) {
        if (std::ranges::find(keys, Engine::Key::Escape) != keys.end())
            ui->ShowQuitByEscape(Objectives().ObjectivesToWin(), [this] { Quit(); }, {});
        return true;
    });
}

void Match3GameSession::Update() {
    if (!ui) return;
    ui->Update();
    const bool isOver = end == End::Won || end == End::Lost;
    if (!isOver || !game->Board().GetComponent<IStabilityBoardComponent>()->IsStable()) return;
    untilEndIsTold -= Engine::App().clock.Delta();
    if (untilEndIsTold <= 0) std::exchange(end, End::Told) == End::Won ? CompleteLevel() : RestartLevelPanel();
}

void Match3GameSession::CompleteLevel() {
    IBrixMetaGame& host = service->host.metaGame;
    service->host.feedback.Play("WinJingle");
    host.Notify(LevelWinEvent());
    const LevelCompletionReward reward = host.GetCurrentLevelCompletionReward(0);
    host.AwardCurrentLevelCompletionReward(0, 0); // from now on the next level is the current one
    ui->ShowVictory(reward.Money, reward.Energy, [this] { Leave(); }, {});
}

void Match3GameSession::RestartLevelPanel() {
    IBrixMetaGame& host = service->host.metaGame;
    service->host.feedback.Play("LoseJingle");
    host.Notify(LevelLoseEvent());
    reports->FailLevel(false);
    host.CheckRestartExtraSteps([this] {
        const auto again = [this] {
            service->host.metaGame.Notify(LevelRestartEvent());
            controller->LaunchGame(data);
        };
        ui->ShowRestartPanel(again, [this] { Leave(); });
    });
}

/// A level that is won can no longer be given up, and one that is lost counts also for those who don't wait to see it.
void Match3GameSession::Quit() {
    if (end == End::Won) return; // the victory is about to be shown
    if (end != End::Told) {
        service->host.metaGame.Notify(LevelLoseEvent());
        reports->FailLevel(true);
    }
    Leave();
}

void Match3GameSession::Leave() const { controller->LaunchTransitionOutSession(data); }

} // namespace Puzzle::Match3
