/*
 * Keeps an entry for each scheduled call, identified by the addresses of its object and method,
 * and runs it through a Scheduler task. Scheduling a method again restarts the matching entry;
 * otherwise a new one is added and started. Add() and Start() take no lock, so their caller must
 * hold the mutex.
 */
#include "spare/sdk/time/TargetScheduler.h"

#include "sdk/log/CustomDebug.h"

namespace Modules::General {

void TargetScheduler::Schedule(const void* target, const void* method, Scheduler::Method action, float interval,
                               SchedulerTime time) {
    const std::scoped_lock lock(mutex);
    bool isScheduled = false;
    for (Call& call : calls) {
        if (!call.Matches(target, method)) continue;
        CustomDebug::LogFormat("Scheduler: update interval for method from: {0} to: {1}", call.interval, interval);
        call.interval = interval;
        Start(call);
        isScheduled = true;
    }
    if (!isScheduled) Add({target, method, std::move(action), interval, time, true});
}

std::weak_ptr<SchedulerTask> TargetScheduler::Add(Call call) {
    std::erase_if(calls,
                  [](const Call& existing) { return !existing.task->IsConnected(); }); // single calls that are over
    Start(calls.emplace_back(std::move(call)));
    return calls.back().task;
}

void TargetScheduler::Start(Call& call) {
    // Assigning through the pointer keeps the same task object, so weak pointers returned by Add()
    // still refer to it after a restart.
    auto& scheduler = Scheduler::Instance();
    *call.task = call.isRepeating ? scheduler.ScheduleMethod(call.action, call.interval, call.time)
                                  : scheduler.CallMethodWithDelay(call.action, call.interval, call.time);
    // The task was just replaced, so the entry's pause flag is applied again; a paused call stays
    // paused when its interval changes.
    call.task->SetPaused(call.isPaused);
}

void TargetScheduler::Unschedule(const void* target, const void* method) {
    const std::scoped_lock lock(mutex);
    std::erase_if(calls, [&](const Call& call) { return call.Matches(target, method); });
}

void TargetScheduler::SetPaused(const void* target, const void* method, bool isPaused) {
    const std::scoped_lock lock(mutex);
    for (Call& call : calls) {
        if (!call.Matches(target, method)) continue;
        call.isPaused = isPaused;
        call.task->SetPaused(isPaused);
    }
}

} // namespace Modules::General
