/*
 * Runs delayed and repeated calls from a routine that wakes once a frame. Add() puts a shared
 * State into addList under the mutex. Tick() moves it to schedulers, drops what has ended and
 * advances the rest by the frame's time. The caller's handle refers to the same State and cancels
 * it by setting `ended`.
 */
#include "sdk/time/Scheduler.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/scene/Scenes.h"
#include "engine/time/Clock.h"
#include "sdk/services/Services.h"

#include <algorithm>
#include <atomic>

namespace Modules::General {

// Serves as the handler list of its own Connection. It holds a single call, so the identifier
// passed to Remove() and Has() is ignored.
struct SchedulerTask::State final : Base::SignalHandlers {
    State(Scheduler::Method method, float interval, SchedulerTime time, bool isRepeating)
        : method(std::move(method)), interval(interval), time(time), isRepeating(isRepeating) {}

    const Scheduler::Method method;
    const float interval;
    const SchedulerTime time;
    const bool isRepeating;
    float elapsed = 0;
    bool paused = false;
    std::atomic<bool> ended = false;

    // Leaves the State in the list until the next Tick(), so a method can cancel calls while
    // Tick() loops over them.
    void Remove(std::uint64_t) override { ended = true; }
    bool Has(std::uint64_t) const override { return !ended; }

    void CustomUpdate(float deltaTime) {
        if (ended || paused) return;
        elapsed += deltaTime;
        if (elapsed < interval) return;
        // Keeps the surplus instead of starting at zero: with an interval of 1 s, a frame of 2.5 s
        // makes one call and leaves 1.5 s, so the next frame calls again.
        elapsed -= interval;
        // Set before the call, so within its own method a single call already counts as ended.
        if (!isRepeating) ended = true;
        Engine::Guarded("a scheduled call", method);
    }
};

SchedulerTask::SchedulerTask(const std::shared_ptr<State>& state) : Connection(state, 1), state(state) {}

void SchedulerTask::SetPaused(bool paused) {
    if (const auto task = state.lock()) task->paused = paused;
}

float SchedulerTask::GetRemainingTime() const {
    const auto task = state.lock();
    // `elapsed` can exceed the interval after a long frame, hence the lower limit of 0.
    return task && !task->ended ? std::max(task->interval - task->elapsed, 0.f) : 0;
}

SchedulerTasks& SchedulerTasks::operator+=(SchedulerTask task) {
    std::erase_if(tasks, [](auto& old) { return !old.IsConnected(); });
    tasks.push_back(std::move(task));
    return *this;
}

void SchedulerTasks::SetPaused(bool paused) {
    for (SchedulerTask& task : tasks) task.SetPaused(paused);
}

// `ticking` is the last member: the lists and the mutex exist before the routine starts and are
// destroyed after it.
Scheduler::Scheduler()
    : ticking(Engine::App().scenes.routines.Start([this]() -> Engine::Routine {
          for (;;) {
              co_await Engine::NextFrame();
              Tick();
          }
      })) {}

Scheduler& Scheduler::Instance() { return Services::GetOrCreateService<Scheduler>(); }

SchedulerTask Scheduler::ScheduleMethod(Method method, float interval, SchedulerTime time) {
    return Add(std::move(method), interval, time, true);
}

SchedulerTask Scheduler::CallMethodWithDelay(Method method, float delay, SchedulerTime time) {
    return Add(std::move(method), delay, time, false);
}

SchedulerTask Scheduler::Add(Method method, float interval, SchedulerTime time, bool isRepeating) {
    const auto task = std::make_shared<SchedulerTask::State>(std::move(method), interval, time, isRepeating);
    const std::scoped_lock lock(addListMutex);
    addList.push_back(task);
    return SchedulerTask(task);
}

void Scheduler::Tick() {
    {
        // The lock ends before the methods run. They can therefore call Add() without a deadlock,
        // and what they add does not change the vector being looped over.
        const std::scoped_lock lock(addListMutex);
        schedulers.insert(schedulers.end(), addList.begin(), addList.end());
        addList.clear();
    }
    std::erase_if(schedulers, [](auto& task) { return task->ended.load(); });
    const auto& clock = Engine::App().clock;
    const float scaled = clock.Delta(), real = clock.UnscaledDelta();
    for (auto& task : schedulers) task->CustomUpdate(task->time == SchedulerTime::Real ? real : scaled);
}

} // namespace Modules::General
