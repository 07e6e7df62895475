/*
 * Times how a painter is filled from a scene of sprites that share one small texture. The first
 * argument is the number of sprites, the second tells whether the camera's object is reordered
 * among its siblings before each pass. The scene is built once, and the same painter is reset and
 * filled again each time.
 */
#include "engine/app/Application.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/Painter.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/drawing/Texture.h"
#include "engine/scene/Scenes.h"

#include <benchmark/benchmark.h>

using namespace Engine;

/// Measures how long it takes to sort sprites and write their vertices, without the GPU.
static void PaintSprites(benchmark::State& state) {
    Application app;
    Camera& camera = app.scenes.Add("camera").Add<Camera>();
    const auto sprite = std::make_shared<Sprite>(std::make_shared<Texture>(8, 8));
    for (int i = 0; i < state.range(0); ++i) {
        auto& renderer = app.scenes.Add("sprite").Add<SpriteRenderer>();
        renderer.sprite = sprite;
        // Orders repeat from 0 to 6, so the order of creation is not the sorted one: sprite 6 gets
        // 6, sprite 7 gets 0 again.
        renderer.SetOrder(i % 7);
    }
    const bool sceneChanges = state.range(1) != 0;
    Painter painter(camera.GetView());
    for (auto _ : state) {
        if (sceneChanges) camera.Object().SetAsFirstSibling();
        painter.Reset(camera.GetView());
        app.drawing.Paint(painter, &camera);
        benchmark::DoNotOptimize(painter.Vertices().data());
    }
}
BENCHMARK(PaintSprites)->Args({5000, 0})->Args({5000, 1})->Unit(benchmark::kMicrosecond);
