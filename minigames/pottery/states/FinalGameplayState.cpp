#include "minigames/pottery/states/FinalGameplayState.h"

#include "engine/motion/Moves.h"
#include "engine/scene/SceneObject.h"

namespace QuonMinigames::Potter {

const PotterLampAsset* FinalGameplayState::Lamp() const {
    const auto& worn = Controller().GameplayInfo.Worn.plafondID;
    const auto& lamps = Controller().Environment().Ornaments.FinalLamps;
    return worn && std::size_t(*worn) < lamps.size() ? &lamps[std::size_t(*worn)] : nullptr;
}

void FinalGameplayState::Glint() {
    const Pot& pot = *Controller().pot;
    const PotterLampAsset* lamp = Lamp();
    const auto& ornament = Controller().GameplayInfo.ornament;
    // Where the rim is nearest to the light.
    const float side = 0.7f * (pot.Shape().Contour().back() + pot.WallWidth());
    const Base::Vector3 place = lamp && lamp->toothShineRoot && ornament
                                    ? ornament->Position() + *lamp->toothShineRoot
                                    : pot.Object().Position() + Base::Vector3(side, pot.Shape().Height(), -side);
    Controller().glint->Object().SetPosition(place);
    Controller().glint->Play();
}

void FinalGameplayState::OnEntered() {
    constexpr float untilGlint = 0.4f, untilLight = 0.5f, comes = 0.5f;
    const auto& ornament = Controller().GameplayInfo.ornament;
    const FinalHatchType hatch = Controller().Environment().finalHatchType;
    if (hatch == FinalHatchType::ToothShine) Engine::CallAfter(untilGlint, *this, [this] { Glint(); });
    if (Lamp() && ornament) {
        if (hatch != FinalHatchType::LightOn || Lamp()->IgnoreEmissionPlayAtFinal)
            ShineOn(*Controller().pot, *ornament, *Lamp(), Lamp()->finalStateLightRange);
        else
            Engine::CallAfter(untilLight, *this, [this, &ornament] {
                if (ornament) LightLamp(*Controller().pot, *ornament, *Lamp(), Lamp()->finalStateLightRange);
            });
    }
    usualFov = Controller().camera->fieldOfView;
    if (const float wanted = Controller().Environment().CustomFOV; wanted > 0)
        Controller().camera->fieldOfView = wanted;
    Controller().ShowWholePiece(0.7f);
    if (Lamp() && ornament) Engine::PopIn(*ornament, comes);
    // What he has painted is to be seen, here and in his room.
    if (const auto front = Controller().GameplayInfo.front)
        Controller().TurnTable({.FixAngle = true, .FixedAngle = *front});
}

void FinalGameplayState::OnClose() {
    FinalState::OnClose();
    if (TheMinigame().IsGoingToClose()) return;
    Controller().camera->fieldOfView = usualFov;
    Controller().ShowWholePiece();
}

} // namespace QuonMinigames::Potter
