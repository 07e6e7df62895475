#pragma once

#include "minigames/framework/MinigameTutorial.h"
#include "minigames/framework/ui/MainPanelEvent.h"
#include "minigames/pottery/MinigameEnvironment.h"

namespace QuonMinigames::Potter {

/// Teaches pottery: draw the wall, make the vase, choose a glaze, paint, print. The hints are "WidthMorph", "MakeVase",
/// "ChoosePaint", "PaintWithBrush" and "ArrangeStencil"; with glass "GlassHeating" and with wood "BurnWood".
class PotteryTutorial {
public:
    PotteryTutorial(MainPanel& panel, std::vector<TutorialStage> stages) : hints(panel, std::move(stages)) {}

    void UpdateSelf(StateType state, bool isWorking, float seconds);
    void CheckInput(StateType state, const MainPanelEvent& event);
    /// The piece has its shape, or is hot: hints for that are over at once.
    void ShapingCompleted(StateType state);

private:
    void TeachShaping();
    /// Shows it once more to somebody who hasn't touched anything for a while.
    void Repeat(const char* id);

    MinigameTutorial hints;
    float waitTime = 0;
    bool isTouched = false;
};

} // namespace QuonMinigames::Potter
