#pragma once

#include "minigames/framework/QuonEnvironment.h"

/// Plays the craft minigames one after the other, without the rest of the game.
class Crafts final {
public:
    explicit Crafts(Modules::Sound::SoundManager& sounds);

    /// Plays the craft with this environment, such as "Vase", and then the following ones, again and again. Leaving a
    /// craft ends the program, and so does an unknown environment.
    void Play(const std::string& environment);

private:
    struct Craft {
        std::string minigame, environment;
    };
    std::vector<Craft> crafts; // all objects that configs list
    QuonMinigames::QuonEnvironment host;
};
