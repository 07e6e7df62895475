/*
 * Times the small parts that a game's tick and rules are built on: event bus, action scheduler,
 * lock stack, random numbers and fixed-point sine. Each benchmark prepares its objects before the
 * loop, so that only the calls inside the loop are timed.
 */
#include "puzzle/events/ActionScheduler.h"
#include "puzzle/events/EventBus.h"
#include "puzzle/locks/LockStack.h"
#include "puzzle/values/EntropySource.h"
#include "puzzle/values/FixedMath.h"

#include <benchmark/benchmark.h>

using namespace Puzzle;

namespace {

/// Measures the part of a tick that each game needs, even if nothing happens.
void IdleTick(benchmark::State& state) {
    EventBus bus;
    const auto connection = bus.Subscribe<int>([](int) {});
    ActionStream actions;
    ActionScheduler scheduler;
    const LockStack locks;
    for (auto _ : state) {
        actions.Process();
        scheduler.Update(DeltaTime(16));
        benchmark::DoNotOptimize(locks.IsLocked());
        bus.Tick();
    }
}
BENCHMARK(IdleTick);

void ReadLocks(benchmark::State& state) {
    LockStack locks;
    // No predicate reports true, so none of the three answers can end a search for a closed lock
    // early.
    for (int i = 0; i < 3; ++i) locks.AddLock(std::make_shared<PredicateLock>([] { return false; }));
    for (auto _ : state) benchmark::DoNotOptimize(locks.IsLocked());
}
BENCHMARK(ReadLocks);

void DrawNumber(benchmark::State& state) {
    EntropySource source(42);
    for (auto _ : state) benchmark::DoNotOptimize(source.GetRandom(0, 6));
}
BENCHMARK(DrawNumber);

void FireEvent(benchmark::State& state) {
    EventBus bus;
    int sum = 0;
    const auto connection = bus.Subscribe<int>([&](int event) { sum += event; });
    for (auto _ : state) {
        bus.FireEvent(1);
        bus.Tick();
    }
    // Uses the sum after the loop, so that the compiler can't drop the handler's additions as dead
    // work.
    benchmark::DoNotOptimize(sum);
}
BENCHMARK(FireEvent);

void Sine(benchmark::State& state) {
    Fixed angle = 0;
    // The angle grows with each call, so one sine can't be computed once and reused.
    for (auto _ : state) benchmark::DoNotOptimize(FixedMath::Sin(angle += Fixed(1, 100)));
}
BENCHMARK(Sine);

} // namespace
