/*
 * Collects the environments from the minigames' configs in one list and plays through it as a
 * ring. Play enters a craft, its closing callback shows the finished result, and the preview's
 * callback calls Play for the next entry. These callbacks hold this and a position in the list, so
 * the object must stay alive and the list must not change after the constructor.
 */
#include "game/Crafts.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "meta/crafts/QuonManager.h"
#include "minigames/framework/rendering/FinalRenderingResultUIOutput.h"

#include <algorithm>

using namespace QuonMinigames;

Crafts::Crafts(Modules::Sound::SoundManager& sounds) : host({.SoundManager = &sounds}) {
    sounds.SetSoundEnabled(true);
    sounds.SetMusicEnabled(true);
    for (const auto kind : Dodi::QuonManager::Kinds()) {
        const std::string minigame = Dodi::QuonManager::MinigameName(kind);
        // A minigame without a config is skipped. The environments of one config end up side by
        // side, on which Play relies.
        if (const auto config = Engine::App().content.Load<MinigameConfig>("minigames/" + minigame))
            for (auto& [environment, link] : config->environments) crafts.push_back({minigame, environment});
    }
}

void Crafts::Play(const std::string& environment) {
    const auto craft = std::ranges::find(crafts, environment, &Craft::environment);
    if (craft == crafts.end()) {
        Engine::Log::Error("No craft in configs/minigames/ has \"" + environment + "\" among its environments");
        return Engine::App().Quit();
    }
    const auto next = craft + 1 == crafts.end() ? crafts.begin() : craft + 1;
    // The tutorial is on where a new minigame begins: for A/x, A/y, B/z it is on, off, on. Testing
    // for begin() first avoids looking before the list.
    const bool isFirst = craft == crafts.begin() || (craft - 1)->minigame != craft->minigame;
    host.EnterMinigame({.minigameId = craft->minigame,
                        .environmentId = environment,
                        .params = {.TutorialEnabled = isFirst},
                        .onLoaded =
                            [](Minigame* loaded) {
                                if (!loaded) Engine::App().Quit();
                            },
                        .onClosed =
                            [this, next](MinigameResult result) {
                                result.DestroyAction();
                                if (result.ResultType != TypeOfMinigameResult::Completed) return Engine::App().Quit();
                                FinalRenderingResultUIOutput::Preview(std::move(result.FinalRenderedResult),
                                                                      [this, next] { Play(next->environment); });
                            }});
}
