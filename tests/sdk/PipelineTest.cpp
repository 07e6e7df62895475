/*
 * Checks how pipelines choose their tasks after a failure or a cancellation, how an executor lines
 * pipelines up, and how a queue of configuration steps resumes after an error. Tasks write their
 * letters into the pipeline's context, so the final string shows which of them ran and in which
 * order. Everything advances by frames, so each test adds its work, runs frames and then compares.
 */
#include "sdk/host/Pipeline.h"

#include "engine/scene/Scenes.h"
#include "tests/sdk/TestApplication.h"

#include <gtest/gtest.h>

using namespace Modules::Vorrel;
using enum PipelineTaskRunCase;

namespace {

using Work = std::function<void(PipelineBase&)>;

/// Adds its name to the context a frame after it was started, and then does some work.
struct Task : IPipelineTask<std::string> {
    Task(char name, PipelineTaskRunCase runCase, Work work) : name(name), runCase(runCase), work(std::move(work)) {}
    PipelineTaskRunCase RunCase() const override { return runCase; }
    Engine::Routine ExecuteAsync(PipelineBase& pipeline, std::string& done) override {
        co_await Engine::NextFrame();
        // The letter is added before the work, so a task that throws or cancels is still seen in
        // the context.
        done += name;
        if (work) work(pipeline);
    }
    const char name;
    const PipelineTaskRunCase runCase;
    const Work work;
};

class PipelineTest : public testing::Test {
protected:
    // Only task a gets work, so its outcome alone decides which of b to e may follow. Between them
    // they cover all four run cases used here.
    static std::shared_ptr<Pipeline<std::string>> Make(Work workOfFirst) {
        auto pipeline = std::make_shared<Pipeline<std::string>>();
        pipeline->AddTask(std::make_unique<Task>('a', None, std::move(workOfFirst)))
            .AddTask(std::make_unique<Task>('b', None, nullptr))
            .AddTask(std::make_unique<Task>('c', OnFailure, nullptr))
            .AddTask(std::make_unique<Task>('d', OnCancel, nullptr))
            .AddTask(std::make_unique<Task>('e', Always, nullptr));
        return pipeline;
    }
    void RunFrames() {
        // Each task waits one frame and a pipeline has five at most to run, so three pipelines in
        // a row need about 15 of these 20 frames.
        for (int frame = 0; frame < 20; ++frame) application.RunFrame(0.02);
    }

    TestApplication application;
};

} // namespace

TEST_F(PipelineTest, TasksDecideWhetherTheyRunAfterAFailureOrACancellation) {
    const auto fail = [](PipelineBase&) { throw std::runtime_error("broken"); };
    const auto cancel = [](PipelineBase& pipeline) { pipeline.Cancel(); };
    // Cancels first, since nothing after the throw would run.
    const auto both = [&](PipelineBase& pipeline) { cancel(pipeline), fail(pipeline); };
    // After a failure c runs and b is skipped; after a cancellation d runs instead. If both
    // happen, the status is Canceled and neither c nor d runs, which leaves "ae".
    const struct {
        Work work;
        const char* done;
        PipelineStatus status;
    } cases[] = {{nullptr, "abcde", PipelineStatus::Succeeded},
                 {fail, "ace", PipelineStatus::Failed},
                 {cancel, "ade", PipelineStatus::Canceled},
                 {both, "ae", PipelineStatus::Canceled}};
    // Shared by all cases, so a failed or canceled pipeline must not keep the next one from
    // running.
    PipelineExecutor executor;
    for (auto& expected : cases) {
        const auto pipeline = Make(expected.work);
        executor.Add(pipeline);
        // A pipeline that is already waiting or running can't be added again.
        EXPECT_THROW(executor.Add(pipeline), std::logic_error);
        RunFrames();
        EXPECT_EQ(pipeline->context, expected.done);
        EXPECT_EQ(pipeline->Status(), expected.status);
    }
}

TEST_F(PipelineTest, AnExecutorRunsOnePipelineAfterAnother) {
    PipelineExecutor executor;
    const auto second = Make(nullptr);
    // Adds to the executor while it is busy. By then `third` is already in line, so `second` comes
    // last.
    const auto first = Make([&](PipelineBase&) { executor.Add(second); });
    // Runs inside the first task of `third`, which proves that pipelines don't overlap.
    const auto third = Make([&](PipelineBase&) { EXPECT_TRUE(first->IsCompleted()); });
    executor.Add(first);
    executor.Add(third);
    RunFrames();
    EXPECT_EQ(second->Status(), PipelineStatus::Succeeded);
    EXPECT_FALSE(executor.IsRunning());
}

TEST_F(PipelineTest, AConfigurationIsCompletedStepByStep) {
    // Steps may be plain functions or coroutines; the second one needs a frame to finish.
    ConfigurationQueue<std::string> queue;
    queue.Add([](std::string& config) { config += "a"; })
        .Add([](std::string& config) -> Engine::Routine {
            co_await Engine::NextFrame();
            config += "b";
        })
        .Add([](std::string&) { throw std::runtime_error("broken"); })
        .Add([](std::string& config) { config += "c"; });
    std::string config;
    // The outcome is read after the frames, because the run is still waiting in the second step
    // when Start returns.
    const auto process = [&] {
        const auto run = application.scenes.routines.Start([&] { return queue.Process(config); });
        RunFrames();
        return !run.HasFailed();
    };
    EXPECT_FALSE(process());
    EXPECT_EQ(config, "ab");
    // The second run goes on behind the step that threw. Finished steps aren't repeated, or the
    // text would be "ababc".
    EXPECT_TRUE(process());
    EXPECT_EQ(config, "abc");
}
