#include "features/cascade/CascadeProgress.h"

#include "app/economy/MultiplierManager.h"
#include "engine/motion/Moves.h"
#include "features/cascade/CascadeLevelCompleteWindow.h"
#include "features/common/AlikeRewards.h"
#include "meta/GameSounds.h"
#include "meta/MainManager.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardsWindow.h"

#include <algorithm>

namespace Dodi {

void CascadeProgress::AddPoints(int points) {
    if (gained == 0) TakeStep();
    gained += points;
}

/// Chooses the step that the button shows: the first full one whose reward was not handed over, else the current one.
void CascadeProgress::TakeStep() {
    const auto owed = event->StepsToPay();
    shownStep = owed.empty() ? event->Save.CascadeEventCurrentStep : owed.front();
    shownProgress = owed.empty() ? event->Save.CascadeEventCurrentStepProgress : event->Step(shownStep).TargetCount;
}

void CascadeProgress::Show() {
    if (gained == 0) TakeStep();
    ShowStep(shownStep, shownProgress);
}

void CascadeProgress::ShowStep(int step, int progress) {
    if (event->HasStep(step))
        button->Prize().Show(event->Step(step).PackRewardInfo);
    else
        button->Prize().Hide();
    ShowProgress(step, progress);
}

void CascadeProgress::ShowProgress(int step, int progress) {
    shownStep = step;
    shownProgress = progress;
    if (event->HasStep(step)) button->Bar().Show(progress, event->Step(step).TargetCount);
}

Engine::Routine CascadeProgress::Play() {
    if (const int points = std::exchange(gained, 0); points != 0) co_await Receive(points);
    co_await FillSteps();
}

Engine::Routine CascadeProgress::Receive(int points) {
    co_await PlayInMiddle([this, points, icon = event->Config.Icon()](CascadeLevelCompleteWindow& window) {
        return button ? window.Play(points, icon, button->Icon(), game.multiplier.MultiplierFactor()) : Engine::Tween();
    });
    button->PlayIconFx();
    button->Sounds.Play("ui_meta_cascade_hit");
}

/// Fills the bar up to the current step. A single full step hands over its reward before the bar goes on; the rewards
/// of several steps are handed over together at the end.
Engine::Routine CascadeProgress::FillSteps() {
    if (!event) co_return;
    const int full = event->Save.CascadeEventCurrentStep - shownStep;
    button->Sounds.Play("CascadeEventProgressFilling");
    while (event && shownStep < event->Save.CascadeEventCurrentStep) { // the event may end during the animation
        const int target = event->Step(shownStep).TargetCount, next = shownStep + 1;
        co_await button->Bar().FillTo(target, target);
        if (!event) break;
        if (full == 1) {
            co_await HandOverStep();
        } else if (event->HasStep(next)) { // the bar goes on while the reward is still being replaced
            button->Sounds.Play("CascadeEventProgressFilled");
            button->Prize().SwitchTo(event->Step(next).PackRewardInfo);
            ShowProgress(next, 0);
        } else {
            co_await button->Prize().Vanish();
            shownStep = next;
        }
    }
    if (event && event->HasStep(shownStep)) {
        shownProgress = event->Save.CascadeEventCurrentStepProgress;
        co_await button->Bar().FillTo(shownProgress, event->Step(shownStep).TargetCount);
    }
    if (event && full > 1) co_await HandOver({});
}

/// Hands over the reward of the shown step, and then presents the next one.
Engine::Routine CascadeProgress::HandOverStep() {
    const int next = shownStep + 1;
    button->Sounds.Play("CascadeEventProgressFilled");
    button->Prize().PlayPrizeParticles();
    co_await button->Prize().CompleteTask();
    if (!event) co_return;
    game.sounds.PlayVoiceOver(&VoiceOverConfig::cascade);
    Engine::SceneObject& prize = button->Prize().Object();
    button->Prize().Hide();
    co_await HandOver(prize.Position());
    if (!event) co_return;
    if (event->HasStep(next)) {
        const auto& pack = event->Step(next).PackRewardInfo;
        co_await PlayInMiddle([pack, place = Engine::Ref(&prize)](CascadeLevelCompleteWindow& window) {
            return place ? window.PlayAppearReward(pack, *place) : Engine::Tween();
        });
        if (!event) co_return;
    }
    ShowStep(next, 0);
    if (!event->HasStep(next)) co_return;
    button->Prize().Land();
    constexpr float rests = 0.3f; // seconds of rest before the bar goes on
    co_await Engine::Seconds(rests);
    button->Sounds.Play("ui_meta_cascade_hit_second");
}

/// Plays an animation in the CascadeLevelCompleteWindow. Runs in a routine of its own, so that the window is closed
/// even if the event ends and its button disappears.
Engine::Ask<> CascadeProgress::PlayInMiddle(Appearance appearance) {
    return Engine::Ask<>([this, appearance = std::move(appearance)](auto answer) {
        inMiddle.Start([this, appearance, answer]() -> Engine::Routine {
            co_await ShowInMiddle(appearance);
            answer();
        });
    });
}

Engine::Routine CascadeProgress::ShowInMiddle(Appearance appearance) {
    const auto frame = co_await Engine::Ask<BaseFrame*>([this](auto answer) {
        game.ui.Popups->Show("CascadeLevelCompleteWindow", ShowingQueueType::EndOfQueue, answer);
    });
    const Engine::Ref window(frame ? dynamic_cast<CascadeLevelCompleteWindow*>(*frame) : nullptr);
    if (!window) co_return;
    co_await appearance(*window);
    if (window) game.ui.HideActiveFrame(*window);
}

/// Collects all rewards that were won and not paid yet. A single chest is opened by the player.
static PaidRewards OpenRewards(const CascadeEventLogic& event) {
    PaidRewards all{.titleTerm = event.Config.EventName, .isPaidLater = true};
    const auto steps = event.StepsToPay();
    for (const int step : steps) {
        const auto& [view, rewards] = event.Step(step).PackRewardInfo;
        if (steps.size() == 1 && rewards.size() != 1) all.chest = view; // a single reward needs no chest
        AddAlike(all.rewards, rewards);
        if (view.empty() || rewards.size() != 1) continue;
        all.pictures.resize(all.rewards.size());
        const auto own = std::ranges::find_if(all.rewards, [&](auto& one) { return one.IsAlike(rewards.front()); });
        all.pictures[static_cast<std::size_t>(own - all.rewards.begin())] = view;
    }
    return all;
}

/// Shows the rewards, and pays them when the player takes them. `from` is the place of a single step's reward; without
/// it, the rewards of several steps are shown together. With a chest, the animation may go on before all rewards have
/// landed.
Engine::Routine CascadeProgress::HandOver(std::optional<Base::Vector3> from) {
    PaidRewards rewards = OpenRewards(*event);
    rewards.from = from;
    rewards.window = from ? "CascadeRewardWindow" : "CascadeMultipleRewardWindow";
    co_await Engine::Ask<>([this, &rewards](auto answer) {
        rewards.taken = lifetime.Guard([this, answer, isOne = bool(rewards.from), isChest = !rewards.chest.empty()] {
            constexpr float chestLeaves = 1; // seconds
            payOpenSteps();
            if (!isOne || !event || !button || !event->HasStep(shownStep + 1)) return;
            button->Bar().Show(0, event->Step(shownStep + 1).TargetCount);
            if (isChest) Engine::CallAfter(chestLeaves, *button.Get(), answer);
        });
        RewardsWindow::Open(game, rewards, answer);
    });
}

} // namespace Dodi
