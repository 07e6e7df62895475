#include "features/cups/KingsCup.h"

#include "app/analytics/Analytics.h"
#include "app/economy/MultiplierManager.h"
#include "app/network/InternetManager.h"
#include "meta/MainManager.h"
#include "meta/match3/Match3Progress.h"

namespace Dodi {

static constexpr CupKind KingsCupKind{
    .name = "KingsCup",
    .startWindow = "KingsCupStartWindow",
    .leaderboardWindow = "KingsCupLeaderBoardWindow",
    .startRewardWindow = "KingsCupStartRewardWidnow",
    .rewardWindow = "KingsCupRewardWindow",
    .texts = "kingscup",
    .completed = "kingscup.leaderboardwindow_completed",
    .notifications = "kingscup.pushnotification.",
    .startReason = "kings_cup_started",
    .completeReason = "kings_cup_completed",
    .states = {CupState::Rest, CupState::PreStarted, CupState::InProgress, CupState::Completed},
    .isExclusive = true,
    .keepsTable = true,
    .resultOffline = CupKind::OfflineResult::Shown,
};

void KingsCupEventConfig::Describe(Base::Fields& f) {
    CupConfig::Describe(f);
    f.Remote("StartEventTimeData", Times);
    f.Remote("StartEventRewardInfo", StartReward).Remote("kingsCupItemToShield", ItemToShield);
    f.Remote("CompleteEventRewardInfos", RewardsByPlace, {.atLeast = 1}); // a player may still have a prize to claim
}

KingsCupEventController::KingsCupEventController(MainManager& game, LeaderboardsManager& leaderboards,
                                                 const KingsCupEventConfig& config)
    : CupFeature("KingsCupEventController", game, leaderboards, config, KingsCupKind) {}

/// Only developers can start the cup outside of its time window. It keeps its old end then.
void KingsCupEventController::StartCup(int points) {
    if (IsWithinWindow()) SetEndTime();
    GrantStartReward();
    StartEvent(points);
    reportedScore = 0;
    SendAnalytics("input", {{"speadlvl", game.progress.GetAverageLevelsPerDay()}});
}

void KingsCupEventController::StartInTime(int points) {
    if (CurrentWindow().CanBeStarted(game.now())) return StartCup(points); // maybe in the window of the next cup
    GrantStartReward();
    Rest();
}

/// The game was closed before the player came home.
void KingsCupEventController::ResumeCup() {
    if (State() == CupState::PreStarted) StartInTime(1);
}

/// The first won level lets the player in. If they play another one before they come home, the cup begins at once, and
/// that level counts even if it was lost. Both are shown as one point.
void KingsCupEventController::LevelPlayed(bool isWin, int points) {
    if (State() == CupState::Rest && isWin) {
        reportedScore = 1;
        SetEndTime();
        SetState(CupState::PreStarted);
    } else if (State() == CupState::PreStarted && game.internet.IsInternetAvailable()) {
        StartInTime(points);
        if (State() != CupState::InProgress) return;
        reportedScore = 1;
        screens->SetNewPoints(1);
    } else if (State() == CupState::InProgress) {
        if (isWin) AddPoints(points);
        LetOthersPlay(isWin, points);
    }
    SendAnalytics("score", {{"score", reportedScore},
                            {"position", ReportedPlace()},
                            {"factor_active", game.multiplier.MultiplierFactor()}});
}

void KingsCupEventController::OnStartPossible() {
    if (!std::exchange(isStartAnnounced, true)) SendAnalytics("start", {});
}

void KingsCupEventController::SendAnalytics(const char* event,
                                            std::initializer_list<Engine::Json::Member> values) const {
    const std::string_view name = event;
    Engine::Json json = game.analytics.CommonValues({.quest = name == "start" || name == "finish"});
    for (auto& [key, value] : values) json.Append(key == "factor_active" ? key : "cup_" + key, value);
    json.Append("cup_id", save.EventId);
    game.analytics.SendEvent(std::string("event_cup_") + event, json);
}

} // namespace Dodi
