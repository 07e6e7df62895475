/*
 * Repeats a tap, double tap or drag with a picture of a hand. Show() stores the gesture and its
 * points, and Update() decides in each frame whether the hand is hidden, waits at the start or
 * goes on. Animate() then derives everything visible from `time` alone: opacity, finger, trail and
 * ring. Setting `time` back is therefore all it takes to restart the gesture. Touches act through
 * two countdowns, `hiddenSeconds` for the whole hand and `pauseSeconds` for a hand that carries a
 * picture.
 */
#include "match3/screen/guide/TutorialHand.h"

#include "base/Numbers.h"
#include "engine/app/Application.h"
#include "engine/input/Input.h"
#include "engine/scene/PartOf.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"

#include <cmath>
#include <numbers>

namespace Puzzle::Match3 {

using Base::Vector2;
using Base::Vector3;
using enum TutorialHandAnimationType;

void TutorialHand::Describe(Base::Fields& f) {
    FIELDS(f, needHideHandWhileDragging, needHideHandWhileTapping, type, way, finger, ring, trail, cargo,
           moveSpeedCurve, fadeSpeedCurve, fadeDuration, moveDuration, moveIntervalSec, tapIntervalSec,
           makeVisibleDelay);
}

void TutorialHand::Created() {
    if (cargo) cargo->Object().SetActive(cargo->GetSprite() != nullptr);
    // Show() has already set the gesture, which the values of the template must not replace.
    if (isShown) return;
    if (type == None) return Object().SetActive(false);
    from = Object().LocalPosition().XY(); // the template sets position and gesture
    to = from + way;
    isShown = true;
}

void TutorialHand::Enabled() {
    time = 0;
    Object().Get<Engine::CanvasGroup>()->SetAlpha(0); // it may be drawn before the next update
}

void TutorialHand::Show(TutorialHandAnimationType newType, Vector2 newFrom, Vector2 newTo) {
    if (!isShown || type != newType) time = 0;
    if (newType == None) return Hide();
    // Cleared only when the hand was not shown, so calling Show() in each frame does not cut short
    // the time for which a touch hides the hand.
    if (!isShown) hiddenSeconds = pauseSeconds = 0;
    isShown = true;
    type = newType;
    from = newFrom;
    to = newTo;
    if (Object().IsActive()) return;
    // An inactive hand gets its position before it is activated, so it does not appear at its old
    // place. Later changes of the points are picked up by Animate().
    Object().SetLocalPosition({from.x, from.y, Object().LocalPosition().z});
    Object().SetActive(true);
}

void TutorialHand::Hide() {
    isShown = false;
    Object().SetActive(false);
}

void TutorialHand::SetGestureVision(bool isVisible) { hiddenSeconds = isVisible ? 0.0f : 4.0f; }

void TutorialHand::Carry(std::shared_ptr<Engine::Sprite> sprite) {
    if (!cargo) return;
    // Must come before the next line, which moves the sprite away and leaves the pointer null.
    cargo->Object().SetActive(sprite != nullptr);
    cargo->SetSprite(std::move(sprite));
}

Base::Rect TutorialHand::Area() const {
    const Vector2 size = finger->Rectangle()->Size(), mirror = MirrorScale();
    const Vector2 low(std::min(from.x, to.x), std::min(from.y, to.y));
    const Vector2 high(std::max(from.x, to.x), std::max(from.y, to.y));
    // Unmirrored, the picture extends to the right of the fingertip and below it. With a size of
    // 100 x 120 and a way from (0, 0) to (200, 0), the area spans x from 0 to 300 and y from -120
    // to 0.
    const Vector2 start = low - Vector2(mirror.x < 0 ? size.x : 0, mirror.y > 0 ? size.y : 0);
    const Vector2 end = high + Vector2(mirror.x < 0 ? 0 : size.x, mirror.y > 0 ? 0 : size.y);
    return {start.x, start.y, end.x - start.x, end.y - start.y};
}

// --- animation

void TutorialHand::Update() {
    auto& group = *Object().Get<Engine::CanvasGroup>();
    const float seconds = Engine::App().clock.UnscaledDelta();
    const bool isTouched = IsTouched ? IsTouched() : Engine::App().input.IsHeld();
    const bool hidesOnTouch =
        type == TutorialHandAnimationType::Move ? needHideHandWhileDragging : needHideHandWhileTapping;
    const bool hasCargo = cargo && cargo->GetSprite();
    // Renewed in each frame of a touch, so the delay counts from its end. The maximum keeps a
    // longer time set by SetGestureVision().
    if (isTouched && hidesOnTouch) hiddenSeconds = std::max(hiddenSeconds, makeVisibleDelay);
    // A hand that stays visible loses its picture during the touch, and gets it back once this
    // pause is over.
    if (isTouched && !hidesOnTouch && hasCargo) pauseSeconds = makeVisibleDelay;
    if (hasCargo) cargo->Object().SetActive(!isTouched && pauseSeconds <= 0);
    if (hiddenSeconds > 0) {
        hiddenSeconds -= seconds;
        // When the hand returns, it fades in and starts the gesture from the beginning.
        time = 0;
        return group.SetAlpha(0);
    }
    if (!isTouched && pauseSeconds > 0) {
        pauseSeconds -= seconds;
        // Holds the moment when the hand has faded in but not yet pressed, so it waits at `from`.
        time = fadeDuration;
        return Animate();
    }
    time += seconds;
    Animate();
}

// With the default durations, a drag fades in until 0.22 s, presses until 0.38, moves until 1.38,
// lifts until 1.54, fades out until 1.76 and starts again after 2.11.
void TutorialHand::Animate() {
    constexpr float pressDuration = 0.16f, ringDuration = 0.45f; // seconds
    const auto progressOf = [](float now, float start, float duration) {
        // Avoids dividing by zero: a phase without duration is complete as soon as it starts.
        if (duration <= 0) return now >= start ? 1.0f : 0.0f;
        return Base::Clamp01((now - start) / duration);
    };
    float alpha = fadeSpeedCurve.At(progressOf(time, 0, fadeDuration));
    float gestureTime = std::max(time - fadeDuration, 0.0f), pathProgress = 0, releaseTime = 0;
    if (type == TutorialHandAnimationType::Move) {
        releaseTime = pressDuration + moveDuration;
        pathProgress = moveSpeedCurve.At(progressOf(gestureTime, pressDuration, moveDuration));
        alpha -= fadeSpeedCurve.At(progressOf(gestureTime, releaseTime + pressDuration, fadeDuration));
        if (gestureTime > releaseTime + pressDuration + fadeDuration + moveIntervalSec) time = 0;
    } else {
        const int taps = type == DoubleTap ? 2 : 1;
        releaseTime = pressDuration;
        // Only the gesture repeats here, not the fading in, so a tapping hand stays visible
        // between taps. By default a cycle takes 1.02 s for one tap and 1.34 s for two.
        gestureTime = std::fmod(gestureTime, 2 * pressDuration * static_cast<float>(taps) + tapIntervalSec);
        // Maps the second tap onto the first: 0.40 s becomes 0.08 s, halfway through pressing.
        if (taps > 1 && gestureTime >= 2 * pressDuration) gestureTime -= 2 * pressDuration;
    }
    Object().Get<Engine::CanvasGroup>()->SetAlpha(alpha);
    const Vector2 tip = Base::Mix(from, to, pathProgress);
    // The difference rises to 1 while the finger presses, stays there until the release, and falls
    // back to 0.
    MoveFinger(tip, progressOf(gestureTime, 0, pressDuration) - progressOf(gestureTime, releaseTime, pressDuration));
    MoveTrail(tip, pathProgress);
    if (!ring) return;
    // The ring starts to spread when the finger is fully down, and is gone 0.45 s later.
    const float spread = progressOf(gestureTime, pressDuration, ringDuration);
    ring->SetActive(spread > 0 && spread < 1);
    ring->SetLocalPosition(Vector3(from - tip)); // where the finger has touched the screen
    ring->SetLocalScale(Vector3::One * (0.4f + spread));
    Engine::PartOf<Engine::Image>(*ring).SetAlpha(1 - spread);
}

void TutorialHand::MoveFinger(Vector2 tip, float pressed) {
    Object().SetLocalPosition({tip.x, tip.y, Object().LocalPosition().z});
    const Vector2 mirror = MirrorScale();
    const float scale = Base::Mix(1.0f, 0.84f, pressed);
    finger->SetLocalScale({scale * mirror.x, scale * mirror.y, 1});
    finger->SetLocalPosition(Vector3(Vector2(16, -20) * mirror * (1 - pressed))); // lifted, unless it presses
}

void TutorialHand::MoveTrail(Vector2 tip, float pathProgress) {
    if (!trail) return;
    // Visible only on the way, not while the finger presses or lifts at either end.
    trail->SetActive(pathProgress > 0 && pathProgress < 1);
    if (!trail->IsActive()) return;
    constexpr float MaxLength = 320;
    const Vector2 path = tip - from;
    trail->Rectangle()->SetWidth(std::min(path.Length(), MaxLength));
    trail->SetLocalEuler({0, 0, std::atan2(path.y, path.x) * 180 / std::numbers::pi_v<float>});
}

// Checks both ends of the way, so the hand keeps one orientation during a drag instead of flipping
// halfway.
Vector2 TutorialHand::MirrorScale() const {
    const auto* canvas = Object().GetAbove<Engine::Canvas>();
    const Engine::SceneObject* parent = Object().Parent();
    if (!canvas || !parent) return {1, 1};
    const Engine::RectTransform& screen = *canvas->Outermost().Object().Rectangle();
    const Base::Rect screenRect = screen.OwnRect();
    const Vector2 size = finger->Rectangle()->Size();
    Vector2 mirror(1, 1);
    for (const Vector2 point : {from, to}) {
        const Vector2 onScreen = screen.Object().WorldToLocal(parent->LocalToWorld(Vector3(point))).XY();
        // Tolerates up to 30% of the width beyond the edge: a hand 100 wide on a screen that ends
        // at x = 400 is mirrored from beyond 330.
        if (onScreen.x + size.x * 0.7f > screenRect.Max().x) mirror.x = -1;
        if (onScreen.y - size.y * 0.85f < screenRect.y) mirror.y = -1;
    }
    return mirror;
}

} // namespace Puzzle::Match3
