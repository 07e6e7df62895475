#include "ui/transitions/TransitionCover.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/motion/Animator.h"
#include "engine/text/Languages.h"
#include "engine/text/TermText.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "engine/ui/UiMoves.h"
#include "ui/states/LoadingTask.h"
#include "ui/widgets/Widgets.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Dodi {

namespace {

/// Comes to rest at the target without passing it, as a door with a damper does.
float Damp(float value, float target, float& speed, float time, float delta) {
    const float pull = 2 / time, decay = std::exp(-pull * delta);
    const float away = value - target, push = (speed + pull * away) * delta;
    speed = (speed - pull * push) * decay;
    return target + (away + push) * decay;
}

} // namespace

void TransitionCover::Describe(Base::Fields& f) {
    FIELDS(f, leaving, showTime, hideTime, stayTime, restTime);
    f("showSound", showSoundName);
    f.Action<&TransitionCover::Appeared>("Appeared", this);
    f.Action<&TransitionCover::OnShowAnimationFinished>("OnShowAnimationFinished", this);
    f.Action<&TransitionCover::OnHideAnimationFinished>("OnHideAnimationFinished", this);
    FIELDS(f, animator, veil, bar, percent, text, tapToContinueText, quote, fillTime, smoothTime, headStart);
}

void TransitionCover::SetQuote(const std::string& term) const {
    if (quote) quote->SetTerm(term);
}

void TransitionCover::SetProgress(float newProgress, const std::string& caption) {
    progress = stepsDone = std::max(progress, Base::Clamp01(newProgress));
    isDownloading = false;
    if (text) text->SetText(caption);
}

void TransitionCover::SetAssetBundlesProgress(std::int64_t downloadedBytes, std::int64_t totalBytes) {
    isDownloading = true;
    if (bar) bar->SetValue(1);
    if (percent) percent->SetText(DownloadingText(downloadedBytes, totalBytes));
}

void TransitionCover::SetStepProgress(int newStepId, float newStepLength, float stepProgress) {
    if (newStepId > stepId) {
        stepsDone += std::exchange(stepLength, newStepLength);
        stepId = newStepId;
    }
    progress = Base::Clamp01(stepsDone + newStepLength * stepProgress);
}

void TransitionCover::ShowProgressBar(bool isShown) const {
    if (bar) bar->Object().SetActive(isShown);
}

void TransitionCover::FadeProgressBar(float from, float to) const {
    constexpr float Seconds = 0.5f;
    if (!bar) return;
    auto& group = bar->Object().GetOrAdd<Engine::CanvasGroup>();
    group.SetAlpha(from);
    FadeTo(group, to, Seconds).SetUnscaled();
}

void TransitionCover::SetTapToContinueText() {
    constexpr float Pause = 0.5f, Fade = 1; // seconds
    FadeProgressBar(1, 0);
    if (!tapToContinueText) return;
    tapToContinueText->SetText(Engine::Translate("ui.taptocontinue"));
    Engine::Sequence blink = Engine::NewSequence();
    blink.AppendPause(Pause).Append(FadeTo(*tapToContinueText, 0, Fade)).Append(FadeTo(*tapToContinueText, 1, Fade));
    blinking.Kill();
    blinking = blink.SetLoops(Engine::Tween::Endless).SetUnscaled().TieTo(Object());
}

void TransitionCover::SetNoTapToContinueText() {
    blinking.Kill();
    if (tapToContinueText) tapToContinueText->SetText("");
}

bool TransitionCover::HasCome() const { return isShowFinished || !animator || animator->Current().played >= 1; }

bool TransitionCover::MayGo() const {
    if (leaving == Leaving::AtOnce && hasAppeared) return true;
    const auto playing = animator ? animator->Current() : Engine::Animator::StateInfo{.played = 1};
    return isHideFinished || (playing.played >= 1 && playing.name != "appear");
}

void TransitionCover::Update() {
    if (!bar || isDownloading) return;
    const float delta = Engine::App().clock.UnscaledDelta();
    const float target = isFinishing ? 1 : headStart + (1 - headStart) * progress;
    if (smoothTime > 0 && !isFinishing)
        shown = std::max(shown, Damp(shown, target, speed, smoothTime, delta));
    else
        shown = std::clamp(shown + delta / fillTime, shown, std::max(shown, target));
    bar->SetValue(shown);
    if (percent) percent->SetText(Base::Format("{0:N0}%", shown * 100));
}

void LoadingLabelAnimation::LateUpdate() {
    constexpr float DotPause = 0.4f;
    constexpr std::string_view Dots = "...";
    auto& text = *Object().Get<Engine::Text>();
    if (text.GetText().find(Dots) == std::string::npos) text.SetText(text.GetText() + std::string(Dots));
    if (!text.GetText().ends_with(Dots)) return text.ResetPoses(); // it moves by itself: a download is counted
    time += Engine::App().clock.Delta();
    const std::size_t shown = static_cast<std::size_t>(time / DotPause) % (Dots.size() + 1);
    const std::size_t first = text.Letters().size() - std::min(Dots.size(), text.Letters().size());
    for (std::size_t i = 0; first + i < text.Letters().size(); ++i)
        text.SetPose(first + i, {.alpha = i < shown ? 1.0f : 0.0f});
}

} // namespace Dodi
