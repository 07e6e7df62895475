#pragma once

#include "minigames/framework/QuonEnvironment.h"

/// Plays the craft minigames one after the other, without the rest of the game.
class Crafts final {
public:
    explicit Crafts(Modules::Sound::SoundManager& sounds);

    /// Plays the craft with this environment, such as "Vase", and then the following ones of the list, which begins
    /// again after its end. An environment that is not in the list is taken for one of pottery. Leaving a craft ends
    /// the program.
    void Play(const std::string& environment);

private:
    QuonMinigames::QuonEnvironment host;
};
