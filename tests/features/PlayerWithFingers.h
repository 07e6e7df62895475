#pragma once

#include "base/Random.h"
#include "tests/features/GameWithFeatures.h"

namespace Puzzle::Match3 {
class Match3GameSession;
}

/// Plays by touches, where the buttons are that can be seen.
struct PlayerWithFingers : GameWithFeatures {
    using GameWithFeatures::GameWithFeatures;

    Base::Random random{static_cast<std::uint64_t>(Setting("SEED", 1))};
    const bool tells = std::getenv("TRACE");

    /// A number of the environment.
    static int Setting(const char* name, int otherwise);
    int Roll(int sides) { return random.Whole(0, sides); }

    void TouchAt(Base::Vector2 point);
    void Swipe(Base::Vector2 from, Base::Vector2 to);
    /// From anywhere to anywhere.
    void Drag();
    /// Nothing happens to a button that he does not see.
    void Press(const Engine::SceneObject& button);
    void PressBack();
    /// Mostly in front of all that lies behind.
    void PressSomething();
    /// Some moves that are possible, or all up to the end.
    void PlayLevel(Puzzle::Match3::Match3GameSession& session);
    /// Watches what a hand shows him and does that, if there is one.
    bool FollowHand();
    /// What the game is about: he plays levels, and spends his stars on his room. A step takes half a second or more.
    void Renovate();
};
