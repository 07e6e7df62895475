#pragma once

#include "sdk/time/Scheduler.h"

#include <functional>
#include <memory>
#include <mutex>

namespace Modules::General {

/// Schedules method calls that are identified by their object and method, for callers that don't keep a SchedulerTask.
/// `scheduler.ScheduleMethod<&Lamp::Blink>(lamp, 0.5f);`. An object must unschedule its calls before it is destroyed.
/// Intervals and delays are in seconds. Thread-safe. The game's own code keeps the tasks.
class TargetScheduler {
public:
    /// Calls the method repeatedly. If it is scheduled already, only the interval changes, and starts again; a single
    /// call that is still to come stays a single one.
    template <auto method, class Target>
    void ScheduleMethod(Target& target, float interval = 0, SchedulerTime time = SchedulerTime::Scaled) {
        Schedule(
            &target, &Tag<method>, [&target] { std::invoke(method, target); }, interval, time);
    }
    /// Calls the method once, in addition to other scheduled calls. The returned task is valid until the call.
    template <auto method, class Target>
    std::weak_ptr<SchedulerTask> CallMethodWithDelay(Target& target, float delay = 0,
                                                     SchedulerTime time = SchedulerTime::Scaled) {
        const std::scoped_lock lock(mutex);
        return Add({&target, &Tag<method>, [&target] { std::invoke(method, target); }, delay, time, false});
    }

    template <auto method>
    void UnscheduleMethod(const void* target) {
        Unschedule(target, &Tag<method>);
    }
    void UnscheduleAllMethodForTarget(const void* target) { Unschedule(target, nullptr); }

    // A paused call keeps its remaining time.
    template <auto method>
    void PauseMethod(const void* target) {
        SetPaused(target, &Tag<method>, true);
    }
    template <auto method>
    void UnpauseMethod(const void* target) {
        SetPaused(target, &Tag<method>, false);
    }
    void PauseAllMethodForTarget(const void* target) { SetPaused(target, nullptr, true); }
    void UnpauseAllMethodForTarget(const void* target) { SetPaused(target, nullptr, false); }

private:
    template <auto method>
    static inline const char Tag = 0; // its address identifies the method

    struct Call {
        const void *target, *method;
        Scheduler::Method action;
        float interval;
        SchedulerTime time;
        bool isRepeating, isPaused = false;
        std::shared_ptr<SchedulerTask> task = std::make_shared<SchedulerTask>();

        /// Whether this is a call of the method that is still to come. `otherMethod` null = any method of the object.
        bool Matches(const void* otherTarget, const void* otherMethod) const {
            return target == otherTarget && (!otherMethod || method == otherMethod) && task->IsConnected();
        }
    };
    void Schedule(const void* target, const void* method, Scheduler::Method action, float interval, SchedulerTime time);
    std::weak_ptr<SchedulerTask> Add(Call call);
    static void Start(Call& call);
    void Unschedule(const void* target, const void* method);
    void SetPaused(const void* target, const void* method, bool isPaused);

    std::mutex mutex;
    std::vector<Call> calls;
};

} // namespace Modules::General
