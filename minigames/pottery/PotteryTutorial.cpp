#include "minigames/pottery/PotteryTutorial.h"

#include "engine/app/Application.h"
#include "engine/input/Input.h"
#include "minigames/pottery/TurningObjectParameters.h"

#include <algorithm>

namespace QuonMinigames::Potter {

using Type = MainPanelEvent::TypeOfEvent;

namespace {

/// Hints that belong to one step, and what the player does to heed them. One comes again when he rests.
struct StepHint {
    StateType state;
    const char* id;
    Type heededBy;
    bool isRepeated = false;
};
constexpr StepHint StepHints[] = {{StateType::GlassHeating, "GlassHeating", Type::TouchDown},
                                  {StateType::WoodBurning, "BurnWood", Type::TouchDown, true},
                                  {StateType::Painting, "ChoosePaint", Type::ButtonGroup_Click},
                                  {StateType::Brushes, "PaintWithBrush", Type::TouchDown},
                                  {StateType::Colouring, "PaintBands", Type::TouchDown},
                                  {StateType::Stencils, "ArrangeStencil", Type::TouchDown},
                                  {StateType::PropsDecoration, "ChooseJewels", Type::ButtonGroup_Click},
                                  {StateType::PropsDecoration, "AddJewels", Type::TouchDown},
                                  {StateType::HandleDecoration, "PutHandle", Type::TouchDown},
                                  {StateType::Decoration, "ChooseLamp", Type::ButtonGroup_Click}};

std::vector<TutorialStage> HintsFor(const std::vector<StateType>& steps, std::vector<TutorialStage> stages) {
    const auto placeOf = [&steps](const TutorialStage& stage) {
        const auto* hint = std::ranges::find(StepHints, stage.id, &StepHint::id);
        return hint == std::end(StepHints) ? std::ranges::find_if(steps, IsShaping)
                                           : std::ranges::find(steps, hint->state);
    };
    std::erase_if(stages, [&](const TutorialStage& stage) { return placeOf(stage) == steps.end(); });
    std::ranges::stable_sort(stages, {}, placeOf);
    return stages;
}

} // namespace

PotteryTutorial::PotteryTutorial(Minigame& minigame, std::vector<TutorialStage> stages,
                                 const std::vector<StateType>& steps)
    : steps(steps), hints(minigame, HintsFor(steps, std::move(stages))) {}

bool PotteryTutorial::IsBefore(StateType one, StateType other) const {
    return std::ranges::find(steps, one) < std::ranges::find(steps, other);
}

void PotteryTutorial::UpdateSelf(StateType state, IngameStatistics* statistics, float seconds) {
    if (!hints.IsActive()) return;
    hints.UpdateSelf(seconds);
    for (const StepHint& hint : StepHints)
        if (hint.state != state && !hints.IsStageComplete(hint.id) &&
            (hints.IsStageActive(hint.id) || IsBefore(hint.state, state)))
            hints.CompleteStage(hint.id); // he went on without it, or before it came
    if (!statistics || state == completed) return;
    if (IsShaping(state))
        TeachShaping(*statistics, seconds);
    else if (state != StateType::GlassHeating) { // which comes before everything else
        hints.CompleteStage("WidthMorph");
        hints.CompleteStage("MakeVase");
    }
    for (const StepHint& hint : StepHints) {
        if (hint.state != state) continue;
        if (hints.IsStageReadyToStart(hint.id))
            hints.StartStage(hint.id);
        else if (hint.isRepeated && hints.IsStageComplete(hint.id))
            Repeat(hint.id, seconds);
    }
}

void PotteryTutorial::StepCompleted(StateType state) {
    completed = state;
    for (const StepHint& hint : StepHints)
        if (hint.state == state) hints.CompleteStage(hint.id);
    if (IsShaping(state))
        for (const char* id : {"WidthMorph", "MakeVase"}) hints.CompleteStage(id);
}

void PotteryTutorial::TeachShaping(IngameStatistics& statistics, float seconds) {
    if (hints.IsStageReadyToStart("WidthMorph")) {
        if (Engine::App().input.IsHeld()) return;
        hints.StartStage("WidthMorph");
        statistics.maxDelta = 0;
    } else if (hints.IsStageReadyToStart("MakeVase")) {
        hints.StartStage("MakeVase");
    } else if (hints.IsStageActive("MakeVase")) {
        Repeat("WidthMorph", seconds);
    }
}

void PotteryTutorial::Repeat(const char* id, float seconds) {
    if ((rested += seconds) < MinigameTutorial::RepeatTime) return;
    rested = 0;
    hints.InCompleteStage(id);
    hints.StartStage(id, false); // the hand alone
}

void PotteryTutorial::CheckInput(StateType state, const MainPanelEvent& event) {
    if (!hints.IsActive()) return;
    rested = 0;
    if (event.EventType == Type::TouchMove && hints.IsStageActive("WidthMorph")) hints.CompleteStage("WidthMorph");
    for (const StepHint& hint : StepHints)
        if (hint.state == state && hint.heededBy == event.EventType && hints.IsStageActive(hint.id))
            hints.CompleteStage(hint.id);
}

} // namespace QuonMinigames::Potter
