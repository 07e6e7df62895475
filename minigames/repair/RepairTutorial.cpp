/*
 * Shows a text and a hand after the player has rested for `tutorialWaitTime`. Update() counts the
 * rest while a text is set, no hand is shown and Place() knows a place. Hide() restarts that count
 * but keeps the text, so the hint returns, while End() drops the text too.
 */
#include "minigames/repair/RepairTutorial.h"

#include "engine/app/Application.h"
#include "engine/time/Clock.h"
#include "minigames/repair/MinigameGameplay.h"

#include <algorithm>

namespace Minigames::Screws {

void RepairTutorial::Show(std::string newText) {
    Hide(); // what was said before
    text = std::move(newText);
    // Must follow Hide(), which sets the timer to 0. A full timer lets the next Update() with a
    // known place show the hint.
    restedFor = game.GetTask().tutorialWaitTime;
}

void RepairTutorial::Hide() {
    restedFor = 0;
    if (const char* hand = std::exchange(shown, nullptr)) game.GetMinigame().Panel().HideTutorialWidget(hand);
}

void RepairTutorial::End() {
    Hide();
    text.clear();
}

std::optional<Base::Vector3> RepairTutorial::Place() const {
    const Task& task = game.GetTask();
    if (task.customTutorialPosition) return task.customTutorialPosition;
    if (tutorialWorldPos) return tutorialWorldPos;
    if (workPlace) return workPlace->Position();
    // Also false for a task without operations, as all_of holds for an empty list.
    const bool hasPoints = !std::ranges::all_of(task.taskOperations, &std::string::empty, &TaskOperation::pointID);
    return hasPoints ? std::nullopt : std::optional(Base::Vector3::Zero); // not yet, or the middle of the bench
}

void RepairTutorial::Update() {
    const auto place = text.empty() || shown ? std::nullopt : Place();
    if (!place) return;
    restedFor += Engine::App().clock.Delta();
    if (restedFor < game.GetTask().tutorialWaitTime) return;
    // Compares addresses: the hammer's hand needs the task's own `bumpSettings` object, not equal
    // values.
    shown = &game.Settings() == &game.GetTask().bumpSettings ? "Hammer" : "Hold";
    auto& panel = game.GetMinigame().Panel();
    panel.ShowTutorialWidget(shown, text);
    if (Engine::SceneObject* hand = panel.Object().FindDescendant(shown)) {
        const auto spot = game.shaker->Object().Get<Engine::Camera>()->WorldToScreen(*place);
        hand->SetPosition({spot.x, spot.y, hand->Position().z});
    }
}

} // namespace Minigames::Screws
