/*
 * Runs the hint of a repair as a small timer. CreateTutorialWidget() stores the text and fills the
 * timer, Update() shows the hint once the timer is full and a target is known, and
 * DisableTutorialWidget() empties the timer and, if the tutorial is finished, the text.
 */
#include "minigames/repair/ScrewsTutorial.h"

#include "engine/app/Application.h"
#include "engine/time/Clock.h"
#include "minigames/repair/MinigameGameplay.h"

#include <algorithm>

namespace Minigames::Screws {

void ScrewsTutorial::CreateTutorialWidget(std::string text) {
    DisableTutorialWidget(false); // hides the last hint
    tutorialText = std::move(text);
    // Has to come after DisableTutorialWidget(), which sets the timer to 0.
    tutorPassedWaitTime = game.GetTask().tutorialWaitTime; // show it now
}

void ScrewsTutorial::DisableTutorialWidget(bool finishedTutorial) {
    tutorPassedWaitTime = 0;
    // The exchange clears `shownHand`, so a second call hides nothing, and Update() may count
    // again.
    if (const char* hand = std::exchange(shownHand, nullptr)) game.GetMinigame().Panel().HideTutorialWidget(hand);
    if (finishedTutorial) tutorialText.clear();
}

std::optional<Base::Vector3> ScrewsTutorial::TargetPosition() const {
    const Task& task = game.GetTask();
    // The task's own position wins over the component's default, and both win over the point in
    // work.
    if (task.customTutorialPosition) return task.customTutorialPosition;
    if (tutorialWorldPos) return tutorialWorldPos;
    if (workPlace) return workPlace->Position();
    const bool hasPoints = !std::ranges::all_of(task.taskOperations, &std::string::empty, &TaskOperation::pointID);
    // Until the work on the first point begins there is no place. A task without points has its work in the middle.
    return hasPoints ? std::nullopt : std::optional(Base::Vector3::Zero);
}

void ScrewsTutorial::Update() {
    if (tutorialText.empty() || shownHand) return;
    const auto target = TargetPosition();
    // Time without a target does not count. A timer filled by CreateTutorialWidget() stays full
    // until the first PointTo().
    if (!target) return;
    tutorPassedWaitTime += Engine::App().clock.Delta();
    if (tutorPassedWaitTime < game.GetTask().tutorialWaitTime) return;
    shownHand = game.WorksWithHammer() ? "Hammer" : "Hold";
    auto& panel = game.GetMinigame().Panel();
    panel.ShowTutorialWidget(shownHand, tutorialText);
    if (Engine::SceneObject* hand = panel.Object().FindDescendant(shownHand)) {
        const auto screenPosition = game.shaker->Object().Get<Engine::Camera>()->WorldToScreen(*target);
        // Moves the hand on the screen but keeps its depth in the panel.
        hand->SetPosition({screenPosition.x, screenPosition.y, hand->Position().z});
    }
}

} // namespace Minigames::Screws
