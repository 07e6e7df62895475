#include "ui/widgets/AnimationBehaviours.h"

#include "base/Curve.h"
#include "engine/content/ComponentClasses.h"
#include "engine/motion/Skeleton.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Graphic.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace Dodi {

// --- AnimationBehaviourBase

void AnimationBehaviourBase::Play(std::function<void()> newOnComplete) {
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
    if (const auto call = std::exchange(onComplete, {})) call();
}

// --- AnimationBehaviourGroup

void AnimationBehaviourGroup::PlayInternal() {
    StopWaiting();
    completedCount = 0;
    if (elements.empty()) return CallOnComplete();
    for (const Element& element : elements) {
        const auto play = [this, behaviour = element.animationBehaviour] {
            behaviour->Play([this] {
                if (++completedCount == elements.size()) CallOnComplete();
            });
        };
        if (element.delay > 0)
            waiting.push_back(Engine::CallAfter(element.delay, *this, play));
        else
            play();
    }
}

void AnimationBehaviourGroup::StopWaiting() {
    for (Engine::Tween& each : waiting) each.Kill();
    waiting.clear();
}

void AnimationBehaviourGroup::StopInternal() {
    StopWaiting();
    for (const Element& element : elements) element.animationBehaviour->Stop();
}

void AnimationBehaviourGroup::RewindInternal(bool callOnComplete) {
    StopWaiting();
    for (const Element& element : elements) element.animationBehaviour->Rewind(callOnComplete);
}

// --- UI_TweenController

void UI_TweenController::Play(const std::vector<UI_TweenElement>& tweens, float delay,
                              const std::function<void()>& ended) {
    for (const UI_TweenElement& element : tweens) {
        if (!element.tween) continue;
        const auto play = [tween = element.tween, ended] {
            if (tween) tween->Play(ended);
        };
        const float wait = element.delay + delay;
        wait > 0 ? void(Engine::CallAfter(wait, *this, play)) : play();
    }
}

void UI_TweenController::PlayShowTweens() {
    if (std::exchange(isShowTweenLaunched, true)) return;
    Play(ShowTweens);
    Play(IdleTweens, globalDelayFromStart);
}

void UI_TweenController::PlayHideTweens() {
    const auto left = std::make_shared<std::ptrdiff_t>(
        std::ranges::count_if(HideTweens, [](const UI_TweenElement& element) { return !!element.tween; }));
    const auto end = [this] {
        if (destroyObjectOnEndAnimations) Object().Destroy();
    };
    if (std::exchange(isHideTweenLaunched, true) || *left == 0) return end();
    Play(HideTweens, 0, [left, end] {
        if (--*left == 0) end();
    });
}

// --- one value

namespace {

template <class Target, class Value, auto Read, auto Write>
class TweenerAnimationBehaviour : public AnimationBehaviourBase {
public:
    TweenerAnimationBehaviour(Value to, float duration) : to(to), duration(duration) {}

    void Describe(Base::Fields& f) override {
        f("target", target, {.child = "."});
        FIELDS(f, to, duration, ease, curve);
    }

protected:
    void Created() override { ReadStart(); }
    void PlayInternal() override {
        tweener.Kill();
        if (!target) return CallOnComplete();
        ReadStart();
        playedFrom = ((*target).*Read)();
        tweener = Engine::Animate(*target, Read, Write, to, duration);
        tweener.SetEase(curve ? Engine::Ease(curve) : Engine::Ease::Named(ease)).TieTo(Object());
        tweener.OnComplete([this] { CallOnComplete(); });
    }
    void StopInternal() override { tweener.Kill(); }
    void RewindInternal(bool) override {
        const bool isRunning = tweener.Exists() && !tweener.IsComplete();
        tweener.Kill();
        if (target && start) ((*target).*Write)(isRunning ? playedFrom : *start);
    }

private:
    void ReadStart() {
        if (target && !start) start = ((*target).*Read)();
    }

    Engine::Ref<Target> target;
    Value to;
    std::optional<Value> start; // how it was at first
    Value playedFrom{};         // when what moves now began
    float duration;             // seconds
    std::string ease = "Linear";
    Base::Curve curve; // in place of the ease
    Engine::Tween tweener;
};

struct TweenerFadeAnimationBehaviour final
    : TweenerAnimationBehaviour<Engine::CanvasGroup, float, &Engine::CanvasGroup::Alpha,
                                &Engine::CanvasGroup::SetAlpha> {
    TweenerFadeAnimationBehaviour() : TweenerAnimationBehaviour(0, 1) {}
};
struct TweenerGraphicColorAnimationBehaviour final
    : TweenerAnimationBehaviour<Engine::Graphic, Base::Color, &Engine::Graphic::GetColor, &Engine::Graphic::SetColor> {
    TweenerGraphicColorAnimationBehaviour() : TweenerAnimationBehaviour(Base::Color::White, 0) {}
};
struct TweenerMoveAnimationBehaviour final
    : TweenerAnimationBehaviour<Engine::RectTransform, Base::Vector2, &Engine::RectTransform::AnchoredPosition,
                                &Engine::RectTransform::SetAnchoredPosition> {
    TweenerMoveAnimationBehaviour() : TweenerAnimationBehaviour({}, 1) {}
};
struct TweenerScaleAnimationBehaviour final
    : TweenerAnimationBehaviour<Engine::SceneObject, Base::Vector3, &Engine::SceneObject::LocalScale,
                                &Engine::SceneObject::SetLocalScale> {
    TweenerScaleAnimationBehaviour() : TweenerAnimationBehaviour({}, 1) {}
};

} // namespace

// --- AnimatedSkeletonReseter

void AnimatedSkeletonReseter::Describe(Base::Fields& f) { f("Graphic", Graphic, {.child = "."}); }

void AnimatedSkeletonReseter::Disabled() {
    if (Graphic) Graphic->Reset();
}

void AddTweenerAnimationBehaviours(Engine::ComponentClasses& classes) {
    classes.Add<TweenerFadeAnimationBehaviour, TweenerGraphicColorAnimationBehaviour>();
    classes.Add<TweenerMoveAnimationBehaviour, TweenerScaleAnimationBehaviour>();
}

} // namespace Dodi
