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
    if (newPoints == 0) ChooseShownStep();
    newPoints += points;
}

/// Chooses the step that the button shows: the first full one whose reward was not handed over, else the current one.
void CascadeProgress::ChooseShownStep() {
    const auto owed = event->StepsToPay();
    shownStep = owed.empty() ? event->Save.CascadeEventCurrentStep : owed.front();
    shownProgress = owed.empty() ? event->Save.CascadeEventCurrentStepProgress : event->Step(shownStep).TargetCount;
}

void CascadeProgress::Show() {
    if (newPoints == 0) ChooseShownStep();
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
    if (const int points = std::exchange(newPoints, 0); points != 0) co_await Receive(points);
    co_await FillSteps();
}

Engine::Routine CascadeProgress::Receive(int points) {
    co_await PlayInWindow([this, points, icon = event->Config.Icon()](CascadeLevelCompleteWindow& window) {
        return button ? window.Play(points, icon, button->Icon(), game.multiplier.MultiplierFactor()) : Engine::Tween();
    });
    button->PlayIconFx();
    button->Sounds.Play("ui_meta_cascade_hit");
}

/// Fills the bar up to the current step. A single full step hands over its reward before the bar goes on; the rewards
/// of several steps are handed over together at the end.
Engine::Routine CascadeProgress::FillSteps() {
    if (!event) co_return;
    const int fullSteps = event->Save.CascadeEventCurrentStep - shownStep;
    button->Sounds.Play("CascadeEventProgressFilling");
    while (event && shownStep < event->Save.CascadeEventCurrentStep) { // the event may end during the animation
        const int target = event->Step(shownStep).TargetCount, next = shownStep + 1;
        co_await button->Bar().FillTo(target, target);
        if (!event) break;
        if (fullSteps == 1) {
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
    if (event && fullSteps > 1) co_await HandOver({});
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
        co_await PlayInWindow([pack, prizeObject = Engine::Ref(&prize)](CascadeLevelCompleteWindow& window) {
            return prizeObject ? window.PlayAppearReward(pack, *prizeObject) : Engine::Tween();
        });
        if (!event) co_return;
    }
    ShowStep(next, 0);
    if (!event->HasStep(next)) co_return;
    button->Prize().Land();
    constexpr float pause = 0.3f; // seconds of rest before the bar goes on
    co_await Engine::Seconds(pause);
    button->Sounds.Play("ui_meta_cascade_hit_second");
}

/// Plays an animation in the CascadeLevelCompleteWindow. Runs in a routine of its own, so that the window is closed
/// even if the event ends and its button disappears.
Engine::Ask<> CascadeProgress::PlayInWindow(Appearance appearance) {
    return Engine::Ask<>([this, appearance = std::move(appearance)](auto done) {
        windowRoutine.Start([this, appearance, done]() -> Engine::Routine {
            co_await ShowInWindow(appearance);
            done();
        });
    });
}

Engine::Routine CascadeProgress::ShowInWindow(Appearance appearance) {
    const auto frame = co_await Engine::Ask<BaseFrame*>([this](auto onShown) {
        game.ui.Popups->Show("CascadeLevelCompleteWindow", ShowingQueueType::EndOfQueue, onShown);
    });
    const Engine::Ref window(frame ? dynamic_cast<CascadeLevelCompleteWindow*>(*frame) : nullptr);
    if (!window) co_return;
    co_await appearance(*window);
    if (window) game.ui.HideActiveFrame(*window);
}

/// Collects all rewards that were won and not paid yet. A single chest is opened by the player.
static PaidRewards CollectUnpaidRewards(const CascadeEventLogic& event) {
    PaidRewards unpaid{.titleTerm = event.Config.EventName, .isPaidLater = true};
    const auto steps = event.StepsToPay();
    for (const int step : steps) {
        const auto& [view, rewards] = event.Step(step).PackRewardInfo;
        if (steps.size() == 1 && rewards.size() != 1) unpaid.chest = view; // a single reward needs no chest
        AddAlike(unpaid.rewards, rewards);
        if (view.empty() || rewards.size() != 1) continue;
        unpaid.pictures.resize(unpaid.rewards.size());
        const auto merged =
            std::ranges::find_if(unpaid.rewards, [&](auto& other) { return other.IsAlike(rewards.front()); });
        unpaid.pictures[static_cast<std::size_t>(merged - unpaid.rewards.begin())] = view;
    }
    return unpaid;
}

/// Shows the rewards, and pays them when the player takes them. `from` is the place of a single step's reward; without
/// it, the rewards of several steps are shown together. With a chest, the animation may go on before all rewards have
/// landed.
Engine::Routine CascadeProgress::HandOver(std::optional<Base::Vector3> from) {
    PaidRewards rewards = CollectUnpaidRewards(*event);
    rewards.from = from;
    rewards.window = from ? "CascadeRewardWindow" : "CascadeMultipleRewardWindow";
    co_await Engine::Ask<>([this, &rewards](auto done) {
        rewards.onTaken =
            lifetime.Guard([this, done, isSingleStep = bool(rewards.from), isChest = !rewards.chest.empty()] {
                constexpr float chestDelay = 1; // seconds
                payOpenSteps();
                if (!isSingleStep || !event || !button || !event->HasStep(shownStep + 1)) return;
                button->Bar().Show(0, event->Step(shownStep + 1).TargetCount);
                if (isChest) Engine::CallAfter(chestDelay, *button.Get(), done);
            });
        RewardsWindow::Open(game, rewards, done);
    });
}

} // namespace Dodi
