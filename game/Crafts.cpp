#include "game/Crafts.h"

#include "engine/app/Application.h"
#include "minigames/framework/rendering/FinalRenderingResultUIOutput.h"

#include <algorithm>

using namespace QuonMinigames;

namespace {
struct Craft {
    std::string minigame, environment;
};
const std::vector<Craft> AllCrafts = {
    {"Pottery", "Vase"},       {"Pottery", "Bowl"},   {"Pottery", "FruitBowl"},   {"Pottery", "Jug"},
    {"Pottery", "Jar"},        {"Pottery", "Lamp"},   {"Pottery", "Candlestick"}, {"Pottery", "Glass"},
    {"Pottery", "Tournament"}, {"Sculpting", "Cat"},  {"Sculpting", "Swan"},      {"Sculpting", "Rabbit"},
    {"Bouquet", "Spring"},     {"Bouquet", "Autumn"}, {"Bouquet", "Summer"},      {"Pendulum", "Sunset"},
    {"Pendulum", "Triptych"},  {"Pendulum", "Night"}, {"Pendulum", "Mandala"},    {"Pendulum", "Meadow"},
    {"StringPull", "Petals"},  {"Repair", "Table"},   {"Repair", "Window"},       {"Repair", "Lampshade"},
    {"Repair", "Cushion"},     {"Repair", "Bench"}};
} // namespace

Crafts::Crafts(Modules::Sound::SoundManager& sounds) : host({.SoundManager = &sounds}) {
    sounds.SetSoundEnabled(true);
    sounds.SetMusicEnabled(true);
}

void Crafts::Play(const std::string& environment) {
    const auto found = std::ranges::find(AllCrafts, environment, &Craft::environment);
    const Craft craft = found == AllCrafts.end() ? Craft{"Pottery", environment} : *found;
    const auto next = found == AllCrafts.end() || found + 1 == AllCrafts.end() ? AllCrafts.begin() : found + 1;
    const bool isFirst = found == AllCrafts.begin() || (found - 1)->minigame != craft.minigame;
    host.EnterMinigame({.minigameId = craft.minigame,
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
