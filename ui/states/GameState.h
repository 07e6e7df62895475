#pragma once

#include "base/EnumNames.h"
#include "engine/time/Routine.h"

#include <memory>
#include <string>

namespace Dodi {

class LoadingTask;

/// Part of the game in which the player is. The states after Switching are those in which the player can act.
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

/// Data for the state that is entered.
struct StatePayload {
    virtual ~StatePayload() = default;
    /// Name of the cover; empty = the usual one between the two states.
    std::string transition;
};

/// Opens and closes one of the states. The game waits for each routine.
class GameStateSwitcher {
public:
    using Payload = std::shared_ptr<const StatePayload>;
    virtual ~GameStateSwitcher() = default;

    /// Returns true if the state can be entered or left without loading.
    virtual bool IsPrepared() const { return false; }
    /// Returns true if the player may be interrupted, as by a window.
    virtual bool IsNothingHappening() const { return true; }

    /// Called while the previous state is still there and can be seen.
    virtual Engine::Routine OnBeforeEnter() { return {}; }
    /// The game waits behind the cover until this returns true, and leaves the previous state only then.
    virtual bool IsReadyToEnter() const { return true; }
    virtual Engine::Routine OnEnter(GameState /*previous*/, Payload /*payload*/, LoadingTask& /*loading*/) {
        return {};
    }
    /// Called when everything is there. The cover disappears after this has ended.
    virtual Engine::Routine OnAfterEnter(GameState /*previous*/) { return {}; }
    /// Also called if the state could not be entered.
    virtual Engine::Routine OnLeave(GameState /*next*/) { return {}; }
    /// Called when the player sees the state and may act.
    virtual void OnFadeOutComplete(GameState /*previous*/) {}
};

} // namespace Dodi
