/*
 * Runs animations that designers have set up, and reports their end. AnimationBehaviourBase keeps
 * the callback and leaves the motion to its subclasses, while UI_TweenController starts whole
 * lists of such animations with their delays and counts the hide animations down to a common end.
 */
#include "ui/widgets/AnimationBehaviours.h"

#include "engine/content/ComponentClasses.h"

#include <algorithm>
#include <utility>

namespace Dodi {

// --- AnimationBehaviourBase

void AnimationBehaviourBase::Play(std::function<void()> newOnComplete) {
    // Stored first, because PlayInternal() may complete at once, as it does when the target is
    // missing.
    onComplete = std::move(newOnComplete);
    PlayInternal();
}

void AnimationBehaviourBase::Stop() {
    StopInternal();
    onComplete = {};
}

void AnimationBehaviourBase::Rewind(bool callOnComplete) {
    RewindInternal(callOnComplete);
    if (callOnComplete) CallOnComplete();
}

void AnimationBehaviourBase::CallOnComplete() {
    // The field is emptied before the call, so the callback can call Play() with a new callback
    // without losing it.
    if (const auto callback = std::exchange(onComplete, {})) callback();
}

// --- UI_TweenController

void UI_TweenController::Play(const std::vector<UI_TweenElement>& tweens, float delay,
                              const std::function<void()>& ended) {
    for (const UI_TweenElement& element : tweens) {
        if (!element.tween) continue;
        const auto play = [tween = element.tween, ended] {
            if (tween) tween->Play(ended);
        };
        const float totalDelay = element.delay + delay;
        if (totalDelay > 0)
            Engine::CallAfter(totalDelay, *this, play);
        else
            play();
    }
}

void UI_TweenController::PlayShowTweens() {
    if (std::exchange(isShowTweenLaunched, true)) return;
    Play(ShowTweens);
    Play(IdleTweens, globalDelayFromStart);
}

void UI_TweenController::PlayHideTweens() {
    // Counts only elements with a tween, since Play() skips the others and they would never count
    // down. The counter is shared because each tween gets its own copy of the callback.
    const auto remaining = std::make_shared<std::ptrdiff_t>(
        std::ranges::count_if(HideTweens, [](const UI_TweenElement& element) { return !!element.tween; }));
    const auto finish = [this] {
        if (destroyObjectOnEndAnimations) Object().Destroy();
    };
    if (std::exchange(isHideTweenLaunched, true) || *remaining == 0) return finish();
    Play(HideTweens, 0, [remaining, finish] {
        if (--*remaining == 0) finish();
    });
}

void AddTweenerAnimationBehaviours(Engine::ComponentClasses& classes) {
    classes.Add<TweenerFadeAnimationBehaviour, TweenerGraphicColorAnimationBehaviour>();
    classes.Add<TweenerMoveAnimationBehaviour, TweenerScaleAnimationBehaviour>();
}

} // namespace Dodi
