/*
 * Turns reported loading progress into a bar that fills smoothly. The progress setters only store
 * how far the work is; Update() moves `shown` towards that frame by frame, and Refresh() draws it
 * as fill and percentage. A download draws a full bar directly and holds Update() back until
 * progress is reported again.
 */
#include "ui/transitions/TransitionProgressBar.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "engine/ui/UiMoves.h"
#include "ui/states/LoadingTask.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Dodi {

namespace {

/// Moves a value towards its target without passing it, like a critically damped spring. `time`: seconds by which it
/// lags behind; `speed` is kept between the calls.
float Damp(float value, float target, float& speed, float time, float delta) {
    // Needs a `time` above 0, since it divides by it. From value 0 to target 1 with speed 0, time
    // 0.2 and delta 0.1, frequency is 10 and decay 0.37, which gives about 0.26.
    const float frequency = 2 / time, decay = std::exp(-frequency * delta);
    const float distance = value - target, step = (speed + frequency * distance) * delta;
    speed = (speed - frequency * step) * decay;
    return target + (distance + step) * decay;
}

} // namespace

void GUITransitionProgressBar::Describe(Base::Fields& f) {
    FIELDS(f, progressFillerHolder, progressFiller, maskFiller, leftEndImage, progressLabel);
    FIELDS(f, minProgress, minFillTime, smoothTime, headStart);
}

void GUITransitionProgressBar::SetProgress(float newProgress) {
    progress = stepsDone = std::max(progress, Base::Clamp01(newProgress));
    isDownloading = false;
}

void GUITransitionProgressBar::SetStepProgress(int newStepId, float newStepLength, float stepProgress) {
    // A step's length is added once, when a higher id arrives: after step 1 with length 0.2, step
    // 2 with length 0.3 at one half gives 0.2 + 0.15 = 0.35.
    if (newStepId > stepId) {
        stepsDone += std::exchange(stepLength, newStepLength);
        stepId = newStepId;
    }
    progress = Base::Clamp01(stepsDone + newStepLength * stepProgress);
    isDownloading = false;
}

void GUITransitionProgressBar::SetAssetBundlesProgress(std::int64_t downloadedBytes, std::int64_t totalBytes) {
    isDownloading = true;
    SetFill(1);
    if (progressLabel) progressLabel->SetText(DownloadingText(downloadedBytes, totalBytes));
}

void GUITransitionProgressBar::Fade(float from, float to) const {
    constexpr float Seconds = 0.5f;
    auto& group = *Object().Get<Engine::CanvasGroup>();
    group.SetAlpha(from);
    FadeTo(group, to, Seconds).SetUnscaled();
}

void GUITransitionProgressBar::Update() {
    if (isDownloading) return;
    const float delta = Engine::App().clock.UnscaledDelta();
    const float target = isFinishing ? 1 : headStart + (1 - headStart) * progress;
    // Both branches keep at least the old value, so a target that drops can't pull the bar back.
    // Without smoothing, a frame of 0.02 s adds at most 0.02 / 0.5 = 0.04.
    if (smoothTime > 0)
        shown = std::max(shown, Damp(shown, target, speed, smoothTime, delta));
    else
        shown = std::min(shown + delta / minFillTime, std::max(shown, target));
    Refresh();
}

void GUITransitionProgressBar::Refresh() const {
    SetFill(shown);
    if (progressLabel) progressLabel->SetText(Base::Format("{0:N0}%", shown * 100));
}

void GUITransitionProgressBar::SetFill(float fraction) const {
    if (!progressFillerHolder || !progressFiller) return;
    const float fullWidth = progressFillerHolder->Width(), width = fullWidth * fraction;
    const bool isShort = width < minProgress;
    progressFillerHolder->Object().SetActive(!isShort);
    if (!isShort) progressFiller->SetWidth(width);
    if (maskFiller) {
        maskFiller->Object().SetActive(isShort);
        // In a holder 400 wide, a fill of 5% is 20 wide; if minProgress is 30, the mask goes to 20
        // - 400 = -380.
        if (isShort) maskFiller->SetAnchoredPosition({width - fullWidth, 0});
    }
    if (leftEndImage) leftEndImage->Object().SetActive(isShort && fraction > 0);
}

} // namespace Dodi
