/*
 * Dims and clears the backdrop through its alpha alone, which IsSeen() reads back, so that no
 * separate flag has to be kept.
 */
#include "ui/rewards/RewardsDark.h"

#include "engine/app/Application.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/UiMoves.h"

namespace Dodi {

void RewardsDark::Describe(Base::Fields& f) {
    FIELDS(f, backdrop, staysDark, backgroundFadeInDelay, backgroundFadeInDuration, heavyFadeOutDuration,
           fadeInFadeOutDuration, fadeOutDelay);
}

void RewardsDark::Prepare() const { backdrop->SetAlpha(0); }
bool RewardsDark::IsSeen() const { return backdrop->Alpha() > 0; }

float RewardsDark::FadeIn() const {
    const float duration = backgroundFadeInDuration > 0 ? backgroundFadeInDuration : fadeInFadeOutDuration;
    Engine::FadeTo(*backdrop, 1, duration).SetDelay(backgroundFadeInDelay).SetTag(*backdrop);
    return backgroundFadeInDelay + duration;
}

Engine::Tween RewardsDark::FadeOut(bool isHeavy) const {
    // Stops a fade-in that still waits or runs under this tag; otherwise two tweens would set the
    // alpha against each other.
    Engine::App().tweens.KillAll(*backdrop);
    return Engine::FadeTo(*backdrop, 0,
                          isHeavy && heavyFadeOutDuration > 0 ? heavyFadeOutDuration : fadeInFadeOutDuration);
}

} // namespace Dodi
