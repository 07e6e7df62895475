#include "minigames/pottery/states/FinalGameplayState.h"

#include "engine/scene/SceneObject.h"

namespace QuonMinigames::Potter {

void FinalGameplayState::OnEntered() {
    // Where the rim is nearest to the light.
    const Pot& pot = *Controller().pot;
    const float side = 0.7f * (pot.Shape().Contour().back() + pot.WallWidth());
    Controller().glint->Object().SetPosition(pot.Object().Position() +
                                             Base::Vector3(side, pot.Shape().Height(), -side));
    Controller().glint->Play();
    Controller().ShowWholePiece(0.7f);
    // What he has painted is to be seen, here and in his room.
    if (const auto front = Controller().GameplayInfo.front)
        Controller().Table.Apply(
            {.FixAngle = true, .FixedAngle = *front, .RestrictAngle = true, .AngleRestrictionsDelta = 20});
}

void FinalGameplayState::OnUIEvent(const MainPanelEvent& event) {
    if (event.EventType == MainPanelEvent::TypeOfEvent::TouchDown) TheMinigame().Services().Play("minigames/Select");
}

} // namespace QuonMinigames::Potter
