/*
 * Shows a replay on the board, with controls for moving through it. StartSession() makes a game
 * from the recorded rules, level and seed, connects the views and a ReplayPlayer to it, and notes
 * in `stabilityMarkers` after how many steps the board came to rest. Going forward plays more
 * steps. Going back launches a new session that replays from the start, since steps can't be
 * undone. Play() leaves the replay for a game that the developer plays, beginning with a level or
 * with the recorded steps up to some point.
 */
#include "match3/tools/ReplaySession.h"

#include "engine/scene/SceneObject.h"
#include "engine/text/Text.h"
#include "engine/ui/RectTransform.h"
#include "match3/rules/finish/LevelFinishSequence.h"
#include "match3/rules/mechanisms/BasketballField.h"
#include "match3/rules/movement/Stability.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/LevelSettings.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/rules/playing/GameState.h"
#include "match3/screen/session/Match3Service.h"
#include "match3/screen/session/SessionParts.h"
#include "match3/screen/windows/WindowControls.h"
#include "match3/screen/windows/WindowFactories.h"
#include "match3/session/BrixMetaGame.h"
#include "match3/tools/DeveloperTools.h"
#include "match3/tools/ReplayList.h"
#include "match3/view/board/CameraPipeline.h"
#include "match3/view/board/GameView.h"
#include "match3/view/board/MainCamera.h"
#include "match3/view/feedback/LevelFeedback.h"
#include "puzzle/data/LevelData.h"
#include "puzzle/game/GameRules.h"

#include <algorithm>
#include <stdexcept>

namespace Puzzle::Match3 {

namespace {

/// Returns a level that begins with the current state of the game: with the goals that are left, and the moves that are
/// left.
std::shared_ptr<LevelData> LevelFrom(const Puzzle::Game& game) {
    auto level = game.SaveData(false, true);
    const auto keepRemaining = [](auto& records, auto objectives) {
        // Records and objectives are matched by index, so the null records have to go before the
        // loop. For a goal of 30 pieces of which 12 are left, NumberToCollect becomes 12. Records
        // of other types stay as SaveData() returned them.
        std::erase(records, nullptr);
        for (std::size_t i = 0; i < records.size(); ++i)
            if (auto* goal = dynamic_cast<CollectNCellObjectsObjectiveData*>(records[i].get()))
                goal->NumberToCollect = objectives[i]->Progress();
    };
    const auto& objectives = *game.Board().GetComponent<ILevelObjectivesBoardComponent>();
    for (auto& component : level->GameData->BoardData->BoardComponents)
        if (auto* goals = dynamic_cast<LevelObjectivesBoardComponentData*>(component.get())) {
            keepRemaining(goals->ObjectivesToWin, objectives.ObjectivesToWin());
            keepRemaining(goals->ObjectivesToLose, objectives.ObjectivesToLose());
        }
    return level;
}

bool HasBasketballField(const Board& board) {
    return std::ranges::any_of(board.AllCells(), [](const Cell& cell) {
        return cell.GetFirstObject<IBasketballFieldCellObject>() != nullptr;
    });
}

} // namespace

std::shared_ptr<IMatch3SessionData> ConstructReplayData(std::shared_ptr<const Replays::ReplayData> replay,
                                                        Replays::ReplayRepository& repository, int firstSteps) {
    // Reads the level id before the next line moves `replay` away. ReplayMeta must not be null.
    // The repository is kept as a plain pointer and has to outlive the session.
    auto data = std::make_shared<Match3SessionData<Match3ReplaySessionArgs>>(replay->ReplayMeta->OriginalLevelId, true);
    data->SessionArgs().replayData = std::move(replay);
    data->SessionArgs().replayRepository = &repository;
    data->SessionArgs().firstSteps = firstSteps;
    return data;
}

void Match3ReplaySession::StartSession(IMatch3SessionsController& sessionsController,
                                       std::shared_ptr<IMatch3SessionData> data) {
    controller = &sessionsController;
    const auto& args = dynamic_cast<Match3ReplaySessionArgs&>(data->SessionArgs());
    replay = args.replayData;
    repository = args.replayRepository;
    if (!replay || !replay->CanBePlayed()) throw std::invalid_argument("This replay cannot be read");
    // The rules come first, because MakeGame() uses them. The player then refers to the game, so
    // the game must not be replaced while the player exists.
    rules = Replays::RulesOf(*replay);
    game = MakeGame();
    player.emplace(replay->ReplayHistory, *game);
    const auto& boardStability = *game->Board().GetComponent<IStabilityBoardComponent>();
    // Subscribed before any step is played, so the markers also cover the first steps of a session
    // that starts further on. The player counts a step before invoking it: if the 42nd step brings
    // the board to rest, the marker is 42, meaning "after 42 steps". The position only grows
    // within a session, so the markers are in ascending order, as LastStableStep() needs.
    gameEvents += boardStability.BoardStabilityChanged.Subscribe([this](bool isStable) {
        if (isStable) stabilityMarkers.push_back(player->TickId());
    });

    if (auto* pipeline = service->camera.CameraPipeline()) {
        auto cameras = GetCustomCameraSettings(game->Board());
        cameras["MapMask"] = HasBasketballField(game->Board());
        pipeline->Setup(service->host.metaGame.PerformanceDevice(), cameras);
    }
    service->PrepareView(*player, replay->LevelData);
    service->gameView.Init(*game, service->viewContext);
    service->gameView.FinishInit();
    player->ApplyNSteps(args.firstSteps); // after the views are connected, so that they follow these steps
    // Subscribed after the first steps, so that jumping to a point behind the victory doesn't open
    // the window again.
    gameEvents += game->Board().GetComponent<ILevelFinishSequenceBoardComponent>()->ShowCompletePanel.Subscribe(
        [this] { ShowComplete(); });
    ShowControls();
}

std::unique_ptr<Puzzle::Game> Match3ReplaySession::MakeGame(bool isCheat) const {
    // The same rules, level and seed give a game on which the recorded steps have the same effect
    // as before. Each call makes a new game in which no step has been played.
    return std::make_unique<Puzzle::Game>(
        rules, replay->LevelData, GameOptions{.IsCheatMode = isCheat, .RandomSeed = replay->ReplayHistory->Seed});
}

/// Shows the victory announcement. The replay goes on, whether the window is closed or not.
void Match3ReplaySession::ShowComplete() {
    IUIWindowFactory& windows = service->windowFactory;
    completeWindow = windows.Construct<ICompleteWindowControl>();
    if (!completeWindow) return;
    completeWindow->Setup({}, [this] { RevealReward(*service); }, {});
    completeWindow->SetLevelType(TypeOf(game->Board()));
    completeWindow->Show();
}

void Match3ReplaySession::StopSession() {
    // Disconnected first, so that the game can't add markers or open the victory window while the
    // session is being taken down.
    gameEvents.Clear();
    if (completeWindow) completeWindow->Destroy();
    controls.reset();
    service->host.feedback.End();
    service->ClearView();
    Object().Destroy();
}

bool Match3ReplaySession::IsStable() const {
    return game->Board().GetComponent<IStabilityBoardComponent>()->IsStable();
}

void Match3ReplaySession::GoTo(int step) {
    player->IsPlaying = false;
    // From step 250, GoTo(350) plays 100 more steps here, while GoTo(150) launches a session that
    // plays the first 150 at once. Negative steps count as 0, and ApplyNSteps() stops at the end
    // of the recording. The replay is paused in either case.
    if (step >= player->TickId())
        player->ApplyNSteps(step - player->TickId());
    else
        controller->LaunchSession<Match3ReplaySession>(*service,
                                                       ConstructReplayData(replay, *repository, std::max(step, 0)));
}

void Match3ReplaySession::ForwardToStable() {
    player->IsPlaying = false;
    // At the end, ApplyNSteps() does nothing more, so without this check the loops below would
    // never finish. The first loop leaves the present state of rest, if there is one; the second
    // plays until the next one.
    const auto isOver = [this] { return player->TickId() == player->TicksCount(); };
    while (IsStable() && !isOver()) player->ApplyNSteps(1);
    while (!IsStable() && !isOver()) player->ApplyNSteps(1);
}

int Match3ReplaySession::LastStableStep() const {
    // Finds the last marker before the current step, not at it, so pressing the button repeatedly
    // keeps going back. With markers 12, 40 and 75, step 75 gives 40, step 50 also gives 40, and
    // step 12 gives 0, the start.
    const auto next = std::ranges::lower_bound(stabilityMarkers, player->TickId());
    return next == stabilityMarkers.begin() ? 0 : next[-1];
}

void Match3ReplaySession::BackwardToStable() { GoTo(LastStableStep()); }

void Match3ReplaySession::Play(std::shared_ptr<const LevelData> level, int firstSteps) {
    const auto data = std::make_shared<Match3CheatGameSessionData>(replay->ReplayMeta->OriginalLevelId, true);
    data->SessionArgs().customLevelData = std::move(level);
    data->SessionArgs().customGameRules = rules;
    // With steps to catch up on, the new session gets a game made from the recorded level and
    // seed, and a function that plays these steps on it. The function shares the history instead
    // of capturing this session, so it doesn't depend on the session still existing.
    if (firstSteps > 0) {
        data->SessionArgs().customGame = MakeGame(true);
        data->SessionArgs().catchUp = [history = replay->ReplayHistory, firstSteps](Puzzle::Game& newGame) {
            Replays::ReplayPlayer(history, newGame).ApplyNSteps(firstSteps);
        };
    }
    controller->LaunchEditorCheatSession(data);
}

// These are the arguments with which ReplayWriter stores the level that a replay starts from;
// LevelFrom() passes true to get the current state instead.
void Match3ReplaySession::PlayLevel() { Play(game->SaveData(false, false)); }

/// Starts from the last moment at which the board was at rest, since a level can't contain falling pieces. If the
/// result was still open, the recorded game itself goes on, so that pieces fall as they would have fallen.
void Match3ReplaySession::PlayLevelFromHere() {
    // If the board is moving at step 130 and last came to rest after step 120, 120 steps are used.
    // They are played on a separate game, so the one on screen stays where it is.
    const int stableSteps = IsStable() ? player->TickId() : LastStableStep();
    const auto replayed = MakeGame(true);
    Replays::ReplayPlayer(replay->ReplayHistory, *replayed).ApplyNSteps(stableSteps);
    // With 0 steps, for example, not even the recorded start has been invoked, so there is no
    // progress to keep.
    if (!replayed->Board().IsGameplayStarted()) return PlayLevel();
    const auto level = LevelFrom(*replayed);
    if (!replayed->Board().GetComponent<IGameStateBoardComponent>()->IsPlaying()) return Play(level);
    if (auto* tools = dynamic_cast<DeveloperTools*>(service->host.tools)) {
        // The history is copied because it is shared with the replay, which would otherwise lose
        // its later steps. The copy keeps the seed and exactly the steps that Play() catches up
        // on. `stableSteps` is never above the number of steps, so the resize only cuts.
        tools->RecordedSoFar = std::make_shared<Replays::ReplayHistory>(*replay->ReplayHistory);
        tools->RecordedSoFar->Steps.resize(static_cast<std::size_t>(stableSteps));
    }
    Play(level, stableSteps);
}

void Match3ReplaySession::ShowControls() {
    controls.emplace("Replay", Base::Vector2(0, -985), Base::Vector2(1080, 430));
    controls->AddLine(replay->ReplayMeta->Name);
    position = &controls->AddLine("");
    const auto& row = controls->AddRow({{"« rest", [this] { BackwardToStable(); }},
                                        {"« 100", [this] { Backward(); }},
                                        {"Play", [this] { player->IsPlaying = !player->IsPlaying; }},
                                        {"100 »", [this] { Forward(); }},
                                        {"rest »", [this] { ForwardToStable(); }}});
    // Index 2 is the Play button in the row above, and must change if the buttons are reordered.
    // Update() switches its text between Play and Pause.
    playOrPause = row.Children()[2]->GetBelow<Engine::Text>(Engine::Inactive::Too);
    controls->AddRow({{"From the start", [this] { GoTo(0); }},
                      {"Play the level", [this] { PlayLevel(); }},
                      {"Play from here", [this] { PlayLevelFromHere(); }}});
    controls->AddRow(
        {{"Replays…", [this] { OpenReplayList(); }}, {"Close", [this] { controller->StopCurrentSession(); }}});
    controls->Show(true);
    service->viewContext.BoostersPanel = &controls->Area(); // the board leaves room for the controls
}

void Match3ReplaySession::OpenReplayList() {
    controls->Show(false);
    // The list is created once and then reused, so it remembers its chain and selected replay.
    // Closing it brings the controls back; loading a replay starts another session instead.
    Object().GetOrAdd<ReplayList>().Open(*repository, *service, *controller, [this] { controls->Show(true); });
}

void Match3ReplaySession::Update() {
    // Null until ShowControls() has run, and there is no text to update before that.
    if (!position) return;
    position->SetText("Replay tick: " + std::to_string(player->TickId()));
    playOrPause->SetText(player->IsPlaying ? "Pause" : "Play");
}

} // namespace Puzzle::Match3
