#pragma once

#include "match3/screen/host/LevelPlayer.h"
#include "match3/screen/host/MetaGame.h"

/// Lets a person play the levels of the game, one after the other, without the rest of it.
class Levels final {
public:
    explicit Levels(Modules::Sound::SoundManager& sounds);

    /// The player goes on where he has stopped, and comes back when he likes.
    void Play(std::function<void()> closed);

private:
    Puzzle::Match3::LevelPlayer player;
    Puzzle::Match3::MetaGame host;
};
