#pragma once

#include "engine/motion/Tween.h"
#include "engine/ui/Image.h"

namespace QuonMinigames {

/// A part of the panel that pops up when it is needed and shrinks away when it is not.
class HidingPart final : public Engine::Component {
public:
    bool IsShown() const { return isShown; }
    void SetShown(bool value);
    void Show() { SetShown(true); }
    void Hide() { SetShown(false); }
    /// Draws the player's eye.
    void SetPulsating(bool value);

    void Describe(Base::Fields& f) override { f("isShown", isShown)("wave", wave); }

protected:
    void Enabled() override;

private:
    void Pulsate();
    void MoveTo(Base::Vector3 scale, float seconds);

    bool isShown = true, isPulsating = false;
    Engine::Tween movement;
    /// Runs outwards again and again while it pulsates.
    Engine::Ref<Engine::Image> wave;
    Engine::Sequence waving;
};

} // namespace QuonMinigames
