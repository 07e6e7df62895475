/*
 * Moves the game between its states, one request at a time. Requests wait in a queue that a single
 * routine, ProcessRequests, works off; for each it runs Switch, whose steps prepare the new state,
 * cover the screen, exchange the features, leave the old state and enter the new one. Exceptions
 * in a step are contained, and a state that can't be entered is replaced by home. Listeners get
 * signals in a fixed order, and isSwitching stays true until nearly the end, longer than the state
 * is Switching.
 */
#include "ui/states/GameStateManager.h"

#include "app/device/MemoryUsage.h"
#include "app/features/FeaturesManager.h"
#include "app/features/Hooks.h"
#include "app/storage/StorageManager.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/scene/Scenes.h"
#include "engine/time/Ask.h"
#include "engine/time/Clock.h"
#include "sdk/metrics/Monitoring.h"
#include "ui/frames/UiManager.h"
#include "ui/states/LoadingTask.h"
#include "ui/transitions/StillPicture.h"
#include "ui/transitions/Transitions.h"

#include <algorithm>
#include <optional>
#include <stdexcept>
#include <utility>

namespace Dodi {

using enum GameState;
using Base::NameOf;
using Engine::Routine;

namespace {

constexpr bool IsCore(GameState state) { return state == Match3 || state == Merge; }
/// Returns false for the states before the home screen appears for the first time.
constexpr bool HasStarted(GameState state) { return state > Switching; }

/// Exceptions of subscribers are only logged, so that the game doesn't stay behind its cover.
template <class... Args>
void RaiseSafely(const Base::Signal<Args...>& signal, Args... args) {
    signal.RaiseGuarded([] { Engine::Log::Exception("a listener to the game's state"); }, args...);
}

/// Step of a switch to another state.
struct Step {
    std::function<Routine(LoadingTask&)> run;
    float weight = 1; // if the switch is a part of a longer task; for a cover all steps count the same
};

/// Runs a routine. Its exceptions end here, even those before its first wait. The result is true if there were none.
Engine::RoutineOf<bool> RunSafely(std::function<Routine()> startRoutine) { co_return co_await startRoutine(); }

} // namespace

GameStateSwitcher& GameStateManager::GetStateSwitcher(GameState of) const {
    if (const auto found = switchers.find(of); found != switchers.end()) return *found->second;
    throw std::invalid_argument("There is no game state switcher for state " + NameOf(of));
}

void GameStateManager::RemoveSwitchers() {
    // The running switch looks up switchers in its steps, so it must end before they go.
    switching.Stop();
    std::exchange(switchers, {}); // their destructors may look for others
}

void GameStateManager::SetState(GameState newState, GameState target) {
    state = newState;
    // Set before the signal, so that listeners can already read the target. It is None again once
    // the switch has reached its state.
    toState = target;
    RaiseSafely(GameStateChanged, state);
}

// A missing UI manager counts as uncovered, and a state without a switcher as idle. The end
// content is asked about on request.
bool GameStateManager::IsNothingHappensInCurrentState(bool isNeedToConsiderEndContent) const {
    const auto* ui = UiManager::Instance();
    const auto current = switchers.find(state);
    const bool isBusy = current != switchers.end() && !current->second->IsNothingHappening();
    const bool isInRounds =
        isNeedToConsiderEndContent &&
        std::ranges::any_of(features.GetActiveFeatures<IEndContentEvent>(), &IEndContentEvent::IsInProgress);
    return !isSwitching && !isBusy && !isInRounds && !(ui && ui->IsCovered());
}

// Decides whether the switch needs a cover. Home to Match3 goes without one if the device is fast,
// home was seen before and either switcher is prepared. Home to Quon gets one in any case, as
// neither is a core state.
bool GameStateManager::IsCovered(GameState from, GameState to) const {
    if (from == Match3 && to == Merge) return true;
    // Must come before the switchers are asked below: None has no state to leave, and a lookup
    // without a switcher throws.
    if (from == None || from == Initializing || from == Quon) return false;
    const bool isFast = features.IsHighQualityActive && !memory.IsNeedToCleanupResources;
    if (from == Design && to == Design) return !isFast;
    const bool isPrepared = wasHome && (GetStateSwitcher(from).IsPrepared() || GetStateSwitcher(to).IsPrepared());
    return !(isFast && (IsCore(from) || IsCore(to)) && isPrepared);
}

bool GameStateManager::SwitchToState(GameState newState, GameStateSwitcher::Payload payload,
                                     std::function<void()> onSwitchCompleted, std::shared_ptr<LoadingTask> loading,
                                     std::function<void()> onFadeOutMiddle) {
    // The state stops being Switching while the cover is still there. A request made then, as by
    // onSwitchCompleted, is accepted and waits in the queue until this switch has ended.
    if (state == Switching || !requests.empty()) {
        Engine::Log::Warning(Base::Format("Cannot switch to state {0}. Already switching to {1}", NameOf(newState),
                                          NameOf(requests.empty() ? toState : requests.front().to)));
        return false;
    }
    PushStateToQueue(newState, std::move(payload), std::move(onSwitchCompleted), std::move(loading),
                     std::move(onFadeOutMiddle));
    return true;
}

void GameStateManager::PushStateToQueue(GameState newState, GameStateSwitcher::Payload payload,
                                        std::function<void()> onSwitchCompleted, std::shared_ptr<LoadingTask> loading,
                                        std::function<void()> onFadeOutMiddle) {
    GetStateSwitcher(newState); // or throws before anything has changed
    requests.push_back(
        {newState, std::move(payload), std::move(onSwitchCompleted), std::move(loading), std::move(onFadeOutMiddle)});
    // Starts the routine for the first request; while it runs, its loop finds the later ones.
    if (!std::exchange(isProcessing, true)) switching.Start([this] { return ProcessRequests(); });
}

void GameStateManager::ResetPlayerProgressAndStartNewGame() {
    // Listeners of this signal still find the old save, those of NewGameStarted no longer do.
    NewGameStarting.Raise();
    if (StorageManager* storage = Storage::Instance()) storage->Delete();
    NewGameStarted.Raise();
}

void GameStateManager::ResetPlayerProgressAndRestartApp() {
    NewGameStarting.Raise();
    if (StorageManager* storage = Storage::Instance()) {
        storage->Delete();
        storage->Lock("ResetPlayerProgress"); // subscribers of Quitting must not begin a new save
    }
    Engine::App().Quit();
}

Routine GameStateManager::ProcessRequests() {
    while (!requests.empty()) {
        // Taken out before the switch, so that the queue holds just those that still wait.
        Request next = std::move(requests.front());
        requests.pop_front();
        const GameState from = state;
        // The result is false if an exception has escaped from Switch. Without a switcher for home
        // there is nowhere to fall back to.
        if (co_await Switch(std::move(next)) || !switchers.contains(Design)) continue;
        // The switch has failed, as for lack of memory, which may last. Nothing that was saved is lost, and the player
        // must not stay behind the cover.
        co_await Engine::RealSeconds(1);
        // Otherwise the next switch would take Switching for the state to leave. If the failure
        // came after the new state was set, that one stays.
        if (state == Switching) state = from;
        // Home goes ahead of the requests that already wait.
        requests.push_front({.to = Design});
    }
    isProcessing = false;
}

Routine GameStateManager::Switch(Request request) {
    const GameState from = state, to = request.to;
    const double start = Engine::App().clock.UnscaledNow();
    isSwitching = true;
    Engine::Log::Message(Base::Format("Game state switching from {0} to {1}...", NameOf(from), NameOf(to)));
    // Initializing is announced at once; for other targets listeners first see Switching.
    SetState(to == Initializing ? Initializing : Switching, to);
    RaiseSafely(GameStateChanging, from, to);
    // Optional, so that the lock can be released before the routine ends.
    std::optional<InputLock> inputLock;
    if (const auto* ui = UiManager::Instance())
        inputLock.emplace(*ui, "GameStateManager", InputManager::LockLevel::LockAllInput);

    // Becomes Design if entering fails; what follows must use it instead of `to`.
    GameState reached = to;
    StillPicture oldScreen; // without a cover the player sees the old state until the new one is there
    // The steps refer to locals of this routine, which is fine because it awaits them all itself.
    const std::vector<Step> steps{
        {[&](auto&) { return GetStateSwitcher(to).OnBeforeEnter(); }},
        {[&](auto&) -> Routine {
            co_await Cover(from, to, request.payload ? request.payload->transition : "");
            if (HasStarted(from) && !transitions.IsShown()) oldScreen.Take();
        }},
        {[&](auto&) { return SwitchFeatures(from, to); }},
        {[&](auto&) -> Routine {
            co_await Engine::Until([&] { return GetStateSwitcher(to).IsReadyToEnter(); });
            // Saves before the old state is taken apart, so that trouble while loading costs no
            // progress.
            Storage::Flush();
            if (from == None) co_return;
            co_await GetStateSwitcher(from).OnLeave(to);
            co_await Engine::NextFrame(); // leaving takes a good part of a frame, and so does entering
        }},
        {[&](LoadingTask& task) -> Routine {
             reached = (co_await Enter(from, to, request.payload, task)).value_or(to);
         },
         15},
        {[&](auto&) {
            oldScreen.FadeOut(from == to ? 0.4f : 0.15f); // a level begins with an animation of its own
            return GetStateSwitcher(reached).OnAfterEnter(from);
        }},
    };
    Base::Connection progress;
    const bool isPartOfLongerTask = bool(request.loading);
    if (!isPartOfLongerTask) {
        request.loading = std::make_shared<LoadingTask>();
        // The task is captured as a plain pointer: a shared one, held by the task's own signal,
        // would keep the task alive for good.
        progress = request.loading->ProgressChanged.Subscribe(
            [this, task = request.loading.get(), downloadSize = std::int64_t{}]() mutable { // in bytes
                const auto downloaded = task->DownloadedBytes(), total = task->TotalBytes();
                const std::string caption = LoadingText(-1, -1);
                // Keeps the largest total seen. If 10 of 40 bytes are loaded, it shows 10 of 40;
                // when the total falls back to 0, it shows 40 of 40.
                downloadSize = std::max(downloadSize, total);
                if (downloadSize > 0) // after a download the bar stays full, instead of going back
                    transitions.ShowDownload(total > 0 ? downloaded : downloadSize, downloadSize, caption);
                else
                    transitions.ShowProgress(*task, caption);
            });
    }
    std::vector<LoadingTask*> parts;
    // Within a longer task entering weighs 15 of 20, or three quarters of the switch. Otherwise
    // each of the six steps counts as a sixth.
    for (const Step& step : steps) parts.push_back(&request.loading->AddPart(isPartOfLongerTask ? step.weight : 1));
    for (std::size_t i = 0; i < steps.size(); ++i) {
        request.loading->SetActivePart(parts[i]);
        // The result is ignored on purpose: after a failed step the others still run, so that the
        // switch comes to an end.
        co_await RunSafely([&] { return steps[i].run(*parts[i]); });
        parts[i]->SetProgress(1);
    }
    request.loading->SetActivePart(nullptr);

    // Once true it stays true. Until then IsCovered doesn't ask whether switchers are prepared.
    wasHome |= reached == Design;
    SetState(reached, None);
    if (request.onCompleted) Engine::Guarded("the callback of a finished state switch", request.onCompleted);
    if (HasStarted(from)) memory.CleanUp();
    // Coming from Initializing, the switch doesn't wait for the cover to go. On the way into
    // Initializing the cover is left as it is.
    if (from == Initializing)
        Engine::App().scenes.routines.Start([this] { return transitions.Hide(); }); // the game goes on behind it
    else if (to != Initializing)
        co_await transitions.Hide(request.onFadeOutMiddle);
    if (to != Initializing) co_await Engine::NextFrame(); // one more frame for the start of the new state
    inputLock.reset();
    Engine::Log::Message(Base::Format("[Match3]Game state switched from {0} to {1}. Took {2:F0} ms. Level: [{3}]",
                                      NameOf(from), NameOf(reached), (Engine::App().clock.UnscaledNow() - start) * 1000,
                                      features.Levels.CurrentMatch3LevelIndex()));
    // Listeners here still find isSwitching true, so IsNothingHappensInCurrentState() answers
    // false. Those that want to act on its answer need the last signal, raised after the flag is
    // cleared.
    RaiseSafely(GameStateChangedFadeOutCompleted, from, reached);
    Engine::Guarded("OnFadeOutComplete() of a game state", [&] { GetStateSwitcher(reached).OnFadeOutComplete(from); });
    isSwitching = false;
    RaiseSafely(GameStateChangedFadeOutAfterSwitchingCompleted, from, reached);
}

Routine GameStateManager::Cover(GameState from, GameState to, std::string name) {
    features.ForeachActiveFeatures<IGameStateChangeHandler>(
        [&](IGameStateChangeHandler& feature) { feature.GameStateChanged(from, to); });
    // A cover left from before is reused and not shown again.
    const bool isCovered = IsCovered(from, to), mustAppear = isCovered && !transitions.IsShown();
    auto* const ui = HasStarted(from) ? UiManager::Instance() : nullptr;
    if (HasStarted(from) && !transitions.IsShown() && (!isCovered || IsCore(to)))
        co_await Engine::NextFrame(); // the caller may be a part of what is hidden now
    StillPicture oldScreen;           // else home would vanish before the cover has appeared
    // For a core state the windows go before the cover has appeared, and the still picture hides
    // the gap.
    if (ui && IsCore(to)) {
        if (mustAppear) oldScreen.Take();
        ui->HideAllFrames();
    }
    if (mustAppear) {
        // The name in the payload comes first, then the chosen one, then a default: home to Merge
        // gives "Merge", home to Match3 "QuonLogo".
        if (name.empty()) name = chooseTransition(from, to);
        if (name.empty()) name = from == Merge || to == Merge ? "Merge" : "QuonLogo";
        co_await transitions.Show(name, -1, from, to);
    }
    // For the other states the windows stay until the cover hides them. Without a cover they are
    // not closed here.
    if (ui && isCovered) ui->HideAllFrames();
    if (HasStarted(from)) memory.CleanUp();
}

// Deactivates features at each switch, but activates them just on the way home from a level or
// craft, and around the start of the game. Each wait lasts until the features call `done`, and the
// game stays in the switch until then.
Routine GameStateManager::SwitchFeatures(GameState from, GameState to) {
    co_await Engine::Ask<>([this](auto done) { features.TryDeactivate(done); });
    if (to == Design && (IsCore(from) || from == Quon)) {
        if (features.TryDownload()) Modules::General::Monitoring::Instance().SetTag("featuresDownloaded", "1");
        co_await Engine::Ask<>([this](auto done) { features.TryActivate(done); });
    } else if (to == Initializing || (from == Initializing && to == Design)) {
        co_await Engine::Ask<>([this](auto done) { features.TryActivateOnStartup(done); });
    }
}

Engine::RoutineOf<GameState> GameStateManager::Enter(GameState from, GameState to, GameStateSwitcher::Payload payload,
                                                     LoadingTask& loading) {
    const auto hasEntered = co_await RunSafely([&] { return GetStateSwitcher(to).OnEnter(from, payload, loading); });
    // The result is empty after an exception and so differs from true. Home is accepted even if it
    // has failed, as there is no other state to fall back to.
    if (hasEntered == true || to == Design) co_return to;
    Engine::Log::Error("The game could not enter the state " + NameOf(to));
    // Lets the state clear away what it had already set up, before home is entered in its place.
    co_await RunSafely([&] { return GetStateSwitcher(to).OnLeave(Design); });
    co_await RunSafely([&] { return GetStateSwitcher(Design).OnEnter(to, {}, loading); });
    co_return Design;
}

} // namespace Dodi
