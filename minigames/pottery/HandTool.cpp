#include "minigames/pottery/HandTool.h"

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"

namespace QuonMinigames::Potter {

void HandTool::LayReady() {
    Object().SetActive(true);
    Object().SetPosition(restPlace);
    Object().SetLocalEuler({0, 0, restAngle});
    Release();
}

void HandTool::PutAway() {
    Release();
    Object().SetActive(false);
}

void HandTool::Use(Base::Vector3 place, float angle) { Head(place, angle, true); }

void HandTool::Head(Base::Vector3 place, float angle, bool isUsed) {
    wantedPlace = place;
    wantedAngle = angle;
    if (std::exchange(isInUse, isUsed) == isUsed || !workEffect) return;
    isUsed ? workEffect->Play() : workEffect->Stop();
}

void HandTool::SetColor(Base::Color color) { Object().Get<Engine::SpriteRenderer>()->color = color; }

void HandTool::Update() {
    constexpr float toHand = 26, toRest = 7; // the share of the way that is left shrinks so fast
    const float share = 1 - std::exp(-(isInUse ? toHand : toRest) * Engine::App().clock.UnscaledDelta());
    Object().SetPosition(Base::Mix(Object().Position(), wantedPlace, share));
    const float angle = Object().LocalEuler().z;
    Object().SetLocalEuler({0, 0, angle + std::remainder(wantedAngle - angle, 360.0f) * share});
}

} // namespace QuonMinigames::Potter
