#include "minigames/pottery/PotteryTutorial.h"

#include "engine/app/Application.h"
#include "engine/input/Input.h"
#include "minigames/pottery/TurningObjectParameters.h"
#include "minigames/pottery/states/Steps.h"

#include <algorithm>

namespace QuonMinigames::Potter {

using Type = MainPanelEvent::TypeOfEvent;

namespace {

std::vector<TutorialStage> HintsFor(const std::vector<StateType>& steps, std::vector<TutorialStage> stages) {
    const auto placeOf = [&steps](const TutorialStage& stage) {
        const auto own = std::ranges::find_if(steps, [&stage](StateType step) {
            const auto& hint = Step::Of(step).hint;
            return hint && hint->id == stage.id;
        });
        const bool isForShaping = stage.id == "WidthMorph" || stage.id == "MakeVase";
        return isForShaping ? std::ranges::find_if(steps, [](StateType step) { return Step::Of(step).isShaping; })
                            : own;
    };
    std::erase_if(stages, [&](const TutorialStage& stage) { return placeOf(stage) == steps.end(); });
    std::ranges::stable_sort(stages, {}, placeOf);
    return stages;
}

} // namespace

PotteryTutorial::PotteryTutorial(Minigame& minigame, std::vector<TutorialStage> stages,
                                 const std::vector<StateType>& steps)
    : steps(steps), hints(minigame, HintsFor(steps, std::move(stages))) {}

void PotteryTutorial::UpdateSelf(StateType state, IngameStatistics* statistics, float seconds) {
    if (!hints.IsActive()) return;
    hints.UpdateSelf(seconds);
    bool isOver = std::ranges::count(steps, state) > 0; // he went on without it, or before it came
    for (const StateType other : steps) {
        isOver &= other != state;
        const auto& hint = Step::Of(other).hint;
        if (hint && other != state && !hints.IsStageComplete(hint->id) && (isOver || hints.IsStageActive(hint->id)))
            hints.CompleteStage(hint->id);
    }
    if (!statistics || state == completed) return;
    const auto& hint = Step::Of(state).hint;
    if (std::exchange(playable, state) != state && hint && hint->waitsForStep) hints.RestAnew();
    if (Step::Of(state).isShaping)
        TeachShaping(*statistics, seconds);
    else if (state != StateType::GlassHeating) { // which comes before everything else
        hints.CompleteStage("WidthMorph");
        hints.CompleteStage("MakeVase");
    }
    if (hint && !hints.Start(hint->id) && hint->isRepeated) hints.Remind(hint->id, seconds, false); // the hand alone
}

void PotteryTutorial::StepCompleted(StateType state) {
    completed = state;
    if (const auto& hint = Step::Of(state).hint) hints.EndStage(hint->id);
    if (Step::Of(state).isShaping)
        for (const char* id : {"WidthMorph", "MakeVase"}) hints.EndStage(id);
}

void PotteryTutorial::TeachShaping(IngameStatistics& statistics, float seconds) {
    if (!Engine::App().input.IsHeld() && hints.Start("WidthMorph")) statistics.maxDelta = 0;
    hints.Start("MakeVase");
    if (hints.IsStageActive("MakeVase")) hints.Remind("WidthMorph", seconds, false);
}

void PotteryTutorial::CheckInput(StateType state, const MainPanelEvent& event) {
    if (!hints.IsActive()) return;
    hints.PutOffReminder();
    if (event.EventType == Type::TouchMove) hints.Heed("WidthMorph");
    const auto& hint = Step::Of(state).hint;
    if (hint && hint->heededBy == event.EventType) hints.Heed(hint->id);
}

} // namespace QuonMinigames::Potter
