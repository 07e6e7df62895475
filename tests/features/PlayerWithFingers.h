#pragma once

#include "base/Random.h"
#include "engine/time/Routine.h"
#include "match3/editor/bot/MoveChoice.h"
#include "tests/features/GameWithFeatures.h"
#include "tests/minigames/OneFinger.h"

/// Plays by touches, where the buttons are that can be seen. HAND says how well: 0 is a beginner, 1 a casual player.
struct PlayerWithFingers : GameWithFeatures {
    using GameWithFeatures::GameWithFeatures;

    Base::Random random{static_cast<std::uint64_t>(Setting("SEED", 1))};
    const bool tells = std::getenv("TRACE");
    const Puzzle::Match3::BotHand hand{Setting("HAND", 2)};

    /// A number of the environment.
    static int Setting(const char* name, int otherwise);
    int Roll(int sides) { return random.Whole(0, sides); }
    /// From the root of its tree.
    static std::string PathOf(const Engine::SceneObject& object);

    /// Lets him do something to its end.
    void Do(std::function<Engine::Routine()> what);
    void TouchAt(Base::Vector2 point);
    Base::Vector2 AnyPlace();
    /// From anywhere to anywhere.
    void Drag();
    /// Nothing happens to a button that he does not see.
    void Press(const Engine::SceneObject& button);
    void PressBack();
    /// Mostly in front of all that lies behind.
    void PressSomething();
    /// With his hands, at the thing that he is making.
    void MakeOn();
    /// What the game is about: he plays levels, and spends his stars on his room. A step takes a second or more.
    void Renovate();

private:
    QuonMinigames::OneFinger finger{app, [this] { app.RunFrame(1 / 60.0); }};
    Engine::Ref<const QuonMinigames::Minigame> made;
};
