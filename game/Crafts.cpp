#include "game/Crafts.h"

#include "engine/app/Application.h"
#include "minigames/framework/rendering/FinalRenderingResultUIOutput.h"

#include <algorithm>

using namespace QuonMinigames;

namespace {
struct Piece {
    std::string minigame, environment;
};
const std::vector<Piece> Pieces = {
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
    const auto known = std::ranges::find(Pieces, environment, &Piece::environment);
    const Piece piece = known == Pieces.end() ? Piece{"Pottery", environment} : *known;
    const auto next = known == Pieces.end() || known + 1 == Pieces.end() ? Pieces.begin() : known + 1;
    const bool isFirst = known == Pieces.begin() || (known - 1)->minigame != piece.minigame;
    host.EnterMinigame({.minigameId = piece.minigame,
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
