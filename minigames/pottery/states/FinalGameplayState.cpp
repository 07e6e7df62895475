/*
 * Stages the finale: on entry it sets the rotor, the lamp's light and the camera, and plans a
 * delayed effect, either the glint or the switching on of the lamp. `finalHatchType` decides
 * between the two, so at most one of them runs. `usualFov` links entry and close, as it carries
 * the camera's field of view across the state.
 */
#include "minigames/pottery/states/FinalGameplayState.h"

#include "engine/motion/Moves.h"
#include "engine/scene/SceneObject.h"

namespace QuonMinigames::Potter {

void FinalGameplayState::Glint() {
    const Workshop& workshop = Controller().workshop;
    if (!workshop.glint) return;
    const Pot& pot = *workshop.pot;
    const PotterLampAsset* asset = Controller().piece->Lamp();
    const auto lamp = Controller().piece->Placed().lamp;
    // The side of the rim that faces the light.
    const float side = 0.7f * (pot.Shape().Contour().back() + pot.WallWidth());
    // Using 0.7 of the outer radius for both x and z puts the point about 0.99 outer radii from
    // the axis, so practically on the rim.
    const Base::Vector3 position = asset && asset->toothShineRoot && lamp
                                       ? lamp->Position() + *asset->toothShineRoot
                                       : pot.Object().Position() + Base::Vector3(side, pot.Shape().Height(), -side);
    workshop.glint->Object().SetPosition(position);
    workshop.glint->Play();
}

void FinalGameplayState::OnEntered() {
    constexpr float untilGlint = 0.4f, untilLight = 0.5f;
    // The piece stays as the player has turned it, because pictures show it like that. In a tournament it goes on
    // turning.
    Controller().IsRotorActive = Controller().Environment().isTournament;
    const auto lamp = Controller().piece->Placed().lamp;
    const PotterLampAsset* asset = Controller().piece->Lamp();
    const FinalHatchType hatch = Controller().Environment().finalHatchType;
    if (hatch == FinalHatchType::ToothShine) Engine::CallAfter(untilGlint, *this, [this] { Glint(); });
    if (asset && lamp) {
        const bool isSwitchedOn = hatch == FinalHatchType::LightOn && !asset->IgnoreEmissionPlayAtFinal;
        // The last argument is 0 if the lamp is switched on later with an effect, otherwise 1 from
        // the start.
        SetLampLight(*Controller().workshop.pot, *lamp, *asset, asset->finalStateLightRange, isSwitchedOn ? 0 : 1);
        if (isSwitchedOn)
            Engine::CallAfter(untilLight, *this, [this, asset, lamp] {
                // Tested again, because the lamp may be gone when the delay has passed.
                if (lamp) SwitchOnLamp(*Controller().workshop.pot, *lamp, *asset, asset->finalStateLightRange);
            });
    }
    // Must be read before the override; a `CustomFOV` of 0 or less keeps the usual view.
    usualFov = Controller().camera->fieldOfView;
    if (const float wanted = Controller().Environment().CustomFOV; wanted > 0)
        Controller().camera->fieldOfView = wanted;
    Controller().pieceCamera->ShowWholePiece(0.7f);
    if (asset && lamp && asset->showingAnimationClip) PlayLampAppearance(*lamp, *asset);
    Controller().piece->PlayFlowerJump();
    FinalState::OnEntered();
}

void FinalGameplayState::OnClose() {
    FinalState::OnClose();
    if (TheMinigame().IsGoingToClose()) return;
    Controller().camera->fieldOfView = usualFov;
}

} // namespace QuonMinigames::Potter
