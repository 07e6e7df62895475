#include "features/dailyreward/DailyRewardWindow.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/sound/Haptics.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiMoves.h"
#include "features/dailyreward/DailyRewardConfig.h"
#include "match3/screen/windows/PanelMotion.h"
#include "ui/frames/UiManager.h"
#include "ui/widgets/Tooltips.h"
#include "ui/widgets/Widgets.h"
#include "widgets/Effects.h"

namespace Dodi {

using Base::Vector3;
using Engine::App;
using Engine::Ease;

// A day

void DailyRewardDaySlot::Describe(Base::Fields& f) {
    f("dayText", dayText)("nextState", nextState)("readyToAchieveState", readyToAchieveState);
    f("achievedState", achievedState)("stamp", stamp)("rewardsRoot", rewardsRoot)("rewardSample", rewardSample);
    f("flyingSample", flyingSample)("achievedRewardsAlpha", achievedRewardsAlpha);
    f("rewardsShowUpDuration", rewardsShowUpDuration)("rewardsShowUpDelay", rewardsShowUpDelay);
    f("rewardsFlyUpDuration", rewardsFlyUpDuration)("flightStartOffset", flightStartOffset);
    f("flightTargetOffset", flightTargetOffset);
}

void DailyRewardDaySlot::Show(int number, std::span<const RewardInfo> newRewards, State state) {
    dayText->SetText(Base::Format(Engine::Translate("dailyreward.day"), number));
    rewards = ShowRewards(rewardsRoot->Object(), *rewardSample, newRewards);
    SetState(state);
}

void DailyRewardDaySlot::SetState(State state) const {
    const bool isAchieved = state == State::Achieved;
    nextState->SetActive(state == State::Next);
    readyToAchieveState->SetActive(state == State::ReadyToAchieve);
    achievedState->SetActive(isAchieved);
    stamp->SetActive(isAchieved);
    rewardsRoot->SetAlpha(isAchieved ? achievedRewardsAlpha : 1);
    for (const auto& reward : rewards) reward->ShowAmount(!isAchieved);
}

Engine::Sequence DailyRewardDaySlot::MarkClaimed() {
    SetState(State::Achieved);
    const Vector3 scale = stamp->LocalScale();
    stamp->SetLocalScale(scale * 2.6f);
    Engine::Sequence sequence = Engine::NewSequence();
    sequence.Append(Engine::ScaleTo(*stamp, scale, 0.22f).SetEase(Ease::InQuad));
    sequence.Append(Engine::PunchScale(Object(), {0.1f, 0.1f, 0}, 0.3f, 5));
    for (std::size_t i = 0; i < rewards.size(); ++i) {
        auto& view = Engine::Copy(*flyingSample, Object().Parent()); // over all other days
        view.Show(rewards[i]->Reward());
        auto& object = view.Object();
        object.SetPosition(rewards[i]->Object().Position());
        object.SetLocalPosition(object.LocalPosition() + Vector3(0, flightStartOffset, 0));
        const float at = i == 0 ? 0 : rewardsShowUpDelay, rise = rewardsShowUpDelay + rewardsShowUpDuration;
        sequence.Insert(at, Engine::PopIn(object, rewardsShowUpDuration, 0.75f));
        sequence.Insert(rise, Engine::MoveLocalBy(object, {0, flightTargetOffset, 0}, rewardsFlyUpDuration));
        sequence.Insert(rise, Engine::FadeTo(*object.Get<Engine::CanvasGroup>(), 0, rewardsFlyUpDuration));
        sequence.Insert(rise + rewardsFlyUpDuration, [&object] { object.Destroy(); });
    }
    return sequence;
}

// A chest

void DailyRewardProgressBarSlot::Describe(Base::Fields& f) {
    f("picture", picture)("dayNumberLabel", dayNumberLabel)("check", check)("button", button);
}

void DailyRewardProgressBarSlot::Show(const ProgressRewardData& chest, bool isCompleted) {
    view = chest.rewards.PackRewardViewId;
    dayNumberLabel->SetText(std::to_string(chest.day + 1));
    ShowPicture(isCompleted);
    click = button->Clicked.Subscribe([this] { Clicked.Raise(); });
}

void DailyRewardProgressBarSlot::ShowPicture(bool isOpen) {
    picture->Object().SetActive(true);
    picture->SetSprite(App().content.Load<Engine::Sprite>(isOpen ? view + "Open" : view));
    check->SetActive(isOpen);
    button->SetInteractable(!isOpen);
}

void DailyRewardProgressBarSlot::Leave() const { picture->Object().SetActive(false); }

// The window

void DailyRewardWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("daySlots", daySlots)("targets", targets)("claimButtons", claimButtons)("progressBar", progressBar);
    f("progressFlyEffect", progressFlyEffect)("fillRightCorner", fillRightCorner)("claimButton", claimButton);
    f("rewardListTooltip", rewardListTooltip)("rewardSample", rewardSample)("fade", fade);
    f("showVibrationSequence", showVibrationSequence)("claimVibrationSequence", claimVibrationSequence);
    f("delayBeforeProgressBar", delayBeforeProgressBar)("delayBeforeDays", delayBeforeDays);
    f("delayBeforeHideDays", delayBeforeHideDays);
}

void DailyRewardWindow::OnInitialize() {
    for (auto& button : claimButtons) clicks += button->Clicked.Subscribe([this] { Take(); });
}

void DailyRewardWindow::Show(const DayRewardsCollection& calendar, const ProgressRewardsCollection& newProgress,
                             int newDay, int newStep) {
    using enum DailyRewardDaySlot::State;
    progress = &newProgress;
    day = newDay;
    step = newStep;
    for (std::size_t i = 0; i < daySlots.size(); ++i) {
        const bool isThere = i < calendar.dayRewards.size();
        const int number = static_cast<int>(i);
        daySlots[i]->Object().SetActive(isThere);
        if (isThere)
            daySlots[i]->Show(number + 1, calendar.dayRewards[i].rewards,
                              number < day    ? Achieved
                              : number == day ? ReadyToAchieve
                                              : Next);
    }
    chestClicks.Clear();
    for (std::size_t i = 0; i < targets.size(); ++i) {
        const bool isThere = i < progress->progressRewards.size();
        targets[i]->Object().SetActive(isThere);
        if (!isThere) continue;
        targets[i]->Show(progress->progressRewards[i], progress->progressRewards[i].day < step);
        chestClicks += targets[i]->Clicked.Subscribe([this, i] { ShowChestTooltip(i); });
    }
    progressBar->SetValue(progress->Share(step));
    progressFlyEffect->SetActive(false);
    rewardListTooltip->Hide(true);
    PlayAppearance();
}

/// The days pop up one after the other, then the button.
void DailyRewardWindow::PlayAppearance() {
    PlaySound("ui_dailyreward_start");
    StartVibrationSequence(showVibrationSequence);
    fade->SetAlpha(1);
    Engine::Sequence sequence = Engine::NewSequence();
    float at = delayBeforeProgressBar;
    const auto popUp = [&](Engine::SceneObject& object) {
        sequence.Insert(at, Engine::PopIn(object));
        at += delayBeforeDays;
    };
    for (auto& slot : daySlots) popUp(slot->Object());
    popUp(*claimButton);
    sequence.Insert(at, [this] { isTaken = false; });
    sequence.TieTo(Object());
}

void DailyRewardWindow::Take() {
    if (std::exchange(isTaken, true)) return;
    rewardListTooltip->Hide();
    if (OnTake) OnTake();
    PlaySound("DailyRewardClaim");
    StartVibrationSequence(claimVibrationSequence);

    Engine::Sequence sequence = Engine::NewSequence();
    sequence.Append(Engine::ScaleTo(*claimButton, Vector3::Zero, 0.2f).SetEase(Ease::InBack));
    const auto slot = static_cast<std::size_t>(day);
    if (slot < daySlots.size()) {
        sequence.Join(daySlots[slot]->MarkClaimed());
        progressFlyEffect->SetPosition(daySlots[slot]->Object().Position());
    }
    FillProgress(sequence);
    HideDays(sequence);
    sequence.Append([this] { HandOver(); });
    sequence.TieTo(Object());
}

/// A star flies from the day to the bar, which grows by a step.
void DailyRewardWindow::FillProgress(Engine::Sequence& sequence) {
    sequence.Append([this] {
        App().haptics.Play(Engine::Haptic::Light);
        progressFlyEffect->SetActive(true);
        progressFlyEffect->SetLocalScale(Vector3::One);
        PlaySound("DailyRewardBarFill");
    });
    sequence.Append(Engine::MoveTo(*progressFlyEffect, fillRightCorner->Position(), 0.5f).SetEase(Ease::InOutQuad));
    sequence.Append(Engine::ScaleTo(*progressFlyEffect, Vector3::Zero, 0.12f));
    sequence.Join(Engine::Animate(*progressBar, &PaddingProgressBar::Value, &PaddingProgressBar::SetValue,
                                  progress->Share(step + 1), 0.5f)
                      .SetEase(Ease::OutQuad));
}

void DailyRewardWindow::HideDays(Engine::Sequence& sequence) {
    const auto begin = static_cast<float>(sequence.Duration());
    for (std::size_t i = 0; i < daySlots.size(); ++i)
        sequence.Insert(begin + delayBeforeHideDays * static_cast<float>(i),
                        Engine::ScaleTo(daySlots[i]->Object(), Vector3::Zero, 0.25f).SetEase(Ease::InBack));
    sequence.Append([] { PlaySound("ui_dailyreward_finish"); });
}

void DailyRewardWindow::HandOver() {
    std::optional<Vector3> chest;
    for (std::size_t i = 0; i < targets.size() && i < progress->progressRewards.size(); ++i)
        if (progress->progressRewards[i].day == step) {
            chest = targets[i]->Object().Position();
            targets[i]->Leave();
            App().haptics.Play(Engine::Haptic::Medium);
        }
    Engine::FadeTo(*fade, 0, 0.3f);
    if (const auto taken = std::exchange(OnTaken, nullptr)) taken(chest);
}

void DailyRewardWindow::ShowChestTooltip(std::size_t slot) const {
    if (isTaken) return;
    const auto& rewards = progress->progressRewards[slot].rewards.RewardInfos;
    rewardListTooltip->Hide(true);
    rewardListTooltip->ClearRewards();
    rewardListTooltip->SetItemsCapacity(static_cast<int>(rewards.size()));
    for (const RewardInfo& reward : rewards)
        rewardListTooltip->CreateRewardItem(rewardSample->Object()).Get<RewardView>()->Show(reward);
    rewardListTooltip->ShowTooltip(targets[slot]->Object().Position(), TooltipAlign::Down);
}

} // namespace Dodi
