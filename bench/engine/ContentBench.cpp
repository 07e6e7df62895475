/*
 * Times loading a template, copying it and parsing its JSON. Each benchmark first builds a Room,
 * which registers the component Part, writes one template of 496 objects to a temporary folder and
 * deletes that folder at the end. Loading and copying reach the template by its name "Room", while
 * parsing reads the same file as text once and then works in memory.
 */
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/content/Json.h"
#include "engine/files/Files.h"
#include "engine/scene/Copy.h"
#include "engine/scene/Scenes.h"

#include <benchmark/benchmark.h>

#include <filesystem>

using namespace Engine;

namespace {

/// Component with about as many fields as a button, an image or a view of a room.
struct Part : Component {
    std::string text, sound;
    Base::Vector2 size;
    Base::Color color;
    float delay = 0;
    int kind = 0;
    bool pressed = false;
    Ref<SceneObject> shadow;
    Ref<Part> next;
    std::vector<Ref<Part>> group;
    // The keys in the JSON of Room, such as "text" and "next", have to match these names.
    void Describe(Base::Fields& f) override {
        f("text", text)("sound", sound)("size", size)("color", color)("delay", delay)("kind", kind)("pressed", pressed);
        f("shadow", shadow)("next", next)("group", group);
    }
};

struct Room {
    // Declared before app and path, because members are initialized in this order and both read
    // it.
    const std::string folder = std::filesystem::temp_directory_path() / "content-bench";
    Application app{{.contentFolder = folder, .dataFolder = folder}};
    const std::string path = folder + "/templates/Room.json";

    Room() {
        app.content.components.Add<Part>();
        app.scenes.Create("Main");
        // 1 + 9 x (1 + 54) objects
        Json root = *Json::Parse(R"({"Part": {}})");
        for (int i = 0; i < 9; ++i) {
            Json& group = root["children"]["Group " + std::to_string(i)];
            group = *Json::Parse(R"({"Part": {"group": ["Item 1", "Item 2", "Item 3"]}})");
            // Items are numbered 0 to 53, so "Item 1" to "Item 3" in the group and "../Item 7" in
            // the items name objects that exist.
            for (int k = 0; k < 54; ++k)
                group["children"]["Item " + std::to_string(k)] =
                    *Json::Parse(R"({"position": [10, 20], "Part": {"text": "Upgrade the kitchen", "size": [100, 50],
                        "color": "#ffcc00", "delay": 0.5, "kind": 3, "shadow": "..", "next": "../Item 7"}})");
        }
        Files::Write(path, root.ToText(Json::Layout::Indented));
    }
    // The body of a destructor runs before the members are destroyed, so app still exists while
    // its folder is deleted.
    ~Room() { Files::Delete(folder); }
};

void LoadTemplateOf500Objects(benchmark::State& state) {
    Room room;
    for (auto _ : state) {
        AssetLink<SceneObject> link("Room");
        link.Load().Wait();
        link.Release();
    }
}

void CopyTemplateOf500Objects(benchmark::State& state) {
    Room room;
    // Loaded once and held during the loop, so that no pass includes the loading.
    const auto source = room.app.content.Load<SceneObject>("Room");
    for (auto _ : state) {
        SceneObject& copy = Copy(*source);
        // Only Copy() is timed. The copy is destroyed and a frame is run off the clock, so that
        // copies don't pile up from pass to pass.
        state.PauseTiming();
        copy.DestroyNow();
        room.app.RunFrame(0.01);
        state.ResumeTiming();
    }
}

void ParseJson(benchmark::State& state) {
    Room room;
    const std::string text = *Files::Read(room.path);
    for (auto _ : state) benchmark::DoNotOptimize(Json::Parse(text));
    // Total bytes over all passes, from which the library reports bytes per second.
    state.SetBytesProcessed(static_cast<std::int64_t>(state.iterations() * text.size()));
}

BENCHMARK(LoadTemplateOf500Objects)->Unit(benchmark::kMicrosecond);
BENCHMARK(CopyTemplateOf500Objects)->Unit(benchmark::kMicrosecond);
BENCHMARK(ParseJson)->Unit(benchmark::kMicrosecond);

} // namespace
