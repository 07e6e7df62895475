#pragma once

#include "base/Signal.h"
#include "engine/time/OwnRoutine.h"
#include "sdk/startup/IInitializableService.h"

#include <mutex>
#include <vector>

namespace Modules::General {

enum class SchedulerTime { Scaled, Real };

/// A call that is going to come. It ends with this object, or with the bag of connections that this is put into.
class [[nodiscard]] SchedulerTask : public Base::Connection {
public:
    SchedulerTask() = default;

    /// Time stands still for a paused one.
    void SetPaused(bool paused);
    /// In seconds.
    float GetRemainingTime() const;

private:
    friend class Scheduler;
    struct State;
    explicit SchedulerTask(const std::shared_ptr<State>& state);
    std::weak_ptr<State> state;
};

/// All the calls of one holder, which end with it and can stand still together.
class SchedulerTasks {
public:
    SchedulerTasks& operator+=(SchedulerTask task);
    void SetPaused(bool paused);
    void Clear() { std::exchange(tasks, {}); }

private:
    std::vector<SchedulerTask> tasks;
};

/// Calls functions later, on the main thread, for those who are no component and have no routine.
class Scheduler {
public:
    using InQueue = InitQueueService<-250, Scheduler>;
    using Method = std::function<void()>;

    Scheduler();
    Scheduler(const Scheduler&) = delete;

    /// The service of the application. The first to ask, on the main thread, makes it.
    static Scheduler& Instance();

    // From any thread. What is asked for during a tick waits for the next one.

    /// Again and again, at most once a frame: what a long frame has missed is made up for in those behind it.
    SchedulerTask ScheduleMethod(Method method, float interval = 0, SchedulerTime time = SchedulerTime::Scaled);
    /// Once.
    SchedulerTask CallMethodWithDelay(Method method, float delay = 0, SchedulerTime time = SchedulerTime::Scaled);

private:
    SchedulerTask Add(Method method, float interval, SchedulerTime time, bool isRepeating);
    void Tick();

    std::vector<std::shared_ptr<SchedulerTask::State>> schedulers, addList;
    std::mutex addListMutex;
    Engine::OwnRoutine ticking;
};

} // namespace Modules::General
