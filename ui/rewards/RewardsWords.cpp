/*
 * Shows and hides the texts around the rewards: lines that ask for a touch, titles, description
 * and caption. Initialize() has to run before any title is shown, since it stores the scales to
 * which they return, and Prepare() then puts every text out of sight. The functions that return
 * seconds build their animations at once and tell how long these take, so that a caller can time
 * its next step without holding on to a tween. Titles and touch lines are switched on and off as
 * objects, while the description and the caption are only scaled.
 */
#include "ui/rewards/RewardsWords.h"

#include "engine/app/Application.h"
#include "engine/motion/Moves.h"
#include "engine/ui/UiMoves.h"
#include "widgets/ScreenTitle.h"

#include <algorithm>

namespace Dodi {

using Base::Vector3;
using Engine::App;

// --- PressToLabel

void PressToLabelConfig::Describe(Base::Fields& f) {
    FIELDS(f, fade, scale, duration, durationDisappear, curveFade, curveDisappearFade, curveScale, curveDisappearScale);
}

// Serves both directions: `target` is 1 to show and 0 to hide, and is used as alpha and as scale
// alike. The result includes the delay: with a duration of 0.3, Show(0.8f) returns 1.1.
static float Change(const PressToLabel& label, float target, float seconds, const Base::Curve& fading,
                    const Base::Curve& scaling, float delay) {
    Engine::SceneObject& object = label.text->Object();
    // A line can be hidden while it still appears. Without this, the earlier tweens would go on
    // pulling alpha and scale toward the other target.
    App().tweens.KillAll(object);
    object.SetActive(true);
    Engine::Sequence change = Engine::NewSequence();
    change.SetTag(object).SetDelay(delay);
    // Without `fade` the alpha still has to get to its target, because Show() starts from 0. So it
    // jumps there within 0.01 seconds, and the scaling alone is what the player sees when a line
    // appears.
    change.Insert(0, Engine::FadeTo(*label.text, target, label.config.fade ? seconds : 0.01f).SetEase(fading));
    if (label.config.scale) change.Insert(0, Engine::ScaleTo(object, Vector3::One * target, seconds).SetEase(scaling));
    change.TieTo(object);
    return delay + static_cast<float>(change.Duration());
}

// Alpha and scale are reset at once, not after the delay. The object is active during the delay
// too, and would otherwise be visible too early.
float PressToLabel::Show(float delay) const {
    text->SetAlpha(0);
    if (config.scale) text->Object().SetLocalScale(Vector3::Zero);
    return Change(*this, 1, config.duration, config.curveFade, config.curveScale, delay);
}

// The object stays active, with alpha 0. Only Prepare() deactivates it.
void PressToLabel::Hide() const {
    Change(*this, 0, config.durationDisappear, config.curveDisappearFade, config.curveDisappearScale, 0);
}

// --- RewardsWords

void RewardsWords::Timings::Describe(Base::Fields& f) {
    FIELDS(f, showTitleDelay, showHeavyTitleDelay, showRewardTitleDelay, info, infoPunch, hideTitle, hideRewardTitle);
}

void RewardsWords::Describe(Base::Fields& f) {
    FIELDS(f, title, rewardTitle, description, infoTextBox, caption, popsTitles);
    f("pressToOpen", toOpen.text)("pressToOpenConfig", toOpen.config);
    f("pressToTakeReward", toTake.text)("pressToTakeRewardConfig", toTake.config);
}

void RewardsWords::Initialize() {
    // These have to be read before the first animation: popping and hiding both bring the scale to
    // zero, and a later reading could take that for the size of the title.
    titleScale = title->Object().LocalScale();
    if (rewardTitle) rewardTitleScale = rewardTitle->Object().LocalScale();
}

// Titles and touch lines are deactivated because the functions that show them activate them again.
// ShowInfo() and ShowCaption() change nothing but the scale, so their objects must stay active and
// start from zero.
void RewardsWords::Prepare(const std::string& text) const {
    for (auto* part : {&toOpen.text->Object(), &toTake.text->Object(), &title->Object()}) part->SetActive(false);
    if (rewardTitle) rewardTitle->Object().SetActive(false);
    description->SetText(text);
    for (const auto& part : infoTextBox) part->SetLocalScale(Vector3::Zero);
    if (caption) caption->SetLocalScale(Vector3::Zero);
}

// A negative heavy delay falls back to the usual one. With the default timings, the first title
// starts after 0.1 seconds and the second after 0.1 + 0.1 = 0.2. The second keeps this time even
// if `titleTerm` is empty and the first stays hidden. The result is the later of both ends.
float RewardsWords::ShowTitles(const PaidRewards& paid, bool isHeavy, const Timings& timings,
                               Engine::Component& window) const {
    const float heavyDelay = timings.showHeavyTitleDelay,
                delay = heavyDelay >= 0 && isHeavy ? heavyDelay : timings.showTitleDelay;
    float seconds = 0;
    if (!paid.titleTerm.empty()) {
        title->Localize(paid.titleTerm, paid.titleName);
        seconds = ShowTitle(*title, titleScale, delay, window);
    }
    if (!rewardTitle) return seconds;
    return std::max(seconds, ShowTitle(*rewardTitle, rewardTitleScale, delay + timings.showRewardTitleDelay, window));
}

float RewardsWords::ShowTitle(ScreenTitleLocalize& titleText, Vector3 scale, float delay,
                              Engine::Component& window) const {
    Engine::SceneObject& object = titleText.Object();
    object.SetActive(true);
    // Hide() shrinks a title to zero, so the letter by letter way needs its full scale back before
    // it starts.
    object.SetLocalScale(scale);
    if (!popsTitles) {
        titleText.PrepareAppearAnimation();
        // `titleText` is captured by reference, so it has to exist for as long as this call can
        // still come.
        Engine::CallAfter(delay, window, [&titleText] { titleText.PlayAppearAnimation(); });
        return delay + titleText.AppearTime();
    }
    object.SetLocalScale(Vector3::Zero);
    const PunchConfig punch{Vector3::One * 0.75f, 0.5f, 2, 0.4f};
    Engine::Sequence pop = Engine::NewSequence();
    // The punch is appended, not inserted at the same time, because both change the scale of the
    // same object.
    pop.Append(Engine::ScaleTo(object, scale, 0.2f)).Append(punch.Scale(object)).SetDelay(delay).TieTo(object);
    return delay + static_cast<float>(pop.Duration());
}

void RewardsWords::ReplayTitle() const { title->PlayAppearAnimation(); }

// Each part has a sequence of its own and all run side by side, so the longest one counts, not the
// sum. With no parts the result is 0. A punch of zero, which is the default, is left out and adds
// no time.
float RewardsWords::ShowInfo(const Timings& timings) const {
    float seconds = 0;
    for (const auto& part : infoTextBox) {
        Engine::Sequence pop = Engine::NewSequence();
        pop.Append(timings.info.PopIn(*part)).TieTo(*part);
        if (timings.infoPunch.value != Vector3()) pop.Append(timings.infoPunch.Scale(*part));
        seconds = std::max(seconds, static_cast<float>(pop.Duration()));
    }
    return seconds;
}

void RewardsWords::ShowCaption(bool isShown) const {
    if (!caption) return;
    App().tweens.KillAll(*caption);
    const TweenConfig animation = isShown ? TweenConfig{0.6f, "OutBack", 0.3f} : TweenConfig{0.3f, "InBack"};
    animation.Scale(*caption, isShown ? 1 : 0).SetTag(*caption).TieTo(*caption);
}

// Skips a title that is missing or was never activated, such as the first one when `titleTerm` is
// empty. The object is deactivated only after it has shrunk, and the Ref is checked because it may
// be gone by then.
static void HideTitle(ScreenTitleLocalize* titleText, const TweenConfig& animation) {
    if (!titleText || !titleText->Object().IsActive()) return;
    const auto hide = [object = Engine::Ref(&titleText->Object())] {
        if (object) object->SetActive(false);
    };
    animation.Scale(titleText->Object(), 0).TieTo(titleText->Object()).OnEnd(hide);
}

void RewardsWords::Hide(const Timings& timings) const {
    HideTitle(title.Get(), timings.hideTitle);
    HideTitle(rewardTitle.Get(), timings.hideRewardTitle);
    for (const auto& part : infoTextBox) Engine::ScaleTo(*part, Vector3::Zero, 0.3f).TieTo(*part);
    ShowCaption(false);
}

} // namespace Dodi
