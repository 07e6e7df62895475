/*
 * Writes one shared seed to the listed particle systems, restarting those that are playing.
 */
#include "merge/board/ParticleSystemSeed.h"

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"

namespace MergeGame {

void ParticleSystemSeed::Refresh(bool randomSeed) {
    if (randomSeed) seed = static_cast<std::uint32_t>(Engine::App().random.Integer(1, INT32_MAX));
    for (const auto& system : systems) {
        if (!system) continue;
        const bool isPlaying = system->IsPlaying();
        // Systems that stand still get the seed too, but are not started.
        if (isPlaying) system->StopAndClear(false);
        system->seed = seed;
        if (isPlaying) system->Play(false);
    }
}

} // namespace MergeGame
