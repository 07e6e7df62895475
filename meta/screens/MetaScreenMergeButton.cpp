/*
 * Drives the button of an event on the home screen: its label, lock, badge, effects and tutorial
 * hint. The lock passes through ShowLock, which remembers it in isWidgetLocked so that SetState
 * can refresh the icon without changing it. The hint, its touch subscription, the swipe lock and
 * the callback are all released in EndTutorial. A second component adapts the neighbouring buttons
 * to the presence of this one.
 */
#include "meta/screens/MetaScreenMergeButton.h"

#include "base/Text.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Moves.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/RectTransform.h"
#include "sdk/log/CustomDebug.h"
#include "ui/frames/UiManager.h"
#include "ui/tutorials/Tips.h"
#include "ui/widgets/Buttons.h"
#include "ui/widgets/LiveText.h"
#include "ui/widgets/TimeStringBuilder.h"
#include "ui/widgets/Tooltips.h"
#include "widgets/Effects.h"

namespace Dodi {

using Base::Vector3;
using Engine::Translate;

void MetaScreenMergeButton::Describe(Base::Fields& f) {
    EventWidgetController::Describe(f);
    FIELDS(f, stateLabel, lockIcon, notifyAmount, notifyIcon, defaultBack, greenBack, bouncePower, bounceDuration,
           bounceVibro, bounceElastic, bounceEase, tooltipDelay, scoreHitVfx, energyRestoredParticles);
}

void MetaScreenMergeButton::Created() {
    EventWidgetController::Created();
    // The animator is optional here and in ShowLock; without it the lock icon alone shows the
    // state.
    if (!animator) return;
    animator->keepsState = true; // also while the object is inactive
    // Affects only the picture: isWidgetLocked is not touched until ShowLock is called.
    animator->Play("Locked");
}

// --- state

void MetaScreenMergeButton::SetState(bool eventIsActive, std::optional<Base::TimeSpan> leftTime,
                                     std::optional<Base::DateTime> endTime) {
    UpdateVisibleState(true, isWidgetLocked);
    const bool isRunning = eventIsActive && leftTime && *leftTime > Base::TimeSpan();
    button->SetInteractable(eventIsActive);
    // An inactive event, or one without remaining time, keeps its old label. SetCompletedState
    // relies on this and writes its own text afterwards.
    if (!isRunning) return;
    stateLabel->Show(GetTimeString(*leftTime, {.forceShowSeconds = true}));
    // With 30 hours left the label keeps the text set above until the next call. With 23 hours
    // left and a known end it counts down by itself, and the widget is unlocked as well.
    if (endTime && *leftTime < Base::TimeSpan::FromHours(24)) DoAutoTimerCount(*endTime);
}

void MetaScreenMergeButton::SetCompletedState() {
    // Without times SetState leaves the label alone, but it does make the button pressable.
    SetState(true, {}, {});
    stateLabel->Show(Translate("merge.widget.completed"));
}

void MetaScreenMergeButton::DoAutoTimerCount(Base::DateTime endTime) {
    ShowLock(false);
    // The label computes its text anew from the end time. The clock is copied into the function,
    // so the label does not need this object for it.
    stateLabel->Show([now = now, endTime] {
        return GetTimeString(endTime - now(), {.forceShowSeconds = true, .atEnd = Translate("merge.widget.completed")});
    });
}

void MetaScreenMergeButton::LockWidget(bool isLocked, int level) {
    // The button can be pressed even when locked. This also undoes the SetInteractable(false) that
    // SetState leaves for an inactive event.
    button->SetInteractable(true);
    SetRewardsNotify(0);
    stateLabel->Show(isLocked ? Base::Format(Translate("eventsannouncer.level"), level)
                              : Translate("eventsannouncer.unlock"));
    lockIcon->Enable(isLocked);
    ShowLock(isLocked);
}

void MetaScreenMergeButton::ShowLock(bool isLocked) {
    isWidgetLocked = isLocked;
    if (animator) animator->Play(isLocked ? "Locked" : "Idle");
    UpdateVisibleState(true, isLocked);
}

/// A breaking lock disappears at the end of its own animation.
void MetaScreenMergeButton::UpdateVisibleState(bool /*isVisible*/, bool isLockedState) {
    const auto* breaking = lockIcon->Object().Get<Engine::Animator>();
    // While the icon has an enabled animator, its visibility is left alone in both directions, so
    // a request to show the lock is skipped as well. Otherwise hiding it at once would cut off the
    // breaking.
    if (!breaking || !breaking->IsEnabled()) lockIcon->Object().SetActive(isLockedState);
}

void MetaScreenMergeButton::SetRewardsNotify(int amount) const {
    // An amount of 0 hides the badge; the text is then still set, but not seen.
    notifyIcon->SetActive(amount > 0);
    notifyAmount->SetText(std::to_string(amount));
}

void MetaScreenMergeButton::SetGreenBackActive(bool isActive) const {
    greenBack->SetActive(isActive);
    defaultBack->SetActive(!isActive);
}

// --- effects

Engine::Tween MetaScreenMergeButton::PunchScore() {
    return Engine::PunchScale(Object(), Vector3::One * bouncePower, bounceDuration, bounceVibro, bounceElastic)
        .SetEase(Engine::Ease::Named(bounceEase))
        .TieTo(Object());
}

Engine::Sequence MetaScreenMergeButton::PlayScoreChanges(std::function<void()> onCompleted,
                                                         int availableUnclaimedRewardAmount) {
    Engine::Sequence sequence = Engine::NewSequence();
    sequence.Append(PunchScore());
    // This step starts only after the punch, so the badge keeps its old amount until then.
    // `onCompleted` runs after both.
    sequence.Append([this, availableUnclaimedRewardAmount] {
        PlayEffect(scoreHitVfx, Object());
        SetRewardsNotify(availableUnclaimedRewardAmount);
    });
    sequence.OnComplete(std::move(onCompleted)).TieTo(Object());
    return sequence;
}

void MetaScreenMergeButton::PlayEnergyChanges() {
    // A punch that is killed halfway leaves the button at a changed scale, and the next one would
    // bounce around that. Hence the reset to 1 before a new punch starts.
    energyPunch.Kill();
    Object().SetLocalScale(Vector3::One);
    energyPunch = PunchScore();
    PlayEffect(scoreHitVfx, Object());
}

void MetaScreenMergeButton::ShowEnergyFullTooltip() {
    // Several calls within the delay lead to a single tooltip, timed from the last call. This
    // precedes the check below, so a call for a hidden button also cancels a tooltip that is
    // waiting.
    tooltipWait.Kill();
    if (!Object().IsLive()) return;
    tooltipWait = Engine::CallAfter(tooltipDelay, *this, [this] {
        PlayEffect(energyRestoredParticles, Object());
        TextTooltip::ShowFor(TextTooltip::UntilTouched, Object(), Translate("merge.widget.fullenergy"),
                             TooltipAlign::Right);
    });
}

// --- tutorial

void MetaScreenMergeButton::ShowTutorial(Tips& tips, std::function<void()> onHide) {
    tutorial = &tips;
    onTutorialHidden = std::move(onHide);
    tips.Show({.text = "merge.widget.tutorial",
               .spots = {SpotOf(Object())},
               .look = {.Arrow = TutorialArrowDirection::Down}});
    // Here a touch on the tips is enough to end the hint. SetTutorial does not subscribe, so its
    // hint stays until the widget is clicked or both flags are false.
    touch = tips.Touched.Subscribe([this](bool) { EndTutorial(); });
}

void MetaScreenMergeButton::SetTutorial(Tips& tips, bool isNeedTutorialArrow, bool isNeedTutorialTip) {
    // Leaves a hint that is already showing as it is, along with its swipe lock.
    if (!Object().IsLive()) return CustomDebug::LogWarning("Trying to set tutorial for inactivate in hierarchy object");
    if (!isNeedTutorialArrow && !isNeedTutorialTip) return EndTutorial();
    // Held for as long as the hint, so that the player cannot swipe away from the button it points
    // at. A repeated call replaces the earlier lock.
    swipeLock.emplace(*UiManager::Instance(), "MetaScreenMergeButton", InputManager::LockLevel::LockSwipes);
    tutorial = &tips;
    Tip tip{.text = isNeedTutorialTip ? "merge.widget.tutorial" : "", .spots = {SpotOf(Object())}};
    if (isNeedTutorialArrow) tip.look.Arrow = TutorialArrowDirection::Down;
    tips.Show(std::move(tip));
}

void MetaScreenMergeButton::EndTutorial() {
    touch = {};
    swipeLock.reset();
    // Both members are emptied before they are used, so a nested or repeated call finds nothing to
    // do. It also lets the callback start a new tutorial without having it erased here.
    if (const auto tips = std::exchange(tutorial, {})) tips->Hide();
    if (const auto onHidden = std::exchange(onTutorialHidden, {})) onHidden();
}

void MetaScreenMergeButton::OnWidgetClick() {
    // Comes first, so that the hint and the swipe lock are gone before the click is handled.
    EndTutorial();
    EventWidgetController::OnWidgetClick();
}

// --- MetaScreenMergeSkinComponent

void MetaScreenMergeSkinComponent::Neighbour::Describe(Base::Fields& f) {
    FIELDS(f, button, commonRectSizeDeltaX, mergeActiveRectSizeDeltaX, objectsToDisableOnMerge, objectsToEnableOnMerge);
}

void MetaScreenMergeSkinComponent::Describe(Base::Fields& f) {
    FIELDS(f, mergeButton, neighbours, buttonsLayout, commonButtonsLayoutSpace, mergeActiveButtonsLayoutSpace);
}

// Each value is set outright for both cases, so the call can be repeated and fully reverts when
// the merge button goes away.
void MetaScreenMergeSkinComponent::RefreshState(bool isMergeActive) const {
    mergeButton->SetActive(isMergeActive);
    buttonsLayout->SetSpacing(isMergeActive ? mergeActiveButtonsLayoutSpace : commonButtonsLayoutSpace);
    for (const Neighbour& neighbour : neighbours) {
        neighbour.button->SetWidth(isMergeActive ? neighbour.mergeActiveRectSizeDeltaX
                                                 : neighbour.commonRectSizeDeltaX);
        // The two lists work in opposite directions. For an object in both of them the second loop
        // would decide.
        for (const auto& part : neighbour.objectsToDisableOnMerge) part->SetActive(!isMergeActive);
        for (const auto& part : neighbour.objectsToEnableOnMerge) part->SetActive(isMergeActive);
    }
}

} // namespace Dodi
