#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Ref.h"
#include "engine/ui/CanvasGroup.h"

#include <cstdint>

namespace Engine {
class Text;
} // namespace Engine

namespace Dodi {

/// Progress bar of a cover. The progress never goes back. While the fill would be too short for its picture, the right
/// end of a full bar is shown instead, and moves in from the left behind a mask.
class GUITransitionProgressBar final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::CanvasGroup>;

    /// From 0 to 1.
    void SetProgress(float newProgress);
    /// For work in numbered steps, each of which has a share of the bar. Steps before `newStepId` count as done.
    void SetStepProgress(int newStepId, float newStepLength, float stepProgress);
    /// Shows a full bar with the size of a download, in place of the progress.
    void SetAssetBundlesProgress(std::int64_t downloadedBytes, std::int64_t totalBytes);
    /// Fills the rest of the bar quickly, when everything is loaded.
    void Finish() { isFinishing = true; }
    /// Like Finish(), at a speed that fills an empty bar in so many seconds.
    void ForceFillForTime(float seconds) {
        minFillTime = seconds;
        Finish();
    }

    /// Returns the fraction of the bar that is filled on the screen, which lags behind the progress.
    float Shown() const { return shown; }
    void Fade(float from, float to) const;
    void Describe(Base::Fields& f) override;

protected:
    void Created() override { Refresh(); }
    void Update() override;

private:
    void Refresh() const;
    void SetFill(float fraction) const;

    Engine::Ref<Engine::RectTransform> progressFillerHolder,
        progressFiller;                                          // the fill grows to the right in the holder
    Engine::Ref<Engine::RectTransform> maskFiller, leftEndImage; // as large as the holder; in front of it
    Engine::Ref<Engine::Text> progressLabel;
    float minProgress = 0;    // the shortest fill, in units of the template
    float minFillTime = 0.5f; // seconds for the whole bar
    float smoothTime = 0;     // seconds by which it lags behind; 0 = as fast as it can fill
    float headStart = 0;      // share that is filled without any progress

    float shown = 0, speed = 0, progress = 0;
    float stepsDone = 0, stepLength = 0; // shares of the bar: the steps before this one, and this one
    int stepId = 0;
    bool isFinishing = false, isDownloading = false;
};

} // namespace Dodi
