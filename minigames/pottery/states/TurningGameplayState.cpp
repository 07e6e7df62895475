#include "minigames/pottery/states/TurningGameplayState.h"

#include "engine/app/Application.h"
#include "engine/motion/Moves.h"
#include "engine/scene/SceneObject.h"
#include "engine/sound/Haptics.h"
#include "engine/time/Clock.h"

#include <algorithm>

namespace QuonMinigames::Potter {

using Base::Vector3;
using Type = MainPanelEvent::TypeOfEvent;

namespace {
constexpr float ChiselWidth = 0.07f, CutPerSecond = 0.35f, MoveSeconds = 1;
constexpr float ChuckSize = 0.55f; // of the wheel's
constexpr Vector3 OnLathe{0, 0, -90};
} // namespace

void TurningGameplayState::OnEntered() {
    BlankChangingGameplayState::OnEntered();
    Controller().AllowUserRotation = false;
    Engine::SceneObject& stand = *Controller().turntable->Parent();
    stand.SetLocalEuler(OnLathe);
    stand.SetLocalPosition({-Environment().Sculpting.PotDefaultHeight / 2, 0.6f, 0});
    Controller().wheel->Object().SetLocalScale({ChuckSize, 1, ChuckSize});
    Controller().shadow->SetEnabled(false);
}

void TurningGameplayState::OnShaping(const MainPanelEvent& event) {
    switch (event.EventType) {
    case Type::TouchDown:
        chisel = event.TouchPoint;
        sound = TheMinigame().Services().Play("minigames/Chisel", true);
        Engine::App().haptics.SetEndless(true);
        break;
    case Type::TouchMove: chisel = event.TouchPoint; break;
    case Type::TouchUp: EndShaping(); break;
    default: break;
    }
}

void TurningGameplayState::EndShaping() {
    chisel.reset();
    Engine::App().haptics.SetEndless(false);
    TheMinigame().Services().Stop(sound);
}

void TurningGameplayState::Cut(float seconds) {
    const Engine::SceneObject& piece = ThePot().Object();
    const Engine::Ray ray = Controller().camera->ScreenRay(*chisel);
    if (ray.direction.z <= 0) return;
    const Vector3 edge = piece.WorldToLocal(ray.At((piece.Position().z - ray.origin.z) / ray.direction.z));
    const float depth = std::sqrt(edge.x * edge.x + edge.z * edge.z);
    TurningObjectParameters& shape = ThePot().Shape();
    for (int row = 1; row <= shape.Rows(); ++row) {
        const float away = std::abs(shape.HeightOfRow(row) - edge.y) / ChiselWidth;
        if (away >= 1) continue;
        const float share = float(row) / float(shape.Rows()), now = shape.Contour()[std::size_t(row)];
        const float least =
            std::max(depth + away * away * ChiselWidth, Environment().Sculpting.PotMinRadiusCurve.At(share));
        if (now <= least) continue;
        shape.SetRadius(row, std::max(least, now - CutPerSecond * seconds * (1 - away * away)));
        shape.SetUnevenness(row, 0);
    }
}

void TurningGameplayState::UpdateSelf() {
    BlankChangingGameplayState::UpdateSelf();
    if (IsDone() || IsResetting() || !chisel) return;
    Cut(Engine::App().clock.Delta());
    if (CheckContourReached()) CompleteContour();
}

void MovingBlankGameplayState::OnWorking() {
    Engine::SceneObject& stand = *Controller().turntable->Parent();
    Engine::ScaleTo(Controller().wheel->Object(), Vector3::One, MoveSeconds);
    Engine::MoveLocalTo(stand, {}, MoveSeconds).SetEase(Engine::Ease::InOutSine);
    Engine::TurnLocalTo(stand, {}, MoveSeconds).SetEase(Engine::Ease::InOutSine).OnComplete([self = Engine::Ref(this)] {
        if (!self) return;
        self->Controller().shadow->SetEnabled(true);
        self->Controller().EnterNextState();
    });
}

} // namespace QuonMinigames::Potter
