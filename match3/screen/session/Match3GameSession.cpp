#include "match3/screen/session/Match3GameSession.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/motion/Tween.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "match3/rules/boosters/InGameBoosters.h"
#include "match3/rules/boosters/MetaGameComponent.h"
#include "match3/rules/finish/LevelFinishSequence.h"
#include "match3/rules/guide/Guide.h"
#include "match3/rules/matching/MoveHint.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/LevelSettings.h"
#include "match3/rules/playing/GameCommands.h"
#include "match3/rules/playing/GameState.h"
#include "match3/rules/playing/PreGame.h"
#include "match3/screen/goals/GoalsView.h"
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

/// Nobody has a say in what has happened already.
class Past final : public IGameController {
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
    Engine::App().The<SimulationLog>();
    if (isCheat) service->objectPool.ResetStatistics();
    const bool isRunning = Args().customGame != nullptr;
    const auto catchUp = std::exchange(Args().catchUp, nullptr);
    TakeGame();
    if (catchUp) {
        passesOn = std::make_unique<Past>();
        ShowBoard();
        catchUp(*game);
        passesOn = nullptr;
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

/// The one that is under way already, or a new one of this level.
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

/// Developers get to see what it is told, and the rest of the game learns how it goes.
void Match3GameSession::FollowGame() {
    if (service->host.tools && Args().replayRepository)
        passesOn = service->host.tools->ControllerOf(*game, data->LevelUid(), *Args().replayRepository);
    reports.emplace(service->host.metaGame, *game);
    const auto& state = *game->Board().GetComponent<IGameStateBoardComponent>();
    events += state.Win.Subscribe([this](auto) { end = End::Won; });
    events += state.Lose.Subscribe([this](auto) { end = End::Lost; });
    events += Engine::App().Paused.Subscribe([this] { reports->Pause(true); });
    events += Engine::App().Resumed.Subscribe([this] { reports->Pause(false); });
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
    SetMetaGameDataCommand means = MeansOf(service->host.metaGame, game->Board());
    means.CurrentLevelReward.Money += pay.OfBanks();
    Send(std::move(means));
}

/// The rules say what is to be shown when the level ends, and hear what the player does.
void Match3GameSession::FollowFinish() {
    const auto& finish = *game->Board().GetComponent<ILevelFinishSequenceBoardComponent>();
    events += finish.ShowCompletePanel.Subscribe([this] {
        service->host.feedback.Play("WinJingle");
        const auto goOn = [this] {
            if (!isFinished) Send(LevelFinishSequenceContinueSequenceCommand()); // else he has skipped it
        };
        const auto showReward = [this] {
            if (auto* goals = service->gameView.Board().GetBoardComponent<GoalsView>()) goals->RevealReward();
        };
        ui->ShowComplete(goOn, showReward, {});
        ui->ShowSkipButton([this] { Send(LevelFinishSequenceSkipCommand()); });
    });
    events += finish.RewardPredicted.Subscribe([this](const RewardData& expected) {
        // All of it, with the banks: the game may be closed while the board celebrates.
        service->host.metaGame.PredictCurrentLevelCompletionReward(Difficulty(), pay.Expected(expected.BonusMoney));
    });
    events += finish.SequenceFinished.Subscribe([this] {
        constexpr double Pause = 0.1;
        isFinished = true;
        completesAt = Engine::App().clock.Now() + Pause;
    });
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
    if (!host.BuyCurrentAdditionalStepsLot()) return OfferMoves(); // nothing is lost yet
    using Update = UpdateLoseObjectiveCommand;
    Send(Update(Update::UpdateTypes::Add, lot.StepsNumber, Update::Reason::Buy));
    Send(LevelFinishSequenceContinueLevelCommand());
    Engine::CallAfter(Dodi::LingeringDark::UntilLight, *this, [this, boosters = lot.Boosters] {
        for (auto& [bonus, count] : boosters)
            for (int i = 0; i < count; ++i) Send(InGameBonusCommand(bonus));
    });
    reports->AddPurchasedMoves(lot.StepsNumber);
    UpdateMetaGame();
    end = End::None;
}

void Match3GameSession::SetupUI() {
    const Match3Host& host = service->host;
    auto& tooltips = Object().Add<TooltipsController>();
    ui.emplace(
        game->Board(), [this]() -> IGameController& { return *this; }, service->windowFactory, service->iconFactory,
        host.metaGame, tooltips);
    game->Board().GetComponent<IMoveHintBoardComponent>()->BlockHints( // nobody would see one
        std::make_shared<PredicateLock>(lifetime.Guard([this] { return ui && ui->IsWindowOpen(); })));
    events += ui->OutOfMoveShowed.Subscribe([this] { reports->ShowOutOfMoves(); });
    FollowSwitches(*ui, host.feedback, events);
    events += ui->PlayNextLevel.Subscribe([this] {
        controller->LaunchNextLevelSession(ConstructSessionData(service->host.metaGame.CurrentLevelData().LevelUid));
    });
}

void Match3GameSession::ShowStart(bool isRunning) {
    ui->GetGoalsPanel(); // makes room for the bank, like all panels
    if (!Args().trialEnded)
        ui->CreateSettingsPanel(
            [this] { ui->ShowQuitWindow(Objectives().ObjectivesToWin(), [this] { GiveUp(); }, {}); });

    if (isRunning) return;
    if (Args().skipGoalsPreview)
        ui->StartGamePlay();
    else
        ui->ShowGoalsPreview(service->viewContext, Objectives());
}

/// It may have stopped half-way through the start.
void Match3GameSession::StopSession() {
    events.Clear();
    DestroyGameView();
    service->host.feedback.SetMusicDamped(false); // by a window that goes with it
    ui.reset();
    reports.reset();
    service->userInput.Release();
    Object().Destroy();
}

void Match3GameSession::Tick(DeltaTime dTime) {
    if (end == End::Told) return; // what still falls could change it
    passesOn ? passesOn->Tick(dTime) : game->Tick(dTime);
}

void Match3GameSession::Action(std::shared_ptr<const ICommand> command) {
    passesOn ? passesOn->Action(std::move(command)) : game->Action(std::move(command));
}

void Match3GameSession::Stop() {
    end = End::Told;
    passesOn ? passesOn->Stop() : game->Stop();
}

void Match3GameSession::SetupInput() {
    GameplaySessionUserInput& input = service->userInput;
    input.Init(service->camera.Camera(), game->Board());
    ForwardMoves(*service, [this](std::shared_ptr<const ICommand> command) {
        if (end == End::None) Action(std::move(command));
    });
    input.Broker.KeyPressed.Register(0, [this](const HeldKeys& keys) {
        if (std::ranges::find(keys, Engine::Key::Escape) != keys.end()) EscapeClicked();
        return true;
    });
}

void Match3GameSession::EscapeClicked() {
    const IBrixMetaGame& host = service->host.metaGame;
    if (host.AnswersBackButton() || ui->AnswerBackButton()) return;
    const auto* guide = game->Board().GetComponent<IGuideBoardComponent>();
    const bool isGuided = guide && guide->HasActiveTutorialStep();
    if (isGuided || host.CurrentLevelData().LevelNumber == 1) return; // he first does what he is here for
    if (end == End::Told || Args().trialEnded) return;                // the cheats lead back to the editor
    ui->ShowQuitByEscape(Objectives().ObjectivesToWin(), [this] { GiveUp(); }, {});
}

void Match3GameSession::Update() {
    if (!ui) return;
    ui->Update();
    const bool isDue = isFinished && Engine::App().clock.Now() >= completesAt;
    if (isDue && end != End::Told && !ui->IsLocked()) CompleteLevel();
}

int Match3GameSession::AwardVictory() {
    Stop();
    IBrixMetaGame& host = service->host.metaGame;
    host.Notify(LevelWinEvent());
    const auto& finish = *game->Board().GetComponent<ILevelFinishSequenceBoardComponent>();
    const int coins = pay.Final(finish.CalculatedRewardData().BonusMoney, isFinished);
    // From now on, at the latest, the next level is the current one.
    host.AwardCurrentLevelCompletionReward(Difficulty(), coins);
    return coins;
}

void Match3GameSession::CompleteLevel() {
    if (const auto ended = Args().trialEnded) { // another session follows
        Stop();
        service->host.metaGame.Notify(LevelWinEvent());
        return ended(Args(), true);
    }
    const int coins = AwardVictory();
    DestroyGameView(); // the game stands still from now on
    const auto paid = service->host.metaGame.GetCurrentLevelCompletionReward(Difficulty()); // also for bonus levels
    ui->ShowVictory(paid.Money + coins, paid.Energy, [this] { Leave(); }, {});
    ui->Update(); // in this frame: there is nothing else to see any more
}

void Match3GameSession::RestartLevelPanel(bool byMenu) {
    end = End::Told;
    IBrixMetaGame& host = service->host.metaGame;
    host.Notify(LevelLoseEvent());
    reports->FailLevel(byMenu);
    if (const auto ended = Args().trialEnded) return byMenu ? Leave() : ended(Args(), false);
    if (Objectives().BonusLevelObjective()) return Leave(); // it comes only once
    host.CheckRestartExtraSteps([this, self = Engine::Ref(this)] {
        if (!self) return; // the levels have been left meanwhile
        const auto again = [this] {
            service->host.metaGame.Notify(LevelRestartEvent());
            LaunchNextGameSession(data);
        };
        ui->ShowRestartPanel(again, [this] { Leave(); });
    });
}

/// Who has won already, though he has not been told, leaves with that.
void Match3GameSession::GiveUp() { end == End::None || end == End::Lost ? RestartLevelPanel(true) : Quit(); }

/// Who leaves before the end is shown has won or lost all the same.
void Match3GameSession::Quit() {
    if (end == End::Won) {
        if (!Args().trialEnded) AwardVictory();
    } else if (end != End::Told) {
        service->host.metaGame.Notify(LevelLoseEvent());
        reports->FailLevel(true);
    }
    Leave();
}

void Match3GameSession::DestroyGameView() {
    if (ui) ui->DestroyPanels();
    service->ClearView();
    service->host.feedback.End();
}

void Match3GameSession::Leave() {
    reports->SendFinish(); // the host may take a while to go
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

std::shared_ptr<IMatch3SessionData> Match3GameSession::DataOf(const Level* (LevelChain::*find)(std::string_view),
                                                              const std::string& levelUid) const {
    for (auto& chain : service->host.levels.Chains())
        if (const Level* found = (*chain.*find)(levelUid)) return ConstructSessionData(found->Uid());
    Engine::Log::Warning("can't find " + levelUid + " level in repository");
    return data;
}

std::shared_ptr<IMatch3SessionData> Match3GameSession::GetNextLevelSessionData() const {
    return DataOf(&LevelChain::TryGetNextLevel, data->LevelUid());
}

std::shared_ptr<IMatch3SessionData> Match3GameSession::GetPrevLevelSessionData() const {
    return DataOf(&LevelChain::TryGetPrevLevel, data->LevelUid());
}

std::shared_ptr<IMatch3SessionData> Match3GameSession::GetLevelSessionData(const std::string& levelUid) const {
    return DataOf(&LevelChain::TryGetLevelByUid, levelUid);
}

void Match3GameSession::StartNextLevelAfterTime() {
    constexpr float Pause = 0.3f;
    Engine::CallAfter(Pause, *this, [this] { PlayNextLevelSession(); });
}

} // namespace Puzzle::Match3
