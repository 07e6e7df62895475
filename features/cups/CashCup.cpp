#include "features/cups/CashCup.h"

#include "app/analytics/Analytics.h"
#include "app/economy/MultiplierManager.h"
#include "app/network/InternetManager.h"
#include "base/Random.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/text/Languages.h"
#include "features/common/EventWidget.h"
#include "meta/MainManager.h"
#include "meta/match3/Match3Progress.h"
#include "sdk/device/Culture.h"

#include <algorithm>
#include <limits>
#include <utility>

namespace Dodi {

using Base::TimeSpan;
using Engine::App;

static constexpr CupKind CashCupKind{
    .name = "CashCup",
    .startWindow = "CashCupStartWindow",
    .leaderboardWindow = "CashCupLeaderboardsWindow",
    .startRewardWindow = "CashCupStartRewardWindow",
    .rewardWindow = "CashCupRewardWindow",
    .texts = "cashcup",
    .completed = "cashcup.completed",
    .missingTable = "data is NULL!!!",
    .notifications = "cashcup.pushnotification.",
    .startReason = "cash_cup_started",
    .completeReason = "cash_cup_completed",
    .states = {CupState::Rest, CupState::InProgress, CupState::Completed, CupState::PreStarted},
    .isExclusive = true,
    .endsAnywhere = true,
    .playsOn = true,
    .resultsBeginAtPlayer = true,
    .keepsOldPlace = false,
    .givesOffline = true,
    .resultOffline = CupKind::OfflineResult::Refused,
    .closesOffline = true,
};

void CashCupFeatureConfig::Describe(Base::Fields& f) {
    CupConfig::Describe(f);
    f.Remote("StartEventConfigs", Times)
        .Remote("StartEventRewards", StartReward)
        .Remote("CompleteEventRewards", RewardsByPlace, {.atLeast = 1});
    REMOTE_FIELDS(f, MatchExtra3StepOrder, LeftMinutesToHardModeMin, LeftMinutesToHardModeMax);
}

void CashCupSave::Describe(Base::Fields& f) {
    f("EndTime", EndTime)("StateType", StateType)("EventId", EventId)("StartWindowShown", StartWindowShown);
    f("StartRewardsClaimed", StartRewardsClaimed)("StartRewardsPresented", StartRewardsPresented);
    f("LeftTimeForHardMode", LeftTimeForHardMode)("LastPresentedPlayerRating", LastPresentedPlayerRating);
    f("LeaderboardId", LeaderboardId);
}

CashCupFeatureController::CashCupFeatureController(MainManager& game, LeaderboardsManager& leaderboards,
                                                   const CashCupFeatureConfig& config)
    : CupFeature("CashCupFeatureController", game, leaderboards, config, CashCupKind) {
    button.UnlockTrigger = &config.UnlockTriggerData;
}

void CashCupFeatureController::PickHardModeTime() {
    const int minutes = App().random.Integer(config.LeftMinutesToHardModeMin, config.LeftMinutesToHardModeMax);
    save.LeftTimeForHardMode = TimeSpan::FromMinutes(minutes);
}

void CashCupFeatureController::ResumeCup() {
    if (State() != CupState::InProgress) return;
    if (save.LeftTimeForHardMode <= TimeSpan()) PickHardModeTime();
    save.StartRewardsPresented = true; // too late to present the start reward
    MarkForSaving();
}

bool CashCupFeatureController::StartCup() {
    if (!IsWithinWindow()) {
        Rest();
        return false;
    }
    SetEndTime();
    PickHardModeTime();
    if (!std::exchange(save.StartRewardsClaimed, true)) GrantStartReward();
    StartEvent(0);
    save.LastPresentedPlayerRating = Leaderboard() ? Leaderboard()->GetPlayer() : LeaderboardPlayerResultInfo();
    MarkForSaving();
    SendAnalytics("score", {{"speadlvl", game.progress.GetAverageLevelsPerDay()}});
    return true;
}

void CashCupFeatureController::LevelPlayed(bool isWin, int points) {
    hasWonLevel = isWin;
    screens->SetNewPoints(0);
    if (State() == CupState::Completed) return;
    if (State() != CupState::InProgress) {
        if (!isWin || !StartCup()) return;
    }
    if (isWin) {
        placeBeforeLevel = PlayerPlace();
        AddPoints(points);
        CorrectPlaces(false);
        SendAnalytics(
            "score",
            {{"score", points}, {"position", PlayerPlace()}, {"factor_active", game.multiplier.MultiplierFactor()}});
    }
    LetOthersPlay(isWin, points);
}

int CashCupFeatureController::Difficulty() const {
    constexpr int hard = 100;
    return TimeLeft() <= save.LeftTimeForHardMode ? hard : CupController::Difficulty();
}

/// Takes the first place away from the player in the last minutes, and whenever `isForced` is set: the second one gets
/// a few more points.
void CashCupFeatureController::CorrectPlaces(bool isForced) {
    auto* table = Leaderboard();
    const bool isEnd = isForced || State() == CupState::Completed || TimeLeft() <= save.LeftTimeForHardMode;
    if (!table || !isEnd) return;
    table->Sort();
    const auto& players = table->LivePlayers(); // the real standings, also without a network
    if (players.size() < 2 || players.front().userId != LocalLeaderboard::PlayerId()) return;
    const std::string secondId = players[1].userId;
    table->SetScore(secondId, players[0].score + App().random.Integer(2, 5));
}

// --- what the player sees

/// Invites the player again if they have not joined the last cup. Until they join, EndTime is the end of the cup that
/// was open when they last came home.
void CashCupFeatureController::EnterMeta(GameState from) {
    if (IsOffered() && save.EndTime != CurrentWindow().End()) save.StartWindowShown = false;
    CupController::EnterMeta(from);
}

void CashCupFeatureController::MarkInvited() {
    save.StartWindowShown = true;
    MarkForSaving();
    SendAnalytics("start", {});
}

void CashCupFeatureController::BeforeStartReward() {
    save.StartRewardsPresented = true;
    MarkForSaving();
}

std::string CashCupFeatureController::FirstPrizeText() const {
    constexpr std::string_view placeholder = "{[AMOUNT]}";
    const auto& rewards = config.RewardsByPlace.front().RewardInfos;
    if (rewards.empty()) return "";
    std::string text = Engine::Translate("cashcup.tooltip.first-place");
    if (const auto position = text.find(placeholder); position != text.npos)
        text.replace(position, placeholder.size(),
                     NumbersExtensions::ToStringSeparateThousands(rewards.front().Amount));
    return text;
}

int CashCupFeatureController::UnseenCoins() const {
    const auto& rewards = config.StartReward.RewardInfos;
    return IsStartRewardDue() && !rewards.empty() && rewards.front().IsHardCurrency() ? rewards.front().Amount : 0;
}

void CashCupFeatureController::OnRest() {
    save.StartWindowShown = save.StartRewardsClaimed = save.StartRewardsPresented = false;
}

/// Opponents may have passed the player since the standings were last shown. From the old place, the player would not
/// climb then, and stand above opponents with more points until the new points arrive.
int CashCupFeatureController::TakePreviousPlace() {
    const int previous = std::max(save.LastPresentedPlayerRating.position, std::exchange(placeBeforeLevel, 0));
    if (const auto* table = Leaderboard()) save.LastPresentedPlayerRating = table->GetPlayer();
    MarkForSaving();
    return previous;
}

/// Never the first place, even if there are no opponents.
int CashCupFeatureController::FinalPlace() const {
    if (PlayerPlace() != 1) return PlayerPlace();
    Engine::Log::Error("[CashCup] Player try get 1st place rewards");
    return 2;
}

bool CashCupFeatureController::HasExtraStep() const {
    return hasWonLevel && State() == CupState::InProgress && save.StartRewardsPresented &&
           game.internet.IsInternetAvailable();
}

int CashCupFeatureController::GetPriority(AfterLevel) const {
    return HasExtraStep() ? config.MatchExtra3StepOrder : std::numeric_limits<int>::min();
}

/// Shows the leaderboard after a won level. Checks the conditions again, because the cup may have ended while earlier
/// steps waited for the player.
void CashCupFeatureController::CheckExtraStep(Engine::Completion<> next) {
    if (!HasExtraStep()) return next();
    hasWonLevel = false;
    ShowLeaderboardWindow(next, screens->NewPoints()); // the points also fly to the button, at home
}

void CashCupFeatureController::PlayEndLevelAnimation(Engine::Completion<> done) {
    if (State() == CupState::InProgress)
        CupController::PlayEndLevelAnimation(std::move(done));
    else
        button.PlayUnlockAnimation(std::move(done));
}

std::shared_ptr<Engine::Sprite> CashCupFeatureController::CollectionItemIcon() const {
    if (State() != CupState::InProgress) return nullptr;
    const auto original = App().content.Load<EventWidget>(config.Button.MetaWidgetConfig.Prefab);
    return original ? original->CupSprite() : nullptr;
}

void CashCupFeatureController::SendAnalytics(const char* event,
                                             std::initializer_list<Engine::Json::Member> values) const {
    const std::string_view name = event;
    const bool isScore = name == "score";
    Engine::Json json = game.analytics.CommonValues({.quest = !isScore});
    json.Append("cashcup_id", save.EventId);
    if (name != "finish") json.Append("cashcup_timetoend", TimeLeft().ToText());
    for (auto& [key, value] : values) json.Append(key == "factor_active" ? key : "cashcup_" + key, value);
    // The server knows this event by a name with a Cyrillic letter.
    game.analytics.SendEvent(isScore ? "event_cash\u0441up_score" : std::string("event_cashcup_") + event, json);
}

} // namespace Dodi
