/*
 * Measures time against a duration and shows it as text. Timer asks its time source for the date
 * at intervals, passes it to the TimerLogic, and then writes the elapsed or remaining time; the
 * logic raises its own events. SimpleTimer is independent of both and only counts the time its
 * owner reports.
 */
#include "ui/widgets/Timers.h"

#include "app/time/TimeChecker.h"
#include "engine/app/Application.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "ui/widgets/AnimationBehaviours.h"
#include "ui/widgets/TimeStringBuilder.h"

namespace Dodi {

// --- TimerLogic

void TimerLogic::Initialize(Base::DateTime dateTimeNow, Base::TimeSpan newDuration) {
    // May be called again to start anew, also after the end, since it clears isOver.
    startDate = now = dateTimeNow;
    duration = newDuration;
    isInitialized = true;
    isOver = false;
}

void TimerLogic::CustomUpdate(Base::DateTime dateTimeNow) {
    if (!isInitialized || isOver) return;
    now = dateTimeNow;
    isOver = ElapsedTime() >= duration;
    // Copied because a handler of Updated may call Initialize(), which clears isOver; Elapsed is
    // still raised then.
    const bool hasElapsed = isOver;
    Updated.Raise();
    if (hasElapsed) Elapsed.Raise();
}

// --- Timer

void Timer::Initialize(const ITimeChecker& newTime, std::shared_ptr<TimerLogic> newLogic,
                       TimerCountingType countingType, bool canShowEmptySeconds) {
    // Only the address is kept, so the time source must outlive its use here.
    time = &newTime;
    logic = std::move(newLogic);
    type = countingType;
    showsSeconds = canShowEmptySeconds;
    // Makes the next Update() ask for the time at once.
    untilUpdate = 0;
    if (logic && logic->IsOver()) ShowTime();
}

void Timer::Update() {
    if (!logic) return;
    untilUpdate -= Engine::App().clock.Delta();
    if (untilUpdate > 0) return;
    // Set, not added, so a long frame leads to one update and not to several.
    untilUpdate = 1;
    logic->CustomUpdate(time->CheckedDateUtc());
    if (logic->IsInitialized()) ShowTime();
}

void Timer::ShowTime() const {
    const bool isUp = type == TimerCountingType::Up;
    // At the end, counting up stays at the full duration, and counting down leaves the text empty.
    if (logic->IsOver()) return timerText->SetText(isUp ? GetTimeString(logic->Duration()) : "");
    timerText->SetText(
        GetTimeString(isUp ? logic->ElapsedTime() : logic->LeftTime(), {.forceShowSeconds = showsSeconds}));
}

void Timer::ShowTimer() const {
    if (showTween) showTween->Play();
}
void Timer::HideTimer() const {
    if (hideTween) hideTween->Play();
}

void Timer::Describe(Base::Fields& f) {
    f("timerText", timerText, {.child = "Text"});
    FIELDS(f, showTween, hideTween);
}

// --- SimpleTimer

SimpleTimer::SimpleTimer(float period, OnTick onTick, int maxSeries, bool tickImmediately)
    : period(period), onTick(std::move(onTick)), maxSeries(maxSeries) {
    if (tickImmediately) Run();
}

void SimpleTimer::Run() {
    isRunning = true;
    onTick(*this);
}

void SimpleTimer::UpdateSelf(float deltaTime) {
    if (!isRunning) return;
    accumulatedTime += deltaTime;
    for (int ticks = 1; accumulatedTime >= period; ++ticks) {
        accumulatedTime -= period;
        const bool isLast = ticks == maxSeries || period <= 0;
        // Drops the time beyond the limit, so the next update does not go on with the backlog.
        if (isLast) accumulatedTime = 0;
        onTick(*this);
        if (isLast) return;
    }
}

} // namespace Dodi
