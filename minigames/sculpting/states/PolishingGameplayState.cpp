/*
 * Runs the polishing of the figure, side by side, with a machine that the player drags. Touches
 * move the machine or turn the table, while UpdateSelf passes the sculpture's progress to
 * CheckComplete, which completes a side, applies the rotation of the next one and finally asks the
 * controller for the next step. If gameplay was skipped earlier, OnEntered leaves the machine and
 * the rotor unprepared, touches are ignored, and each update completes one side. An optional rotor
 * takes over the table's angle in FixedUpdate.
 */
#include "minigames/sculpting/states/PolishingGameplayState.h"

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"

namespace QuonMinigames::DigIt {

using Type = MainPanelEvent::TypeOfEvent;

void PolishingGameplayState::OnEntered() {
    isAutomatic = Controller().GameplaySkipped;
    using enum MainPanel::Preset;
    Panel().ApplyPreset(isAutomatic ? CloseProgressBar : ProgressBarAndSkip);
    Panel().SetProgress(0);
    // Everything below prepares manual polishing, so the automatic run leaves before it; rotor
    // then stays empty and FixedUpdate does nothing.
    if (isAutomatic) return Controller().EndTutorial();
    MinigameController& controller = Controller();
    controller.machine->Init(controller.Environment().machine, controller.Settings(), *controller.camera,
                             *controller.sculpture);
    controller.machine->Object().SetActive(true);
    const auto& materials = controller.Environment().sculptureMaterials;
    // The cast turns a negative index into a huge number, so this one comparison rejects both -1
    // and an index past the end.
    if (std::size_t(controller.Choices.Material) < materials.size())
        controller.machine->SetDustColor(materials[std::size_t(controller.Choices.Material)].Inner().color);
    ApplyRotation();
    if (const auto& config = controller.Environment().polishingRotor) {
        // Starts from the table's present rotation, so that the rotor takes over without a jump.
        rotor.emplace(*config).SetEnterRotation(controller.turntable->LocalRotation());
        controller.IsRotorActive = false;
    }
    TheMinigame().Analytics().SendEvent("digit_polishing_started");
}

void PolishingGameplayState::HideSkipAndTutorial() {
    Panel().buttonSkip->Hide();
    Controller().EndTutorial();
}

void PolishingGameplayState::ApplyRotation() {
    const int stage = Controller().sculpture->CurrentPolishingStageIndex();
    // The index is negative once all sides are done, and must not be used to look up a stage.
    if (stage >= 0)
        Controller().ApplyRotation(Controller().Environment().polishingStages[std::size_t(stage)].RotationSettings);
}

void PolishingGameplayState::OnUIEvent(const MainPanelEvent& event) {
    PolishingMachine& machine = *Controller().machine;
    if (isAutomatic) return;
    switch (event.EventType) {
    case Type::TouchDown:
        // One touch either holds the machine or turns the table: if Take succeeds, rotation stays
        // off until TouchUp.
        Controller().AllowUserRotation = !machine.Take(event.TouchPoint);
        if (rotor) rotor->OnTouchDown(HorizontalPosition(event), !Controller().AllowUserRotation);
        break;
    case Type::TouchActive:
    case Type::TouchMove:
        machine.MoveTo(event.TouchPoint);
        if (rotor) rotor->OnMousePositionUpdate(HorizontalPosition(event));
        break;
    case Type::TouchUp:
        machine.Release();
        if (rotor) rotor->OnTouchUp();
        Controller().AllowUserRotation = true;
        break;
    case Type::ButtonSkip_Click: // only completes the current side
        HideSkipAndTutorial();
        CheckComplete(1);
        // Affects later steps only. This step copied the flag to isAutomatic on entry, so any
        // sides that remain are still polished by hand.
        Controller().GameplaySkipped = true;
        break;
    default: TableState::OnUIEvent(event);
    }
}

void PolishingGameplayState::CheckComplete(float progress) {
    MainSculptureObject& sculpture = *Controller().sculpture;
    const int stage = sculpture.CurrentPolishingStageIndex();
    if (stage < 0 || CurrentStage() != Stage::Working) return;
    const auto& stages = Controller().Environment().polishingStages;
    // Progress relative to what the side requires: with PercentToComplete at 0.8, a progress of
    // 0.4 gives 0.5, and the side is complete at 0.8.
    const float stageProgress = progress / stages[std::size_t(stage)].PercentToComplete;
    constexpr float begun = 0.2f, nearlyAll = 0.9f;
    // Compares the raw progress, not the share of the required amount.
    if (progress >= begun && TheMinigame().Params().TutorialEnabled)
        Panel().ShowBack(Controller().IsTherePreviewState());
    if (stageProgress < 1) {
        // The bar already looks full above 90% of the requirement, though the side goes on until
        // 100%: with 0.8 required, 0.74 gives 0.925 and shows as 1.
        if (Panel().progressBar->IsShown()) Panel().SetProgress(stageProgress > nearlyAll ? 1 : stageProgress);
        return;
    }
    Panel().SetProgressImmediately(1);
    Panel().progressBar->Hide(); // the other sides have no progress bar
    sculpture.CompleteCurrentPolishingStage(Controller().Settings().timeToFinishPolishingState);
    // Uses the index read before the completion; the sculpture's own index has moved on by now.
    Controller().CelebrateStage(stages[std::size_t(stage)]);
    if (sculpture.CurrentPolishingStageIndex() >= 0) return ApplyRotation();
    if (rotor) rotor->SetPolishingCompleted();
    Controller().machine->Release();
    Panel().UnpressAllButtons(); // a finger that still polishes must not turn the table in the next step
    Controller().NextState();
}

void PolishingGameplayState::UpdateSelf() {
    CheckComplete(isAutomatic ? 1 : Controller().sculpture->GetCurrentPolishingStageProgress());
    if (CurrentStage() != Stage::Working) return; // all sides are polished
    const MachineAsset& machine = Controller().Environment().machine;
    const bool isWorking = Controller().machine->IsOverSculpture();
    if (Controller().machine->IsTaken()) Controller().CompleteHint();
    // An empty optional equals neither true nor false, so the first manual update always starts a
    // sound; later ones do so only when the machine moves onto or off the figure.
    if (isAutomatic || isWorkSoundPlaying == isWorking) return;
    isWorkSoundPlaying = isWorking;
    TheMinigame().Services().Stop(loopedSource);
    loopedSource = TheMinigame().Services().Play(isWorking ? machine.polishLoopSound : machine.defaultLoopSound, true);
}

void PolishingGameplayState::FixedUpdate() {
    if (!rotor) return;
    rotor->UpdateSelf(Engine::App().clock.FixedDelta());
    Controller().Table.SetAngle(rotor->CurrentRotation().ToEuler().y);
}

void PolishingGameplayState::OnClose() {
    Controller().EndTutorial();
    TheMinigame().Services().Stop(loopedSource);
    Controller().machine->Leave();
    Panel().buttonSkip->Hide();
    // Matches DecorChoosingGameplayState::MayClose, which offers no close button either when
    // painting is left out.
    if (Controller().Environment().IsPaintGameplayStateSkippable()) Panel().buttonClose->Hide();
}

} // namespace QuonMinigames::DigIt
