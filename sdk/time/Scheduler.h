#pragma once

#include "base/Signal.h"
#include "engine/time/OwnRoutine.h"
#include "sdk/startup/IInitializableService.h"

#include <mutex>
#include <vector>

namespace Modules::General {

enum class SchedulerTime { Scaled, Real };

/// Pending call of a Scheduler. Destroying this object cancels the call; it can also be put into a Connections.
class [[nodiscard]] SchedulerTask : public Base::Connection {
public:
    SchedulerTask() = default;

    /// While paused, the remaining time does not change.
    void SetPaused(bool paused);
    /// In seconds.
    float GetRemainingTime() const;

private:
    friend class Scheduler;
    struct State;
    explicit SchedulerTask(const std::shared_ptr<State>& state);
    std::weak_ptr<State> state;
};

/// Pending calls that can be paused and cancelled together. Destroying this object cancels them.
class SchedulerTasks {
public:
    SchedulerTasks& operator+=(SchedulerTask task);
    void SetPaused(bool paused);
    void Clear() { std::exchange(tasks, {}); }

private:
    std::vector<SchedulerTask> tasks;
};

/// Calls functions later, on the main thread. For classes that are no components and have no routines.
class Scheduler {
public:
    using InQueue = InitQueueService<-250, Scheduler>;
    using Method = std::function<void()>;

    Scheduler();
    Scheduler(const Scheduler&) = delete;

    /// Returns the service of the application. The first call creates it, and must be on the main thread.
    static Scheduler& Instance();

    // Both can be called on any thread. Calls that are added by a scheduled function begin in the next frame. Times are
    // in seconds.

    /// Calls `method` repeatedly, at most once a frame. Calls that were missed in a long frame are made up for in the
    /// next frames.
    SchedulerTask ScheduleMethod(Method method, float interval = 0, SchedulerTime time = SchedulerTime::Scaled);
    /// Calls `method` once.
    SchedulerTask CallMethodWithDelay(Method method, float delay = 0, SchedulerTime time = SchedulerTime::Scaled);

private:
    SchedulerTask Add(Method method, float interval, SchedulerTime time, bool isRepeating);
    void Tick();

    std::vector<std::shared_ptr<SchedulerTask::State>> schedulers, addList;
    std::mutex addListMutex;
    Engine::OwnRoutine ticking;
};

} // namespace Modules::General
