#pragma once

#include "base/Lifetime.h"
#include "base/Signal.h"
#include "engine/time/OwnRoutine.h"
#include "sdk/time/ServerTime.h"

namespace Dodi {

/// Says what time it is, for all that a player could gain by turning the clock of the device.
class ITimeChecker {
public:
    using Callback = std::function<void()>;
    virtual ~ITimeChecker() = default;

    virtual Base::DateTime CheckedDateUtc() const = 0;
    /// The same in the player's time zone.
    virtual Base::DateTime CheckedDate() const;
    /// The device's clock, set right by what the server last said, in UTC.
    virtual Base::DateTime RealServerTime() const = 0;

    /// A server has confirmed the time since DropState().
    virtual bool IsTimeChecked() const { return true; }
    /// It has been asked at least once, whatever came of it.
    virtual bool IsUpdated() const { return true; }

    virtual void DropState() {}
    /// Each call asks for itself: an earlier question may have waited while the player was away.
    virtual void Check(Callback onComplete) {
        if (onComplete) onComplete();
    }
};

/// For players: the time that a server has confirmed last, and the time that the game has run since.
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
    void Store(Base::DateTime time);

    /// What was stored last, whatever save has come since.
    Base::DateTime known = Base::DateTime::Never;
    Base::TimeSpan clockOffset; // how far the device's clock is ahead
    double secondsSinceStored = 0;
    bool isTimeChecked = false, isUpdated = false;
    Base::Connections saves;
    Engine::OwnRoutine ticking;
    Base::Lifetime lifetime;
};

/// Asks nobody: the device's clock, in UTC. For what is to go on also while the game is closed without a network.
class DumpyTimeChecker final : public ITimeChecker {
public:
    Base::DateTime CheckedDateUtc() const override;
    Base::DateTime CheckedDate() const override { return CheckedDateUtc(); }
    Base::DateTime RealServerTime() const override { return CheckedDateUtc(); }
};

/// For developers: the device's clock, and as many minutes on top as they like.
class TimeCheckerCheatable final : public ITimeChecker {
public:
    Base::DateTime CheckedDateUtc() const override;
    Base::DateTime RealServerTime() const override { return CheckedDateUtc(); }
};

/// How far developers have turned the clock of the game. It stays so at the next start.
class TimeCheckerCheatShift {
public:
    static void AddShift(int minutes);
    static Base::TimeSpan GetShift();
    static void ClearShift();
};

} // namespace Dodi
