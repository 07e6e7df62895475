#include "features/weeklyrating/WeeklyRatingFeatureController.h"

#include "app/analytics/Analytics.h"
#include "app/economy/RewardEnroller.h"
#include "app/features/FeaturesManager.h"
#include "app/notifications/PushNotifications.h"
#include "app/storage/StorageManager.h"
#include "base/Find.h"
#include "base/Guid.h"
#include "base/Random.h"
#include "engine/app/Application.h"
#include "features/friends/FacebookAvatarsLibrary.h"
#include "features/leaderboards/LeaderboardsManager.h"
#include "features/profile/ChooseAvatarController.h"
#include "features/weeklyrating/WeeklyRatingScreens.h"
#include "meta/account/ZephOnlineManager.h"
#include "meta/match3/Match3Progress.h"
#include "sdk/signin/SocialNetwork.h"
#include "ui/states/GameState.h"

#include <algorithm>
#include <limits>

namespace Dodi {

using Base::DateTime;
using Base::Format;
using Base::TimeSpan;
using Engine::App;
using ZephOnline::SocialTournamentsLeaderboard;
using ZephOnline::SocialTournamentsLeaderboardsHistory;
using ZephOnline::TypeOfAvatar;

constexpr int ScorePerWin = 1;

WeeklyRatingFeatureController::WeeklyRatingFeatureController(MainManager& game, LeaderboardsManager& leaderboards,
                                                             const WeeklyRatingEventConfig& config)
    : GameFeature("WeeklyRatingFeatureController", game, config), leaderboards(leaderboards),
      screens(std::make_unique<WeeklyRatingScreens>(game, *this, config, save)) {}

WeeklyRatingFeatureController::~WeeklyRatingFeatureController() = default;

bool WeeklyRatingFeatureController::IsNeedToBeActive() const {
    return game.online.HasServer() && GameFeature::IsNeedToBeActive();
}

/// The player's first week is the one after the feature was unlocked.
void WeeklyRatingFeatureController::Begin() {
    if (save.AvailableSinceDate == DateTime()) {
        save.AvailableSinceDate = config.GetStartDate(game.now()) + TimeSpan::FromDays(7);
        MarkForSaving();
    }
    RefreshActiveEvent();
    if (save.ActiveEvent && save.ActiveEvent->Lobby.IsInitialized()) TryFetchRemote();
    // The player may have changed the profile picture.
    FacebookAvatarsLibrary::Instance().RequestAvatar(game.online.Authorization().FacebookAvatar(), true);
}

// --- the current week

std::string WeeklyRatingFeatureController::LocalPlayerId() const { return game.online.Authorization().UserID(); }

bool WeeklyRatingFeatureController::IsLoggedIn() const {
    return game.online.Authorization().Account().AuthorizedBy == AuthorizedBy::Facebook;
}

auto WeeklyRatingFeatureController::ActiveEventStatus() const -> EventStatus {
    if (!save.ActiveEvent) return EventStatus::Inactive;
    return IsEnded(*save.ActiveEvent) ? EventStatus::Finished : EventStatus::Running;
}

int WeeklyRatingFeatureController::GetActiveEventPlayerIndex() const {
    return save.ActiveEvent ? save.ActiveEvent->Lobby.FindPlayerIndex(LocalPlayerId()) : -1;
}

/// Returns the player's score in the active week; 0 if the player is not in the group.
int WeeklyRatingFeatureController::ActiveEventScore() const {
    const int index = GetActiveEventPlayerIndex();
    return index < 0 ? 0 : save.ActiveEvent->Lobby.Players[static_cast<std::size_t>(index)].Score;
}

bool WeeklyRatingFeatureController::HasReward() const {
    const int index = GetActiveEventPlayerIndex();
    return index >= 0 && index < std::ssize(config.rewards);
}

/// Starts and ends weeks. A new one becomes active when the player has claimed the result of the last one.
void WeeklyRatingFeatureController::RefreshActiveEvent() {
    if (isClaiming) return;
    bool needsServer = false;
    const bool isFree = !save.ActiveEvent || IsEnded(*save.ActiveEvent);
    if (isFree && !save.NextEvent && game.now() >= save.AvailableSinceDate) {
        const DateTime start = config.GetStartDate(game.now());
        save.NextEvent = WeeklyRatingEvent{Base::NewGuid(), start, start + TimeSpan::FromDays(7)};
        needsServer = true;
        MarkForSaving();
    }
    if (save.ActiveEvent && isFree && !std::exchange(save.ActiveEvent->FinishedEventSent, true)) {
        SendAnalytics("event_fb_tournament_finish", {{"fb_tournament_finalscore", ActiveEventScore()},
                                                     {"fb_tournament_result", GetActiveEventPlayerIndex() + 1}});
        MarkForSaving();
    }
    if (!save.ActiveEvent && save.NextEvent) {
        save.ActiveEvent = std::exchange(save.NextEvent, {});
        SendAnalytics("event_fb_tournament_start");
        if (save.ActiveEvent->Lobby.IsInitialized())
            AssignLobby(save.ActiveEvent->Lobby);
        else
            needsServer = true;
        screens->Fill();
        MarkForSaving();
    }
    // The server may have moved the end of a week, so that a week can end twice.
    if (const EventStatus status = ActiveEventStatus(); std::exchange(shownStatus, status) != status) screens->Fill();
    if (needsServer) TryFetchRemote();
}

void WeeklyRatingFeatureController::Update() {
    if (!updates.TakeTurn(game.now())) return;
    RefreshActiveEvent();
    if (const bool isLoggedIn = IsLoggedIn(); std::exchange(wasLoggedIn, isLoggedIn) != isLoggedIn) {
        screens->Fill();
        TryFetchRemote();
    }
    if (const double now = App().clock.Now(); isHome && now > nextFetch) {
        nextFetch = now + config.autoupdateInterval;
        TryFetchRemote();
    }
    screens->Update();
}

// --- points

/// Levels before the player's first week don't count.
void WeeklyRatingFeatureController::CompleteMatch3(bool isWin, int) {
    if (!save.ActiveEvent) return;
    if (!save.ActiveEvent->Lobby.IsInitialized()) TryFetchRemote();
    if (isWin) AddScore();
}

void WeeklyRatingFeatureController::AddScore() {
    RefreshActiveEvent();
    game.online.SocialTournaments().OnScore(game.progress.CurrentMatch3LevelIndex(), game.now(), [this](bool isKnown) {
        if (isKnown) TryFetchRemote();
    });
    const int index = GetActiveEventPlayerIndex();
    if (ActiveEventStatus() != EventStatus::Running || index < 0) return;
    WeeklyRatingEventLobby lobby = save.ActiveEvent->Lobby;
    lobby.Players[static_cast<std::size_t>(index)].Score += ScorePerWin;
    AssignLobby(std::move(lobby));
    MarkForSaving();
}

std::vector<DeveloperCommand> WeeklyRatingFeatureController::DeveloperCommands() {
    return {{"Add a won level", [this] { Cheat_AddScore(); }},
            {"Start in this week", [this] { Cheat_MakeAvailableSinceCurrentWeek(); }},
            {"Restart the week", [this] { Cheat_ResetActiveEvent(); }},
            {"End the week", [this] { Cheat_SkipActiveEvent(); }},
            {"Opponents score", [this] { Cheat_SimulateOpponentsProgress(); }}};
}

void WeeklyRatingFeatureController::Cheat_AddScore() {
    AddScore();
    MarkForSaving();
    game.storage.Flush();
}

void WeeklyRatingFeatureController::Cheat_MakeAvailableSinceCurrentWeek() {
    save.AvailableSinceDate = config.GetStartDate(game.now());
    MarkForSaving();
    game.storage.Flush();
}

void WeeklyRatingFeatureController::Cheat_ResetActiveEvent() {
    save.ActiveEvent.reset();
    RefreshActiveEvent();
    MarkForSaving();
    game.storage.Flush();
}

void WeeklyRatingFeatureController::Cheat_SkipActiveEvent() {
    if (!save.ActiveEvent) return;
    save.ActiveEvent->EndTimeUtc = game.now();
    MarkForSaving();
    game.storage.Flush();
}

void WeeklyRatingFeatureController::Cheat_SimulateOpponentsProgress() {
    if (!save.ActiveEvent || !save.ActiveEvent->Lobby.IsInitialized()) return;
    WeeklyRatingEventLobby lobby = save.ActiveEvent->Lobby;
    for (auto& player : lobby.Players)
        if (player.UserId != LocalPlayerId()) player.Score += App().random.Integer(0, 3);
    AssignLobby(std::move(lobby));
}

void WeeklyRatingFeatureController::AssignLobby(WeeklyRatingEventLobby lobby) {
    const int previous = GetActiveEventPlayerIndex();
    lobby.Sort(LocalPlayerId(), static_cast<int>(config.rewards.size()));
    save.ActiveEvent->Lobby = std::move(lobby);
    screens->PlayersChanged(previous);
}

// --- the server

/// Returns the avatar of a player who hasn't chosen one. It fits the name, if that is made up, too.
std::string WeeklyRatingFeatureController::MakeUpAvatar(const std::string& playerId, bool isNameMadeUp) const {
    constexpr int Count = 9; // only the first avatars of the game
    const int first = Base::Random(playerId).Integer(0, Count);
    std::string avatar = Format("avatar_{0}", first);
    for (int i = 1; isNameMadeUp && i < Count && !leaderboards.Bots().CanLookLike(playerId, avatar); ++i)
        avatar = Format("avatar_{0}", (first + i) % Count);
    return avatar;
}

/// Converts the players of a group. Those without a name get the one from the social network, or else a made-up one,
/// and those without an avatar get one of the game's. Both are always the same for the same player.
WeeklyRatingEventLobby WeeklyRatingFeatureController::Convert(const SocialTournamentsLeaderboard& leaderboard) const {
    WeeklyRatingEventLobby lobby{{}, leaderboard.startTime, leaderboard.endTime, leaderboard.timeLeft};
    FacebookAvatarsLibrary::Instance().RequestAvatars(leaderboard.scoredUsers);
    for (auto& user : leaderboard.scoredUsers) {
        const auto friendProfile = Base::FindBy(Modules::General::SocialNetwork::Instance().friends, user.socialId,
                                                &Modules::General::SocialProfile::id);
        std::string name = user.playerName.empty() && friendProfile ? friendProfile->name : user.playerName;
        const bool isNameless = name.empty() || name == EnterNameWindow::Player || Base::Lower(name).starts_with("bot");
        const bool isPlayer = user.socialId == LocalPlayerId();
        if (isPlayer && name.empty()) name = EnterNameWindow::Player;
        const bool isMadeUp = !isPlayer && isNameless && !user.socialId.empty();
        if (!isPlayer && isNameless)
            name = isMadeUp ? leaderboards.Bots().GetOrCreateBot(user.socialId).Name() : EnterNameWindow::Player;
        const bool hasAvatar = user.avatarType != TypeOfAvatar::None && !user.avatar.empty();
        lobby.Players.push_back(
            {user.socialId, name, user.scores, hasAvatar ? user.avatar : MakeUpAvatar(user.socialId, isMadeUp)});
    }
    return lobby;
}

/// Takes over the players and the times of an event from the server.
void WeeklyRatingFeatureController::LobbyArrived(std::optional<WeeklyRatingEvent>& event,
                                                 const SocialTournamentsLeaderboard& leaderboard) {
    if (!event) return;
    const TimeSpan timeLeft(std::clamp<std::int64_t>(leaderboard.timeLeft, -TimeSpan::FromDays(99).Ticks(),
                                                     TimeSpan::FromDays(99).Ticks()));
    event->StartTimeUtc = DateTime(std::clamp<std::int64_t>(leaderboard.startTime, 0, DateTime::Latest.Ticks()));
    event->EndTimeUtc = game.now() + timeLeft;
    if (&event == &save.ActiveEvent) {
        AssignLobby(Convert(leaderboard));
    } else {
        event->Lobby = Convert(leaderboard);
        event->Lobby.Sort(LocalPlayerId(), static_cast<int>(config.rewards.size()));
    }
    MarkForSaving();
}

/// Returns the final result of the active week. Returns null if the server has deleted it after the claim, and the
/// history is that of the next week.
const SocialTournamentsLeaderboard*
WeeklyRatingFeatureController::ActiveResult(const SocialTournamentsLeaderboardsHistory& history) const {
    if (history.leaderboards.empty()) return nullptr;
    const auto& result = history.leaderboards.front();
    const auto& active = save.ActiveEvent;
    const bool isOfNextWeek = active && active->ClaimAsked && result.startTime > active->StartTimeUtc.Ticks();
    return isOfNextWeek ? nullptr : &result;
}

void WeeklyRatingFeatureController::TryFetchRemote() {
    if (isFetching || (!save.ActiveEvent && !save.NextEvent)) return;
    isFetching = true;
    // The server's list replaces the local one, so the server must know all won levels first.
    game.online.SocialTournaments().SendStoredScores(game.progress.CurrentMatch3LevelIndex(),
                                                     [this](bool) { FetchHistory(); });
}

void WeeklyRatingFeatureController::FetchHistory() {
    const std::string requestedId = save.ActiveEvent ? save.ActiveEvent->Id : "";
    game.online.SocialTournaments().GetLeaderboardsHistory([this, requestedId](const auto& history) {
        isFetching = history.has_value();
        if (!history) return;
        if (save.ActiveEvent && save.ActiveEvent->Id != requestedId) { // that week was claimed in the meantime
            isFetching = false;
            return TryFetchRemote();
        }
        const auto* result = ActiveResult(*history);
        if (result) LobbyArrived(save.ActiveEvent, *result);
        FetchCurrent(result != nullptr);
    });
}

/// Loads the running group. It belongs to the active event, or to the next one if the active event is over.
void WeeklyRatingFeatureController::FetchCurrent(bool hasHistory) {
    game.online.SocialTournaments().GetLeaderboard([this, hasHistory](const auto& leaderboard) {
        isFetching = false;
        if (!leaderboard) return;
        const bool isFinished = ActiveEventStatus() == EventStatus::Finished;
        const bool isOver = isFinished && save.ActiveEvent->Lobby.IsInitialized();
        if (isOver && GetActiveEventPlayerIndex() < 0) return;
        const bool hasNothing = isOver && (!HasReward() || ActiveEventScore() == 0);
        const bool isNext =
            !save.ActiveEvent || hasNothing || (isFinished && (hasHistory || save.ActiveEvent->ClaimAsked));
        LobbyArrived(isNext ? save.NextEvent : save.ActiveEvent, *leaderboard);
    });
}

/// Sends the claim. The prize is paid when the server has answered.
bool WeeklyRatingFeatureController::TryBeginActiveEventClaim() {
    if (isClaiming || ActiveEventStatus() != EventStatus::Finished) return false;
    if (save.ActiveEvent->EventClaimed) {
        EndClaim(true);
        return true;
    }
    isClaiming = true;
    SendScoresAndClaim();
    return true;
}

void WeeklyRatingFeatureController::SendScoresAndClaim(bool isRetry) {
    // The prize depends on the server's list, so the server must know all won levels first.
    const auto onSent = [this, isRetry](bool isSent) {
        game.online.SocialTournaments().GetLeaderboardsHistory([this, isRetry, isSent](const auto& history) {
            if (!history || !save.ActiveEvent) return FailClaim();
            // The server can be reached, so the scores were lost on the way, or it refuses late ones. A refusal must
            // not block the claim, so they are sent only once more.
            if (!isSent && !isRetry) return SendScoresAndClaim(true);
            ClaimResult(*history);
        });
    };
    game.online.SocialTournaments().SendStoredScores(game.progress.CurrentMatch3LevelIndex(), onSent);
}

void WeeklyRatingFeatureController::ClaimResult(const SocialTournamentsLeaderboardsHistory& history) {
    const auto* result = ActiveResult(history);
    if (!result) {
        // The claim may have succeeded although its answer was lost.
        return EndClaim(ActiveEventScore() < 1 || save.ActiveEvent->ClaimAsked);
    }
    LobbyArrived(save.ActiveEvent, *result);
    save.ActiveEvent->ClaimAsked = true;
    // Must be saved before the claim is sent. A full disk has its own message.
    if (!game.storage.Save()) return void(isClaiming = false);
    game.online.SocialTournaments().OnLeaderboardsHistoryClaimed([this](bool isClaimed) {
        if (!isClaimed || !save.ActiveEvent) return FailClaim();
        save.ActiveEvent->EventClaimed = true;
        EndClaim(true);
    });
}

void WeeklyRatingFeatureController::FailClaim() {
    isClaiming = false;
    screens->ShowFailedClaim();
}

void WeeklyRatingFeatureController::EndClaim(bool isEligible) {
    isClaiming = true; // until the player has seen the prize
    const int index = GetActiveEventPlayerIndex();
    FeatureRewardPackConfig prize;
    if (!std::exchange(save.ActiveEvent->RewardsReceived, true)) {
        if (isEligible && HasReward()) prize = config.Prizes()[static_cast<std::size_t>(index)];
        game.rewards.ApplyRewards(prize.RewardInfos, Format("weekly_rating_1_{0}", save.ActiveEvent->Id), false);
        SendAnalytics("event_fb_tournament_reward", {{"fb_tournament_result", index + 1}});
    }
    save.ActiveEvent.reset();
    MarkForSaving();
    game.storage.Flush(); // the server doesn't repeat the result
    screens->ShowPrize(index + 1, prize, lifetime.Guard([this] {
        isClaiming = false;
        RefreshActiveEvent();
        screens->Fill();
    }));
}

// --- at home

void WeeklyRatingFeatureController::GameStateChanged(GameState, GameState to) {
    if (to != GameState::Design) isHome = false;
}

void WeeklyRatingFeatureController::EnterMeta(GameState) {
    isHome = true;
    nextFetch = App().clock.Now() + config.autoupdateInterval;
    if (!save.ActiveEvent) isClaiming = false; // the player has left before the new week was shown
    screens->OnHomeEntered();
}

/// Comes last in the show chain.
int WeeklyRatingFeatureController::GetPriority() const { return std::numeric_limits<int>::min(); }

void WeeklyRatingFeatureController::Show(GameState, Engine::Completion<Shown> done) {
    const bool isKnown = save.ActiveEvent && save.ActiveEvent->Lobby.IsInitialized();
    if (save.TutorialShown || !isKnown || !screens->ShowTutorial()) return done(Shown::Nothing);
    save.TutorialShown = true;
    MarkForSaving();
    done(Shown::EndsTheChain);
}

// --- below the window of a victory

int WeeklyRatingFeatureController::BottomContentPriority(LevelWindow window) const {
    const bool isRunning = ActiveEventStatus() == EventStatus::Running && save.ActiveEvent->Lobby.IsInitialized();
    return window == LevelWindow::Victory && isRunning ? config.bottomContentConfig.PriorityRatingVictory : -1;
}

void WeeklyRatingFeatureController::SetupBottomContent(LevelWindow, Engine::SceneObject& container) {
    screens->ShowPanel(container);
}

// --- reminders

void WeeklyRatingFeatureController::RegisterPushNotifications() {
    if (ActiveEventStatus() != EventStatus::Running) return;
    const auto& settings = config.notifications;
    const DateTime end = save.ActiveEvent->EndTimeUtc;
    const DateTime reminderTime = end - TimeSpan::FromMinutes(settings.almostEndedNotificationThresholdMinutes);
    if (reminderTime > game.now())
        settings.config.Register(game.notifications, settings.almostEndedNotificationKey, reminderTime, end);
    settings.config.Register(game.notifications, settings.endedNotificationKey, end);
}

void WeeklyRatingFeatureController::SendAnalytics(
    const std::string& event, std::initializer_list<std::pair<const char*, Engine::Json>> values) const {
    Engine::Json json = game.analytics.CommonValues();
    json.Append("fb_tournament_id", save.ActiveEvent ? save.ActiveEvent->Id : "");
    for (auto& [name, value] : values) json.Set(name, value);
    game.analytics.SendEvent(event, json);
}

} // namespace Dodi
