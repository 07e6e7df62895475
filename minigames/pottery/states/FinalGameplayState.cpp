#include "minigames/pottery/states/FinalGameplayState.h"

#include "engine/scene/SceneObject.h"

namespace QuonMinigames::Potter {

using Type = MainPanelEvent::TypeOfEvent;

void FinalGameplayState::OnEntered() {
    Panel().ApplyPreset(MainPanel::Preset::HideAll);
    Controller().PlayAmbient("");
    TheMinigame().PlayFinalSounds();
    Controller().sparkles->Play();
    // On the rim, where it is nearest to the light.
    const TurningObjectParameters& shape = ThePot().Shape();
    const float side = 0.7f * (shape.Contour().back() + ThePot().WallWidth());
    Controller().glint->Object().SetPosition(ThePot().Object().Position() + Base::Vector3(side, shape.Height(), -side));
    Controller().glint->Play();
    Controller().ShowWholePiece(0.7f);
    // What he has painted is to be seen, here and in his room.
    if (Info().front)
        Controller().Wheel.Apply(
            {.FixAngle = true, .FixedAngle = *Info().front, .RestrictAngle = true, .AngleRestrictionsDelta = 20});
}

void FinalGameplayState::OnWorking() {
    if (TheMinigame().Params().DisableWellDone)
        Engine::CallAfter(2, *this, [this] { CompleteGame(); });
    else
        Panel().ShowAnnouncer([self = Engine::Ref(this)] {
            if (self) self->CompleteGame();
        });
}

void FinalGameplayState::OnUIEvent(const MainPanelEvent& event) {
    if (event.EventType == Type::TouchDown) TheMinigame().Services().Play("minigames/Select");
}

void FinalGameplayState::CompleteGame() {
    if (!std::exchange(isComplete, true)) Controller().Complete();
}

} // namespace QuonMinigames::Potter
