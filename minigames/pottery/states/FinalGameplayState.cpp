#include "minigames/pottery/states/FinalGameplayState.h"

#include "engine/scene/SceneObject.h"

namespace QuonMinigames::Potter {

void FinalGameplayState::ShowHatch() {
    const Pot& pot = *Controller().pot;
    const GameplayInformation& info = Controller().GameplayInfo;
    switch (Controller().Environment().finalHatchType) {
    case FinalHatchType::None: return;
    case FinalHatchType::ToothShine: {
        // Where the rim is nearest to the light.
        const float side = 0.7f * (pot.Shape().Contour().back() + pot.WallWidth());
        Controller().glint->Object().SetPosition(pot.Object().Position() +
                                                 Base::Vector3(side, pot.Shape().Height(), -side));
        Controller().glint->Play();
        return;
    }
    case FinalHatchType::LightOn:
        if (info.ornament && info.Worn.plafondID)
            LightLamp(*Controller().pot, *info.ornament,
                      Controller().Environment().Ornaments.FinalLamps.at(std::size_t(*info.Worn.plafondID)));
        return;
    }
}

void FinalGameplayState::OnEntered() {
    constexpr float hatchDelay = 1; // it has landed then
    Engine::CallAfter(hatchDelay, *this, [this] { ShowHatch(); });
    usualFov = Controller().camera->fieldOfView;
    if (const float wanted = Controller().Environment().CustomFOV; wanted > 0)
        Controller().camera->fieldOfView = wanted;
    Controller().ShowWholePiece(0.7f);
    // What he has painted is to be seen, here and in his room.
    if (const auto front = Controller().GameplayInfo.front)
        Controller().Table.Apply(
            {.FixAngle = true, .FixedAngle = *front, .RestrictAngle = true, .AngleRestrictionsDelta = 20});
}

void FinalGameplayState::OnUIEvent(const MainPanelEvent& event) {
    if (event.EventType == MainPanelEvent::TypeOfEvent::TouchDown) TheMinigame().Services().Play("minigames/Select");
    if (event.EventType == MainPanelEvent::TypeOfEvent::ButtonRevert_Click) {
        Controller().camera->fieldOfView = usualFov;
        Controller().ShowWholePiece();
    }
    FinalState::OnUIEvent(event);
}

} // namespace QuonMinigames::Potter
