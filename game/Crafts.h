#pragma once

#include "minigames/framework/QuonEnvironment.h"

/// Lets a person play the craft minigames, one after the other, without the rest of the game.
class Crafts final {
public:
    explicit Crafts(Modules::Sound::SoundManager& sounds);

    /// From this one on. Who leaves one leaves the game.
    void Play(const std::string& environment);

private:
    QuonMinigames::QuonEnvironment host;
};
