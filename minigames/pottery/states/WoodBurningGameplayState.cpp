/*
 * Burns marks into the spinning wood by means of the brush step, with an iron that touches the
 * piece on one fixed side. While the player draws, the marked share is checked now and then, and
 * once it is large enough the step finishes. From then on `timeSinceFinish` has a value, which
 * blocks input and drawing and turns the updates into a timer that darkens the marks before the
 * next step.
 */
#include "minigames/pottery/states/WoodBurningGameplayState.h"

#include "base/Numbers.h"
#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "widgets/Vibrations.h"

#include <algorithm>

namespace QuonMinigames::Potter {

/// Direction from the axis to the point where the iron touches the wood.
constexpr Base::Vector3 TouchedSide{0.42f, 0, -0.9f};

void WoodBurningGameplayState::OnEntered() {
    const WoodBurningGameplaySettings& burning = *Environment().WoodBurning;
    // The brush and both looks are set before the base class is entered, because Brushes(),
    // StartOfStroke() and EndOfStroke() hand them out.
    burner = {burning.Burner};
    if (burning.BurnerStartMaterial) start = burning.BurnerStartMaterial->Look();
    if (burning.BurnerEndMaterial) end = burning.BurnerEndMaterial->Look();
    BrushesGameplayState::OnEntered();
    ThePiece().ShowSurface(); // a stain follows in a later step
    Controller().IsRotorActive = burning.VaseRotation;
    TheWorkshop().StartWheel();
    Controller().AllowUserRotation = false;
    Tool().ShowAtRest(TheWorkshop().burnerStartPos);
    ThePot().SetBurningProgress(0);
    TheWorkshop().MinFirelight = 0.7f; // makes the glow of fresh marks visible
    // A factor of 0 turns the iron by about 65 degrees, to the touched side; a factor of 1 gives 0
    // degrees.
    const Base::Vector3 direction = Base::Mix(TouchedSide, Base::Vector3::Right, burning.TurnFactor);
    Tool().TurnToPlayer(std::atan2(-direction.z, direction.x) * Base::RadiansToDegrees);
}

void WoodBurningGameplayState::OnUIEvent(const MainPanelEvent& event) {
    if (!timeSinceFinish) BrushesGameplayState::OnUIEvent(event);
}

bool WoodBurningGameplayState::TryTakeTool(Base::Vector2 point) {
    Tool().Grab(Controller().camera->ScreenRay(point));
    return true;
}

// The touched side is fixed in the world, so its local angle changes as the piece turns and the
// marks run around it. The angle becomes a share of a full turn from 0 to 1: -90 degrees gives
// -0.25 and thus 0.75.
std::optional<Pot::Spot> WoodBurningGameplayState::SpotAt(Base::Vector2 point) const {
    const float height = Tool().TipFor(ScreenToWorld(point), 0).y - ThePot().Object().Position().y;
    const Base::Vector3 side = ThePot().Object().WorldToLocalDirection(TouchedSide);
    const float around = std::atan2(side.z, side.x) / (2 * Base::Pi);
    return Pot::Spot{std::clamp(height, 0.0f, ThePot().Shape().Height()), around < 0 ? around + 1 : around};
}

void WoodBurningGameplayState::Finish() {
    if (timeSinceFinish) return;
    timeSinceFinish = 0;
    EndStroke();
    Tool().MoveTo({TheWorkshop().burnerStartPos.x, Tool().Tip().y, Tool().Tip().z});
    Dodi::SetPermanentVibration(false);
    Controller().StepCompleted();
    Panel().ApplyPreset(MainPanel::Preset::HideAll);
    TheWorkshop().MinFirelight = 0;
    TheWorkshop().StopWheel();
}

void WoodBurningGameplayState::UpdateSelf() {
    if (timeSinceFinish) {
        // The lower limit avoids a division by zero when no finishing time is set.
        const float duration = std::max(Environment().WoodBurning->FinishingTime, 0.01f);
        *timeSinceFinish += Engine::App().clock.Delta();
        ThePot().SetBurningProgress(Base::Clamp01(*timeSinceFinish / duration));
        if (*timeSinceFinish >= duration) Controller().EnterNextState();
        return;
    }
    BrushesGameplayState::UpdateSelf();
    Dodi::SetPermanentVibration(IsDrawing());
    constexpr float checkSeconds = 0.25f;
    // Only unbroken drawing counts; lifting the iron starts the quarter second again.
    sinceCheck = IsDrawing() ? sinceCheck + Engine::App().clock.Delta() : 0;
    if (sinceCheck <= checkSeconds) return;
    sinceCheck = 0;
    if (Paint().Coverage(0, 1) > Environment().WoodBurning->DrawToComplete) Finish();
}

// The step can also be left before Finish() has run, so its effects are ended here too and the
// marks get their final darkness.
void WoodBurningGameplayState::OnClose() {
    BrushesGameplayState::OnClose();
    TheWorkshop().MinFirelight = 0;
    ThePot().SetBurningProgress(1);
    Dodi::SetPermanentVibration(false);
}

} // namespace QuonMinigames::Potter
