#pragma once

#include "base/Fields.h"
#include "engine/motion/Tween.h"
#include "engine/scene/Ref.h"

namespace Engine {
class CanvasGroup;
} // namespace Engine

namespace Dodi {

/// The dark behind rewards, with all that stands on it.
class RewardsDark {
public:
    bool staysDark = false; // until all of it has arrived
    float fadeOutDelay = 0; // seconds

    void Describe(Base::Fields& f);
    void Prepare() const;
    bool IsSeen() const;
    /// Answers how many seconds that takes.
    float FadeIn() const;
    Engine::Tween FadeOut(bool isHeavy) const;

private:
    Engine::Ref<Engine::CanvasGroup> backdrop;
    // Seconds; 0: as the next one says.
    float backgroundFadeInDelay = 0, backgroundFadeInDuration = 0, heavyFadeOutDuration = 0;
    float fadeInFadeOutDuration = 1;
};

} // namespace Dodi
