/*
 * Asks the player to rate the game at configured levels, and pays a reward once the store page has
 * opened. The saved state carries the question: CompleteMatch3() sets InProgress, Show() then asks
 * or gives up, and Rate() ends in Completed, while a refusal ends in Closed. A closed question can
 * return at another listed level, whereas a completed one stays closed unless a developer command
 * intervenes. Forced runs use the same windows but leave the saved state and level alone from then
 * on.
 */
#include "features/rateus/RateUs.h"

#include "app/configs/StorePages.h"
#include "app/economy/RewardEnroller.h"
#include "app/network/InternetManager.h"
#include "app/storage/StorageManager.h"
#include "features/rateus/RateUsWindow.h"
#include "meta/match3/Match3Progress.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardsWindow.h"

#include <algorithm>
#include <cstdlib>

namespace Dodi {

using enum RateUsEventState;

void RateUsConfig::Describe(Base::Fields& f) {
    ControllerConfig::Describe(f);
    REMOTE_FIELDS(f, ApplyRewardPriority, ShowPriority, EndLevelAnimationOrder, IsInUnlockableSequence,
                  StartEventTriggerDatas, CompleteEventRewardInfo, SpriteAtlas);
}

/// Drops a question that the last session did not get to ask, unless the player is at one of the levels again.
RateUsController::RateUsController(MainManager& game, const RateUsConfig& config)
    : GameFeature("RateUsController", game, config) {
    if (save.StateType == InProgress && !IsAtTriggerLevel()) SetState(Closed);
}

bool RateUsController::IsAtTriggerLevel() const {
    return std::ranges::any_of(config.StartEventTriggerDatas, [this](auto& trigger) {
        return trigger.TriggerData.Match3LevelIndex == game.progress.GetMainBranchLevelNumber();
    });
}

// The order of the checks matters: a pending question stays active even when the level number has
// moved past the listed level. With levels 20 and 40 listed and the window last shown at 20, a
// closed question is inactive at 20 and 21 and active again at 40.
bool RateUsController::IsNeedToBeActive() const {
    if (CheatActivated()) return true;
    if (!IsEnabled() || save.StateType == Completed) return false;
    if (save.StateType == InProgress) return true;
    return save.LevelOnWindowShow != game.progress.GetMainBranchLevelNumber() && IsAtTriggerLevel();
}

/// Returns the setting for the nearest of the levels.
bool RateUsController::IsNeedReward() const {
    const auto distance = [this](const RateUsConfig::RateUsTriggerData& trigger) {
        // Subtracts in 64 bits, so that an extreme level in the config can't overflow.
        return std::abs(std::int64_t{trigger.TriggerData.Match3LevelIndex} - game.progress.GetMainBranchLevelNumber());
    };
    // With levels 20 and 50 listed, a player at 21 gets the setting of 20 (distance 1 against 29).
    // At 35 both are 15 away, and the one listed first wins. An empty list means no reward.
    const auto nearest = std::ranges::min_element(config.StartEventTriggerDatas, {}, distance);
    return nearest != config.StartEventTriggerDatas.end() && nearest->WithReward;
}

void RateUsController::SetState(RateUsEventState state) const {
    save.StateType = state;
    MarkForSaving();
}

/// Lets the player be asked at home. Only called while the feature is active, which it is at certain levels.
void RateUsController::CompleteMatch3(bool, int) {
    // A forced activation can bring a player here who has already rated; Completed must survive
    // that.
    if (save.StateType != Completed) SetState(InProgress);
}

void RateUsController::Show(GameState, Engine::Completion<Shown> done) {
    if (save.StateType != InProgress) return done(Shown::Nothing);
    if (game.internet.IsInternetAvailable()) return StartAsking(std::move(done));
    // Offline, the question is dropped without touching LevelOnWindowShow, so the same level can
    // raise it again.
    SetState(Closed);
    done(Shown::Nothing);
}

void RateUsController::Cheat_ForceStart() {
    GameFeature::ForceStart();
    // Must be set before asking starts, because OnAsked(), Rate() and the end of the routine read
    // it to spare the save.
    isForceStarted = true;
    StartAsking({});
}

std::vector<DeveloperCommand> RateUsController::DeveloperCommands() {
    return {{"Reset", [this] { Cheat_ResetState(); }},
            {Cheat_GetFakeReview() ? "Use the real store" : "Simulate the store",
             [this] { Cheat_SetFakeReview(!Cheat_GetFakeReview()); }}};
}

void RateUsController::Cheat_ResetState() { SetState(Closed); }

/// Asks the player. If they close the game without an answer, they are asked again.
void RateUsController::StartAsking(Engine::Completion<Shown> done) {
    asking.Start([this, done]() -> Engine::Routine {
        // A window that ends without an answer counts as a refusal.
        if ((co_await ShowWindow()).value_or(false)) co_await Rate();
        // Still InProgress here means that the player refused or the store page did not open;
        // Rate() has otherwise set Completed.
        if (save.StateType == InProgress && !isForceStarted) SetState(Closed);
        isForceStarted = false;
        done(Shown::Something);
    });
}

Engine::Ask<bool> RateUsController::ShowWindow() {
    return Engine::Ask<bool>([this](auto respond) {
        // Called again if the window was covered.
        const auto fill = [this, respond, isFirstTime = true](RateUsWindow* window) mutable {
            if (!window) return;
            // Counts the question once, however often the window is filled again.
            if (std::exchange(isFirstTime, false)) OnAsked();
            const auto& rewards = config.CompleteEventRewardInfo.RewardInfos;
            window->SetRewardState(IsNeedReward());
            window->SetCoinValue(rewards.empty() ? 0 : rewards.front().Amount);
            window->OnConfirmClick = [this, window, respond] {
                // Gives no answer, so the window stays open and the player can try again once
                // online.
                if (!game.internet.IsInternetAvailable()) return window->ShowNoInternetText();
                // Answers before hiding the window, so that the refusal from the callback below
                // can't come first.
                respond(true);
                game.ui.HideActiveFrame(*window);
            };
        };
        game.ui.Windows->Show<RateUsWindow>("RateUsMainWindow", ShowingQueueType::EndOfQueue, fill,
                                            [respond] { respond(false); });
    });
}

void RateUsController::OnAsked() const {
    ReportEvent("rateus_window_show");
    if (isForceStarted) return;
    // Stored when the window appears, not when it is answered, so one level doesn't ask twice
    // after a refusal.
    save.LevelOnWindowShow = game.progress.GetMainBranchLevelNumber();
    MarkForSaving();
}

Engine::Routine RateUsController::Rate() {
    if (!isFakeReviewPrize && !ShowStorePage()) co_return;
    if (!isFakeReviewPrize) ReportEvent("rateus_open");
    // Precedes the rewards, so that a game closed during their window doesn't ask and pay again.
    if (!isForceStarted) SetState(Completed);
    const auto rewards = IsNeedReward() ? config.CompleteEventRewardInfo.RewardInfos : std::vector<RewardInfo>();
    // Pays before the window opens, so the payment doesn't depend on how the player leaves it.
    game.rewards.ApplyRewards(rewards, "rate_us_completed", false);
    co_await RewardsWindow::Taken(game,
                                  {.titleTerm = "rateus.thanks", .rewards = rewards, .window = "RateUsRewardWindow"});
    if (IsNeedReward()) ReportEvent("rateus_reward");
}

} // namespace Dodi
