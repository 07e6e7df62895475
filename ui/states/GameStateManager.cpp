#include "ui/states/GameStateManager.h"

#include "app/features/FeaturesManager.h"
#include "app/features/Hooks.h"
#include "app/storage/StorageManager.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/scene/Scenes.h"
#include "ui/frames/UiManager.h"
#include "ui/states/LoadingTask.h"
#include "ui/transitions/Transitions.h"

#include <stdexcept>
#include <utility>

namespace Dodi {

using enum GameState;
using Base::NameOf;

namespace {

const std::string Locker = "GameStateManager";

constexpr bool IsCore(GameState state) { return state == Match3 || state == Merge; }

/// Until whoever was asked has answered.
Engine::Routine AnswerOf(std::function<void(std::function<void()> answer)> ask) {
    const auto isAnswered = std::make_shared<bool>(false);
    ask([isAnswered] { *isAnswered = true; });
    co_await Engine::Until([isAnswered] { return *isAnswered; });
}

void LockInput(bool isLocked) {
    if (auto* ui = UiManager::Instance(); !ui)
        return;
    else if (isLocked)
        ui->UiInput->Lock(Locker, InputManager::LockLevel::LockAllInput);
    else
        ui->UiInput->RemoveLocker(Locker);
}

} // namespace

GameStateSwitcher& GameStateManager::GetStateSwitcher(GameState of) const {
    if (const auto found = switchers.find(of); found != switchers.end()) return *found->second;
    throw std::invalid_argument("There is no game state switcher for state " + NameOf(of));
}

void GameStateManager::SetState(GameState newState, GameState target) {
    state = newState;
    toState = target;
    GameStateChanged.Raise(state);
}

bool GameStateManager::IsCovered(GameState from, GameState to) const {
    if (from == Match3 && to == Merge) return true;
    if (from == None || from == Initializing || from == Quon) return false;
    const bool isFast = features.IsHighQualityActive;
    if (from == Design && to == Design) return !isFast;
    const bool isPrepared = wasHome && (GetStateSwitcher(from).IsPrepared() || GetStateSwitcher(to).IsPrepared());
    return !(isFast && (IsCore(from) || IsCore(to)) && isPrepared);
}

bool GameStateManager::SwitchToState(GameState newState, GameStateSwitcher::Payload payload,
                                     std::function<void()> onSwitchCompleted, std::shared_ptr<LoadingTask> loading) {
    if (state == Switching) {
        Engine::Log::Warning(
            Base::Format("Cannot switch to state {0}. Already switching to {1}", NameOf(newState), NameOf(toState)));
        return false;
    }
    GetStateSwitcher(newState); // or throws before anything has changed
    if (!loading) loading = std::make_shared<LoadingTask>();
    Request request{state, newState, std::move(payload), std::move(onSwitchCompleted), std::move(loading)};
    switching = Engine::App().scenes.routines.Start([this, request = std::move(request)] { return Switch(request); });
    return true;
}

Engine::Routine GameStateManager::Switch(Request request) {
    const auto [from, to, payload, onCompleted, loading] = std::move(request);
    const bool isCovered = IsCovered(from, to);
    isSwitching = true;
    SetState(to == Initializing ? Initializing : Switching, to);
    GameStateChanging.Raise(from, to);

    if (isCovered) LockInput(true);
    co_await GetStateSwitcher(to).OnBeforeEnter();
    features.ForeachActiveFeatures<IGameStateChangeHandler>(
        [&](IGameStateChangeHandler& feature) { feature.GameStateChanged(from, to); });
    Base::Connection progress;
    if (isCovered) {
        std::string name = payload ? payload->transition : "";
        if (name.empty() && ChooseTransition) name = ChooseTransition(from, to);
        if (name.empty()) name = from == Merge || to == Merge ? "Merge" : "QuonLogo";
        co_await transitions.Show(name);
        if (auto* ui = UiManager::Instance()) ui->HideAllFrames();
    }
    if (transitions.IsShown())
        progress =
            loading->ProgressChanged.Subscribe([this, task = loading.get()] { transitions.ShowProgress(*task); });
    co_await SwitchFeatures(from, to);
    Storage::Flush();
    if (from != None) co_await GetStateSwitcher(from).OnLeave(to);
    if (isCovered) Engine::App().content.UnloadUnused();

    GameState reached = to;
    if (!co_await GetStateSwitcher(to).OnEnter(from, payload, *loading) && to != Design) {
        Engine::Log::Error("The game could not enter the state " + NameOf(to));
        reached = Design;
        co_await GetStateSwitcher(Design).OnEnter(to, {}, *loading);
    }
    loading->SetProgress(1);
    wasHome |= reached == Design;
    SetState(reached, None);
    if (onCompleted) onCompleted();

    if (to != Initializing) co_await transitions.Hide();
    LockInput(false);
    GetStateSwitcher(reached).OnFadeOutComplete(from);
    isSwitching = false;
    GameStateSwitched.Raise(from, reached);
}

Engine::Routine GameStateManager::SwitchFeatures(GameState from, GameState to) {
    co_await AnswerOf([this](auto answer) { features.TryDeactivate(answer); });
    if (to == Design && (IsCore(from) || from == Quon)) {
        features.TryDownload();
        co_await AnswerOf([this](auto answer) { features.TryActivate(answer); });
    } else if (to == Initializing || (from == Initializing && to == Design)) {
        std::vector<FeatureController*> early;
        for (auto& feature : features.Features())
            if (feature->IsNeedActivateOnStartup()) early.push_back(feature.get());
        if (!early.empty())
            co_await AnswerOf([&early](auto answer) {
                const auto one = Engine::AfterAll(early.size(), answer);
                for (FeatureController* feature : early) feature->TryActivate(Engine::Completion<>(one));
            });
    }
}

} // namespace Dodi
