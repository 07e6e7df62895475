#pragma once

#include "engine/scene/SceneObject.h"

#include <optional>

namespace Minigames::Screws {

class MinigameGameplay;

/// Hint of a repair: a text, and a hand that points to where the player works.
class ScrewsTutorial {
public:
    explicit ScrewsTutorial(const MinigameGameplay& game) : game(game) {}

    void CreateTutorialWidget(std::string text);
    /// Hides the hint. Unless `finishedTutorial`, it comes back after a while without progress.
    void DisableTutorialWidget(bool finishedTutorial);
    /// Called when the player begins to work at this point.
    void PointTo(Engine::SceneObject& point) { workPlace = &point; }
    /// Called once a frame, while there is work.
    void Update();

    void Describe(Base::Fields& f) { FIELDS(f, tutorialWorldPos); }

private:
    /// Where in the world the hand points to; none while there is no such place.
    std::optional<Base::Vector3> TargetPosition() const;

    const MinigameGameplay& game;
    std::string tutorialText;        // empty: no hint
    float tutorPassedWaitTime = 0;   // seconds without progress
    const char* shownHand = nullptr; // name of the hand's object; null while the hint is hidden
    Engine::Ref<Engine::SceneObject> workPlace;
    /// Default of the tasks' `customTutorialPosition`; without both the hand points to `workPlace`.
    std::optional<Base::Vector3> tutorialWorldPos;
};

} // namespace Minigames::Screws
