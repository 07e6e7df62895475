/*
 * Fills a question window from a Notice and adds its own fades. Fill runs whenever a notice is put
 * in; a press of the large button then asks CanAccept, and closing goes through Leave. Both
 * callbacks are moved out of their members before they are called, so each runs once and may
 * itself set a new one.
 */
#include "meta/screens/NoticeWindow.h"

#include "engine/motion/Animator.h"
#include "engine/text/Text.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"

namespace Dodi {

void NoticeWindow::Describe(Base::Fields& f) {
    QuestionWindow::Describe(f);
    FIELDS(f, description, acceptText, rewardsRoot, rewardSample, subTitle, windowCanvasGroup, fade, showWindow,
           hideWindow, fadeOut, windowStartScale);
    f("picture", picture, {.child = "Panel/Picture"});
    f("acceptIcon", acceptIcon, {.child = "Panel/acceptButton/Icon"});
}

bool NoticeWindow::CanAccept() {
    // `staysOpen` is separate from `onAccepted`, which the first press empties: later presses must
    // still not close the window.
    if (!staysOpen) return true;
    if (const auto callback = std::exchange(onAccepted, {})) callback();
    return false;
}

void NoticeWindow::SetAnimated(bool value) const {
    if (auto* animator = Object().GetBelow<Engine::Animator>()) animator->SetEnabled(value);
}

void NoticeWindow::Appear() const {
    SetAnimated(false);
    for (const auto& group : {windowCanvasGroup, fade}) {
        group->SetAlpha(0);
        showWindow.Fade(*group, 1).TieTo(Object());
    }
    windowCanvasGroup->Object().SetLocalScale(Base::Vector3::One * windowStartScale);
    showWindow.Scale(windowCanvasGroup->Object(), 1).TieTo(Object());
}

void NoticeWindow::Leave() {
    const auto callback = std::exchange(onTaken, {});
    if (!callback) return QuestionWindow::Leave();
    rewardsRoot->SetActive(false);
    SetAnimated(false); // its clip would override the scale
    hideWindow.Fade(*windowCanvasGroup, 0).TieTo(Object());
    hideWindow.Scale(windowCanvasGroup->Object(), windowStartScale).TieTo(Object());
    // With the default durations the base class closes the window after 0.6 + 0.25 = 0.85 s, while
    // `callback` below already runs at the start of the fade.
    fadeOut.Fade(*fade, 0).TieTo(Object()).OnComplete([this] { // leaves a moment to see what the rewards have changed
        Engine::CallAfter(0.25f, *this, [this] { QuestionWindow::Leave(); }).SetUnscaled();
    });
    callback();
}

void NoticeWindow::Fill(const Notice& notice) {
    SetAnimated(true);
    onAccepted = notice.onAccepted;
    onTaken = notice.onTaken;
    // An earlier Leave may have faded both groups to 0. This must precede Appear, which starts
    // from 0 itself.
    for (const auto& group : {windowCanvasGroup, fade})
        if (group) group->SetAlpha(1);
    if (showWindow.duration > 0) Appear();
    staysOpen = onAccepted != nullptr;
    if (!notice.text.empty()) description->SetText(notice.text);
    if (!notice.button.empty()) acceptText->SetText(notice.button);
    if (subTitle && !notice.subTitle.empty()) subTitle->Localize(notice.subTitle);
    if (notice.picture) picture->SetSprite(notice.picture);
    if (notice.buttonPicture) acceptIcon->SetSprite(notice.buttonPicture);
    if (!rewardsRoot) return;
    rewardsRoot->SetActive(true);
    ShowRewards(*rewardsRoot, *rewardSample, notice.rewards);
}

} // namespace Dodi
