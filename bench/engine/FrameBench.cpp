/*
 * Times three costs of the engine without a window: a frame with many moves and routines, a copy
 * of a large tree, and the life of an empty application. The first two build their trees with
 * AddObjects().
 */
#include "engine/app/Application.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/scene/Scenes.h"
#include "engine/time/Routine.h"

#include <benchmark/benchmark.h>

using namespace Engine;

namespace {

struct Plain : Component {
    Ref<SceneObject> parent;
    float value = 0;
    void Describe(Base::Fields& f) override { f("parent", parent)("value", value); }
};

// Makes objects / 10 branches with nine leaves each: 5000 gives 500 branches and 4500 leaves,
// besides the root. A remainder below ten is dropped.
SceneObject& AddObjects(SceneObject& root, int objects) {
    for (int i = 0; i < objects / 10; ++i) {
        SceneObject& branch = root.AddChild("branch");
        for (int leaf = 0; leaf < 9; ++leaf) branch.AddChild("leaf").Add<Plain>().parent = &branch;
    }
    return root;
}

/// A busy moment of the game, without drawing: it should take less than 2 ms.
void BusyFrame(benchmark::State& state) {
    Application app;
    SceneObject& root = AddObjects(app.scenes.Add("root"), 5000);
    // The limit of 500 is the number of branches made above; a higher one would ask for children
    // that don't exist. The loops are endless so that the moves last however many frames are run.
    for (std::size_t i = 0; i < 500; ++i)
        MoveLocalTo(root.Child(i).Child(0), {1, 1, 1}, 1).SetLoops(Tween::Endless, Loop::BackAndForth);
    auto& owner = root.Add<Plain>();
    for (int i = 0; i < 200; ++i)
        owner.StartRoutine([]() -> Routine {
            while (true) co_await Seconds(0.5);
        });
    for (auto _ : state) app.RunFrame(1.0 / 60);
}
BENCHMARK(BusyFrame)->Unit(benchmark::kMicrosecond);

void CopyOfFiveThousandObjects(benchmark::State& state) {
    Application app;
    auto tree = Scenes::MakeTemplate("root");
    AddObjects(*tree, 5000);
    for (auto _ : state) {
        // The call that destroys the copy is timed as well; only the frame after it is not.
        Copy(*tree).DestroyNow();
        state.PauseTiming();
        app.RunFrame(1.0 / 60);
        state.ResumeTiming();
    }
}
BENCHMARK(CopyOfFiveThousandObjects)->Unit(benchmark::kMicrosecond);

void StartOfTheApplication(benchmark::State& state) {
    // Each pass includes the destructor, since the object ends with the loop body.
    for (auto _ : state) Application app;
}
BENCHMARK(StartOfTheApplication)->Unit(benchmark::kMicrosecond);

} // namespace
