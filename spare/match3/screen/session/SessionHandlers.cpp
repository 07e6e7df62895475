/*
 * Implements the jobs of a level session as handlers that find each other by type. In OnInit()
 * they load the level and its rules, create the game from both, and then set up what reads its
 * board. In the first frame they connect input and views and send the opening commands, and the
 * game itself starts in the late update of that frame. Switching levels goes through
 * ControllerSessionHandler, which ends the session and asks Match3Api for a new one.
 */
#include "spare/match3/screen/session/SessionHandlers.h"

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "match3/rules/events/Announcements.h"
#include "match3/rules/events/WinStreak.h"
#include "match3/screen/session/Match3Service.h"
#include "match3/screen/session/SessionParts.h"
#include "match3/screen/touch/GameplaySessionUserInput.h"
#include "match3/screen/windows/TooltipsController.h"
#include "match3/session/BrixMetaGame.h"
#include "match3/session/Session.h"
#include "match3/view/board/CameraPipeline.h"
#include "match3/view/board/GameView.h"
#include "match3/view/board/MainCamera.h"
#include "match3/view/feedback/LevelFeedback.h"
#include "puzzle/data/LevelData.h"

#include <algorithm>
#include <stdexcept>

namespace Puzzle::Match3 {

// The fold over the comma operator runs from left to right, so the handlers are added in the order
// in which they are listed.
template <class... Parts>
static void Add(Session::Handlers& handlers) {
    (handlers.push_back(std::make_unique<Parts>()), ...);
}

// The order matters, because each OnInit() uses results of earlier ones: the rules need the level
// data, the game needs both, and the camera and the reports need the game.
static Session::Handlers FirstHandlers(bool isCheat) {
    Session::Handlers handlers;
    Add<LevelLoadSessionHandler, GameRulesSessionHandler>(handlers);
    handlers.push_back(std::make_unique<GameConstructSessionHandler>(isCheat));
    Add<CameraSessionHandler, UpdateMetaGameSessionHandler>(handlers);
    handlers.push_back(std::make_unique<NotificationsServiceHandler>(!isCheat));
    return handlers;
}

Session::Handlers GameSession::BuildHandlers() const {
    Handlers handlers = FirstHandlers(false);
    // ViewContextSessionHandler must come before GameViewServiceHandler. Both work in
    // OnGameStart(), and the second passes on the view context that the first has prepared.
    Add<SFXSessionHandler, InputSessionHandler, ViewContextSessionHandler, GameUISessionHandler, GameViewServiceHandler,
        ControllerSessionHandler>(handlers);
    return handlers;
}

// Without the other handlers there are no views, input or windows, and nothing here calls Start()
// of the game.
Session::Handlers CheatGameSession::BuildHandlers() const { return FirstHandlers(true); }

// --- the game

void LevelLoadSessionHandler::OnInit() {
    const Level* level = FindLevel(Params().LevelUid);
    LevelData = level ? level->Data() : nullptr;
    // Later handlers use LevelData without a check. The exception leaves Session::Init(), and
    // Match3Api::StartGame() then disposes of the session and passes the exception on.
    if (!LevelData) throw std::invalid_argument("Level not found");
}

// Asks the chains one after another and returns the first hit. A chain that returns null, for
// whatever reason, just passes the search on to the next one.
const Level* LevelLoadSessionHandler::Find(const std::string& uid,
                                           const Level* (LevelChain::*search)(std::string_view)) const {
    for (const auto& chain : Service().host.levels.Chains())
        if (const Level* found = (chain.get()->*search)(uid)) return found;
    return nullptr;
}

void GameRulesSessionHandler::OnInit() {
    GameRules = Service().host.features.GetRules(GetHandler<LevelLoadSessionHandler>()->LevelData->GameData.get());
}

void GameConstructSessionHandler::OnInit() {
    // Before this line there is no game, and the functions of this handler that use it don't check
    // for that.
    game.emplace(GetHandler<GameRulesSessionHandler>()->GameRules, GetHandler<LevelLoadSessionHandler>()->LevelData,
                 GameOptions{.IsCheatMode = isCheat});
}

static const Board& BoardOf(const Session& session) {
    return session.GetHandler<GameConstructSessionHandler>()->GameObserver().Board();
}

void CameraSessionHandler::OnInit() {
    const IBrixMetaGame& host = Service().host.metaGame;
    // Without a pipeline only its setup is skipped; the background is shown all the same.
    if (auto* pipeline = Service().camera.CameraPipeline())
        pipeline->Setup(host.PerformanceDevice(), GetCustomCameraSettings(BoardOf(Session())));
    Service().ShowBackground();
}

void UpdateMetaGameSessionHandler::OnInit() {
    // The callback uses the game of this session, so Dispose() drops the connection.
    refresh = Service().host.metaGame.NeedRefresh.Subscribe([this] {
        GetHandler<GameConstructSessionHandler>()->Send(
            MakeMetaGameDataCommand(Service().host.metaGame, BoardOf(Session())));
    });
}

void NotificationsServiceHandler::OnInit() {
    Reports.emplace(Service().host.metaGame, GetHandler<GameConstructSessionHandler>()->GameObserver(),
                    LevelReports::Parts{.Course = false, .Player = hasPlayer});
}

// --- input, views and sounds

void SFXSessionHandler::Dispose() { Service().host.feedback.End(); }

void InputSessionHandler::OnGameStart() {
    GameplaySessionUserInput& input = Service().userInput;
    input.Init(Service().camera.Camera(), BoardOf(Session()));
    ForwardMoves(Service(), [this](std::shared_ptr<const ICommand> command) {
        GetHandler<GameConstructSessionHandler>()->Action(std::move(command));
    });
    // The result is true for all keys, not only for Escape. Quit() is called on whichever UI
    // handler the session has, and there must be one.
    input.Broker.KeyPressed.Register(0, [this](const HeldKeys& keys) {
        if (std::ranges::find(keys, Engine::Key::Escape) != keys.end()) GetHandler<IGameUISSessionHandler>()->Quit();
        return true;
    });
}

void InputSessionHandler::Dispose() { Service().userInput.Release(); }

void ViewContextSessionHandler::OnGameStart() {
    Service().PrepareView(*GetHandler<GameConstructSessionHandler>(), GetHandler<LevelLoadSessionHandler>()->LevelData);
    // IGameUISSessionHandler isn't derived from Match3SessionHandler. The lookup still works,
    // because dynamic_cast can cross to another base of the same object.
    Service().viewContext.AddCustomObject<IMatch3GameUI>(GetHandler<IGameUISSessionHandler>()->GameUI());
}

void GameViewServiceHandler::OnGameStart() {
    auto& game = *GetHandler<GameConstructSessionHandler>();
    Service().gameView.Init(game.GameObserver(), Service().viewContext);
    Service().gameView.FinishInit();
    const IBrixMetaGame& host = Service().host.metaGame;
    // These commands reach the game before its Start(), which waits for OnLateUpdate(). The
    // OnAfterGameStart() and OnUpdate() calls of this frame come in between, so the UI is set up
    // by then as well.
    game.Send(WinStreakCommand(host.GetWinStreakLevel(), host.GetWinStreakBoosters()));
    game.Send(PvpEventInitCommand(host.IsPvpEvent()));
    game.Send(PersonalRewardInitCommand(host.GetAdditionalMovesOnStart(), host.GetReducedMovesOnStart()));
    isStartPending = true;
}

void GameViewServiceHandler::OnLateUpdate() {
    // Clears the flag while reading it, so the game is started only once.
    if (std::exchange(isStartPending, false)) GetHandler<GameConstructSessionHandler>()->Start();
}

void GameViewServiceHandler::Dispose() { Service().ClearView(); }

// --- panels and windows

void GameUISessionHandler::OnInit() {
    Match3Service& service = Service();
    ui.emplace(
        BoardOf(Session()), [this]() -> IGameController& { return *GetHandler<GameConstructSessionHandler>(); },
        service.windowFactory, service.iconFactory, service.host.metaGame,
        service.gameView.Object().GetOrAdd<TooltipsController>());
    FollowSwitches(*ui, service.host.feedback, events);
    // This ends the session from within one of its own callbacks. The object stays alive until the
    // next Match3Api::Update().
    events += ui->PlayNextLevel.Subscribe([this] { GetHandler<ControllerSessionHandler>()->StartNextSession(); });
}

void GameUISessionHandler::OnAfterGameStart() {
    // Levels that are started by Play() skip the preview, because it leaves out the second
    // argument of StartGame(), which is true by default.
    if (Params().SkipGoalsPreview)
        ui->StartGamePlay();
    else
        ui->ShowGoalsPreview(Service().viewContext, *BoardOf(Session()).GetComponent<ILevelObjectivesBoardComponent>());
    // Objectives() is called inside the callback, so the window gets the goals as they are when it
    // opens, not as they were at the start.
    ui->CreateSettingsPanel([this] { ui->ShowQuitWindow(Objectives(), [this] { RestartLevelPanel(); }, {}); });
}

void GameUISessionHandler::Quit() {
    ui->ShowQuitByEscape(Objectives(), [this] { RestartLevelPanel(); }, {});
}

IMatch3GameUI::Objectives GameUISessionHandler::Objectives() {
    return BoardOf(Session()).GetComponent<ILevelObjectivesBoardComponent>()->ObjectivesToWin();
}

void GameUISessionHandler::RestartLevelPanel() {
    const auto* controller = GetHandler<ControllerSessionHandler>();
    IBrixMetaGame& host = Service().host.metaGame;
    // The loss is reported before the player chooses anything, so it counts even if the level is
    // then restarted.
    host.Notify(LevelLoseEvent());
    GetHandler<NotificationsServiceHandler>()->Reports->FailLevel(true);
    if (BoardOf(Session()).GetComponent<ILevelObjectivesBoardComponent>()->BonusLevelObjective())
        return controller->StopSession(); // a bonus level can't be repeated
    // Captures the controller as a plain pointer. It belongs to this session, so the callback must
    // not run after the session is destroyed.
    const auto restart = [&host, controller] {
        host.Notify(LevelRestartEvent());
        controller->StartRestartSession();
    };
    ui->ShowRestartPanel(restart, [controller] { controller->StopSession(); });
}

void GameUISessionHandler::Dispose() {
    events.Clear();
    // There is no UI if the session ended before OnInit() of this handler.
    if (ui) ui->Destroy();
    Service().host.feedback.SetMusicDamped(false); // in case a window has damped it
}

// --- switching levels

bool ControllerSessionHandler::Play(const Level* level) const {
    const std::string uid = level ? level->Uid() : "";
    Match3Api& api = Api();
    // Raises SessionFinished before the next level starts, even for a restart. The uid and the API
    // were fetched before, so the lines below no longer need the level or this handler.
    api.StopCurrentSession();
    if (uid.empty()) return false;
    api.StartGame(uid);
    return true;
}

bool ControllerSessionHandler::StartNextSession() const {
    return Play(GetHandler<LevelLoadSessionHandler>()->FindNextLevel(Params().LevelUid));
}

void ControllerSessionHandler::StartPrevSession() const {
    Play(GetHandler<LevelLoadSessionHandler>()->FindPrevLevel(Params().LevelUid));
}

void ControllerSessionHandler::StartRestartSession() const {
    Play(GetHandler<LevelLoadSessionHandler>()->FindLevel(Params().LevelUid));
}

// Each session waits once and then moves on. After the last level StartNextSession() finds none,
// which ends the run. The session must also contain a ControllerSessionHandler.
void TestRunAllLevelsByTimeSessionHandler::OnInit() {
    nextLevelTimer.Start([this]() -> Engine::Routine {
        co_await Engine::Seconds(delay);
        GetHandler<ControllerSessionHandler>()->StartNextSession();
    });
}

} // namespace Puzzle::Match3
