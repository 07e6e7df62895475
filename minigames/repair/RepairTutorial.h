#pragma once

#include "engine/scene/SceneObject.h"

#include <optional>

namespace Minigames::Screws {

class MinigameGameplay;

/// Tells the player what to do, and points to where he works. It comes back when he rests.
class RepairTutorial {
public:
    explicit RepairTutorial(const MinigameGameplay& game) : game(game) {}

    /// At once.
    void Show(std::string newText);
    /// He does it.
    void Hide();
    /// There is nothing left to learn.
    void End();
    /// From now on he works there.
    void PointTo(Engine::SceneObject& point) { workPlace = &point; }
    /// Once a frame, while there is work.
    void Update();

    void Describe(Base::Fields& f) { FIELDS(f, tutorialWorldPos); }

private:
    /// In the world; there may be nothing yet.
    std::optional<Base::Vector3> Place() const;

    const MinigameGameplay& game;
    std::string text; // empty: there is none
    float restedFor = 0;
    const char* shown = nullptr; // the hand that shows what to do; none: nobody needs it
    Engine::Ref<Engine::SceneObject> workPlace;
    /// For tasks that do not say it themselves; without it, it points to the point in work.
    std::optional<Base::Vector3> tutorialWorldPos;
};

} // namespace Minigames::Screws
