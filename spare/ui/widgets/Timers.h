#pragma once

#include "app/time/Pace.h"
#include "base/DateTime.h"
#include "base/EnumNames.h"
#include "base/Signal.h"
#include "engine/scene/Component.h"

#include <functional>
#include <memory>

namespace Engine {
class RectTransform;
class Skeleton;
class Text;
} // namespace Engine

// Countdowns with their own component, or with an owner that updates them in each frame. The game's windows ask for
// the time once a second instead (`ui/widgets/LiveText.h`, `app/time/Pace.h`).
namespace Dodi {

class AnimationBehaviourBase;
class ITimeChecker;

/// Countdown that raises signals. It has no clock: its owner must pass the time to CustomUpdate().
class TimerLogic {
public:
    TimerLogic();

    Base::Signal<> Updated, Elapsed;

    void Initialize(Base::DateTime dateTimeNow, Base::TimeSpan newDuration);
    void Shutdown() { isInitialized = false; }
    void CustomUpdate(Base::DateTime dateTimeNow);

    Base::TimeSpan ElapsedTime() const { return now - startDate; }
    Base::TimeSpan LeftTime() const { return duration - ElapsedTime(); }
    Base::TimeSpan Duration() const { return duration; }
    bool IsInitialized() const { return isInitialized; }
    /// True after Elapsed was raised. Initialize() does not reset this, so each countdown needs its own TimerLogic.
    bool IsOver() const { return isOver; }
    bool IsFinished() const { return LeftTime() <= Base::TimeSpan(); }

private:
    Base::DateTime startDate, now;
    Base::TimeSpan duration;
    bool isInitialized = false, isOver = false;
};

/// Passes the time to a countdown, at most once in each `rate`.
class PvpTimerUpdater {
public:
    PvpTimerUpdater(TimerLogic& timer, const ITimeChecker& time, Base::TimeSpan rate)
        : timer(timer), time(time), updates(rate.TotalSeconds()) {}

    bool isPaused = false;
    void SetUpdateRate(Base::TimeSpan rate) { updates = Pace(rate.TotalSeconds()); }
    TimerLogic& Timer() const { return timer; }
    /// Must be called in each frame.
    void CustomUpdate();

private:
    TimerLogic& timer;
    const ITimeChecker& time;
    Pace updates;
};

/// Calls a callback in equal periods. Its owner must pass the elapsed time to UpdateSelf().
class SimpleTimer {
public:
    using OnTick = std::function<void(SimpleTimer&)>;

    /// `maxSeries` limits the number of ticks after a long frame, and the rest of the time is dropped; 0 = no limit.
    /// Without `tickImmediately`, Run() must be called to start the timer.
    SimpleTimer(float period, OnTick onTick, int maxSeries = 1, bool tickImmediately = true);

    /// Starts the timer, with a first tick at once.
    void Run();
    void Stop() { isRunning = false; }
    bool IsRunning() const { return isRunning; }
    void UpdateSelf(float deltaTime);

private:
    float period, accumulatedTime = 0; // seconds
    OnTick onTick;
    int maxSeries;
    bool isRunning = false;
};

/// Whether a timer shows the time since the start, or the remaining time.
enum class TimerCountingType { Up, Down };
ENUM_NAMES(TimerCountingType, Up, Down);

/// Shows a countdown on a text, and updates it once a second. For a time that is counted elsewhere use `LiveText`.
class Timer : public Engine::Component {
public:
    /// With `canShowEmptySeconds`, hours are shown with minutes and seconds instead of minutes only.
    void Initialize(const ITimeChecker& newTime, std::shared_ptr<TimerLogic> newLogic,
                    TimerCountingType countingType = TimerCountingType::Down, bool canShowEmptySeconds = false);

    /// True after a countdown was set. ElapsedTime() and LeftTime() are zero without one.
    bool IsInitialized() const { return isInitialized; }
    Base::TimeSpan ElapsedTime() const { return logic ? logic->ElapsedTime() : Base::TimeSpan(); }
    Base::TimeSpan LeftTime() const { return logic ? logic->LeftTime() : Base::TimeSpan(); }

    virtual void ShowTimer();
    virtual void HideTimer();

    void Describe(Base::Fields& f) override;

protected:
    void Update() override;

private:
    void UpdateText();
    void ShowTime(const std::string& text) const;

    Engine::Ref<Engine::Text> timerText;
    Engine::Ref<Engine::RectTransform> rootTransform; // resized to the text if isNeedRecalculateSize is set
    bool isNeedRecalculateSize = false;
    Engine::Ref<AnimationBehaviourBase> showTween, hideTween;

    const ITimeChecker* time = nullptr;
    std::shared_ptr<TimerLogic> logic;
    TimerCountingType type = TimerCountingType::Down;
    bool isInitialized = false, showsSeconds = false;
    float untilUpdate = 0; // seconds
};

/// Timer that appears and disappears with animations of a skeleton, and repeats an idle animation in between.
class AnimatedTimer final : public Timer {
public:
    void ShowTimer() override;
    void HideTimer() override;

    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::Skeleton> skeletonGraphic;
    std::string appearAnimation, disappearAnimation, idleAnimation;
};

} // namespace Dodi
