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

/// Moves a value towards its target without passing it, as a door with a damper does.
float Damp(float value, float target, float& speed, float time, float delta) {
    const float pull = 2 / time, decay = std::exp(-pull * delta);
    const float away = value - target, push = (speed + pull * away) * delta;
    speed = (speed - pull * push) * decay;
    return target + (away + push) * decay;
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
    if (newStepId > stepId) {
        stepsDone += std::exchange(stepLength, newStepLength);
        stepId = newStepId;
    }
    progress = Base::Clamp01(stepsDone + newStepLength * stepProgress);
    isDownloading = false;
}

void GUITransitionProgressBar::SetAssetBundlesProgress(std::int64_t downloadedBytes, std::int64_t totalBytes) {
    isDownloading = true;
    Draw(1);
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
    if (smoothTime > 0)
        shown = std::max(shown, Damp(shown, target, speed, smoothTime, delta));
    else
        shown = std::clamp(shown + delta / minFillTime, shown, std::max(shown, target));
    Show();
}

void GUITransitionProgressBar::Show() const {
    Draw(shown);
    if (progressLabel) progressLabel->SetText(Base::Format("{0:N0}%", shown * 100));
}

void GUITransitionProgressBar::Draw(float share) const {
    if (!progressFillerHolder || !progressFiller) return;
    const float whole = progressFillerHolder->Width(), length = whole * share;
    const bool isShort = length < minProgress;
    progressFillerHolder->Object().SetActive(!isShort);
    if (!isShort) progressFiller->SetWidth(length);
    if (maskFiller) {
        maskFiller->Object().SetActive(isShort);
        if (isShort) maskFiller->SetAnchoredPosition({length - whole, 0});
    }
    if (leftEndImage) leftEndImage->Object().SetActive(isShort && share > 0);
}

} // namespace Dodi
