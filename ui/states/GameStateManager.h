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

/// Leads the game from one state to the next: behind a cover where something has to be loaded, at once where all is
/// there.
class GameStateManager final {
public:
    /// Names the cover for the way between two states where the payload names none.
    using ChooseTransition = std::function<std::string(GameState from, GameState to)>;

    GameStateManager(
        FeaturesManager& features, Transitions& transitions, MemoryUsageManager& memory,
        ChooseTransition chooseTransition = [](auto, auto) { return ""; })
        : features(features), transitions(transitions), memory(memory), chooseTransition(std::move(chooseTransition)) {}
    GameStateManager(const GameStateManager&) = delete;

    Base::Signal<GameState /*from*/, GameState /*to*/> GameStateChanging;
    Base::Signal<GameState> GameStateChanged;
    /// The player sees the new state, which is about to begin.
    Base::Signal<GameState /*from*/, GameState /*to*/> GameStateChangedFadeOutCompleted;
    /// It has begun.
    Base::Signal<GameState /*from*/, GameState /*to*/> GameStateChangedFadeOutAfterSwitchingCompleted;
    /// The player's save is about to go, and has gone.
    Base::Signal<> NewGameStarting, NewGameStarted;

    template <class T, class... Args>
    T& AddSwitcher(GameState of, Args&&... args) {
        auto switcher = std::make_unique<T>(std::forward<Args>(args)...);
        T& added = *switcher;
        switchers[of] = std::move(switcher);
        return added;
    }
    /// Throws when the game doesn't have that state.
    GameStateSwitcher& GetStateSwitcher(GameState of) const;
    /// The first one of that type.
    template <class T>
    T& GetStateSwitcher() const {
        for (auto& [of, switcher] : switchers)
            if (auto* found = dynamic_cast<T*>(switcher.get())) return *found;
        throw std::invalid_argument("Can't find switcher. Type is " + std::string(Base::TypeName<T>()));
    }

    /// `Switching` on the way.
    GameState State() const { return state; }
    /// None when the state is reached.
    GameState ToState() const { return toState; }
    bool IsSwitchingTo(GameState target) const { return state == GameState::Switching && toState == target; }
    /// Until the player may act in the new state.
    bool IsStateSwitching() const { return isSwitching; }
    /// The player looks around, and may be interrupted; not in endless rounds, where that counts.
    bool IsNothingHappensInCurrentState(bool isNeedToConsiderEndContent) const;

    /// Calls back when the new state is there, still covered. A state that cannot be entered leads home, and so does a
    /// way that has failed; the way home is tried until it succeeds. While the cover of an earlier switch goes, this
    /// one waits. False, and nothing happens, while the game is on its way. Whoever brings his own loading task shows
    /// it himself. Where the payload names a cover that fades, the last one hears when half of that is over.
    bool SwitchToState(GameState newState, GameStateSwitcher::Payload payload = {},
                       std::function<void()> onSwitchCompleted = {}, std::shared_ptr<LoadingTask> loading = {},
                       std::function<void()> onFadeOutMiddle = {});
    /// The same, as soon as all is done that was asked for before.
    void PushStateToQueue(GameState newState, GameStateSwitcher::Payload payload = {},
                          std::function<void()> onSwitchCompleted = {}, std::shared_ptr<LoadingTask> loading = {},
                          std::function<void()> onFadeOutMiddle = {});
    /// Only says so: nothing is left or entered.
    void SetGameStateForced(GameState newState) { SetState(newState, GameState::None); }
    void ResetState() { SetGameStateForced(GameState::None); }

    /// What is in memory stays as it is, and may be saved.
    void ResetPlayerProgressAndStartNewGame();
    /// The next start is that of a new player.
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
    Engine::Routine SwitchAll();
    Engine::Routine Switch(Request request);
    Engine::Routine Cover(GameState from, GameState to, std::string name);
    Engine::Routine SwitchFeatures(GameState from, GameState to);
    /// Answers which state it is now.
    Engine::RoutineOf<GameState> Enter(GameState from, GameState to, GameStateSwitcher::Payload payload,
                                       LoadingTask& loading);

    FeaturesManager& features;
    Transitions& transitions;
    MemoryUsageManager& memory;
    const ChooseTransition chooseTransition;
    std::map<GameState, std::unique_ptr<GameStateSwitcher>> switchers;
    GameState state = GameState::None, toState = GameState::None;
    bool isSwitching = false, wasHome = false;
    std::deque<Request> requests; // that wait
    bool isUnderWay = false;      // somebody takes them
    Engine::OwnRoutine switching;
};

} // namespace Dodi
