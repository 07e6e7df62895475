#pragma once

#include "base/EnumNames.h"
#include "engine/time/Routine.h"

#include <memory>
#include <string>

namespace Dodi {

class LoadingTask;

/// What the player is doing.
enum class GameState : int {
    None = 0,
    Initializing = 10,
    Switching = 20,
    Design = 200, // at home: rooms and quests
    Match3 = 210,
    Quon = 220, // a craft
    Merge = 230,
};
ENUM_NAMES(GameState, None, Initializing, Switching, Design, Match3, Quon, Merge);

/// What is taken along into another state.
struct StatePayload {
    virtual ~StatePayload() = default;
    /// Covers the screen on the way; empty: the one that is usual between the two states.
    std::string transition;
};

/// Opens and closes one of the states. The game waits for each routine.
class GameStateSwitcher {
public:
    using Payload = std::shared_ptr<const StatePayload>;
    virtual ~GameStateSwitcher() = default;

    /// It can be entered or left without anything to wait for.
    virtual bool IsPrepared() const { return false; }
    /// The player looks around there, and may be interrupted.
    virtual bool IsNothingHappening() const { return true; }

    /// While the state before is still there, and the player sees it.
    virtual Engine::Routine OnBeforeEnter() { return {}; }
    /// Behind the cover the game waits for this before it leaves the state before.
    virtual bool IsReadyToEnter() const { return true; }
    virtual Engine::Routine OnEnter(GameState /*previous*/, Payload /*payload*/, LoadingTask& /*loading*/) {
        return {};
    }
    /// All is there. The cover goes when this ends.
    virtual Engine::Routine OnAfterEnter(GameState /*previous*/) { return {}; }
    /// Also when it could not be entered.
    virtual Engine::Routine OnLeave(GameState /*next*/) { return {}; }
    /// The player sees it and may act.
    virtual void OnFadeOutComplete(GameState /*previous*/) {}
};

} // namespace Dodi
