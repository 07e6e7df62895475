#pragma once

#include "minigames/framework/MinigameTutorial.h"
#include "minigames/framework/ui/MainPanelEvent.h"
#include "minigames/pottery/MinigameEnvironment.h"

namespace QuonMinigames::Potter {

struct IngameStatistics;

/// Teaches pottery: draw the wall, make the vase, choose a glaze, paint and print. The hints are "WidthMorph",
/// "MakeVase", "ChoosePaint", "PaintWithBrush" and "ArrangeStencil"; with glass "GlassHeating" and with wood
/// "BurnWood".
class PotteryTutorial {
public:
    /// Hints for steps that this run doesn't have are left out; the others come in the order of the run.
    PotteryTutorial(Minigame& minigame, std::vector<TutorialStage> stages, const std::vector<StateType>& steps);

    /// With what the player has done in this step; none: it can't be played yet.
    void UpdateSelf(StateType state, IngameStatistics* statistics, float seconds);
    void CheckInput(StateType state, const MainPanelEvent& event);
    /// The piece has its shape, is hot or burnt: hints for that are over at once, and don't come again.
    void StepCompleted(StateType state);

private:
    void TeachShaping(IngameStatistics& statistics, float seconds);

    const std::vector<StateType> steps;
    MinigameTutorial hints;
    StateType completed = StateType::None; // the last step that was
    StateType playable = StateType::None;
};

} // namespace QuonMinigames::Potter
