/*
 * Stresses the sound manager with far more requests than it has places for, and checks its
 * bookkeeping on the way. Each iteration spreads the requests over 60 frames, stops everything,
 * runs one more frame and then expects silence and one end callback per request.
 */
#include "engine/app/Application.h"
#include "engine/files/Files.h"
#include "engine/scene/Scenes.h"
#include "sdk/services/ServiceRoot.h"
#include "sdk/sound/SoundManager.h"
#include "tests/sdk/sound/SoundFile.h"

#include <benchmark/benchmark.h>

#include <chrono>
#include <filesystem>

using namespace Modules::Sound;

namespace {

/// Plays 1000 sounds within 60 frames, although only 10 may play at the same time. Reports the time of the longest
/// frame.
void PlayAThousandSounds(benchmark::State& state) {
    const std::string folder = std::filesystem::temp_directory_path() / "sound-bench";
    Engine::Application app({.contentFolder = folder, .dataFolder = folder, .audible = state.range(0) != 0});
    Modules::General::ServiceRoot root;
    const auto prefab = Engine::Scenes::MakeTemplate("sound");
    SoundManager sounds(&prefab->Add<AudioSourceWrapper>(), 10, true);
    sounds.SetSoundEnabled(true);
    sounds.AddSound("click", MakeSound("Click", 0.3f), 4, false);
    const auto otherSound = MakeSound("Other", 0.3f);

    double longest = 0;
    int ended = 0;
    for (auto _ : state) {
        for (int frame = 0, requested = 0; frame < 60; ++frame) {
            const auto start = std::chrono::steady_clock::now();
            // Spreads 1000 requests evenly despite the integer division: the limit is 16 in the
            // first frame and 33 in the second, so 17 more are made there, and it is exactly 1000
            // in the last.
            for (; requested < (frame + 1) * 1000 / 60; ++requested)
                sounds.Play(requested % 2 ? SoundToPlay("click") : SoundToPlay(otherSound), {},
                            [&](auto&) { ++ended; });
            app.RunFrame(1 / 60.0);
            const std::chrono::duration<double, std::milli> duration = std::chrono::steady_clock::now() - start;
            longest = std::max(longest, duration.count());
            if (sounds.ActiveCount() > 10) state.SkipWithError("More than 10 sounds play at once");
        }
        // The sounds that still play must end too, or the count of callbacks below would stay
        // under 1000.
        sounds.StopAll();
        app.RunFrame(1 / 60.0);
        if (sounds.ActiveCount() != 0 || ended != 1000)
            state.SkipWithError("Not all sounds have ended and returned their sources");
        // The callbacks captured this counter by reference, so it is reset only after the check.
        ended = 0;
    }
    state.counters["longest frame, ms"] = longest;
    Engine::Files::Delete(folder);
}
BENCHMARK(PlayAThousandSounds)->Arg(0)->Arg(1)->ArgName("audible")->Unit(benchmark::kMillisecond);

} // namespace
