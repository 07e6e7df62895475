#include "features/rateus/RateUs.h"

#include "engine/window/Links.h"
#include "meta/screens/NoticeWindow.h"
#include "ui/rewards/RewardsWindow.h"
#include "ui/windows/MessageWindow.h"

#include <algorithm>
#include <cstdlib>

namespace Dodi {

using enum RateUsEventState;

void RateUsConfig::Describe(Base::Fields& f) {
    ControllerConfig::Describe(f);
    f.Remote("ShowPriority", ShowPriority);
    f.Remote("StartEventTriggerDatas", StartEventTriggerDatas);
    f.Remote("CompleteEventRewardInfo", CompleteEventRewardInfo);
    f("StoreLink", StoreLink);
}

bool RateUsController::IsAtTriggerLevel() const {
    return std::ranges::any_of(config.StartEventTriggerDatas, [this](auto& trigger) {
        return trigger.TriggerData.Match3LevelIndex == game.progress.GetMainBranchLevelNumber();
    });
}

bool RateUsController::IsNeedToBeActive() const {
    if (!IsEnabled() || save.StateType == Completed) return false;
    if (save.StateType == InProgress) return true;
    return save.LevelOnWindowShow != game.progress.GetMainBranchLevelNumber() && IsAtTriggerLevel();
}

/// As the nearest of the levels says.
bool RateUsController::IsNeedReward() const {
    const auto distance = [this](const RateUsConfig::RateUsTriggerData& trigger) {
        return std::abs(trigger.TriggerData.Match3LevelIndex - game.progress.GetMainBranchLevelNumber());
    };
    const auto nearest = std::ranges::min_element(config.StartEventTriggerDatas, {}, distance);
    return nearest != config.StartEventTriggerDatas.end() && nearest->WithReward;
}

void RateUsController::SetState(RateUsEventState state) const {
    save.StateType = state;
    MarkForSaving();
}

void RateUsController::CompleteMatch3(bool, int) {
    if (save.StateType != Completed) SetState(InProgress);
}

void RateUsController::Show(GameState, Engine::Completion<Shown> done) {
    if (save.StateType != InProgress) return done(Shown::Nothing);
    save.LevelOnWindowShow = game.progress.GetMainBranchLevelNumber();
    SetState(Closed);
    if (!Engine::App().web.IsOnline()) return done(Shown::Nothing);
    Tell("rateus_window_show");
    Ask(std::move(done));
}

void RateUsController::Ask(Engine::Completion<Shown> done) {
    const auto answer = std::make_shared<Engine::Completion<Shown>>(std::move(done));
    NoticeWindow::Open(game.ui, "RateUsMainWindow",
                       {"", IsNeedReward() ? config.CompleteEventRewardInfo.RewardInfos : std::vector<RewardInfo>(),
                        [this, answer](bool wantsToRate) { Answered(wantsToRate, std::move(*answer)); }});
}

void RateUsController::Answered(bool wantsToRate, Engine::Completion<Shown> done) {
    if (wantsToRate && !Engine::App().web.IsOnline()) {
        const auto answer = std::make_shared<Engine::Completion<Shown>>(std::move(done));
        return MessageWindow::Open(MessageType::NoInternetConnection, [this, answer] { Ask(std::move(*answer)); });
    }
    if (!wantsToRate || !Engine::OpenLink(config.StoreLink)) return done(Shown::Something);
    Tell("rateus_open");
    SetState(Completed);
    const auto rewards = IsNeedReward() ? config.CompleteEventRewardInfo.RewardInfos : std::vector<RewardInfo>();
    game.rewards.ApplyRewards(rewards, "rate_us_completed", false);
    game.storage.Flush();
    const auto answer = std::make_shared<Engine::Completion<Shown>>(std::move(done));
    RewardsWindow::Open(game, {"rateus.thanks", rewards}, [this, answer] {
        if (IsNeedReward()) Tell("rateus_reward");
        (*answer)(Shown::Something);
    });
}

} // namespace Dodi
