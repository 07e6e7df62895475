#include "minigames/painting/PaintingTutorial.h"

#include "engine/scene/SceneObject.h"
#include "minigames/framework/Minigame.h"

#include <algorithm>

namespace QuonMinigames::PaintingMinigames {

PaintingTutorial::PaintingTutorial(Minigame& minigame, std::vector<TutorialStage> stages)
    : panel(minigame.Panel()), stages(stages), hints(minigame, std::move(stages)) {}

bool PaintingTutorial::Start(const std::string& id) {
    if (isCompleted || !hints.IsStageReadyToStart(id)) return false;
    hints.StartStage(id);
    waitTime = 0;
    isHidden = false;
    return true;
}

void PaintingTutorial::CompleteStage(const std::string& id) {
    if (IsActive()) hints.CompleteStage(id);
}

void PaintingTutorial::Follow(const std::string& id, bool isDoingIt, float seconds) {
    if (!IsStageActive(id)) return;
    const TutorialStage& stage = *std::ranges::find(stages, id, &TutorialStage::id);
    waitTime = isDoingIt ? 0 : waitTime + seconds;
    if (isDoingIt && !std::exchange(isHidden, true)) panel.HideTutorialWidget(stage.widget);
    if (waitTime > MinigameTutorial::RepeatTime && std::exchange(isHidden, false))
        panel.ShowTutorialWidget(stage.widget, stage.text);
}

void PaintingTutorial::Remind(const std::string& id, bool isDoingIt, float seconds) {
    if (isDoingIt) hints.PutOffReminder();
    if (hints.Remind(id, seconds)) isHidden = false;
}

void PaintingTutorial::PointAt(Base::Vector2 screenPoint) {
    for (const TutorialStage& stage : stages)
        if (IsStageActive(stage.id)) panel.PlaceTutorialWidget(stage.widget, screenPoint);
}

void PaintingTutorial::Complete() {
    if (std::exchange(isCompleted, true)) return;
    for (const TutorialStage& stage : stages) panel.HideTutorialWidget(stage.widget);
}

} // namespace QuonMinigames::PaintingMinigames
