/*
 * Counts time down and shows it. TimerLogic keeps the start, the duration and the last time it was
 * given, and raises its signals from CustomUpdate(); a PvpTimerUpdater or a Timer feeds it with
 * the checked time. Timer then reads the same logic to write its text. SimpleTimer is independent
 * of these and adds up frame lengths instead of comparing dates.
 */
#include "spare/ui/widgets/Timers.h"

#include "app/time/TimeChecker.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/motion/Skeleton.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "engine/ui/RectTransform.h"
#include "ui/widgets/AnimationBehaviours.h"
#include "ui/widgets/TimeStringBuilder.h"

namespace Dodi {

// --- TimerLogic

TimerLogic::TimerLogic() : now(Engine::App().clock.LocalNow()) {}

void TimerLogic::Initialize(Base::DateTime dateTimeNow, Base::TimeSpan newDuration) {
    startDate = now = dateTimeNow;
    duration = newDuration;
    isInitialized = true;
}

void TimerLogic::CustomUpdate(Base::DateTime dateTimeNow) {
    if (!isInitialized || isOver) return;
    now = dateTimeNow;
    Updated.Raise();
    // A handler of Updated may shut the countdown down or start it anew, so the state is checked
    // again before the end is reported.
    if (!isInitialized || isOver || ElapsedTime() < duration) return;
    // Set before the signal, so that handlers see IsOver() as true and a nested call cannot raise
    // Elapsed again.
    isOver = true;
    Elapsed.Raise();
}

void PvpTimerUpdater::CustomUpdate() {
    // A pause only holds back updates. The date goes on, so the first update afterwards counts the
    // pause as elapsed.
    if (isPaused || timer.IsOver()) return;
    if (const Base::DateTime now = time.CheckedDateUtc(); updates.TakeTurn(now)) timer.CustomUpdate(now);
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
        // With a period of 1 and 2.5 seconds collected, a maxSeries of 1 gives one tick and drops
        // 1.5, while 0 gives two ticks and keeps 0.5. A period of zero would never end the loop,
        // so it ticks once per call.
        const bool isLast = ticks == maxSeries || period <= 0;
        if (isLast) accumulatedTime = 0;
        onTick(*this);
        if (isLast) return;
    }
}

// --- Timer

void Timer::Initialize(const ITimeChecker& newTime, std::shared_ptr<TimerLogic> newLogic,
                       TimerCountingType countingType, bool canShowEmptySeconds) {
    time = &newTime;
    logic = std::move(newLogic);
    type = countingType;
    showsSeconds = canShowEmptySeconds;
    untilUpdate = 0;
    isInitialized |= bool(logic);
    if (logic && logic->IsOver()) UpdateText();
}

void Timer::Update() {
    if (!isInitialized) return;
    untilUpdate -= Engine::App().clock.Delta();
    if (untilUpdate > 0) return;
    // Set before the check, so that a missing logic is logged once a second and not in each frame.
    untilUpdate = 1;
    if (!logic) return Engine::Log::Error("timerLogic is null");
    logic->CustomUpdate(time->CheckedDateUtc());
    if (logic->IsInitialized()) UpdateText();
}

void Timer::UpdateText() {
    const bool isUp = type == TimerCountingType::Up;
    if (logic->IsOver()) return ShowTime(isUp ? GetTimeString(logic->Duration()) : "");
    ShowTime(GetTimeString(isUp ? logic->ElapsedTime() : logic->LeftTime(), {.forceShowSeconds = showsSeconds}));
}

void Timer::ShowTime(const std::string& text) const {
    timerText->SetText(text);
    if (isNeedRecalculateSize && rootTransform) rootTransform->SetSize(timerText->PreferredSize());
}

void Timer::ShowTimer() {
    if (showTween) showTween->Play();
}
void Timer::HideTimer() {
    if (hideTween) hideTween->Play();
}

void Timer::Describe(Base::Fields& f) {
    f("timerText", timerText, {.child = "Text"});
    FIELDS(f, showTween, hideTween, isNeedRecalculateSize, rootTransform);
}

// --- AnimatedTimer

void AnimatedTimer::ShowTimer() {
    skeletonGraphic->Play(appearAnimation);
    skeletonGraphic->Queue(idleAnimation, 0, true);
}

void AnimatedTimer::HideTimer() { skeletonGraphic->Play(disappearAnimation); }

void AnimatedTimer::Describe(Base::Fields& f) {
    Timer::Describe(f);
    FIELDS(f, skeletonGraphic, appearAnimation, disappearAnimation, idleAnimation);
}

} // namespace Dodi
