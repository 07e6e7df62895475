#pragma once

#include "base/Fields.h"
#include "engine/motion/Tween.h"
#include "engine/scene/Ref.h"

namespace Engine {
class CanvasGroup;
} // namespace Engine

namespace Dodi {

/// Dimming behind the rewards of a RewardsWindow. Fades together with everything that lies on it.
class RewardsDark {
public:
    bool staysDark = false; // until all rewards have arrived
    float fadeOutDelay = 0; // seconds

    void Describe(Base::Fields& f);
    void Prepare() const;
    bool IsSeen() const;
    /// Returns the seconds until it has faded in.
    float FadeIn() const;
    /// `isHeavy`: for a chest or a pile of coins, which may have a duration of their own.
    Engine::Tween FadeOut(bool isHeavy) const;

private:
    Engine::Ref<Engine::CanvasGroup> backdrop;
    // Seconds. If a duration is 0, fadeInFadeOutDuration counts.
    float backgroundFadeInDelay = 0, backgroundFadeInDuration = 0, heavyFadeOutDuration = 0;
    float fadeInFadeOutDuration = 1;
};

} // namespace Dodi
