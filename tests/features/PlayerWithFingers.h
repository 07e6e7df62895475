#pragma once

#include "base/Random.h"
#include "engine/time/Routine.h"
#include "match3/editor/bot/MoveChoice.h"
#include "tests/features/GameWithFeatures.h"
#include "tests/minigames/OneFinger.h"

/// Player who uses the game by touches only. The environment variable HAND says how well they play levels: 0 as a
/// beginner, 1 as a casual player, 2 (default) as the bot.
struct PlayerWithFingers : GameWithFeatures {
    using GameWithFeatures::GameWithFeatures;

    Base::Random random{static_cast<std::uint64_t>(Setting("SEED", 1))};
    const bool isTracing = std::getenv("TRACE");
    const Puzzle::Match3::BotHand hand{Setting("HAND", 2)};

    /// Returns a number from the environment, or `defaultValue`.
    static int Setting(const char* name, int defaultValue);
    /// Returns a random number from 0 to `sides` - 1.
    int Roll(int sides) { return random.Integer(0, sides); }
    /// Returns the names of the object and its parents, from the root on.
    static std::string PathOf(const Engine::SceneObject& object);

    /// Runs a routine to its end.
    void RunRoutine(std::function<Engine::Routine()> routine);
    void TouchAt(Base::Vector2 point);
    Base::Vector2 RandomPoint();
    /// Swipes between two random points.
    void SwipeRandomly();
    /// Touches the button if it is visible.
    void Press(const Engine::SceneObject& button);
    void PressBack();
    /// Presses a random button, mostly one in front of the others.
    void PressRandomButton();
    /// Does the next step of the current craft, by touches.
    void ContinueCraft();
    /// Does a step of what the game is about: the player plays levels, and spends their stars on the room. Takes a
    /// second or more.
    void Renovate();

private:
    QuonMinigames::OneFinger finger{app, [this] { app.RunFrame(1 / 60.0); }};
    Engine::Ref<const QuonMinigames::Minigame> currentCraft;
};
