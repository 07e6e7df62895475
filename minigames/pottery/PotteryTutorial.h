#pragma once

#include "minigames/framework/MinigameTutorial.h"
#include "minigames/framework/ui/MainPanelEvent.h"
#include "minigames/pottery/MinigameEnvironment.h"

namespace QuonMinigames::Potter {

struct IngameStatistics;
class MinigameController;

/// Tutorial of the crafts at the wheel. Its hints are "WidthMorph" and "MakeVase" for shaping, "ChoosePaint",
/// "PaintWithBrush" and "ArrangeStencil" for decorating, "GlassHeating" for glass and "BurnWood" for wood.
class PotteryTutorial final {
public:
    explicit PotteryTutorial(const MinigameController& controller);

    /// Must be called once per frame.
    void Update(float seconds);
    /// Called for each event of the panel. Completes the current hint if the player has followed it, and delays
    /// reminders.
    void CheckInput(const MainPanelEvent& event);
    /// Called when the player has finished shaping, heating or burning. Ends the hints of this step at once, for good.
    void StepCompleted();

private:
    void UpdateHints(float seconds);
    void UpdateShapingHints(IngameStatistics& statistics, float seconds);

    const MinigameController& controller;
    const std::vector<StateType> steps;
    MinigameTutorial hints;
    StateType completed = StateType::None;    // last step for which StepCompleted() was called
    StateType lastPlayable = StateType::None; // step that the player could work in last
};

} // namespace QuonMinigames::Potter
