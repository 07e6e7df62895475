#pragma once

#include "app/time/TimeChecker.h"
#include "engine/time/OwnRoutine.h"

namespace Dodi {

class InternetManager;

/// Has the time of the game confirmed by a server: at the start, when the player returns to the game, and when the
/// internet can be reached again. Repeats failed checks, because the network may need a moment after a pause.
class TimeCheckManager {
public:
    /// `isCheatPanelEnabled`: the clock is one that developers can change.
    TimeCheckManager(InternetManager& internet, bool isCheatPanelEnabled);

    /// Raised after each check, even if it has failed.
    Base::Signal<> TimeUpdated;

    ITimeChecker& TimeChecker() const { return *checker; }
    /// Returns how many hours the device's clock was ahead of UTC when the game was started for the first time. The
    /// days of daily rewards begin at midnight in this time zone, wherever the player travels.
    int StoredHourOffset() const { return storedHourOffset; }

    /// Returns false after the start of the game or a return to it, until the time server, if there is one, has
    /// answered. Before that, the time may still be the one at which the player left.
    bool IsConfirmed() const;

    void TriggerChecking(ITimeChecker::Callback onComplete = {});

private:
    void DropState();
    Engine::Routine Repeat();

    const std::unique_ptr<ITimeChecker> checker;
    const int storedHourOffset;
    Base::Connections connections;
    Engine::OwnRoutine repeating;
};

} // namespace Dodi
