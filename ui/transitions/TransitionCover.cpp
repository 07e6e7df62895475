/*
 * Fills the parts of a cover with texts and progress, and tells whoever runs it when it hides the
 * screen and when it may go. Parts that a cover lacks are skipped. The animation reports its
 * milestones through the actions named in Describe(), which set flags; the queries combine these
 * with the animator's current state.
 */
#include "ui/transitions/TransitionCover.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/motion/Animator.h"
#include "engine/text/Languages.h"
#include "engine/text/TermText.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "engine/ui/UiMoves.h"
#include "ui/transitions/TransitionProgressBar.h"

#include <algorithm>

namespace Dodi {

void TransitionCover::Describe(Base::Fields& f) {
    FIELDS(f, leaving, showTime, hideTime, stayTime, restTime);
    f("showSound", showSoundName);
    f.Action<&TransitionCover::Appeared>("Appeared", this);
    f.Action<&TransitionCover::OnShowAnimationFinished>("OnShowAnimationFinished", this);
    f.Action<&TransitionCover::OnHideAnimationFinished>("OnHideAnimationFinished", this);
    FIELDS(f, animator, veil, bar, text, tapToContinueText, quote);
}

void TransitionCover::SetQuote(const std::string& term) const {
    if (quote) quote->SetTerm(term);
}

void TransitionCover::SetProgress(float progress, const std::string& caption) const {
    if (bar) bar->SetProgress(progress);
    if (text) text->SetText(caption);
}

void TransitionCover::SetDownloadProgress(std::int64_t downloadedBytes, std::int64_t totalBytes,
                                          const std::string& caption) const {
    if (bar) bar->SetAssetBundlesProgress(downloadedBytes, totalBytes);
    if (text) text->SetText(caption);
}

void TransitionCover::ShowProgressBar(bool isShown) const {
    if (bar) bar->Object().SetActive(isShown);
}

void TransitionCover::SetTapToContinueText() {
    constexpr float Pause = 0.5f, Fade = 1; // seconds
    if (bar) bar->Fade(1, 0);
    if (!tapToContinueText) return;
    tapToContinueText->SetText(Engine::Translate("ui.taptocontinue"));
    Engine::Sequence blink = Engine::NewSequence();
    blink.AppendPause(Pause); // between the pauses, the text blinks twice
    // One loop takes 0.5 + 4 * 1 + 0.5 = 5 seconds. It ends fully visible, so the pauses of two
    // loops join to one second of steady text.
    for (const float alpha : {0, 1, 0, 1}) blink.Append(FadeTo(*tapToContinueText, alpha, Fade));
    blink.AppendPause(Pause);
    // Ends the blinking of an earlier call, or two endless sequences would change the same text.
    blinking.Kill();
    blinking = blink.SetLoops(Engine::Tween::Endless).SetUnscaled().TieTo(Object());
    if (!mayBlink) blinking.Pause();
}

void TransitionCover::OnShowComplete() {
    // Remembered for a text that is set later; Play() starts one that is already waiting.
    mayBlink = true;
    blinking.Play();
}

void TransitionCover::SetNoTapToContinueText() {
    blinking.Kill();
    if (tapToContinueText) tapToContinueText->SetText("");
}

bool TransitionCover::HidesScreen() const { return isShowFinished || !animator || animator->Current().played >= 1; }

int TransitionCover::IdleLoops() const {
    // Counts whole loops only: 2.7 gives 2.
    return animator && animator->Current().name == "idle" ? static_cast<int>(animator->Current().played) : 0;
}

// With `idleLoops` taken at 2.7 loops, which is 2, the cover may go at 3, the end of that loop.
// While "appear" runs, only the flags can allow it.
bool TransitionCover::CanBeRemoved(int idleLoops) const {
    if (!animator || isHideFinished || (leaving == Leaving::AtOnce && hasAppeared)) return true;
    const auto state = animator->Current();
    return state.name != "appear" && state.played >= static_cast<float>(idleLoops + 1);
}

void LoadingLabelAnimation::LateUpdate() {
    constexpr float DotPause = 0.4f;
    constexpr std::string_view Dots = "...";
    auto& text = *Object().Get<Engine::Text>();
    if (text.GetText().find(Dots) == std::string::npos) text.SetText(text.GetText() + std::string(Dots));
    // Dots in the middle, as in "Loading... (1.20/3.40mb)", stay still, and letters hidden before
    // are shown again.
    if (!text.GetText().ends_with(Dots)) return text.ResetPoses(); // the text changes anyway, as for a download
    time += Engine::App().clock.Delta();
    // Goes through 0, 1, 2 and 3 dots in 1.6 seconds: after 0.9 seconds, two are visible.
    const std::size_t visibleDots = static_cast<std::size_t>(time / DotPause) % (Dots.size() + 1);
    // The limit keeps the unsigned subtraction from wrapping around when there are fewer than
    // three letters.
    const std::size_t firstDot = text.Letters().size() - std::min(Dots.size(), text.Letters().size());
    for (std::size_t i = 0; firstDot + i < text.Letters().size(); ++i)
        text.SetPose(firstDot + i, {.alpha = i < visibleDots ? 1.0f : 0.0f});
}

} // namespace Dodi
