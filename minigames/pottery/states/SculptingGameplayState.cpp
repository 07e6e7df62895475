#include "minigames/pottery/states/SculptingGameplayState.h"

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/sound/Haptics.h"
#include "engine/time/Clock.h"

#include <algorithm>

namespace QuonMinigames::Potter {

using Type = MainPanelEvent::TypeOfEvent;

void SculptingGameplayState::OnEntered() {
    BlankChangingGameplayState::OnEntered();
    Controller().AllowUserRotation = false;
    hands = std::make_unique<PotModificator>(ThePot(), *Controller().camera, Controller().Settings(),
                                             Environment().Sculpting);
    hands->contour = Wanted();
}

void SculptingGameplayState::OnShaping(const MainPanelEvent& event) {
    switch (event.EventType) {
    case Type::TouchDown:
    case Type::TouchActive: // or it was down before
        if (hands->IsValidTouch()) break;
        hands->OnUserTouchDown(event.TouchPoint);
        if (!hands->IsValidTouch()) return;
        TheMinigame().Analytics().SendEvent("pottery_modified");
        claySound = TheMinigame().Services().Play(Environment().Sculpting.sculptingLoopSound, true);
        break;
    case Type::TouchMove:
        hands->OnUserTouchMove(event.TouchPoint);
        isDragging = true;
        Engine::App().haptics.SetEndless(true, Engine::Haptic::Light);
        break;
    case Type::TouchMoveEnd:
        isDragging = false;
        Engine::App().haptics.SetEndless(false);
        break;
    case Type::TouchUp: EndShaping(); break;
    default: break;
    }
}

void SculptingGameplayState::EndShaping() {
    hands->OnUserTouchUp();
    isDragging = false;
    Engine::App().haptics.SetEndless(false);
    TheMinigame().Services().Stop(claySound);
}

void SculptingGameplayState::OnClose() {
    for (auto* hand : {Controller().leftHand.Get(), Controller().rightHand.Get()})
        if (hand) hand->Object().SetActive(false);
    BlankChangingGameplayState::OnClose();
}

void SculptingGameplayState::UpdateSelf() {
    BlankChangingGameplayState::UpdateSelf();
    hands->UpdateSelf(Engine::App().clock.Delta());
    ShowHands();
    if (IsDone() || IsResetting()) return;
    // In a tournament the player says himself when it is done.
    if (isDragging && !Environment().isTournament && CheckContourReached()) CompleteContour();
}

/// One on each side of the clay, where the finger is.
void SculptingGameplayState::ShowHands() {
    constexpr float fadeSeconds = 0.15f;
    const float step = Engine::App().clock.UnscaledDelta() / fadeSeconds;
    handsAlpha = std::clamp(handsAlpha + (hands->IsValidTouch() ? step : -step), 0.0f, 1.0f);
    const Base::Vector3 foot = ThePot().Object().Position();
    const MinigameController& view = Controller();
    const float width = (hands->TouchRadius() - view.perspectiveOffsetMinRadius) /
                        (view.perspectiveOffsetMaxRadius - view.perspectiveOffsetMinRadius);
    const float wall = hands->TouchRadius() + view.Settings().potWallWidth + view.perspectiveOffsetDX * width * width;
    const float depth = -0.12f + view.perspectiveOffsetDZ * width * width;
    for (const float side : {-1.0f, 1.0f}) {
        Engine::SpriteRenderer& hand = side < 0 ? *Controller().leftHand : *Controller().rightHand;
        hand.Object().SetActive(handsAlpha > 0);
        hand.color.a = handsAlpha;
        if (!hands->IsValidTouch()) continue;
        hand.Object().SetPosition(foot + Base::Vector3(side * wall, hands->TouchHeight(), depth));
    }
}

} // namespace QuonMinigames::Potter
