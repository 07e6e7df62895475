#pragma once

#include "base/Signal.h"
#include "base/TypeName.h"
#include "engine/time/OwnRoutine.h"
#include "engine/time/RoutineOf.h"
#include "ui/states/GameState.h"

#include <deque>
#include <map>
#include <stdexcept>

namespace Dodi {

class FeaturesManager;
class MemoryUsageManager;
class Transitions;

/// Switches the game from one state to another: behind a cover if something has to be loaded, or else without one.
class GameStateManager final {
public:
    /// Returns the name of the cover between two states, if the payload has none.
    using ChooseTransition = std::function<std::string(GameState from, GameState to)>;

    GameStateManager(
        FeaturesManager& features, Transitions& transitions, MemoryUsageManager& memory,
        ChooseTransition chooseTransition = [](auto, auto) { return ""; })
        : features(features), transitions(transitions), memory(memory), chooseTransition(std::move(chooseTransition)) {}
    GameStateManager(const GameStateManager&) = delete;

    /// Raised when a switch to another state begins.
    Base::Signal<GameState /*from*/, GameState /*to*/> GameStateChanging;
    /// Raised whenever State() has been set, also to `Switching`.
    Base::Signal<GameState> GameStateChanged;
    /// Raised when the player can use the new state, before its OnFadeOutComplete(). The cover has disappeared by then,
    /// except at the start of the game.
    Base::Signal<GameState /*from*/, GameState /*to*/> GameStateChangedFadeOutCompleted;
    /// Raised after OnFadeOutComplete() of the new state, when the switch is over.
    Base::Signal<GameState /*from*/, GameState /*to*/> GameStateChangedFadeOutAfterSwitchingCompleted;
    /// Raised before and after the player's save is deleted. If the game quits then, NewGameStarted is not raised.
    Base::Signal<> NewGameStarting, NewGameStarted;

    template <class T, class... Args>
    T& AddSwitcher(GameState of, Args&&... args) {
        auto switcher = std::make_unique<T>(std::forward<Args>(args)...);
        T& added = *switcher;
        switchers[of] = std::move(switcher);
        return added;
    }
    /// Throws if the game doesn't have the state.
    GameStateSwitcher& GetStateSwitcher(GameState of) const;
    /// Returns the first switcher of a type. Throws if there is none.
    template <class T>
    T& GetStateSwitcher() const {
        for (auto& [of, switcher] : switchers)
            if (auto* found = dynamic_cast<T*>(switcher.get())) return *found;
        throw std::invalid_argument("Can't find switcher. Type is " + std::string(Base::TypeName<T>()));
    }

    /// Stops a running switch, and destroys all switchers with what belongs to them, such as the home screen. Called at
    /// the end of the game, while everything that they use still exists.
    void RemoveSwitchers();

    /// Returns `Switching` while the game changes from one state to another.
    GameState State() const { return state; }
    /// Returns the state that is being entered, or None.
    GameState ToState() const { return toState; }
    bool IsSwitchingTo(GameState target) const { return state == GameState::Switching && toState == target; }
    /// Returns true until the player may act in the new state.
    bool IsStateSwitching() const { return isSwitching; }
    /// Returns true if the player may be interrupted. If `isNeedToConsiderEndContent`, endless rounds count as an
    /// obstacle.
    bool IsNothingHappensInCurrentState(bool isNeedToConsiderEndContent) const;

    /// Switches to another state. `onSwitchCompleted` is called when that is loaded, but still covered. If the state
    /// can't be entered, or the switch fails, the game goes home instead, and repeats this until it succeeds. Returns
    /// false, and does nothing, while another switch is running; if only the cover of that is still disappearing, the
    /// new switch waits for it. Callers that pass `loading` show its progress themselves. `onFadeOutMiddle` is called
    /// in the middle of the cover's fade out, if it fades.
    bool SwitchToState(GameState newState, GameStateSwitcher::Payload payload = {},
                       std::function<void()> onSwitchCompleted = {}, std::shared_ptr<LoadingTask> loading = {},
                       std::function<void()> onFadeOutMiddle = {});
    /// Like SwitchToState(), but waits for earlier requests.
    void PushStateToQueue(GameState newState, GameStateSwitcher::Payload payload = {},
                          std::function<void()> onSwitchCompleted = {}, std::shared_ptr<LoadingTask> loading = {},
                          std::function<void()> onFadeOutMiddle = {});
    /// Only sets the state: nothing is left or entered.
    void SetGameStateForced(GameState newState) { SetState(newState, GameState::None); }
    void ResetState() { SetGameStateForced(GameState::None); }

    /// Deletes the player's save. What other objects hold in memory stays, and may be saved again.
    void ResetPlayerProgressAndStartNewGame();
    /// Deletes the player's save and quits: the next start is that of a new player.
    void ResetPlayerProgressAndRestartApp();

private:
    struct Request {
        GameState to;
        GameStateSwitcher::Payload payload;
        std::function<void()> onCompleted;
        std::shared_ptr<LoadingTask> loading;
        std::function<void()> onFadeOutMiddle;
    };
    bool IsCovered(GameState from, GameState to) const;
    void SetState(GameState newState, GameState target);
    Engine::Routine ProcessRequests();
    Engine::Routine Switch(Request request);
    Engine::Routine Cover(GameState from, GameState to, std::string name);
    Engine::Routine SwitchFeatures(GameState from, GameState to);
    /// Returns the state that has been reached.
    Engine::RoutineOf<GameState> Enter(GameState from, GameState to, GameStateSwitcher::Payload payload,
                                       LoadingTask& loading);

    FeaturesManager& features;
    Transitions& transitions;
    MemoryUsageManager& memory;
    const ChooseTransition chooseTransition;
    std::map<GameState, std::unique_ptr<GameStateSwitcher>> switchers;
    GameState state = GameState::None, toState = GameState::None;
    bool isSwitching = false, wasHome = false;
    std::deque<Request> requests; // waiting
    bool isProcessing = false;    // ProcessRequests() is running
    Engine::OwnRoutine switching;
};

} // namespace Dodi
