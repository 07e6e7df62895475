#include "match3/screen/session/Match3GameSession.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/CopyOf.h"
#include "engine/input/Input.h"
#include "engine/motion/Tween.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/UiMoves.h"
#include "match3/rules/boosters/MetaGameComponent.h"
#include "match3/rules/finish/LevelFinishSequence.h"
#include "match3/rules/guide/Guide.h"
#include "match3/rules/matching/MoveHint.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/LevelSettings.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/rules/playing/GameCommands.h"
#include "match3/rules/playing/GameState.h"
#include "match3/rules/playing/PreGame.h"
#include "match3/screen/session/LevelTools.h"
#include "match3/screen/session/Match3Service.h"
#include "match3/screen/session/SessionParts.h"
#include "match3/screen/touch/GameplaySessionUserInput.h"
#include "match3/screen/windows/TooltipsController.h"
#include "match3/session/BrixMetaGame.h"
#include "match3/session/SimulationLog.h"
#include "match3/view/board/CameraPipeline.h"
#include "match3/view/board/GameView.h"
#include "match3/view/board/MainCamera.h"
#include "match3/view/feedback/LevelFeedback.h"
#include "match3/view/pool/ObjectPool.h"
#include "puzzle/data/LevelData.h"
#include "puzzle/game/Game.h"
#include "puzzle/levels/LevelRepository.h"
#include "widgets/LingeringDark.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

namespace Puzzle::Match3 {

namespace {

/// Ignores all commands. Used while a recorded game is replayed up to the present.
class IgnoringController final : public IGameController {
    void Tick(DeltaTime) override {}
    void Action(std::shared_ptr<const ICommand>) override {}
};

} // namespace

Match3GameSession::Match3GameSession() = default;
Match3GameSession::~Match3GameSession() = default;

const ILevelObjectivesBoardComponent& Match3GameSession::Objectives() const {
    return *game->Board().GetComponent<ILevelObjectivesBoardComponent>();
}

int Match3GameSession::Difficulty() const { return game ? static_cast<int>(DifficultyOf(game->Board())) : 0; }

std::shared_ptr<const LevelData> Match3GameSession::LoadLevelData() const {
    if (Args().customLevelData) return Args().customLevelData;
    const Level* level = service->host.levels.TryFindLevel(Args().levelUid);
    auto levelData = level ? level->Data() : nullptr;
    if (!levelData)
        throw std::invalid_argument(Base::Format("Can't find level with uid={0} in repository", Args().levelUid));
    return levelData;
}

void Match3GameSession::StartSession(IMatch3SessionsController& sessionsController,
                                     std::shared_ptr<IMatch3SessionData> newData) {
    controller = &sessionsController;
    data = std::move(newData);
    Engine::App().The<SimulationLog>(); // from now on, messages of the rules appear in the log
    if (isCheat) service->objectPool.ResetStatistics();
    const bool isRunning = Args().customGame != nullptr;
    const auto catchUp = std::exchange(Args().catchUp, nullptr);
    TakeGame();
    if (catchUp) {
        interceptor = std::make_unique<IgnoringController>();
        ShowBoard();
        catchUp(*game);
        interceptor = nullptr;
    }
    FollowGame();

    if (!isRunning) game->Start();
    Send(LevelFinishSequenceEnableCommand(service->host.metaGame.AllowFinishSequence()));
    UpdateMetaGame();
    events += service->host.metaGame.NeedRefresh.Subscribe([this] { UpdateMetaGame(); });
    if (!isRunning) SendStartConditions(*this, *game, service->host.metaGame, *reports);
    if (!catchUp) ShowBoard();
    SetupInput();
    FollowFinish();
    ShowStart(isRunning);
    if (service->host.tools && isCheat)
        service->host.tools->LevelShown({*this, *game, *service, *controller, data->LevelUid()});
}

/// Takes the running game from the session's args, or creates a new one.
void Match3GameSession::TakeGame() {
    const auto level = LoadLevelData();
    game = std::exchange(Args().customGame, nullptr);
    if (!game) {
        auto rules = Args().customGameRules;
        if (!rules) rules = service->host.features.GetRules(level->GameData.get());
        game = std::make_shared<Puzzle::Game>(std::move(rules), level, GameOptions{.IsCheatMode = isCheat});
    }
    pay.CountBanks(game->Board());
}

/// Connects the game with the developer tools, and reports its events to the host.
void Match3GameSession::FollowGame() {
    if (service->host.tools && Args().replayRepository)
        interceptor = service->host.tools->MakeRecordingController(*game, data->LevelUid(), *Args().replayRepository);
    reports.emplace(service->host.metaGame, *game);
    const auto& state = *game->Board().GetComponent<IGameStateBoardComponent>();
    events += state.Win.Subscribe([this](auto) { outcome = Outcome::Won; });
    events += state.Lose.Subscribe([this](auto) { outcome = Outcome::Lost; });
    for (const Cell& cell : game->Board().AllCells())
        if (const auto* vault = cell.GetFirstObject<IBankCellObject>()) // its coins fall for seconds before the victory
            events += vault->FlyCoinStarted.Subscribe([this](auto) { outcome = Outcome::Won; });
    events += Engine::App().Paused.Subscribe([this] {
        reports->Pause(true);
        if (outcome == Outcome::Won) PayEarly();
    });
    events += Engine::App().Resumed.Subscribe([this] { reports->Pause(false); });
}

/// Pays a victory while the last pieces still fall, since the system may end a paused game. The bonus for remaining
/// moves follows when the celebration begins. Does nothing if the victory is paid already.
void Match3GameSession::PayEarly() {
    if (Args().trialEnded) return; // a trial pays nothing
    service->host.metaGame.PredictCurrentLevelCompletionReward(Difficulty(), pay.BankCoins() + CollectedCoins());
}

/// Returns what the player has collected in a bonus level. The rules add it to the reward only when the board is at
/// rest.
int Match3GameSession::CollectedCoins() const {
    const ILevelObjective* bonusGoal = Objectives().BonusLevelObjective();
    return bonusGoal ? bonusGoal->Progress() : 0;
}

void Match3GameSession::ShowBoard() {
    service->Prewarm(game->Board());
    service->PrepareView(*this, game->OriginData());
    service->viewFactory.SetupPrebuild(game->Rules());
    PrewarmWinStreakBoosters(service->host.metaGame, service->viewFactory);
    if (auto* pipeline = service->camera.CameraPipeline())
        pipeline->Setup(service->host.metaGame.PerformanceDevice(), GetCustomCameraSettings(game->Board()));
    SetupUI();
    ViewContext& context = service->viewContext;
    context.AddCustomObject<IMatch3SessionData>(*data);
    context.AddCustomObject<IMatch3GameUI>(*ui);
    service->gameView.Init(*game, context);
    service->gameView.FinishInit();
}

void Match3GameSession::UpdateMetaGame() {
    SetMetaGameDataCommand command = MakeMetaGameDataCommand(service->host.metaGame, game->Board());
    command.CurrentLevelReward.Money += pay.BankCoins();
    Send(std::move(command));
}

/// Opens the windows that the rules ask for at the end of the level, and tells the rules what the player chooses.
void Match3GameSession::FollowFinish() {
    const auto& finish = *game->Board().GetComponent<ILevelFinishSequenceBoardComponent>();
    events += finish.ShowCompletePanel.Subscribe([this] {
        service->host.feedback.Play("WinJingle");
        const auto continueSequence = [this] {
            // If the celebration is over, the player has skipped it.
            if (!isFinished) Send(LevelFinishSequenceContinueSequenceCommand());
        };
        ui->ShowComplete(continueSequence, [this] { RevealReward(*service); }, {});
        ui->ShowSkipButton([this] { Send(LevelFinishSequenceSkipCommand()); });
    });
    events += finish.RewardPredicted.Subscribe([this](const RewardData& expected) {
        if (Args().trialEnded) return; // a trial pays nothing
        // Includes the coins of banks: the player may close the game during the celebration, and must not lose any.
        service->host.metaGame.PredictCurrentLevelCompletionReward(Difficulty(), pay.PredictCoins(expected.BonusMoney));
    });
    events += finish.SequenceFinished.Subscribe([this] { isFinished = true; });
    events += finish.ShowOutOfMovesPanel.Subscribe([this] {
        service->host.feedback.Play("LoseJingle");
        OfferMoves();
    });
    events += finish.ShowLoseWithoutContinuePanel.Subscribe([this] {
        service->host.feedback.Play("LoseJingle");
        ui->ShowLose([this] { RestartLevelPanel(); });
    });
}

void Match3GameSession::OfferMoves() {
    ui->ShowOutOfMovesWindow(
        Objectives().ObjectivesToWin(), [this] { RestartLevelPanel(); }, [this] { PurchaseMoves(); });
}

void Match3GameSession::PurchaseMoves() {
    IBrixMetaGame& host = service->host.metaGame;
    const AdditionalStepsLot lot = host.GetCurrentAdditionalStepsLot();
    if (!host.BuyCurrentAdditionalStepsLot()) return OfferMoves(); // not paid: the offer opens again
    using Update = UpdateLoseObjectiveCommand;
    Send(Update(Update::UpdateTypes::Add, lot.StepsNumber, Update::Reason::Buy));
    Send(LevelFinishSequenceContinueLevelCommand());
    Engine::CallAfter(Dodi::LingeringDark::UntilLight, *this, [this, boosters = lot.Boosters] {
        for (auto& [bonus, count] : boosters)
            for (int i = 0; i < count; ++i) Send(InGameBonusCommand(bonus));
    });
    reports->AddPurchasedMoves(lot.StepsNumber);
    UpdateMetaGame();
    outcome = Outcome::None;
}

void Match3GameSession::SetupUI() {
    const Match3Host& host = service->host;
    auto& tooltips = Object().Add<TooltipsController>();
    ui.emplace(
        game->Board(), [this]() -> IGameController& { return *this; }, service->windowFactory, service->iconFactory,
        host.metaGame, tooltips);
    game->Board().GetComponent<IMoveHintBoardComponent>()->BlockHints(
        std::make_shared<PredicateLock>(lifetime.Guard([this] {
            const bool isBoardHidden = ui && ui->IsWindowOpen();
            return isBoardHidden || !service->host.metaGame.IsHintEnabled();
        })));
    events += ui->OutOfMoveShowed.Subscribe([this] { reports->SendOutOfMoves(); });
    FollowSwitches(*ui, host.feedback, events);
    events += ui->PlayNextLevel.Subscribe([this] {
        controller->LaunchNextLevelSession(ConstructSessionData(service->host.metaGame.CurrentLevelData().LevelUid));
    });
}

void Match3GameSession::ShowStart(bool isRunning) {
    ui->GetGoalsPanel(); // the panel must exist: it moves away when the bank opens
    if (!Args().trialEnded)
        ui->CreateSettingsPanel(
            [this] { ui->ShowQuitWindow(Objectives().ObjectivesToWin(), [this] { GiveUp(); }, {}); });

    if (isRunning) return;
    if (Args().skipGoalsPreview)
        ui->StartGamePlay();
    else
        ui->ShowGoalsPreview(service->viewContext, Objectives());
}

/// Must also work if StartSession() has failed half-way.
void Match3GameSession::StopSession() {
    events.Clear();
    DestroyGameView();
    // A window that is destroyed with the session may have lowered the music.
    service->host.feedback.SetMusicDamped(false);
    ui.reset();
    reports.reset();
    service->userInput.Release();
    Object().Destroy();
}

void Match3GameSession::Tick(DeltaTime dTime) {
    if (outcome == Outcome::Reported) return; // the result is reported, and falling pieces must not change it
    if (interceptor)
        interceptor->Tick(dTime);
    else
        game->Tick(dTime);
}

void Match3GameSession::Action(std::shared_ptr<const ICommand> command) {
    if (interceptor)
        interceptor->Action(std::move(command));
    else
        game->Action(std::move(command));
}

void Match3GameSession::Stop() {
    outcome = Outcome::Reported;
    if (interceptor)
        interceptor->Stop();
    else
        game->Stop();
}

void Match3GameSession::SetupInput() {
    GameplaySessionUserInput& input = service->userInput;
    input.Init(service->camera.Camera(), game->Board());
    ForwardMoves(*service, [this](std::shared_ptr<const ICommand> command) {
        if (outcome == Outcome::None) Action(std::move(command));
    });
    input.Broker.KeyPressed.Register(0, [this](const HeldKeys&) {
        if (Engine::App().input.WentDown(Engine::Key::Escape)) EscapeClicked();
        return true;
    });
}

void Match3GameSession::EscapeClicked() {
    const IBrixMetaGame& host = service->host.metaGame;
    if (host.HandlesBackButton() || ui->HandleBackButton()) return;
    const auto* guide = game->Board().GetComponent<IGuideBoardComponent>();
    const bool isGuided = guide && guide->HasActiveTutorialStep();
    // During a tutorial and in the first level, the back button does not leave.
    if (isGuided || host.CurrentLevelData().LevelNumber == 1) return;
    if (outcome == Outcome::Reported || Args().trialEnded) return; // developers leave a trial by the panel of cheats
    ui->ShowQuitByEscape(Objectives().ObjectivesToWin(), [this] { GiveUp(); }, {});
}

void Match3GameSession::Update() {
    if (!ui) return;
    ui->Update();
    if (!isFinished || outcome == Outcome::Reported || ui->IsLocked()) return;
    if (!completesAt) DimBoard();
    if (Engine::App().clock.Now() >= *completesAt) CompleteLevel();
}

/// The board disappears in a single frame before the next window opens. The dimming of that window continues this one.
void Match3GameSession::DimBoard() {
    constexpr float Duration = 0.1f; // seconds
    completesAt = Engine::App().clock.Now() + Duration;
    if (Args().trialEnded) return; // the board stays
    dimming = &Engine::CopyOf<Engine::CanvasGroup>("match3/BoardDimming", &service->camera.CanvasUI()->Object());
    dimming->SetAlpha(0);
    Engine::FadeTo(*dimming, 1, Duration).TieTo(dimming->Object());
}

int Match3GameSession::AwardVictory() {
    Stop();
    IBrixMetaGame& host = service->host.metaGame;
    host.Notify(LevelWinEvent());
    const auto& finish = *game->Board().GetComponent<ILevelFinishSequenceBoardComponent>();
    const int bonus = std::max(finish.CalculatedRewardData().BonusMoney, CollectedCoins());
    const int coins = pay.FinalCoins(bonus, isFinished);
    // After this call at the latest, the host's current level is the next one.
    host.AwardCurrentLevelCompletionReward(Difficulty(), coins);
    return coins;
}

void Match3GameSession::CompleteLevel() {
    if (const auto onTrialEnded = Args().trialEnded) { // a developer tries out a level in the editor
        Stop();
        service->host.metaGame.Notify(LevelWinEvent());
        return onTrialEnded(Args(), true);
    }
    const int coins = AwardVictory();
    DestroyGameView(); // the game is not updated any more
    // The reward depends on the type of the level, such as a bonus level.
    const auto paid = service->host.metaGame.GetCurrentLevelCompletionReward(Difficulty());
    ui->ShowVictory(paid.Money + coins, paid.Energy, [this] { Leave(); }, {});
    ui->Update(); // opens the window in this frame, since the board is gone
}

void Match3GameSession::RestartLevelPanel(bool byMenu) {
    outcome = Outcome::Reported;
    IBrixMetaGame& host = service->host.metaGame;
    host.Notify(LevelLoseEvent());
    reports->FailLevel(byMenu);
    if (const auto onTrialEnded = Args().trialEnded) return byMenu ? Leave() : onTrialEnded(Args(), false);
    if (Objectives().BonusLevelObjective() || !host.MayPlayOn()) return Leave(); // a bonus level can't be repeated
    host.CheckRestartExtraSteps([this, self = Engine::Ref(this)] {
        if (!self) return; // the player has left the levels meanwhile
        const auto restart = [this] {
            service->host.metaGame.Notify(LevelRestartEvent());
            LaunchNextGameSession(data);
        };
        ui->ShowRestartPanel(restart, [this] { Leave(); });
    });
}

/// Called when the player leaves by the menu. If the level is won but the victory window is not open yet, they leave as
/// the winner.
void Match3GameSession::GiveUp() {
    if (outcome == Outcome::None || outcome == Outcome::Lost)
        RestartLevelPanel(true);
    else
        Quit();
}

/// If the level has already been decided, the result counts although the player has not seen it.
void Match3GameSession::Quit() {
    if (outcome == Outcome::Won) {
        if (!Args().trialEnded) AwardVictory();
    } else if (outcome != Outcome::Reported) {
        service->host.metaGame.Notify(LevelLoseEvent());
        reports->FailLevel(true);
    }
    Leave();
}

void Match3GameSession::DestroyGameView() {
    if (ui) ui->DestroyPanels();
    if (dimming) dimming->Object().Destroy();
    service->ClearView();
    service->host.feedback.End();
}

void Match3GameSession::Leave() {
    reports->SendFinish(); // before the host's transition, which takes a while
    DestroyGameView();
    controller->LaunchTransitionOutSession(data);
}

// --- other levels

void Match3GameSession::Describe(Base::Fields& f) {
    f.Action<&Match3GameSession::PlayNextLevelSession>("PlayNextLevelSession", this);
    f.Action<&Match3GameSession::RestartSession>("RestartSession", this);
    f.Action<&Match3GameSession::SendStartLevelEvent>("SendStartLevelEvent", this);
    f.Action<&Match3GameSession::StartNextLevelAfterTime>("StartNextLevelAfterTime", this);
}

std::shared_ptr<IMatch3SessionData> Match3GameSession::ConstructSessionData(const std::string& levelUid) const {
    if (!service->host.levels.TryFindLevel(levelUid))
        throw std::invalid_argument("Cant create session data for level " + levelUid);
    return Match3::ConstructSessionData(levelUid, isCheat);
}

std::shared_ptr<IMatch3SessionData>
Match3GameSession::FindSessionData(const Level* (LevelChain::*find)(std::string_view),
                                   const std::string& levelUid) const {
    for (auto& chain : service->host.levels.Chains())
        if (const Level* found = (*chain.*find)(levelUid)) return ConstructSessionData(found->Uid());
    Engine::Log::Warning("can't find " + levelUid + " level in repository");
    return data;
}

std::shared_ptr<IMatch3SessionData> Match3GameSession::GetNextLevelSessionData() const {
    return FindSessionData(&LevelChain::TryGetNextLevel, data->LevelUid());
}

std::shared_ptr<IMatch3SessionData> Match3GameSession::GetPrevLevelSessionData() const {
    return FindSessionData(&LevelChain::TryGetPrevLevel, data->LevelUid());
}

std::shared_ptr<IMatch3SessionData> Match3GameSession::GetLevelSessionData(const std::string& levelUid) const {
    return FindSessionData(&LevelChain::TryGetLevelByUid, levelUid);
}

void Match3GameSession::StartNextLevelAfterTime() {
    constexpr float Pause = 0.3f;
    Engine::CallAfter(Pause, *this, [this] { PlayNextLevelSession(); });
}

} // namespace Puzzle::Match3
