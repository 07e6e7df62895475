#pragma once

#include "base/Signal.h"
#include "engine/ui/Image.h"
#include "minigames/framework/ui/UIAnimator.h"

namespace QuonMinigames {

/// A part of the panel that comes when it is needed and goes when it is not. Who changes his mind on the way gets it
/// back from where it is.
class HidingPart final : public UIAnimator {
public:
    bool IsShown() const { return isShown; }
    void SetShown(bool value);
    void Show() { SetShown(true); }
    void Hide() { SetShown(false); }
    void HideAtOnce();
    /// From now on nobody can show it.
    void HideForGood();
    /// Or on its way out.
    bool IsOnScreen() const { return isShown || IsInAnimationProgress(); }
    /// It was not there at all before.
    Base::Signal<> OnShown;
    /// Draws the player's eye, while it is there.
    void SetPulsating(bool value) {
        if (!value || isShown) ForcePulsate(value);
    }
    /// Also of one that is yet to come.
    void ForcePulsate(bool value);

    void Describe(Base::Fields& f) override;

protected:
    void Enabled() override;
    void Update() override;

private:
    /// How large it is, over and over; and the waves that run outwards behind it, each by its own seconds.
    struct Pulse {
        Base::Curve scaleCurve = Base::Curve({{0, 1, 0, 0}, {0.45f, 1.12f, 0, 0}, {0.9f, 1, 0, 0}});
        Base::Curve sizeWave = Base::Curve({{0, 1, 0, 1.6f}, {0.9f, 1.7f, 0, 0}});
        Base::Curve alphaWave = Base::Curve({{0, 0.8f, 0, 0}, {0.9f, 0, -1, 0}});
        float pulsePeriod = 0.6f, speedWave = 1;
        void Describe(Base::Fields& f);
    };

    void ShowWaves();

    bool isShown = true, isGone = false, isPulsating = false;
    Engine::Ref<Engine::Image> wave; // there may be none
    std::vector<Engine::Ref<Engine::Image>> waves;
    Pulse pulse;
    float pulsed = 0, swollen = 1;
};

} // namespace QuonMinigames
