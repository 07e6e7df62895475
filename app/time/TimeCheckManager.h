#pragma once

#include "app/time/TimeChecker.h"

namespace Dodi {

class InternetManager;

/// Has the time of the game checked: at the start, when the player comes back to it and when there is an internet
/// again.
class TimeCheckManager {
public:
    /// Developers may have a clock that they can turn.
    TimeCheckManager(InternetManager& internet, bool isCheatPanelEnabled);

    /// After each check, also one that has failed.
    Base::Signal<> TimeUpdated;

    ITimeChecker& TimeChecker() const { return *checker; }
    /// How far the device's clock was ahead of UTC when the game was started first. Days begin by this, wherever the
    /// player travels.
    int StoredHourOffset() const { return storedHourOffset; }

    void TriggerChecking(ITimeChecker::Callback onComplete = {});

private:
    const std::unique_ptr<ITimeChecker> checker;
    const int storedHourOffset;
    Base::Connections connections;
};

} // namespace Dodi
