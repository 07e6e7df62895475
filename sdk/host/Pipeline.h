#pragma once

#include "base/Function.h"
#include "engine/app/Log.h"
#include "engine/time/Routine.h"

#include <deque>
#include <memory>
#include <stdexcept>

namespace Modules::Vorrel {

enum class PipelineStatus { None, WaitingToRun, Running, Succeeded, Failed, Canceled };

/// When a task still runs although one before it has failed, or the pipeline was cancelled.
enum class PipelineTaskRunCase { None = 0, OnSuccess = 1, OnFailure = 2, OnCancel = 4, Always = 7 };

/// Tasks that run one after another, once.
class PipelineBase {
public:
    virtual ~PipelineBase() = default;

    PipelineStatus Status() const { return status; }
    bool IsCompleted() const { return status >= PipelineStatus::Succeeded; }
    bool IsCancellationRequested() const { return isCancellationRequested; }
    bool HasFailedTasks() const { return hasFailedTasks; }

    /// The task that is running comes to its end first.
    void Cancel() { isCancellationRequested = true; }

    virtual Engine::Routine ExecuteAsync() = 0;

protected:
    bool IsSkipped(PipelineTaskRunCase runCase) const {
        const auto includes = [&](auto flag) { return (static_cast<int>(runCase) & static_cast<int>(flag)) != 0; };
        return (hasFailedTasks && !includes(PipelineTaskRunCase::OnFailure)) ||
               (isCancellationRequested && !includes(PipelineTaskRunCase::OnCancel));
    }

    PipelineStatus status = PipelineStatus::None;
    bool isCancellationRequested = false, hasFailedTasks = false;
    friend class PipelineExecutor;
};

template <class Context>
class IPipelineTask {
public:
    virtual ~IPipelineTask() = default;
    virtual PipelineTaskRunCase RunCase() const { return PipelineTaskRunCase::OnSuccess; }
    /// Before the first task of the pipeline runs.
    virtual void Prepare(PipelineBase&) {}
    /// Fails by an exception, which is logged.
    virtual Engine::Routine ExecuteAsync(PipelineBase& pipeline, Context& context) = 0;
};

/// A pipeline whose tasks share an object.
template <class Context>
class Pipeline final : public PipelineBase {
public:
    explicit Pipeline(Context context = {}) : context(std::move(context)) {}

    Context context;

    Pipeline& AddTask(std::unique_ptr<IPipelineTask<Context>> task) {
        tasks.push_back(std::move(task));
        return *this;
    }

    Engine::Routine ExecuteAsync() override {
        if (status > PipelineStatus::WaitingToRun)
            throw std::logic_error("The pipeline is already awaiting execution.");
        status = PipelineStatus::Running;
        for (auto& task : tasks) task->Prepare(*this);
        while (!tasks.empty()) {
            const auto task = std::move(tasks.front());
            tasks.pop_front();
            if (IsSkipped(task->RunCase())) continue;
            bool succeeded = false;
            try {
                succeeded = co_await task->ExecuteAsync(*this, context);
            } catch (...) {
                Engine::Log::Exception("a task of a pipeline");
            }
            hasFailedTasks |= !succeeded;
        }
        status = isCancellationRequested ? PipelineStatus::Canceled
                 : hasFailedTasks        ? PipelineStatus::Failed
                                         : PipelineStatus::Succeeded;
    }

private:
    std::deque<std::unique_ptr<IPipelineTask<Context>>> tasks;
};

/// Runs pipelines one after another.
class PipelineExecutor {
public:
    ~PipelineExecutor() { running.Stop(); }

    bool IsRunning() const { return running.IsRunning(); }
    void Add(std::shared_ptr<PipelineBase> pipeline);

private:
    Engine::Routine Run();

    std::deque<std::shared_ptr<PipelineBase>> pipelines;
    Engine::RoutineHandle running;
};

/// Steps that complete a configuration one after another.
template <class Config>
class ConfigurationQueue {
public:
    /// A step either returns a routine or is done when it returns.
    template <class Step>
    ConfigurationQueue& Add(Step step) {
        if constexpr (std::is_void_v<std::invoke_result_t<Step, Config&>>)
            steps.push_back([step = std::move(step)](Config& config) {
                step(config);
                return Engine::Routine();
            });
        else
            steps.push_back(std::move(step));
        return *this;
    }

    /// A step that fails ends this; those behind it wait for the next call.
    Engine::Routine Process(Config& config) {
        while (!steps.empty()) {
            const auto step = std::move(steps.front());
            steps.pop_front();
            if (!co_await step(config)) throw std::runtime_error("A step of a configuration has failed");
        }
    }

private:
    std::deque<std::function<Engine::Routine(Config&)>> steps;
};

} // namespace Modules::Vorrel
