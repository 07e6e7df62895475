#include "minigames/sculpting/states/PolishingGameplayState.h"

#include "engine/scene/SceneObject.h"

namespace QuonMinigames::DigIt {

using Type = MainPanelEvent::TypeOfEvent;

void PolishingGameplayState::OnEntered() {
    Panel().ApplyPreset(MainPanel::Preset::ProgressBarAndSkip);
    Panel().SetProgress(0);
    if (Controller().GameplaySkipped) return SkipGameplay();
    MinigameController& controller = Controller();
    controller.machine->Init(controller.Environment().machine, controller.Settings(), *controller.camera,
                             *controller.sculpture);
    controller.machine->Object().SetActive(true);
    ApplyRotation();
    TheMinigame().Analytics().SendEvent("digit_polishing_started");
}

void PolishingGameplayState::SkipGameplay() {
    Controller().GameplaySkipped = true;
    Panel().buttonSkip->Hide();
    Controller().EndHint();
}

void PolishingGameplayState::ApplyRotation() {
    const int stage = Controller().sculpture->CurrentPolishingStageIndex();
    if (stage >= 0)
        Controller().Table.Apply(Controller().Environment().polishingStages[std::size_t(stage)].RotationSettings);
}

void PolishingGameplayState::OnUIEvent(const MainPanelEvent& event) {
    PolishingMachine& machine = *Controller().machine;
    if (Controller().GameplaySkipped) return; // it goes by itself
    switch (event.EventType) {
    case Type::TouchDown:
        Controller().AllowUserRotation = !machine.Take(event.TouchPoint);
        if (!Controller().AllowUserRotation) Controller().HeedHint();
        break;
    case Type::TouchActive:
    case Type::TouchMove: machine.MoveTo(event.TouchPoint); break;
    case Type::TouchUp:
        machine.Release();
        Controller().AllowUserRotation = true;
        break;
    case Type::ButtonApply_Click:
    case Type::ButtonSkip_Click: SkipGameplay(); break;
    default: TableState::OnUIEvent(event);
    }
}

void PolishingGameplayState::CheckComplete(float progress) {
    MainSculptureObject& sculpture = *Controller().sculpture;
    const int stage = sculpture.CurrentPolishingStageIndex();
    if (stage < 0 || CurrentStage() != Stage::Working) return;
    const auto& stages = Controller().Environment().polishingStages;
    const float done = progress / stages[std::size_t(stage)].PercentToComplete;
    Panel().SetProgress((float(stage) + Base::Clamp01(done)) / float(stages.size()));
    if (done < 1) return;
    const float seconds = Controller().Settings().timeToFinishPolishingState;
    sculpture.CompleteCurrentPolishingStage(seconds);
    Controller().CelebrateStage(stages[std::size_t(stage)]);
    if (sculpture.CurrentPolishingStageIndex() >= 0) return ApplyRotation();
    Controller().machine->Release();
    Engine::CallAfter(seconds, *this, [this] { Controller().NextState(); });
}

void PolishingGameplayState::UpdateSelf() {
    CheckComplete(Controller().GameplaySkipped ? 1 : Controller().sculpture->GetCurrentPolishingStageProgress());
    if (isHeard == Controller().machine->IsOverSculpture()) return;
    isHeard = !isHeard;
    TheMinigame().Services().Stop(loopedSource);
    if (isHeard)
        loopedSource = TheMinigame().Services().Play(
            Controller().Environment().machine.isWater ? "minigames/Water" : "minigames/Polish", true);
}

void PolishingGameplayState::OnClose() {
    TheMinigame().Services().Stop(loopedSource);
    Controller().machine->Object().SetActive(false);
}

} // namespace QuonMinigames::DigIt
