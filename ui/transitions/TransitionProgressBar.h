#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Ref.h"
#include "engine/ui/CanvasGroup.h"

#include <cstdint>

namespace Engine {
class Text;
} // namespace Engine

namespace Dodi {

/// Shows on a cover how far it is, to scale, and never goes back. What is too short for the picture of the fill is the
/// end of a whole one, which comes in from the left behind a mask.
class GUITransitionProgressBar final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::CanvasGroup>;

    /// From 0 to 1.
    void SetProgress(float newProgress);
    /// For work in steps that are numbered, each so long a share of the bar: those before this one are done.
    void SetStepProgress(int newStepId, float newStepLength, float stepProgress);
    /// In place of that: a full bar, and how much has come.
    void SetAssetBundlesProgress(std::int64_t downloadedBytes, std::int64_t totalBytes);
    /// All is there: it hurries to its end.
    void Finish() { isFinishing = true; }
    /// An empty bar would take so many seconds.
    void ForceFillForTime(float seconds) { minFillTime = seconds, Finish(); }

    /// What is seen of it by now.
    float Shown() const { return shown; }
    void Fade(float from, float to) const;
    void Describe(Base::Fields& f) override;

protected:
    void Created() override { Show(); }
    void Update() override;

private:
    void Show() const;
    void Draw(float share) const;

    Engine::Ref<Engine::RectTransform> progressFillerHolder,
        progressFiller;                                          // the fill grows to the right in the holder
    Engine::Ref<Engine::RectTransform> maskFiller, leftEndImage; // as large as the holder; in front of it
    Engine::Ref<Engine::Text> progressLabel;
    float minProgress = 0;    // the shortest fill, in units of the template
    float minFillTime = 0.5f; // for all of it
    float smoothTime = 0;     // that it is behind; 0: it follows as fast as it can fill
    float headStart = 0;      // so far it gets by itself

    float shown = 0, speed = 0, progress = 0;
    float stepsDone = 0, stepLength = 0; // shares of the bar: the steps before this one, and this one
    int stepId = 0;
    bool isFinishing = false, isDownloading = false;
};

} // namespace Dodi
