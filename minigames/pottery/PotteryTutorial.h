#pragma once

#include "minigames/framework/MinigameTutorial.h"
#include "minigames/framework/ui/MainPanelEvent.h"
#include "minigames/pottery/MinigameEnvironment.h"

namespace QuonMinigames::Potter {

struct IngameStatistics;
class MinigameController;

/// Teaches pottery: draw the wall, make the vase, choose a glaze, paint and print. The hints are "WidthMorph",
/// "MakeVase", "ChoosePaint", "PaintWithBrush" and "ArrangeStencil"; with glass "GlassHeating" and with wood
/// "BurnWood".
class PotteryTutorial final {
public:
    explicit PotteryTutorial(const MinigameController& controller);

    /// Once a frame.
    void Update(float seconds);
    void CheckInput(const MainPanelEvent& event);
    /// The piece has its shape, is hot or burnt: hints for that are over at once, and don't come again.
    void StepCompleted();

private:
    void Teach(float seconds);
    void TeachShaping(IngameStatistics& statistics, float seconds);

    const MinigameController& controller;
    const std::vector<StateType> steps;
    MinigameTutorial hints;
    StateType completed = StateType::None; // the last step that was
    StateType playable = StateType::None;
};

} // namespace QuonMinigames::Potter
