#include "game/Crafts.h"

#include "engine/app/Application.h"
#include "engine/content/Content.h"

#include <algorithm>

using namespace QuonMinigames;

namespace {
const std::vector<std::string> Pieces = {"Vase", "Bowl", "Jug", "Lamp", "Candlestick", "Glass", "Tournament"};
}

Crafts::Crafts(Modules::Sound::SoundManager& sounds) : host({.SoundManager = &sounds}) {
    sounds.SetSoundEnabled(true);
    sounds.SetMusicEnabled(true);
}

void Crafts::Play(const std::string& environment) {
    host.EnterMinigame({.minigameId = "Pottery",
                        .environmentId = environment,
                        .params = {.TutorialEnabled = environment == Pieces.front()},
                        .onLoaded =
                            [](Minigame* loaded) {
                                if (!loaded) Engine::App().Quit();
                            },
                        .onClosed =
                            [this, environment](MinigameResult result) {
                                result.DestroyAction();
                                if (result.ResultType != TypeOfMinigameResult::Completed) return Engine::App().Quit();
                                const auto next = std::ranges::find(Pieces, environment) + 1;
                                Play(next < Pieces.end() ? *next : Pieces.front());
                            }});
}
