/*
 * Shows the hints that fit the current step of the run, and retires those that the player has
 * passed or followed. The constructor chooses the hints of the environment or craft, drops those
 * without a step and sorts the rest. Each Update() compares the controller's current step with the
 * step order, completes outdated hints, and starts or repeats the one for a step in progress.
 * CheckInput() completes hints through the player's own actions, and StepCompleted() closes a
 * step, after which UpdateHints() starts nothing more for it.
 */
#include "minigames/pottery/PotteryTutorial.h"

#include "engine/app/Application.h"
#include "engine/input/Input.h"
#include "engine/scene/SceneObject.h"
#include "minigames/pottery/TurningObjectParameters.h"
#include "minigames/pottery/states/Steps.h"

#include <algorithm>

namespace QuonMinigames::Potter {

using Type = MainPanelEvent::TypeOfEvent;

namespace {

/// Returns the hints of this environment, or else those of its craft.
std::vector<TutorialStage> AllHints(const MinigameController& controller) {
    const MinigameType type = controller.Environment().TypeOfMinigame();
    const char* kind = type == MinigameType::Turning   ? "woodturning"
                       : type == MinigameType::Blowing ? "glassblower"
                                                       : "pottery";
    const MinigameConfig& config = controller.Config();
    const std::string& environmentId = controller.GetMinigame().Result().EnvironmentID;
    // The map is checked first, so an environment with its own entry overrides the hints of its
    // craft.
    return config.FindTutorial(config.tutorials.contains(environmentId) ? environmentId : kind, {});
}

/// Removes hints for steps that this run doesn't have, and sorts the others by the order of the steps.
std::vector<TutorialStage> HintsFor(const std::vector<StateType>& steps, std::vector<TutorialStage> stages) {
    // Returns the position of a hint's step in `steps`, or its end if there is none. The two
    // shaping hints belong to no step by id, so they go to the first shaping step.
    const auto stepOf = [&steps](const TutorialStage& stage) {
        const auto ownStep = std::ranges::find_if(steps, [&stage](StateType step) {
            const auto& hint = Step::Of(step).hint;
            return hint && hint->id == stage.id;
        });
        const bool isForShaping = stage.id == "WidthMorph" || stage.id == "MakeVase";
        return isForShaping ? std::ranges::find_if(steps, [](StateType step) { return Step::Of(step).isShaping; })
                            : ownStep;
    };
    std::erase_if(stages, [&](const TutorialStage& stage) { return stepOf(stage) == steps.end(); });
    // Iterators into the same vector compare by position, which gives the order of the steps.
    // Hints that share a step, such as the two for shaping, keep their configured order.
    std::ranges::stable_sort(stages, {}, stepOf);
    return stages;
}

} // namespace

// `hints` is built from `steps`, so `steps` must stay declared before it in the class.
PotteryTutorial::PotteryTutorial(const MinigameController& controller)
    : controller(controller), steps(controller.Environment().StateOrder()),
      hints(controller.GetMinigame(), HintsFor(steps, AllHints(controller))) {}

void PotteryTutorial::Update(float seconds) {
    if (hints.IsActive()) UpdateHints(seconds);
    // The hands of the tutorial are shown on the piece.
    const Pot& pot = *controller.workshop.pot;
    const Base::Vector3 middle = pot.Object().LocalToWorld(Base::Vector3::Up * (pot.Shape().Height() / 2));
    for (const char* widget : {"Drag", "Paint"})
        controller.GetMinigame().Panel().PlaceTutorialWidget(widget, controller.camera->WorldToScreen(middle).XY());
}

void PotteryTutorial::UpdateHints(float seconds) {
    hints.UpdateSelf(seconds);
    const StateType state = controller.CurrentType();
    // Completes the hints of all earlier steps, and one that is still shown for another step.
    bool isPast = std::ranges::count(steps, state) > 0;
    for (const StateType other : steps) {
        isPast &= other != state;
        const auto& hint = Step::Of(other).hint;
        if (hint && other != state && !hints.IsStageComplete(hint->id) && (isPast || hints.IsStageActive(hint->id)))
            hints.CompleteStage(hint->id);
    }
    auto* step = dynamic_cast<GameplayState*>(controller.CurrentState());
    const bool isPlayable = step && step->CurrentStage() == GameplayStateBase::Stage::Working;
    if (!isPlayable || state == completed) return;
    const auto& hint = Step::Of(state).hint;
    // The exchange must come first in the condition, so that it records each playable step, even
    // one without a hint. The delay thus restarts once on entering a step, not in each frame.
    if (std::exchange(lastPlayable, state) != state && hint && hint->waitsForStep) hints.RestartDelay();
    if (Step::Of(state).isShaping)
        UpdateShapingHints(step->Statistics, seconds);
    else if (state != StateType::GlassHeating) { // heating comes before the shaping
        hints.CompleteStage("WidthMorph");
        hints.CompleteStage("MakeVase");
    }
    if (hint && !hints.Start(hint->id) && hint->isRepeated) hints.Remind(hint->id, seconds, false); // without the text
}

void PotteryTutorial::StepCompleted() {
    // Reads the step from the controller, so this must be called before the controller moves on to
    // the next one.
    completed = controller.CurrentType();
    if (const auto& hint = Step::Of(completed).hint) hints.EndStage(hint->id);
    if (Step::Of(completed).isShaping)
        for (const char* id : {"WidthMorph", "MakeVase"}) hints.EndStage(id);
}

void PotteryTutorial::UpdateShapingHints(IngameStatistics& statistics, float seconds) {
    // Waits until the player lets go. Resetting the maximum keeps movements of the wall from
    // before the hint out of it.
    if (!Engine::App().input.IsHeld() && hints.Start("WidthMorph")) statistics.maxDelta = 0;
    hints.Start("MakeVase");
    // While the player works on the vase, the movement for the width is shown again as a reminder.
    if (hints.IsStageActive("MakeVase")) hints.Remind("WidthMorph", seconds, false);
}

void PotteryTutorial::CheckInput(const MainPanelEvent& event) {
    if (!hints.IsActive()) return;
    // Any event of the panel counts as activity here, even one that completes no hint.
    hints.PutOffReminder();
    if (event.EventType == Type::TouchMove) hints.CompleteIfCurrent("WidthMorph");
    const auto& hint = Step::Of(controller.CurrentType()).hint;
    if (hint && hint->heededBy == event.EventType) hints.CompleteIfCurrent(hint->id);
}

} // namespace QuonMinigames::Potter
