#pragma once

#include "base/EnumNames.h"
#include "engine/app/Log.h"
#include "engine/time/RoutineOf.h"

#include <deque>
#include <exception>
#include <memory>
#include <stdexcept>
#include <type_traits>
#include <utility>
#include <vector>

// Queues of tasks for applications with an AppHost. The game's flows are drawn as AppFlow::AppFlowGraph instead.
namespace Modules::Vorrel {

namespace Pipeline {

enum class PipelineStatus { None, WaitingToRun, Running, Succeeded, Failed, Canceled };
ENUM_NAMES(PipelineStatus, None, WaitingToRun, Running, Succeeded, Failed, Canceled);
enum class PipelineTaskStatus { None, Succeeded, Failed, Canceled };
ENUM_NAMES(PipelineTaskStatus, None, Succeeded, Failed, Canceled);
/// States of the pipeline in which a task runs. After a failure, tasks without OnFailure are skipped, and after a
/// cancellation those without OnCancel. Until then all tasks run, even those without OnSuccess.
enum class PipelineTaskRunCase { None = 0, OnSuccess = 1, OnFailure = 2, OnCancel = 4, Always = 7 };

/// Sequence of tasks that run once, one after the other.
class PipelineBase {
public:
    virtual ~PipelineBase() = default;

    PipelineStatus Status() const { return status; }
    bool IsCompleted() const { return status >= PipelineStatus::Succeeded; }
    bool IsCancellationRequested() const { return isCancellationRequested; }
    bool HasFailedTasks() const { return hasFailedTasks; }
    const std::vector<std::exception_ptr>& Exceptions() const { return exceptions; }
    void RegisterException(std::exception_ptr exception) { exceptions.push_back(std::move(exception)); }
    /// Requests cancellation. A task that is running is not interrupted.
    void Cancel() { isCancellationRequested = true; }

    /// Gives no status after an exception, or if the pipeline is running or has run already.
    virtual Engine::RoutineOf<PipelineStatus> ExecuteAsync() = 0;

protected:
    friend class PipelineExecutor;
    PipelineStatus status = PipelineStatus::None;
    bool isCancellationRequested = false, hasFailedTasks = false;
    std::vector<std::exception_ptr> exceptions;
};

/// Task of a pipeline. All tasks of a pipeline share one `Context`.
template <class Context>
class IPipelineTask {
public:
    virtual ~IPipelineTask() = default;
    virtual PipelineTaskRunCase RunCase() const { return PipelineTaskRunCase::OnSuccess; }
    /// Returns how the task has ended. None if it has not, or was skipped.
    PipelineTaskStatus Status() const { return status; }
    /// Called for all tasks before the first one runs.
    virtual void Prepare(PipelineBase&) {}
    /// A task that ends without a status, for example by an exception, counts as failed.
    virtual Engine::RoutineOf<PipelineTaskStatus> ExecuteAsync(PipelineBase& pipeline, Context& context) = 0;

private:
    template <class>
    friend class Pipeline;
    PipelineTaskStatus status = PipelineTaskStatus::None;
};

struct NullPipelineContext {};

/// Runs its tasks in order, once.
template <class T>
class Pipeline final : public PipelineBase {
public:
    using Task = std::shared_ptr<IPipelineTask<T>>;

    /// The second constructor shares the list: others may still add tasks.
    Pipeline(T context, std::deque<Task> tasks)
        : Pipeline(std::move(context), std::make_shared<std::deque<Task>>(std::move(tasks))) {}
    Pipeline(T context, std::shared_ptr<std::deque<Task>> tasks)
        : Context(std::move(context)), tasksQueue(std::move(tasks)) {}

    T Context;

    Engine::RoutineOf<PipelineStatus> ExecuteAsync() override {
        if (status > PipelineStatus::WaitingToRun)
            throw std::logic_error("The pipeline is already awaiting execution.");
        status = PipelineStatus::Running;
        for (std::size_t i = 0; i < tasksQueue->size(); ++i) { // by index, because Prepare() may add tasks
            const Task task = (*tasksQueue)[i];
            task->Prepare(*this);
        }
        while (!tasksQueue->empty()) {
            const Task task = std::move(tasksQueue->front());
            tasksQueue->pop_front();
            const auto runs = [&](PipelineTaskRunCase runCase) { return (int(task->RunCase()) & int(runCase)) != 0; };
            if ((hasFailedTasks && !runs(PipelineTaskRunCase::OnFailure)) ||
                (isCancellationRequested && !runs(PipelineTaskRunCase::OnCancel)))
                continue;
            task->status = *co_await Run(*task);
            if (task->status == PipelineTaskStatus::Failed) hasFailedTasks = true;
        }
        if (isCancellationRequested)
            status = PipelineStatus::Canceled;
        else
            status = hasFailedTasks ? PipelineStatus::Failed : PipelineStatus::Succeeded;
        co_return status;
    }

private:
    Engine::RoutineOf<PipelineTaskStatus> Run(IPipelineTask<T>& task) {
        try {
            auto running = task.ExecuteAsync(*this, Context);
            if (const auto result = co_await running) co_return result;
            if (!running.Error()) throw std::runtime_error("A task of a pipeline has not said how it went");
            RegisterException(running.Error());
        } catch (...) {
            Engine::Log::Exception("a pipeline");
            RegisterException(std::current_exception());
        }
        co_return PipelineTaskStatus::Failed;
    }

    const std::shared_ptr<std::deque<Task>> tasksQueue;
};

/// Runs pipelines one after the other.
class PipelineExecutor {
public:
    static PipelineExecutor& Instance();

    bool IsRunning() const { return isRunning; }
    /// Throws if the pipeline was added before, or has run.
    void Add(std::shared_ptr<PipelineBase> pipeline);

private:
    Engine::Routine Run();

    std::deque<std::shared_ptr<PipelineBase>> pipelines;
    bool isRunning = false;
};

/// Collects tasks, and creates pipelines with them.
template <class T = NullPipelineContext>
class PipelineBuilder {
public:
    explicit PipelineBuilder(T context = {}) : context(std::move(context)) {}

    PipelineBuilder& SetExecutor(PipelineExecutor& newExecutor) {
        executor = &newExecutor;
        return *this;
    }
    PipelineBuilder& AddTask(std::shared_ptr<IPipelineTask<T>> task) {
        tasks->push_back(std::move(task));
        return *this;
    }
    /// The pipeline shares the task list with the builder: tasks added later still run, unless it has ended.
    std::shared_ptr<Pipeline<T>> Build() const { return std::make_shared<Pipeline<T>>(context, tasks); }
    std::shared_ptr<Pipeline<T>> BuildAndSubmit() {
        auto pipeline = Build();
        (executor ? *executor : PipelineExecutor::Instance()).Add(pipeline);
        return pipeline;
    }

private:
    T context;
    const std::shared_ptr<std::deque<std::shared_ptr<IPipelineTask<T>>>> tasks =
        std::make_shared<std::deque<std::shared_ptr<IPipelineTask<T>>>>();
    PipelineExecutor* executor = nullptr;
};

} // namespace Pipeline

/// Steps that fill one configuration, in order. If a step fails, the routine fails, and the next Process() continues
/// with the step after it.
template <class T>
class ConfigurationQueue {
public:
    using Step = std::function<Engine::Routine(T&)>;

    /// Adds a function that takes the configuration. It may return a routine, which is waited for.
    template <class Function>
    void Add(Function function) {
        if constexpr (std::is_same_v<std::invoke_result_t<Function, T&>, Engine::Routine>)
            queue.push_back(std::move(function));
        else
            queue.push_back([function = std::move(function)](T& config) {
                function(config);
                return Engine::Routine();
            });
    }
    /// The configuration must exist until the routine has ended.
    Engine::Routine Process(T& config) {
        while (!queue.empty()) {
            const Step step = std::move(queue.front());
            queue.pop_front();
            if (!co_await step(config)) throw std::runtime_error("A step of the configuration has failed");
        }
    }

private:
    std::deque<Step> queue;
};

} // namespace Modules::Vorrel
