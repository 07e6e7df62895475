#pragma once

#include "base/Random.h"
#include "tests/features/GameWithFeatures.h"

namespace Puzzle::Match3 {
class Match3GameSession;
}

/// Plays by touches, where the buttons are that can be seen.
struct PlayerWithFingers : GameWithFeatures {
    Base::Random random{static_cast<std::uint64_t>(Setting("SEED", 1))};
    const bool tells = std::getenv("TRACE");

    /// A number of the environment.
    static int Setting(const char* name, int otherwise);
    int Roll(int sides) { return random.Whole(0, sides); }

    void TouchAt(Base::Vector2 point);
    /// From anywhere to anywhere.
    void Drag();
    /// Nothing happens to a button that he does not see.
    void Press(const Engine::SceneObject& button);
    /// Mostly in front of all that lies behind.
    void PressSomething();
    /// A hundred moves at most.
    void PlayLevel(Puzzle::Match3::Match3GameSession& session);
};
