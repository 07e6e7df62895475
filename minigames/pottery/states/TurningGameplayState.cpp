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
constexpr float ChiselWidth = 0.07f, CutPerSecond = 0.35f, AlmostDone = 0.08f, MoveSeconds = 1;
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
    Controller().chisel->LayReady();
}

void TurningGameplayState::OnClose() {
    BlankChangingGameplayState::OnClose();
    Controller().chisel->PutAway();
}

void TurningGameplayState::OnShaping(const MainPanelEvent& event) {
    switch (event.EventType) {
    case Type::TouchDown:
    case Type::TouchMove: chisel = event.TouchPoint; break;
    case Type::TouchUp: EndShaping(); break;
    default: break;
    }
}

void TurningGameplayState::EndShaping() {
    chisel.reset();
    SetCutting(false);
    Controller().chisel->Release();
}

void TurningGameplayState::SetCutting(bool value) {
    if (std::exchange(isCutting, value) == value) return;
    Engine::App().haptics.SetEndless(value);
    if (value) {
        sound = TheMinigame().Services().Play("minigames/Chisel", true);
        Controller().shavings->Play();
    } else {
        TheMinigame().Services().Stop(sound);
        Controller().shavings->Stop();
    }
}

bool TurningGameplayState::Cut(const Vector3& edge, float seconds) {
    const float depth = std::sqrt(edge.x * edge.x + edge.z * edge.z);
    TurningObjectParameters& shape = ThePot().Shape();
    const auto wanted = Wanted() ? Wanted()->Rows(shape.Rows()) : std::vector<float>();
    bool wasCut = false;
    for (int row = 1; row <= shape.Rows(); ++row) {
        const float away = std::abs(shape.HeightOfRow(row) - edge.y) / ChiselWidth;
        if (away >= 1) continue;
        const float share = float(row) / float(shape.Rows()), now = shape.Contour()[std::size_t(row)];
        const float end = Wanted() ? wanted[std::size_t(row)] : Environment().Sculpting.PotMinRadiusCurve.At(share);
        const float least = std::max(depth + away * away * ChiselWidth, end);
        float next = std::min(now, std::max(least, now - CutPerSecond * seconds * (1 - away * away)));
        wasCut |= next < now;
        // What is almost done finishes itself below the blade.
        if (Wanted() && next - end < AlmostDone) next = Base::Mix(next, end, Base::Clamp01(seconds));
        shape.SetRadius(row, next);
        shape.SetUnevenness(row, 0);
    }
    return wasCut;
}

void TurningGameplayState::ShowChisel(const Vector3& finger) {
    const Engine::SceneObject& piece = ThePot().Object();
    const Vector3 edge = piece.WorldToLocal(finger), axis = piece.LocalToWorld({0, edge.y, 0});
    float y = edge.y, radius = 0;
    if (!ThePot().Shape().GetRadiusForY(y, radius)) radius = 0; // beside the piece
    const float side = finger.y < axis.y ? -1 : 1;
    const Vector3 place = axis + Vector3(0, side * std::max(std::abs(finger.y - axis.y), radius), -0.1f);
    Controller().chisel->Use(place, side < 0 ? -90 : 0);
    Controller().shavings->Object().SetPosition(place);
}

void TurningGameplayState::UpdateSelf() {
    BlankChangingGameplayState::UpdateSelf();
    if (IsDone() || IsResetting() || !chisel) return;
    const Engine::SceneObject& piece = ThePot().Object();
    const Engine::Ray ray = Controller().camera->ScreenRay(*chisel);
    if (ray.direction.z <= 0) return;
    const Vector3 finger = ray.At((piece.Position().z - ray.origin.z) / ray.direction.z);
    SetCutting(Cut(piece.WorldToLocal(finger), Engine::App().clock.Delta()));
    ShowChisel(finger);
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
