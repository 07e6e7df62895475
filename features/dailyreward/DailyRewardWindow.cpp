#include "features/dailyreward/DailyRewardWindow.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/motion/Moves.h"
#include "engine/sound/Haptics.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "features/dailyreward/DailyRewardConfig.h"
#include "match3/screen/windows/PanelMotion.h"
#include "ui/frames/UiManager.h"
#include "ui/widgets/Tooltips.h"
#include "ui/widgets/Widgets.h"

namespace Dodi {

using Base::Vector3;
using Engine::App;
using Engine::Ease;

// A day

void DailyRewardDaySlot::Describe(Base::Fields& f) {
    f("dayText", dayText)("nextState", nextState)("readyToAchieveState", readyToAchieveState);
    f("achievedState", achievedState)("stamp", stamp)("rewardsRoot", rewardsRoot)("rewardSample", rewardSample);
}

void DailyRewardDaySlot::Show(int number, std::span<const RewardInfo> rewards, State state) {
    dayText->SetText(Base::Format(App().languages.GetLocalizedText("dailyreward.day"), number));
    ShowRewards(*rewardsRoot, *rewardSample, rewards);
    SetState(state);
}

void DailyRewardDaySlot::SetState(State state) const {
    nextState->SetActive(state == State::Next);
    readyToAchieveState->SetActive(state == State::ReadyToAchieve);
    achievedState->SetActive(state == State::Achieved);
    stamp->SetActive(state == State::Achieved);
}

Engine::Tween DailyRewardDaySlot::MarkClaimed() const {
    SetState(State::Achieved);
    const Vector3 scale = stamp->LocalScale();
    stamp->SetLocalScale(scale * 2.6f);
    Engine::Sequence sequence = Engine::NewSequence();
    sequence.Append(Engine::ScaleTo(*stamp, scale, 0.22f).SetEase(Ease::InQuad));
    sequence.Append(Engine::PunchScale(Object(), {0.1f, 0.1f, 0}, 0.3f, 5));
    return sequence.TieTo(Object());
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
    picture->SetSprite(App().content.Load<Engine::Sprite>(isOpen ? view + "Open" : view));
    check->SetActive(isOpen);
    button->SetInteractable(!isOpen);
}

void DailyRewardProgressBarSlot::Open() {
    ShowPicture(true);
    UiManager::Instance()->SoundManager().Play("DailyRewardChest");
    Engine::PunchScale(Object(), {0.35f, 0.35f, 0}, 0.5f, 5);
}

// The window

void DailyRewardWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("daySlots", daySlots)("targets", targets)("claimButtons", claimButtons)("progressBar", progressBar);
    f("progressFlyEffect", progressFlyEffect)("fillRightCorner", fillRightCorner)("claimButton", claimButton);
    f("rewardListTooltip", rewardListTooltip)("rewardSample", rewardSample);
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
    Ui().SoundManager().Play("ui_dailyreward_start");
    Engine::Sequence sequence = Engine::NewSequence();
    float at = 0.25f;
    const auto popUp = [&](Engine::SceneObject& object) {
        object.SetLocalScale(Vector3::Zero);
        sequence.Insert(at, Engine::ScaleTo(object, Vector3::One, 0.3f).SetEase(Ease::OutBack));
        at += 0.06f;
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
    Ui().SoundManager().Play("DailyRewardClaim");

    Engine::Sequence sequence = Engine::NewSequence();
    sequence.Append(Engine::ScaleTo(*claimButton, Vector3::Zero, 0.2f).SetEase(Ease::InBack));
    const auto slot = static_cast<std::size_t>(day);
    if (slot < daySlots.size()) {
        sequence.Join(daySlots[slot]->MarkClaimed());
        progressFlyEffect->SetPosition(daySlots[slot]->Object().Position());
    }
    sequence.Append([this] {
        App().haptics.Play(Engine::Haptic::Light);
        progressFlyEffect->SetActive(true);
        progressFlyEffect->SetLocalScale(Vector3::One);
        Ui().SoundManager().Play("DailyRewardBarFill");
    });
    sequence.Append(Engine::MoveTo(*progressFlyEffect, fillRightCorner->Position(), 0.5f).SetEase(Ease::InOutQuad));
    sequence.Append(Engine::ScaleTo(*progressFlyEffect, Vector3::Zero, 0.12f));
    sequence.Join(Engine::Animate(*progressBar, &PaddingProgressBar::Value, &PaddingProgressBar::SetValue,
                                  progress->Share(step + 1), 0.5f)
                      .SetEase(Ease::OutQuad));
    sequence.Append([this] {
        for (std::size_t i = 0; i < targets.size() && i < progress->progressRewards.size(); ++i)
            if (progress->progressRewards[i].day == step) {
                targets[i]->Open();
                App().haptics.Play(Engine::Haptic::Medium);
            }
    });
    sequence.AppendPause(progress->On(step) ? 0.6f : 0.2f);
    sequence.Append([this] {
        Ui().SoundManager().Play("ui_dailyreward_finish");
        if (const auto taken = std::exchange(OnTaken, nullptr)) taken();
    });
    sequence.TieTo(Object());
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
