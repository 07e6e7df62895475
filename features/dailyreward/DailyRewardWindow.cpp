/*
 * Draws the calendar of days and the bar with chests, and plays the taking of a reward. Show() has
 * to come first: it stores the collection, `day` and `step` that the later steps read, fills the
 * slots and starts the appearance. A touch leads to Take(), which pays through OnTake and then
 * runs two animations side by side: HideDays(), and FillProgress(), whose end calls Leave().
 * Leave() clears the screen and hands over through OnTakeAnimationEnded. The window does not close
 * itself; HideWithFade() just removes the dimming.
 */
#include "features/dailyreward/DailyRewardWindow.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/sound/Haptics.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiMoves.h"
#include "features/dailyreward/DailyRewardConfig.h"
#include "sdk/log/CustomDebug.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardViewConfig.h"
#include "ui/rewards/SkeletalChestRewardItemControl.h"
#include "ui/tutorials/Tips.h"
#include "ui/widgets/Tooltips.h"
#include "ui/widgets/Widgets.h"
#include "widgets/Effects.h"
#include "widgets/Flights.h"

namespace Dodi {

using Base::Vector3;
using Engine::App;

// --- DailyRewardDaySlot

void DailyRewardDaySlot::Describe(Base::Fields& f) {
    f("button", button, {.child = "."});
    FIELDS(f, dayText, nextState, readyToAchieveState, achievedState, stamp, rewardsRoot, rewardSample, flyingSample,
           achievedRewardsAlpha, animationConfig, claimRewardSoundKey, fxItemFly);
}

void DailyRewardDaySlot::AnimationConfig::Describe(Base::Fields& f) {
    FIELDS(f, rewardsShowUpDelay, rewardsShowUpDuration, rewardsFlyUpDuration, rewardShowUpScaleEase,
           rewardFlyUpMoveEase, rewardFlyUpFadeEase, rewardScale, flightStartOffset, flightTargetOffset);
}

void DailyRewardDaySlot::Show(int number, std::span<const RewardInfo> newRewards, State state) {
    dayText->SetText(Base::Format(Engine::Translate("dailyreward.day"), number));
    // Must come before SetState(), which goes through `rewards` to show or hide their amounts.
    rewards = ShowRewards(rewardsRoot->Object(), *rewardSample, newRewards);
    SetState(state);
}

void DailyRewardDaySlot::SetState(State state) const {
    const bool isAchieved = state == State::Achieved;
    // Every slot has a click handler, so this is what keeps past and future days from being taken.
    button->SetInteractable(state == State::ReadyToAchieve);
    nextState->SetActive(state == State::Next);
    readyToAchieveState->SetActive(state == State::ReadyToAchieve);
    achievedState->SetActive(isAchieved);
    stamp->SetActive(isAchieved);
    rewardsRoot->SetAlpha(isAchieved ? achievedRewardsAlpha : 1);
    for (const auto& reward : rewards) reward->ShowAmount(!isAchieved);
}

Engine::Sequence DailyRewardDaySlot::MarkClaimed(Engine::SceneObject& flightRoot) {
    SetState(State::Achieved);
    PlaySound(claimRewardSoundKey);
    PlayEffect(fxItemFly, rewardsRoot->Object());
    const AnimationConfig& config = animationConfig;
    // Read before the stamp is enlarged, as the animation has to end at this size. A scale of 1
    // starts at 2.6 and is back at 1 after 0.22 seconds. x stands for all axes.
    const float scale = stamp->LocalScale().x;
    stamp->SetLocalScale(Vector3::One * scale * 2.6f);
    Engine::Sequence sequence = Engine::NewSequence();
    sequence.Append(Engine::ScaleTo(*stamp, Vector3::One * scale, 0.22f).SetEase(Engine::Ease::InQuad));
    sequence.Append(Engine::PunchScale(Object(), {0.1f, 0.1f, 0}, 0.3f, 5));
    // The moment when the last reward has popped up, so that they rise together: the first starts
    // at 0, the others all after the same delay. With the default values this is 0.3 seconds for
    // one reward and 0.1 + 0.3 = 0.4 for more; in that case the flight ends at 0.9.
    const float rise = (rewards.size() > 1 ? config.rewardsShowUpDelay : 0) + config.rewardsShowUpDuration;
    for (std::size_t i = 0; i < rewards.size(); ++i) {
        auto& view = Engine::Copy(*flyingSample, &flightRoot);
        view.Show(rewards[i]->Reward());
        auto& object = view.Object();
        // World position first, as the copy has another parent than the reward, and then the
        // offset in the space of `flightRoot`. In the other order the offset would be lost.
        object.SetPosition(rewards[i]->Object().Position());
        object.SetLocalPosition(object.LocalPosition() + Vector3(0, config.flightStartOffset, 0));
        sequence.Insert(i == 0 ? 0 : config.rewardsShowUpDelay,
                        Engine::PopIn(object, config.rewardsShowUpDuration, config.rewardScale)
                            .SetEase(config.rewardShowUpScaleEase));
        sequence.Insert(rise,
                        Engine::MoveLocalBy(object, {0, config.flightTargetOffset, 0}, config.rewardsFlyUpDuration)
                            .SetEase(config.rewardFlyUpMoveEase));
        sequence.Insert(rise, Engine::FadeTo(*object.Get<Engine::CanvasGroup>(), 0, config.rewardsFlyUpDuration)
                                  .SetEase(config.rewardFlyUpFadeEase));
        sequence.Insert(rise + config.rewardsFlyUpDuration, [&object] { object.Destroy(); });
    }
    return sequence;
}

// --- DailyRewardProgressBarSlot

void DailyRewardProgressBarSlot::Describe(Base::Fields& f) {
    FIELDS(f, picture, rewardViewConfig, dayNumberLabel, check, button, slotActivationSoundKey, clickVibrationSequence);
}

void DailyRewardProgressBarSlot::Show(const ProgressRewardData& data, bool isCompleted) {
    view = data.rewards.PackRewardViewId;
    dayNumberLabel->SetText(std::to_string(data.day + 1));
    if (chest) chest->Object().DestroyNow();
    chest = rewardViewConfig ? rewardViewConfig->CreateChest(view, picture->Object()) : nullptr;
    // Disables the image but not its object, because the animated chest is created on that object.
    picture->SetEnabled(!chest);
    SetCompleted(isCompleted);
    ShowPicture(isCompleted);
    // Replaces the connection of an earlier Show(), so that one touch does not raise Clicked
    // twice.
    click = button->Clicked.Subscribe([this] {
        StartVibrationSequence(clickVibrationSequence);
        Clicked.Raise();
    });
}

void DailyRewardProgressBarSlot::SetCompleted(bool isCompleted) {
    picture->Object().SetActive(true);
    check->SetActive(isCompleted);
    button->SetInteractable(!isCompleted);
}

void DailyRewardProgressBarSlot::ShowPicture(bool isOpen) const {
    if (!chest) return picture->SetSprite(App().content.Load<Engine::Sprite>(isOpen ? view + "Open" : view));
    if (isOpen)
        chest->SetOpened();
    else
        chest->SetClosed();
}

void DailyRewardProgressBarSlot::Activate() {
    SetCompleted(true);
    if (chest)
        chest->PlayOpenAnimation();
    else
        ShowPicture(true);
    Engine::Pulse(picture->Object());
    PlaySound(slotActivationSoundKey);
    App().haptics.Play(Engine::Haptic::Medium);
}

Engine::SceneObject& DailyRewardProgressBarSlot::Picture() const { return picture->Object(); }

// --- DailyRewardWindow

void DailyRewardWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, daySlots, targets, claimButtons, progressBar, progressFlyEffect, fillRightCorner, claimButton,
           rewardListTooltip, tutorial, rewardSample, fade, board, showVibrationSequence, claimVibrationSequence,
           timings, fillSoundKey, leftFillContainerCorner, rightFillContainerCorner, fillStartPoint);
}

void DailyRewardWindow::Timings::Describe(Base::Fields& f) {
    FIELDS(f, delayBeforProgressBar, delayBeforDays, delayBeforClaimButton, delayBeforHideDays,
           closeAndSubmitHideDuration, delayBeforProgressBarHide, hideCompleteDelay, closeAndSubmitHideDurationShort,
           delayBeforProgressBarHideShort, hideCompleteDelayShort, appear, hide, fill, bounce);
}

void DailyRewardWindow::OnInitialize() {
    for (auto& button : claimButtons)
        clicks += button->Clicked.Subscribe([this] {
            if (hasAppeared) Take();
        });
    for (auto& slot : daySlots) clicks += slot->Button().Clicked.Subscribe([this] { Take(); });
}

void DailyRewardWindow::Show(const DayRewardsCollection& calendar, const ProgressRewardsCollection& newProgress,
                             int newDay, int newStep) {
    using enum DailyRewardDaySlot::State;
    // Just the address is kept: the collection has to live as long as the window uses it, up to
    // Leave() and the tooltips.
    progress = &newProgress;
    day = newDay;
    step = newStep;
    // With `day` 2, slots 0 and 1 are Achieved, slot 2 is ReadyToAchieve and the rest are Next.
    // Slots beyond the calendar are hidden.
    for (std::size_t i = 0; i < daySlots.size(); ++i) {
        const bool isVisible = i < calendar.dayRewards.size();
        const int number = static_cast<int>(i);
        daySlots[i]->Object().SetActive(isVisible);
        if (isVisible)
            daySlots[i]->Show(number + 1, calendar.dayRewards[i].rewards,
                              number < day    ? Achieved
                              : number == day ? ReadyToAchieve
                                              : Next);
    }
    chestClicks.Clear();
    if (progress->progressRewards.size() < targets.size())
        Engine::Log::Error(Base::Format("Incorrect super rewards count (datas count: {0}, slots count: {1})",
                                        progress->progressRewards.size(), targets.size()));
    for (std::size_t i = 0; i < targets.size(); ++i) {
        const bool isVisible = i < progress->progressRewards.size();
        targets[i]->Object().SetActive(isVisible);
        if (!isVisible) continue;
        // A chest whose day equals `step` is the one reached by this reward. It is still closed
        // here and opens in FillProgress().
        targets[i]->Show(progress->progressRewards[i], progress->progressRewards[i].day < step);
        chestClicks += targets[i]->Clicked.Subscribe([this, i] { ShowChestTooltip(i); });
    }
    progressBar->SetValue(FillAfter(step));
    progressFlyEffect->SetActive(false);
    rewardListTooltip->Hide(true);
    PlayAppearance();
}

// Walks from chest to chest and adds the length of each stretch, whole or in part. Say the bar is
// 1000 long, the fill starts at 100, and chests stand at 400 for day 2 and at 1000 for day 6.
// After 5 days the fill is 0.1 + 0.3 for the first stretch + (5 - 3) / (7 - 3) * 0.6 = 0.7. The
// chests must be sorted by day.
float DailyRewardWindow::FillAfter(int days) const {
    const Vector3 leftCorner = leftFillContainerCorner->LocalPosition();
    const Vector3 barVector = rightFillContainerCorner->LocalPosition() - leftCorner;
    Vector3 previous = fillStartPoint->LocalPosition();
    // Projects the start point onto the bar; dividing by the squared length gives its place as a
    // share of the bar.
    float fill = Base::Dot(barVector, previous - leftCorner) / Base::Dot(barVector, barVector);
    int previousDay = 0;
    for (std::size_t i = 0; i < targets.size() && i < progress->progressRewards.size() && previousDay < days; ++i) {
        // `day` counts from 0, so a chest at day 2 is reached after 3 days.
        const int chestDay = progress->progressRewards[i].day + 1;
        const Vector3 position = targets[i]->Object().LocalPosition();
        const float fraction =
            std::min(static_cast<float>(days - previousDay) / static_cast<float>(chestDay - previousDay), 1.0f);
        fill += fraction * (position - previous).Length() / barVector.Length();
        previousDay = chestDay;
        previous = position;
    }
    return std::clamp(fill, 0.0f, 1.0f);
}

void DailyRewardWindow::ShowTutorial(std::function<void()> closed) {
    StartRoutine([this, closed = std::move(closed)]() -> Engine::Routine {
        Tip tip{.text = "dailyreward.tutorial", .spots = {SpotOf(progressBar->Object())}};
        for (const auto& chest : targets) tip.spots.push_back(SpotOf(chest->Object()));
        if (const auto* today = Today()) tip.spots.push_back(SpotOf(today->Object()));
        co_await tutorial->Tell(std::move(tip));
        if (closed) closed();
    });
}

/// Shows the progress bar, the days one after the other, and the button. After that a touch anywhere takes the rewards;
/// before that only a touch on the day itself does.
void DailyRewardWindow::PlayAppearance() {
    // isTaken is true until the first Show(), so Take() does nothing before that.
    isTaken = hasAppeared = false;
    PlaySound("ui_dailyreward_start");
    StartVibrationSequence(showVibrationSequence);
    // After an earlier use, HideWithFade() has taken this to 0, and Leave() the alpha of the
    // board.
    fade->SetAlpha(1);
    board->SetAlpha(1);
    Engine::Sequence sequence = Engine::NewSequence();
    float delay = timings.delayBeforProgressBar;
    // Holds `delay` by reference, so each call uses the value reached so far. With 0.1 before each
    // of 7 days, the last one appears 0.7 seconds after the bar.
    const auto insertPopUp = [&](Engine::SceneObject& object) { sequence.Insert(delay, timings.appear.PopIn(object)); };
    insertPopUp(progressBar->Object());
    for (auto& slot : daySlots) {
        delay += timings.delayBeforDays;
        insertPopUp(slot->Object());
    }
    delay += timings.delayBeforClaimButton;
    insertPopUp(*claimButton);
    insertPopUp(closeButton->Object());
    sequence.Insert(delay, [this] { hasAppeared = true; });
    sequence.TieTo(Object());
}

void DailyRewardWindow::Take() {
    // Several buttons lead here. The first touch wins; without this, a second one would pay again.
    if (std::exchange(isTaken, true)) return;
    rewardListTooltip->Hide();
    // Keeps a touch on a chest from opening the tooltip again during the animation.
    for (auto& chest : targets) chest->Rest();
    // Pays before the animation starts, so the payment does not depend on the animation reaching
    // its end.
    if (OnTake) OnTake();
    StartVibrationSequence(claimVibrationSequence);

    Engine::Sequence taking = Engine::NewSequence();
    taking.Insert(0, HideDays());
    taking.Insert(0.25f, FillProgress()); // when the day has been stamped
    taking.TieTo(Object());
}

/// Stamps the current day, and then hides all days one after the other.
Engine::Sequence DailyRewardWindow::HideDays() {
    // Null if the current day lies beyond the slots. Then nothing is stamped, and the times for
    // hiding count from 0.
    auto* const today = Today();
    Engine::Sequence sequence = today ? today->MarkClaimed(Object()) : Engine::NewSequence();
    // Taken before the loop, because insertions can lengthen the sequence. A start at 0.9 and the
    // default delay of 0.2 hide the first day at 1.1 and the second at 1.3; the sound comes
    // together with the hiding of the last.
    const auto startTime = static_cast<float>(sequence.Duration());
    const auto hideTime = [&](std::size_t i) { return startTime + timings.delayBeforHideDays * static_cast<float>(i); };
    for (std::size_t i = 0; i < daySlots.size(); ++i)
        sequence.Insert(hideTime(i + 1), timings.hide.Scale(daySlots[i]->Object(), 0));
    return sequence.Insert(hideTime(daySlots.size()), [] { PlaySound("ui_dailyreward_finish"); });
}

/// Flies a star from the day to the progress bar, which grows by a step. Leave() follows when the bar has grown.
Engine::Sequence DailyRewardWindow::FillProgress() {
    if (const auto* today = Today()) progressFlyEffect->SetPosition(today->FlightStartPosition());
    progressFlyEffect->SetLocalScale(Vector3::One);
    Engine::Sequence sequence = Engine::NewSequence();
    sequence.Append([this] { progressFlyEffect->SetActive(true); });
    sequence.Append(FlyTo(*progressFlyEffect, *fillRightCorner, "flights/DailyStar"));
    sequence.Append([this] { PlayEffect("ui/Sparks", *fillRightCorner); }).AppendPause(0.1f);
    // `step` is still the old index here, although Take() has already moved the saved one on. That
    // is why ReachedChest() finds the chest of this reward, and why the bar grows to
    // FillAfter(step + 1).
    sequence.Append([this] {
        progressFlyEffect->SetActive(false);
        App().haptics.Play(Engine::Haptic::Light);
        PlaySound(fillSoundKey);
        if (auto* chest = ReachedChest()) chest->Activate();
        CustomDebug::Log("--Bounce");
        CustomDebug::LogFormat("start growing progress bar {0}", App().clock.Now());
    });
    sequence.Append(
        timings.fill.Run(Engine::Animate(*progressBar, &PaddingProgressBar::Value, &PaddingProgressBar::SetValue,
                                         FillAfter(step + 1), timings.fill.duration)));
    sequence.Join(timings.bounce.Scale(progressBar->Object()));
    sequence.Append([] { App().haptics.Play(Engine::Haptic::Light); });
    return sequence.Append([this] { Leave(); });
}

DailyRewardDaySlot* DailyRewardWindow::Today() const {
    const auto index = static_cast<std::size_t>(day);
    return index < daySlots.size() ? daySlots[index].Get() : nullptr;
}

DailyRewardProgressBarSlot* DailyRewardWindow::ReachedChest() const {
    for (std::size_t i = 0; i < targets.size() && i < progress->progressRewards.size(); ++i)
        if (progress->progressRewards[i].day == step) return targets[i].Get();
    return nullptr;
}

/// Hides the window and hands over the rewards. A chest leaves the bar while the board disappears, and the bar follows
/// later. Without a chest both disappear first.
void DailyRewardWindow::Leave() {
    auto* chest = ReachedChest();
    const auto handOver = [this, chest] {
        // Emptied before the call, so the handover happens at most once for each callback that is
        // set.
        if (const auto ended = std::exchange(OnTakeAnimationEnded, nullptr)) ended(chest ? &chest->Picture() : nullptr);
    };
    // This and hideBar start animations of their own, so the sequence below does not wait for them
    // to finish.
    const auto hideBoard = [this] { timings.hide.Fade(*board, 0).TieTo(Object()); };
    const auto hideBar = [this] { timings.hide.Scale(progressBar->Object(), 0).TieTo(Object()); };
    timings.hide.Scale(*claimButton, 0).TieTo(Object());
    Engine::Sequence sequence = Engine::NewSequence();
    // With the default times and a chest, the board starts to fade at 0.3 seconds together with
    // the handover, and the bar follows at 0.3 + 0.75 + 0.3 = 1.35. Without a chest, board and bar
    // start at 1.05 and need 0.25, so they are gone before the handover at 1.35.
    sequence.Append(
        Engine::ScaleTo(closeButton->Object(), Vector3::Zero,
                        chest ? timings.closeAndSubmitHideDuration : timings.closeAndSubmitHideDurationShort));
    if (chest)
        sequence.Append(hideBoard)
            .Append(handOver)
            .AppendPause(timings.delayBeforProgressBarHide + timings.hideCompleteDelay)
            .Append(hideBar);
    else
        sequence.AppendPause(timings.delayBeforProgressBarHideShort)
            .Append(hideBoard)
            .Append(hideBar)
            .AppendPause(timings.hideCompleteDelayShort)
            .Append(handOver);
    sequence.TieTo(Object());
}

void DailyRewardWindow::HideWithFade() {
    Engine::FadeTo(*fade, 0, 0.3f).SetEase(Engine::Ease::OutQuad).TieTo(Object());
}

void DailyRewardWindow::ShowChestTooltip(std::size_t slot) const {
    const auto& rewards = progress->progressRewards[slot].rewards.RewardInfos;
    // One tooltip serves all chests, so the rewards of the previous one are removed first. `slot`
    // fits both lists, because Show() subscribes to visible slots only.
    rewardListTooltip->Hide(true);
    rewardListTooltip->ClearRewards();
    rewardListTooltip->SetItemsCapacity(static_cast<int>(rewards.size()));
    for (const RewardInfo& reward : rewards)
        rewardListTooltip->CreateRewardItem(rewardSample->Object()).Get<RewardView>()->Show(reward);
    rewardListTooltip->ShowTooltip(targets[slot]->Object().Position(), TooltipAlign::Down);
}

} // namespace Dodi
