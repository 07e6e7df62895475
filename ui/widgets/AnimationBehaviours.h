#pragma once

#include "base/Curve.h"
#include "engine/motion/Tween.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Graphic.h"

#include <optional>
#include <string>
#include <vector>

namespace Engine {
class ComponentClasses;
}

namespace Dodi {

/// Animation that designers have set up, and that code plays.
class AnimationBehaviourBase : public Engine::Component {
public:
    /// `onComplete` is called once, at the end.
    void Play(std::function<void()> onComplete = {});
    /// Stops the animation where it is. The callback is dropped.
    void Stop();
    /// Returns to the state before the animation. The callback is only called if `callOnComplete`.
    void Rewind(bool callOnComplete = false);

protected:
    virtual void PlayInternal() = 0;
    virtual void StopInternal() = 0;
    virtual void RewindInternal(bool callOnComplete) = 0;
    void CallOnComplete();

private:
    std::function<void()> onComplete;
};

/// Plays animations that designers have listed: when the object appears, while it is there, and when it disappears.
class UI_TweenController final : public Engine::Component {
public:
    /// Each is played only once. After the hide animations the object may be destroyed; a second PlayHideTweens() then
    /// destroys it at once.
    void PlayShowTweens();
    void PlayHideTweens();

    void Describe(Base::Fields& f) override {
        FIELDS(f, showOnCreation, ShowTweens, globalDelayFromStart, IdleTweens, HideTweens,
               destroyObjectOnEndAnimations);
        f.Action<&UI_TweenController::PlayHideTweens>("PlayHideTweens", this); // can be called by buttons and clips
    }

protected:
    void Started() override {
        if (showOnCreation) PlayShowTweens();
    }

private:
    struct UI_TweenElement {
        std::string Name = "name"; // for designers
        Engine::Ref<AnimationBehaviourBase> tween;
        float delay = 0; // seconds
        void Describe(Base::Fields& f) { FIELDS(f, Name, tween, delay); }
    };
    void Play(const std::vector<UI_TweenElement>& tweens, float delay = 0, const std::function<void()>& ended = {});

    bool showOnCreation = true, destroyObjectOnEndAnimations = false;
    std::vector<UI_TweenElement> ShowTweens, IdleTweens, HideTweens;
    float globalDelayFromStart = 0; // before the IdleTweens
    bool isShowTweenLaunched = false, isHideTweenLaunched = false;
};

/// Animates one value of a component to another one. Code can change the fields before it plays the animation.
template <class Target, class Value, auto Read, auto Write>
class TweenerAnimationBehaviour : public AnimationBehaviourBase {
public:
    TweenerAnimationBehaviour(Value to, float duration) : To(to), Duration(duration) {}

    Value To;
    float Duration; // seconds
    std::string Ease = "Linear";

    void Describe(Base::Fields& f) override {
        f("target", target, {.child = "."})("to", To)("duration", Duration)("ease", Ease)("curve", curve);
    }

protected:
    void Created() override { ReadStart(); }
    void PlayInternal() override {
        tweener.Kill();
        if (!target) return CallOnComplete();
        ReadStart();
        playedFrom = ((*target).*Read)();
        tweener = Engine::Animate(*target, Read, Write, To, Duration);
        tweener.SetEase(curve ? Engine::Ease(curve) : Engine::Ease::Named(Ease)).TieTo(Object());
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
    std::optional<Value> start; // before the first animation
    Value playedFrom{};         // value at the start of the present animation
    Base::Curve curve;          // in place of Ease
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

/// Registers these components for templates.
void AddTweenerAnimationBehaviours(Engine::ComponentClasses& classes);

} // namespace Dodi
