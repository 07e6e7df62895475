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

/// For windows whose countdown has a clock of its own, and owners who count time by frames; those of the game ask once
/// a second (`ui/widgets/LiveText.h`, `app/time/Pace.h`).
namespace Dodi {

class AnimationBehaviourBase;
class ITimeChecker;

/// A countdown whose end can be heard. It knows no clock: its owner tells it the time whenever he likes.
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
    /// Elapsed has been raised. It stays so: each countdown has one of its own.
    bool IsOver() const { return isOver; }
    bool IsFinished() const { return LeftTime() <= Base::TimeSpan(); }

private:
    Base::DateTime startDate, now;
    Base::TimeSpan duration;
    bool isInitialized = false, isOver = false;
};

/// Tells a countdown the time whenever more than a while has passed since it did so last.
class PvpTimerUpdater {
public:
    PvpTimerUpdater(TimerLogic& timer, const ITimeChecker& time, Base::TimeSpan rate)
        : timer(timer), time(time), updates(rate.TotalSeconds()) {}

    bool isPaused = false;
    void SetUpdateRate(Base::TimeSpan rate) { updates = Pace(rate.TotalSeconds()); }
    TimerLogic& Timer() const { return timer; }
    /// In each frame.
    void CustomUpdate();

private:
    TimerLogic& timer;
    const ITimeChecker& time;
    Pace updates;
};

/// Ticks in even periods. Its owner tells it how much time has passed.
class SimpleTimer {
public:
    using OnTick = std::function<void(SimpleTimer&)>;

    /// After a long frame there are so many ticks at most, and the rest of the time is dropped; 0 makes up for all.
    SimpleTimer(float period, OnTick onTick, int maxSeries = 1, bool tickImmediately = true);

    /// With a tick at once.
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

/// What a timer shows: the time since the start, or what is left.
enum class TimerCountingType { Up, Down };
ENUM_NAMES(TimerCountingType, Up, Down);

/// Shows such a countdown on a text, and tells it the time once a second. A time that somebody else counts is shown by
/// a `LiveText`.
class Timer : public Engine::Component {
public:
    void Initialize(const ITimeChecker& newTime, std::shared_ptr<TimerLogic> newLogic,
                    TimerCountingType countingType = TimerCountingType::Down, bool canShowEmptySeconds = false);

    /// It has had a countdown. These are what that says, and nothing without one.
    bool IsInitialized() const { return isInitialized; }
    Base::TimeSpan ElapsedTime() const { return logic ? logic->ElapsedTime() : Base::TimeSpan(); }
    Base::TimeSpan LeftTime() const { return logic ? logic->LeftTime() : Base::TimeSpan(); }

    virtual void ShowTimer();
    virtual void HideTimer();

    void Describe(Base::Fields& f) override;

protected:
    void Update() override;

private:
    void Show();
    void ShowTime(const std::string& shown) const;

    Engine::Ref<Engine::Text> timerText;
    Engine::Ref<Engine::RectTransform> rootTransform; // is as large as the text, if that is wanted
    bool isNeedRecalculateSize = false;
    Engine::Ref<AnimationBehaviourBase> showTween, hideTween;

    const ITimeChecker* time = nullptr;
    std::shared_ptr<TimerLogic> logic;
    TimerCountingType type = TimerCountingType::Down;
    bool isInitialized = false, showsSeconds = false;
    float untilUpdate = 0;
};

/// One that comes and goes by clips, and plays another one for as long as it is there.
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
