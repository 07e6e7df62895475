#pragma once

#include "base/Signal.h"
#include "ui/states/GameState.h"

#include <map>

namespace Dodi {

class FeaturesManager;
class Transitions;

/// Leads the game from one state to the next: behind a cover where something has to be loaded, at once where all is
/// there.
class GameStateManager final {
public:
    GameStateManager(FeaturesManager& features, Transitions& transitions)
        : features(features), transitions(transitions) {}
    GameStateManager(const GameStateManager&) = delete;
    ~GameStateManager() { switching.Stop(); }

    Base::Signal<GameState /*from*/, GameState /*to*/> GameStateChanging;
    Base::Signal<GameState> GameStateChanged;
    /// The player sees the new state. Another switch may begin.
    Base::Signal<GameState /*from*/, GameState /*to*/> GameStateSwitched;

    /// Names the cover for the way between two states where the payload names none.
    std::function<std::string(GameState from, GameState to)> ChooseTransition;

    template <class T, class... Args>
    T& AddSwitcher(GameState of, Args&&... args) {
        auto switcher = std::make_unique<T>(std::forward<Args>(args)...);
        T& added = *switcher;
        switchers[of] = std::move(switcher);
        return added;
    }
    /// Throws when the game doesn't have that state.
    GameStateSwitcher& GetStateSwitcher(GameState of) const;

    /// `Switching` on the way.
    GameState State() const { return state; }
    /// None when no switch is under way.
    GameState ToState() const { return toState; }
    bool IsStateSwitching() const { return isSwitching; }

    /// Calls back when the new state is there, still covered. A state that cannot be entered leads home. False, and
    /// nothing happens, while another switch is under way.
    bool SwitchToState(GameState newState, GameStateSwitcher::Payload payload = {},
                       std::function<void()> onSwitchCompleted = {}, std::shared_ptr<LoadingTask> loading = {});

private:
    struct Request {
        GameState from, to;
        GameStateSwitcher::Payload payload;
        std::function<void()> onCompleted;
        std::shared_ptr<LoadingTask> loading;
    };
    bool IsCovered(GameState from, GameState to) const;
    void SetState(GameState newState, GameState target);
    Engine::Routine Switch(Request request);
    Engine::Routine SwitchFeatures(GameState from, GameState to);

    FeaturesManager& features;
    Transitions& transitions;
    std::map<GameState, std::unique_ptr<GameStateSwitcher>> switchers;
    GameState state = GameState::None, toState = GameState::None;
    bool isSwitching = false, wasHome = false;
    Engine::RoutineHandle switching;
};

} // namespace Dodi
