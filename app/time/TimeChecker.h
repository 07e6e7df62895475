#pragma once

#include "base/Lifetime.h"
#include "base/Signal.h"
#include "sdk/time/ServerTime.h"

namespace Dodi {

/// Clock for everything that a player could gain from by changing the clock of the device.
class ITimeChecker {
public:
    using Callback = std::function<void()>;
    virtual ~ITimeChecker() = default;

    virtual Base::DateTime CheckedDateUtc() const = 0;
    /// Like CheckedDateUtc(), but in the player's time zone.
    virtual Base::DateTime CheckedDate() const;
    /// Returns the device's clock in UTC, corrected by the last answer of the server.
    virtual Base::DateTime RealServerTime() const = 0;

    /// Returns true if a server has confirmed the time since the last DropState().
    virtual bool IsTimeChecked() const { return true; }
    /// Returns true after the first check, even if it has failed.
    virtual bool IsUpdated() const { return true; }

    /// Makes IsTimeChecked() false until the next successful check.
    virtual void DropState() {}
    /// Asks the server. Each call sends its own request, because an earlier one may have waited while the player was
    /// away.
    virtual void Check(Callback onComplete) {
        if (onComplete) onComplete();
    }
};

/// For players: the time that a server has confirmed last, plus the steady time that the game has run since. Until a
/// server has confirmed any, it is the clock of the device.
class TimeChecker final : public ITimeChecker {
public:
    TimeChecker();
    TimeChecker(const TimeChecker&) = delete;

    Base::DateTime CheckedDateUtc() const override;
    Base::DateTime RealServerTime() const override;
    bool IsTimeChecked() const override { return isTimeChecked; }
    bool IsUpdated() const override { return isUpdated; }
    void DropState() override { isTimeChecked = false; }
    void Check(Callback onComplete) override;

private:
    /// Calls SetStoredTime(), and marks the record for saving.
    void Store(Base::DateTime time);
    void SetStoredTime(Base::DateTime time);
    Base::TimeSpan SinceStored() const;

    /// Time that was stored last, even if another save has been loaded since.
    Base::DateTime lastStored = Base::DateTime::Never;
    Base::TimeSpan clockOffset; // how far the device's clock is ahead
    double storedAt;            // by Clock::SteadyNow(); until a time is stored, when the save was loaded
    bool isTimeChecked = false, isUpdated = false;
    Base::Connections saves;
    Base::Lifetime lifetime;
};

/// Clock of the device in UTC, without any check. For what has to go on while the game is closed and there is no
/// network.
class DumpyTimeChecker final : public ITimeChecker {
public:
    Base::DateTime CheckedDateUtc() const override;
    Base::DateTime CheckedDate() const override { return CheckedDateUtc(); }
    Base::DateTime RealServerTime() const override { return CheckedDateUtc(); }
};

/// For developers: the clock of the device, moved by TimeCheckerCheatShift.
class TimeCheckerCheatable final : public ITimeChecker {
public:
    Base::DateTime CheckedDateUtc() const override;
    Base::DateTime RealServerTime() const override { return CheckedDateUtc(); }
};

/// How far developers have moved the clock of the game. It is kept for the next start.
class TimeCheckerCheatShift {
public:
    static void AddShift(int minutes);
    static Base::TimeSpan GetShift();
    static void ClearShift();
};

} // namespace Dodi
