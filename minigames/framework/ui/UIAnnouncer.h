#pragma once

#include "engine/motion/Animations.h"
#include "minigames/framework/ui/FadeImage.h"

namespace QuonMinigames {

/// Word of praise in the middle of a craft, with the screen darkened behind it.
class UIAnnouncer final : public Engine::Component {
public:
    /// Calls `onFinish` after `screenLifeDuration`, even if Hide() was called before.
    void Show(std::function<void()> onFinish);
    void Hide();

    void Describe(Base::Fields& f) override {
        FIELDS(f, fadeInAnimationCurve, fader, animator, fx, screenLifeDuration);
    }

protected:
    void Created() override { Hide(); }

private:
    /// Alpha of the darkness over time, in seconds.
    Base::Curve fadeInAnimationCurve = Base::Curve::EaseInOut({0, 0}, {0.3f, 0.6f});
    Engine::Ref<FadeImageCurved> fader;
    /// Its clip "Perfect_anim_1" lets the word appear and disappear.
    Engine::Ref<Engine::ClipPlayer> animator;
    Engine::Ref<Engine::SceneObject> fx;
    float screenLifeDuration = 1.7f; // seconds
};

} // namespace QuonMinigames
