/*
 * Shows a "+count" label where coins were found. Show() copies and places the label, and after a
 * delay Play() pops it in, moves it, fades it out and destroys it. On request, the coin is
 * separated from the label and lives on its own timers.
 */
#include "meta/screens/FoundCoinLabel.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/motion/Moves.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/scene/Copy.h"
#include "engine/text/Text.h"
#include "engine/ui/UiMoves.h"
#include "widgets/Effects.h"

namespace Dodi {

void FoundCoinLabel::Describe(Base::Fields& f) {
    FIELDS(f, countText, coin, sound, animationSpeed, animationStartDelay, appearDuration, textMoveDelay,
           textMoveDuration, fadeOutDelay, fadeOutDuration, endScale, spawnOffset, textMoveOffset, scaleAppearCurve,
           fadeInAppearCurve, textMoveCurve, fadeOutCurve);
}

float FoundCoinLabel::Show(Engine::SceneObject& screen, Base::Vector3 position, int count, bool withCoin) {
    const auto original = Engine::App().content.Load<FoundCoinLabel>("meta/FoundCoinLabel");
    // Without a template there is nothing to wait for, so the delay is 0.
    if (!original) return 0;
    FoundCoinLabel& label = Engine::Copy(*original, &screen);
    // The label must stand at `position` first, so that the coin's distance from it can be
    // measured. If x is 100 and the coin is then at 120, the label moves to 80 and the coin to
    // 100.
    label.Object().SetPosition(position);
    // puts the coin at this point, with the label above it
    label.Object().SetPosition(position + position - label.coin->Position());
    label.Object().SetLocalPosition(label.Object().LocalPosition() + label.spawnOffset);
    // Keeps the text invisible during the delay; Play() fades it in.
    label.countText->SetAlpha(0);
    const float delay = label.animationSpeed * label.animationStartDelay;
    Engine::CallAfter(delay, label, [&label, count, withCoin] { label.Play(count, withCoin); });
    return delay;
}

void FoundCoinLabel::Play(int count, bool withCoin) {
    Object().SetAsLastSibling(); // above the flying coin
    PlaySound(sound);
    if (withCoin) ShowCoin();
    countText->SetText(Base::Format("+{0}", count));
    const float timeFactor = animationSpeed; // despite its name: a larger value makes everything slower
    const float appear = timeFactor * appearDuration, fadeOut = timeFactor * fadeOutDuration;
    Engine::Sequence sequence = Engine::NewSequence();
    sequence.Insert(0, Engine::PopIn(Object(), appear, endScale).SetEase(scaleAppearCurve));
    sequence.Insert(0, Engine::FadeTo(*countText, 1, appear).SetEase(fadeInAppearCurve));
    sequence.Insert(
        timeFactor * textMoveDelay,
        Engine::MoveLocalBy(Object(), textMoveOffset, timeFactor * textMoveDuration).SetEase(textMoveCurve));
    sequence.Insert(timeFactor * fadeOutDelay, Engine::FadeTo(*countText, 0, fadeOut).SetEase(fadeOutCurve));
    // Appended instead of inserted at a fixed time, so that the label isn't destroyed before its
    // steps have ended, whatever durations are set.
    sequence.Append([this] { Object().Destroy(); }).TieTo(Object());
}

/// Lets the coin sparkle at its place while the label rises.
void FoundCoinLabel::ShowCoin() const {
    // A reference of its own, because the label and its `coin` field may be gone when the timers
    // below fire.
    const Engine::Ref detachedCoin = coin;
    // Moved out of the label, the coin neither rises with it nor is destroyed with it.
    detachedCoin->SetParent(Object().Parent(), Engine::Keep::World);
    detachedCoin->SetAsFirstSibling();
    detachedCoin->SetActive(true);
    // Both timers belong to the coin, not the label. The sparks stop a little earlier, so that the
    // last ones can fade: with an animationSpeed of 2, they stop at 2.6 and the coin goes at 3.
    Engine::CallAfter(animationSpeed * 1.3f, *detachedCoin->Rectangle(), [detachedCoin] {
        if (auto* sparks = detachedCoin->GetBelow<Engine::ParticleEffect>()) sparks->Stop();
    });
    Engine::CallAfter(animationSpeed * 1.5f, *detachedCoin->Rectangle(), [detachedCoin] { detachedCoin->Destroy(); });
}

} // namespace Dodi
