/*
 * Times the user interface on a canvas with 100 lists and 4900 pictures. Screens builds it and
 * runs one frame, so that the timed loops start from a canvas that has been through a frame. The
 * benchmarks then run whole frames with and without a change, or call layout, drawing and hit
 * testing directly.
 */
#include "engine/app/Application.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Painter.h"
#include "engine/input/EventDispatcher.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Build.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Ui.h"

#include <benchmark/benchmark.h>

using namespace Engine;

namespace {

/// A hundred screens with a list of 49 pictures each.
struct Screens {
    Application app;
    Canvas& canvas = AddCanvas("canvas", nullptr, {1125, 2436});
    std::vector<ColumnLayout*> lists;

    Screens() {
        for (int i = 0; i < 100; ++i) {
            lists.push_back(&AddChild<ColumnLayout>(canvas.Object(), "list", {400, 800}));
            for (int k = 0; k < 49; ++k) AddChild<Image>(lists.back()->Object(), "picture", {100, 10});
        }
        // The first frame runs here, so that its cost doesn't count in any benchmark.
        app.RunFrame(0.016);
    }
};

// This is the baseline for FrameWithOneChangedList(): the difference between the two is the price
// of one changed list.
void FrameWithoutChanges(benchmark::State& state) {
    Screens screens;
    for (auto _ : state) screens.app.RunFrame(0.016);
}

void FrameWithOneChangedList(benchmark::State& state) {
    Screens screens;
    for (auto _ : state) {
        // Adds a little in each pass, so that the setter gets a new value instead of the one it
        // already has. A hundred passes add about 0.1.
        screens.lists[7]->SetSpacing(screens.lists[7]->Spacing() + 0.001f);
        screens.app.RunFrame(0.016);
    }
}

void ForcedLayoutOfAnUnchangedScreen(benchmark::State& state) {
    Screens screens;
    // Calls the layout directly instead of through RunFrame(), so nothing else of a frame is in
    // this time.
    for (auto _ : state) Ui::LayOut(screens.canvas.Object());
}

void DrawUnchangedCanvas(benchmark::State& state) {
    Screens screens;
    for (auto _ : state) {
        // A new painter for each pass keeps vertices from adding up; making it is part of the
        // time.
        Painter painter(ViewOf(nullptr));
        screens.canvas.Draw(painter);
        benchmark::DoNotOptimize(painter.Vertices().data());
    }
}

void FindTouchedObject(benchmark::State& state) {
    Screens screens;
    // Added after the frame in Screens, and no further frame is run before the search.
    auto& events = screens.app.scenes.Add("EventSystem").Add<EventDispatcher>();
    for (auto _ : state) benchmark::DoNotOptimize(events.HitAt({500, 1000}));
}

} // namespace

BENCHMARK(FrameWithoutChanges)->Unit(benchmark::kMicrosecond);
BENCHMARK(FrameWithOneChangedList)->Unit(benchmark::kMicrosecond);
BENCHMARK(ForcedLayoutOfAnUnchangedScreen)->Unit(benchmark::kMicrosecond);
BENCHMARK(DrawUnchangedCanvas)->Unit(benchmark::kMicrosecond);
BENCHMARK(FindTouchedObject)->Unit(benchmark::kMicrosecond);
