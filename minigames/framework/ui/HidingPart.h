#pragma once

#include "base/Curve.h"
#include "engine/motion/Tween.h"
#include "engine/ui/Image.h"

namespace QuonMinigames {

/// A part of the panel that comes when it is needed and goes when it is not: out of its place or from outside, as
/// designers say. Who changes his mind on the way gets it back from where it is.
class HidingPart final : public Engine::Component {
public:
    bool IsShown() const { return isShown; }
    void SetShown(bool value);
    void Show() { SetShown(true); }
    void Hide() { SetShown(false); }
    /// Draws the player's eye.
    void SetPulsating(bool value);

    void Describe(Base::Fields& f) override;

protected:
    void Enabled() override;

private:
    /// From hidden (0) to shown (1): how large it is, and how much of the way into its place it has made.
    struct AnimationPreset {
        float FullDuration;
        Base::Curve scale, position;
        /// Where on its way it is as large as that: there it takes over from another one.
        float ShareFor(float size, float near) const;
        void Describe(Base::Fields& f) { f("FullDuration", FullDuration)("scale", scale)("position", position); }
    };
    void Place(const AnimationPreset& preset, float newShare);
    void Pulsate();
    void StopWaving();

    AnimationPreset showing{0.3f, Base::Curve({{0, 0, 0, 4}, {0.6f, 1.1f, 0, 0}, {1, 1, 0, 0}}),
                            Base::Curve({{0, 0, 0, 3}, {0.7f, 1.03f, 0, 0}, {1, 1, 0, 0}})};
    AnimationPreset hiding{0.16f, Base::Curve({{0, 0, 0, 2}, {1, 1, 0, 0}}), Base::Curve::Linear()};
    /// Where it is when it is hidden, beside its place.
    Base::Vector2 hidingOffset;

    bool isShown = true, isPulsating = false;
    float share = 1, offsetNow = 0;
    Engine::Tween movement;
    /// Runs outwards again and again while it pulsates.
    Engine::Ref<Engine::Image> wave;
    Engine::Sequence waving;
};

} // namespace QuonMinigames
