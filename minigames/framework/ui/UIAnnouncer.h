#pragma once

#include "engine/motion/Animations.h"
#include "minigames/framework/ui/FadeImage.h"

namespace QuonMinigames {

/// A word of praise in front of the craft, which gets dark behind it.
class UIAnnouncer final : public Engine::Component {
public:
    /// Calls when the word has been there for its time, also if it was hidden before.
    void Show(std::function<void()> onFinish);
    void Hide();

    void Describe(Base::Fields& f) override {
        FIELDS(f, fadeInAnimationCurve, fader, animator, fx, screenLifeDuration);
    }

protected:
    void Created() override { Hide(); }

private:
    /// How dark it gets, by seconds.
    Base::Curve fadeInAnimationCurve = Base::Curve::EaseInOut({0, 0}, {0.3f, 0.6f});
    Engine::Ref<FadeImageCurved> fader;
    /// Lets the word come and go with its clip "Perfect_anim_1".
    Engine::Ref<Engine::ClipPlayer> animator;
    Engine::Ref<Engine::SceneObject> fx;
    float screenLifeDuration = 1.7f;
};

} // namespace QuonMinigames
