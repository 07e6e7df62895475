#pragma once

#include "base/Signal.h"
#include "engine/ui/Image.h"
#include "minigames/framework/ui/UIAnimator.h"

namespace QuonMinigames {

/// Part of the panel that is shown and hidden by animations. A new animation begins where the last one has left the
/// part.
class HidingPart final : public UIAnimator {
public:
    bool IsShown() const { return isShown; }
    void SetShown(bool value);
    void Show() { SetShown(true); }
    void Hide() { SetShown(false); }
    void HideAtOnce();
    /// Hides the part. It can't be shown again.
    void HideForGood();
    /// Also true while the part is still disappearing.
    bool IsOnScreen() const { return isShown || IsInAnimationProgress(); }
    /// Raised when the part appears. If it was still disappearing, nothing is raised.
    Base::Signal<> OnShown;
    /// Lets a visible part pulsate to attract the player's attention. Ends when the part is hidden.
    void SetPulsating(bool value) {
        if (!value || isShown) ForcePulsate(value);
    }
    /// Like SetPulsating(), but a hidden part can begin to pulsate, too.
    void ForcePulsate(bool value);

    void Describe(Base::Fields& f) override;

protected:
    void Enabled() override;
    void Update() override;

private:
    /// Curves over seconds: the size of the part, which is repeated; size and alpha of the waves that spread behind it.
    /// `pulsePeriod` is the time between two waves, `speedWave` a factor for their speed.
    struct Pulse {
        Base::Curve scaleCurve = Base::Curve({{0, 1, 0, 0}, {0.45f, 1.12f, 0, 0}, {0.9f, 1, 0, 0}});
        Base::Curve sizeWave = Base::Curve({{0, 1, 0, 1.6f}, {0.9f, 1.7f, 0, 0}});
        Base::Curve alphaWave = Base::Curve({{0, 0.8f, 0, 0}, {0.9f, 0, -1, 0}});
        float pulsePeriod = 0.6f, speedWave = 1;
        void Describe(Base::Fields& f);
    };

    void ShowWaves();

    bool isShown = true, isHiddenForGood = false, isPulsating = false;
    Engine::Ref<Engine::Image> wave; // can be null
    std::vector<Engine::Ref<Engine::Image>> waves;
    std::vector<Engine::Ref<Engine::SceneObject>> scalingObjects; // pulsate instead of the whole part, if there are any
    Pulse pulse;
    float pulseTime = 0, pulseScale = 1; // seconds since the pulsation began; present size
};

} // namespace QuonMinigames
