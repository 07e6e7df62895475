/*
 * Runs two short frames that close themselves. One waits, calls back and lets its words rise in a
 * routine; the other checks each frame whether its particles have ended.
 */
#include "meta/screens/RoomCompleteScreen.h"

#include "engine/app/Application.h"
#include "engine/sound/Haptics.h"
#include "engine/ui/UiMoves.h"
#include "ui/frames/UiManager.h"
#include "widgets/Effects.h"
#include "widgets/ScreenTitle.h"

#include <algorithm>
#include <utility>

namespace Dodi {

void RoomCompleteScreen::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, words, rays, wellDoneText, particlesDuration, isNeedShowParticles);
}

void RoomCompleteScreen::Play(bool withParticles, std::function<void()> onContinue) {
    wellDoneText->PrepareAppearAnimation();
    wellDoneText->PlayAppearAnimation();
    if (withParticles && isNeedShowParticles) PlayEffect("ui/Confetti", Object());
    Engine::App().haptics.Play(Engine::Haptic::Warning);
    // A second routine would move the same words and close the frame again.
    StopRoutines();
    StartRoutine(RiseAndLeave(std::move(onContinue)));
}

Engine::Routine RoomCompleteScreen::RiseAndLeave(std::function<void()> onContinue) {
    constexpr float endHeight = 200, speed = 1000; // units, and units a second
    // The previous showing left the words at the top and the rays faded out.
    words->SetAnchoredPosition(originalPosition);
    rays->SetAlpha(1);
    co_await Engine::Seconds(particlesDuration);
    if (onContinue) onContinue();
    // Keeps the speed constant: from y = -300 the way is 500 units and takes 0.5 s. From above 200
    // it takes none.
    const float seconds = std::max(endHeight - originalPosition.y, 0.0f) / speed;
    Engine::FadeTo(*rays, 0, seconds).TieTo(Object());
    co_await Engine::MoveAnchoredTo(*words, Engine::Axis::Vertical, endHeight, seconds).SetEase(Engine::Ease::Linear);
    Ui().HideActiveFrame(*this);
}

void RoomOpenScreen::Play() {
    fxNewZone->StopAndClear();
    fxNewZone->Play();
    isPlaying = true;
}

void RoomOpenScreen::Update() {
    // Without `isPlaying` the frame would close before Play has started the effect.
    if (isPlaying && !fxNewZone->IsAlive()) Ui().HideActiveFrame(*this);
}

} // namespace Dodi
