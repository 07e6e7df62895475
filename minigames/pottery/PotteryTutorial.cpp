#include "minigames/pottery/PotteryTutorial.h"

namespace QuonMinigames::Potter {

using Type = MainPanelEvent::TypeOfEvent;

namespace {

constexpr float RepeatTime = 4; // without a touch

bool IsShaping(StateType state) {
    return state == StateType::Sculpting || state == StateType::Turning || state == StateType::GlassBlowing;
}

/// Hints that belong to one step, and what the player does to heed them.
struct StepHint {
    StateType state;
    const char* id;
    Type heededBy;
};
constexpr StepHint StepHints[] = {{StateType::GlassHeating, "GlassHeating", Type::TouchDown},
                                  {StateType::Painting, "ChoosePaint", Type::ButtonGroup_Click},
                                  {StateType::Brushes, "PaintWithBrush", Type::TouchDown},
                                  {StateType::Stencils, "ArrangeStencil", Type::TouchDown}};

} // namespace

void PotteryTutorial::UpdateSelf(StateType state, bool isWorking, float seconds) {
    if (!hints.IsActive()) return;
    hints.UpdateSelf(seconds);
    if (!isWorking) return;
    if (state == StateType::GlassHeating) {
        // comes before everything else
    } else if (!IsShaping(state)) {
        hints.CompleteStage("WidthMorph");
        hints.CompleteStage("MakeVase");
    } else if (hints.IsStageReadyToStart("WidthMorph")) {
        hints.StartStage("WidthMorph");
    } else if (hints.IsStageReadyToStart("MakeVase")) {
        hints.StartStage("MakeVase");
    } else if (hints.IsStageActive("MakeVase") && (waitTime += seconds) >= RepeatTime) {
        waitTime = 0;
        hints.InCompleteStage("WidthMorph");
        hints.StartStage("WidthMorph", false); // the hand alone
    }
    for (const StepHint& hint : StepHints)
        if (hint.state == state && hints.IsStageReadyToStart(hint.id)) hints.StartStage(hint.id);
}

void PotteryTutorial::CheckInput(StateType state, const MainPanelEvent& event) {
    if (!hints.IsActive()) return;
    waitTime = 0;
    if (event.EventType == Type::TouchMove && hints.IsStageActive("WidthMorph")) hints.CompleteStage("WidthMorph");
    for (const StepHint& hint : StepHints)
        if (hint.state == state && hint.heededBy == event.EventType && hints.IsStageActive(hint.id))
            hints.CompleteStage(hint.id);
}

} // namespace QuonMinigames::Potter
