/*
 * Draws progress as a filled ring whose end piece turns with it. SetProgress() only stores values;
 * Update() moves the shown value towards the target and derives fill, rotation and visibility from
 * it, so even a forced value is drawn by the next Update().
 */
#pragma once

#include "base/Numbers.h"
#include "engine/app/Application.h"
#include "engine/time/Clock.h"
#include "minigames/framework/ui/HidingPart.h"

namespace QuonMinigames {

/// Ring around an icon that shows the progress, with a round end.
class RoundProgressBar final : public Engine::Component {
public:
    using Needs = Engine::Components<HidingPart>;

    void SetShown(bool value) { Object().Get<HidingPart>()->SetShown(value); }
    void SetIcon(std::shared_ptr<Engine::Sprite> sprite) { icon->SetSprite(std::move(sprite)); }
    /// From 0 to 1. The ring follows gradually, or with `forceSet` at once.
    void SetProgress(float fill, bool forceSet = false) {
        targetProgress = fill;
        if (forceSet) currentProgress = fill;
    }

    void Describe(Base::Fields& f) override {
        FIELDS(f, icon, progressBar, iconEnding, progressEndingChamferRoot, progressEndingChamferRing, animationSpeed);
    }

protected:
    void Update() override {
        // At speed 8, a frame of 1/60 s covers about 13% of the remaining distance. The clamp
        // keeps a frame longer than 0.125 s from overshooting the target.
        const float fraction = Base::Clamp01(Engine::App().clock.Delta() * animationSpeed);
        currentProgress = Base::Mix(currentProgress, targetProgress, fraction);
        progressBar->SetFillAmount(currentProgress);
        // Half progress gives -179.8 degrees.
        const float angle = -360 * currentProgress + 0.2f;
        progressEndingChamferRoot->SetLocalEuler({0, 0, angle});
        progressEndingChamferRing->SetLocalEuler({0, 0, -angle}); // stays upright
        constexpr float almostFull = 0.97f;
        // Hidden from 0.97 on, and shown again if progress falls.
        iconEnding->Object().SetActive(currentProgress < almostFull);
    }

private:
    Engine::Ref<Engine::Image> icon, progressBar, iconEnding;
    Engine::Ref<Engine::SceneObject> progressEndingChamferRoot, progressEndingChamferRing;
    float animationSpeed = 8, currentProgress = 0, targetProgress = 0;
};

} // namespace QuonMinigames
