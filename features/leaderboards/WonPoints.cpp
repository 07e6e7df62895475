/*
 * Builds the animation that shows won points large with their number and then sends them to a
 * target. Play() places the object at once, but resets sprites, text, alpha and scale in the first
 * step of the sequence, so the object can be played again after an earlier run has left it hidden.
 * Growing, shrinking of the number and the flight follow in this order, and the last step hides
 * the object.
 */
#include "features/leaderboards/WonPoints.h"

#include "engine/app/Application.h"
#include "engine/motion/Moves.h"
#include "engine/text/Text.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiMoves.h"
#include "widgets/Effects.h"
#include "widgets/Flights.h"

namespace Dodi {

using Base::Vector3;
using Engine::Ease;

// Both tangents of a segment get the slope between its two keys, which makes the segment straight.
// With Linear and 20 steps, the second key has time 0.05 and value 0.05, so the slope is 1. Zero
// steps give a curve without keys.
Base::Curve AnimationCurveFiller::Get(Ease::Kind ease, int steps) {
    std::vector<Base::CurveKey> keys;
    for (int i = 0; i < steps; ++i) {
        const float time = static_cast<float>(i) / static_cast<float>(steps), value = Ease(ease).At(time);
        const float slope = i > 0 ? (value - keys.back().value) / (time - keys.back().time) : 0;
        if (i > 0) keys.back().outTangent = slope;
        keys.push_back({time, value, slope, 0});
    }
    return Base::Curve(std::move(keys));
}

TweenConfig WonPoints::LinearTween(float duration) {
    TweenConfig config(duration);
    config.ease = AnimationCurveFiller::Get(Ease::Linear, 20);
    return config;
}

void WonPoints::Describe(Base::Fields& f) {
    FIELDS(f, backdrop, picture, number, shadow, shadowMaxValue, normalBigCupPos, topBigCupPos, appearCupAndText,
           appearCupScale, fadeOutAmount, downscaleCupToNormalTime, normalCupsAmount);
}

Engine::Sequence WonPoints::Play(std::shared_ptr<Engine::Sprite> sprite, int amount, int place,
                                 Engine::SceneObject& target, std::function<void(int)> onLanded) const {
    // Must be set before the flight is built below: `large.Position()` is read during this call,
    // not when the sequence reaches the flight.
    Object().SetLocalPosition(place <= 2 ? topBigCupPos : normalBigCupPos);
    Engine::SceneObject& large = *picture->Object().Parent(); // with its shadow
    Engine::SceneObject& label = number->Object();
    Engine::Sequence sequence = Engine::NewSequence();
    sequence.Append([this, sprite, amount, &large, &label] {
        Object().SetActive(true);
        picture->SetSprite(sprite);
        shadow->SetSprite(sprite);
        picture->SetAlpha(0);
        shadow->SetAlpha(0);
        number->SetAlpha(0);
        number->SetText(std::to_string(amount));
        // The flight of an earlier run has hidden it.
        large.SetActive(true);
        large.SetLocalScale(Vector3::Zero);
        label.SetLocalScale(Vector3::Zero);
        backdrop->SetAlpha(0);
        PlaySound("[CC-Audio] cup_spawn");
        PlayEffect("ui/Sparks", Object());
    });
    sequence.Append(appearCupAndText.Scale(large, appearCupScale));
    sequence.Join(appearCupAndText.Scale(label, 1));
    sequence.Join(appearCupAndText.Fade(*number, 1));
    sequence.Join(appearCupAndText.Fade(*picture, 1).SetEase(Ease::OutQuad));
    sequence.Join(appearCupAndText.Fade(*backdrop, 1).SetEase(Ease::OutQuad));
    sequence.Join(appearCupAndText.Fade(*shadow, shadowMaxValue).SetEase(Ease::OutQuad));
    // With the default times, the number shrinks for 0.3 s and the picture goes from 1.1 to 1 in
    // 0.1 s. The flight waits for the longer one.
    sequence.Append(fadeOutAmount.Scale(label, 0));
    sequence.Join(fadeOutAmount.Fade(*backdrop, 0));
    sequence.Join(Engine::ScaleTo(large, Vector3::One, downscaleCupToNormalTime));
    // With the default limit of 5, five points still take the normal trajectory, six take the
    // other.
    sequence.Append(Fly(*Object().Parent(),
                        {.trajectory = amount > normalCupsAmount ? "flights/ManyWonPoints" : "flights/WonPoints",
                         .sprite = sprite,
                         .from = large.Position(),
                         .to = &target,
                         .amount = amount,
                         .onLanded = std::move(onLanded),
                         .onDeparted = [&large](int) { large.SetActive(false); }})); // `large` flies first
    sequence.Append([this] { Object().SetActive(false); });
    return sequence;
}

} // namespace Dodi
