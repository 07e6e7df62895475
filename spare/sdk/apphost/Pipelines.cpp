/*
 * Queues pipelines and runs them one at a time in a single routine: Add() marks a pipeline as
 * waiting and starts the routine if none runs, and Run() drains the queue.
 */
#include "spare/sdk/apphost/Pipelines.h"

#include "engine/app/Application.h"
#include "engine/scene/Scenes.h"

namespace Modules::Vorrel::Pipeline {

PipelineExecutor& PipelineExecutor::Instance() { return Engine::App().The<PipelineExecutor>(); }

void PipelineExecutor::Add(std::shared_ptr<PipelineBase> pipeline) {
    if (pipeline->status != PipelineStatus::None)
        throw std::logic_error("The pipeline is already added to another pipeline executor");
    pipeline->status = PipelineStatus::WaitingToRun;
    pipelines.push_back(std::move(pipeline));
    if (!std::exchange(isRunning, true)) Engine::App().scenes.routines.Start([this] { return Run(); });
}

Engine::Routine PipelineExecutor::Run() {
    Engine::Log::Message("Executor: Started.");
    while (!pipelines.empty()) {
        // Taken off the queue before the wait, because Add() may change the deque while the
        // pipeline runs.
        const auto pipeline = std::move(pipelines.front());
        pipelines.pop_front();
        co_await pipeline->ExecuteAsync();
    }
    Engine::Log::Message("Executor: Finished.");
    isRunning = false;
}

} // namespace Modules::Vorrel::Pipeline
