/*
 * Runs the weekly event and its tournaments: joining, opponents, scores, the end of play, prizes
 * and notifications. PlayTournament() creates a saved tournament and its leaderboard,
 * CompleteMatch3() adds the player's scores, and RefreshSelf() moves everything on with time until
 * ClaimRewards() hands out the prize. The save holds times, entries and rewards, while scores and
 * places live in the leaderboard named by LeaderboardId. A tournament runs until its end time is
 * set, but the player's own entry can end earlier. RefreshSelf() must be called regularly, as
 * nothing here ends by itself.
 */
#include "features/tournaments/TournamentManager.h"

#include "app/analytics/Analytics.h"
#include "app/economy/Currencies.h"
#include "app/economy/MultiplierManager.h"
#include "app/economy/RewardEnroller.h"
#include "app/storage/CommonStorage.h"
#include "app/storage/StorageManager.h"
#include "app/time/CheckedTime.h"
#include "base/Random.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "features/leaderboards/LeaderboardsManager.h"
#include "meta/MainManager.h"
#include "ui/states/GameStateManager.h"

#include <algorithm>
#include <cmath>

namespace Dodi {

using Base::DateTime;
using Base::TimeSpan;
using Engine::App;

TournamentManager::TournamentManager(MainManager& game, LeaderboardsManager& leaderboards,
                                     const TournamentFeatureConfig& config, TournamentsStorage& save)
    : Event(config.Data.WeeklyEventConfigs, save.WeeklyEventSave, config.Data.StartGoldBalance), game(game),
      leaderboards(leaderboards), config(config), save(save), playerId(LocalLeaderboard::PlayerId()) {
    // Any change of state is saved, though only the start and the finish of the week are reported.
    events += Event.StateChanged.Subscribe([this](FeatureEventState state) {
        if (state == FeatureEventState::Active) SendAnalytics("start", {});
        if (state == FeatureEventState::WaitingForDeactivation)
            SendAnalytics("finish", {{"cash_goldbalance", Event.Balance()}});
        MarkForSaving();
    });
    if (TutorialCompleted()) save.LastCompletedTutorialStep = 1;
    for (auto& tournament : save.Tournaments) {
        // Such a tournament stays in the save, but IsRunning() is false for it. It gets no refresh
        // and doesn't keep the week from closing.
        if (!tournament.Completed() && !config.FindTournament(tournament.TournamentModelId))
            Engine::Log::Error(
                Base::Format("Can not find config for saved tournament model {0}", tournament.TournamentModelId));
        // Tournaments of earlier weeks are over, and have no leaderboards any more.
        if (Event.IsInProcess() && tournament.EventId == save.WeeklyEventSave.InstanceID) InitLeaderboard(tournament);
    }
}

void TournamentManager::MarkForSaving() const { game.storage.MarkForSaving<TournamentsStorage>(); }

/// Starts the leaderboard of a tournament. If the tournament is over, the scores don't change any more.
void TournamentManager::InitLeaderboard(const TournamentInfo& tournament) const {
    const auto* model = config.FindTournament(tournament.TournamentModelId);
    const DateTime start(tournament.StartDateTimeTicks);
    // Without a model the timetable has no length: it ends at its start.
    const TimeSpan duration = model ? model->CalibrationDuration() : TimeSpan();
    leaderboards.InitializeLeaderboard(tournament.LeaderboardId, {start, start + duration}, !tournament.Completed());
}

// Null if the leaderboard isn't there, as for tournaments of earlier weeks, so callers check it.
LocalLeaderboard* TournamentManager::Board(const TournamentInfo& tournament) const {
    return leaderboards.GetLeaderboardInstance(tournament.LeaderboardId);
}

// --- joining

bool TournamentManager::IsRunning(const TournamentInfo& tournament) const {
    return !tournament.Completed() && config.FindTournament(tournament.TournamentModelId);
}

// Narrower than IsRunning(): when the player's time is over but opponents still play, the
// tournament is running and no longer being played.
bool TournamentManager::IsPlaying(const TournamentInfo& tournament) const {
    const auto* entry = tournament.FindPlayer(playerId);
    return IsRunning(tournament) && entry && !entry->Completed();
}

// Finds the first one in saved order, though tournaments of different models can be played
// together. The result points into save.Tournaments, so don't keep it across calls that add or
// remove tournaments.
TournamentInfo* TournamentManager::GetCurrentPlayingTournament() const {
    const auto found =
        std::ranges::find_if(save.Tournaments, [this](auto& tournament) { return IsPlaying(tournament); });
    return found == save.Tournaments.end() ? nullptr : &*found;
}

/// Returns true if the player can join. Another tournament of the same kind may still be running, if only its opponents
/// play.
bool TournamentManager::IsTournamentAvailableToStart(const TournamentModel& model) const {
    if (!leaderboards.Knows(model.LeaderboardConfig) || (model.IsTutorial && TutorialCompleted())) return false;
    return std::ranges::none_of(save.Tournaments, [&](auto& tournament) {
        return tournament.TournamentModelId == model.Id && IsPlaying(tournament);
    });
}

std::vector<const TournamentModel*> TournamentManager::AvailableTournaments() const {
    std::vector<const TournamentModel*> available;
    for (auto& model : config.Data.Tournaments)
        if (IsTournamentAvailableToStart(model)) available.push_back(&model);
    // Cheapest first; models with equal fees keep their order from the config.
    std::ranges::stable_sort(available, {}, &TournamentModel::EntryFee);
    return available;
}

void TournamentManager::TutorialStepCompleted(int step) {
    save.LastCompletedTutorialStep = step;
    MarkForSaving();
}

bool TournamentManager::CanPayEntryFee(const TournamentModel& model) const {
    return game.currencies.GetHardCurrency() >= model.EntryFee;
}

// Returns null, with nothing changed, if the week isn't active, the leaderboard is unknown or the
// fee can't be paid. IsTournamentAvailableToStart() isn't asked here, so callers must have done
// it.
TournamentInfo* TournamentManager::PlayTournament(const TournamentModel& model) {
    if (!Event.IsActiveEvent() || !leaderboards.Knows(model.LeaderboardConfig)) return nullptr;
    if (!game.currencies.TrySpendHardCurrency(model.EntryFee, "")) {
        Engine::Log::Error("Not enough money to Tournament start");
        return nullptr;
    }
    // The event keeps a balance of its own beside the player's currency. A fee of 100 and a later
    // prize of 250 raise it by 150 together.
    Event.OnBalanceChanged(static_cast<float>(-model.EntryFee));
    if (model.IsTutorial) TutorialStepCompleted(1); // not before, as the player may leave during the countdown
    const std::int64_t now = game.now().Ticks();
    const int id = save.GetNextTournamentInstanceID();
    TournamentInfo& tournament = save.Tournaments.emplace_back();
    tournament.TournamentInstanceId = id;
    tournament.TournamentModelId = model.Id;
    // The instance id makes the name unique, so two tournaments with the same leaderboard config
    // don't share scores: config "A" and id 7 give "A_7".
    tournament.LeaderboardId = Base::Format("{0}_{1}", model.LeaderboardConfig, tournament.TournamentInstanceId);
    tournament.EventId = save.WeeklyEventSave.InstanceID;
    // The search for late opponents counts its periods from the start of the tournament.
    tournament.StartDateTimeTicks = tournament.LastTryingToAddFakeTime = now;
    tournament.WaitingFastAddingFakes = model.FakesConfig.FakePlayersFastAdding.Random();
    tournament.FastFakeAdditionTimer = model.FakesConfig.FakePlayersFastAddingPeriod.Random();
    tournament.ActivePlayers.push_back({playerId, now});

    // Needs the id and the start time set above, and must come before the opponents, because
    // AddOpponent() does nothing without a leaderboard.
    InitLeaderboard(tournament);
    if (auto* board = Board(tournament)) {
        // The fee is already subtracted from the balance here, and the new tournament already
        // counts in the average of wins.
        board->SetDifficulty(RoundedAverageWins(), model.FindGoldPlace(Event.Balance()));
        // Puts the player on the board with no points, so they have a row before their first win.
        board->SubmitPlayerScore(0);
    }
    for (int count = model.FakesConfig.FakePlayersOnStart.Random(); count > 0; --count) AddOpponent(tournament);
    MarkForSaving();
    SendAnalytics("tournament_start",
                  {{"cash_nametornament", model.NameKey},
                   {"cash_goldbalance", Event.Balance()},
                   {"cash_speadlvl", RoundedAverageWins()},
                   {"cash_expectedresult", model.FindGoldPlace(Event.Balance())},
                   {"cash_bet", model.EntryFee}},
                  &tournament);
    return &tournament;
}

int TournamentManager::RoundedAverageWins() const {
    if (save.Tournaments.empty()) return 0;
    float wins = 0;
    for (auto& tournament : save.Tournaments) wins += static_cast<float>(tournament.match3WinsCount);
    // By default nearbyint() rounds halves to the even number: 2 and 3 wins average 2.5 and give
    // 2, while 3 and 4 give 4. The empty list is handled above, as it would divide by zero.
    return static_cast<int>(std::nearbyint(wins / static_cast<float>(save.Tournaments.size())));
}

// --- opponents

void TournamentManager::AddOpponent(TournamentInfo& tournament, int score, TimeSpan played, bool hasFinished) const {
    auto* board = Board(tournament);
    if (!board) return;
    const std::string id = std::to_string(board->GetNextBotIndex());
    const DateTime now = game.now();
    // The start lies `played` in the past, so an opponent who has played 10 of 30 minutes leaves
    // after 20 more. An end of 0 means still playing.
    tournament.ActivePlayers.push_back({id, (now - played).Ticks(), hasFinished ? now.Ticks() : 0});
    board->SubmitScore(id, score);
    // Only after the score is submitted, as a frozen score is meant to stay as it is.
    if (hasFinished) board->FreezeScore(id, true);
    MarkForSaving();
}

/// Adds the opponents who would have joined while the game was closed. Otherwise the player could win against nobody.
void TournamentManager::AddMissedOpponents(TournamentInfo& tournament, const TournamentModel& model) const {
    const TimeSpan age = game.now() - DateTime(tournament.StartDateTimeTicks);
    if (age < TimeSpan::FromMinutes(5)) return; // until then AddOpponents() adds them one by one
    const TournamentFakesConfig& fakes = model.FakesConfig;
    auto& random = App().random;
    // A reference to the saved counter, so opponents added here are not added again by
    // AddOpponents() or after a restart.
    for (int& waiting = tournament.WaitingFastAddingFakes; waiting > 0; --waiting) {
        if (std::ssize(tournament.ActivePlayers) >= model.PlayerCapacity) return;
        // After the total duration all of them have finished. Before that each one is drawn: with
        // a chance of 0.3, about three of ten have finished.
        const bool hasFinished = age.TotalSeconds() > model.TotalDurationSeconds ||
                                 random.Fraction() < fakes.OnStartPlayerAlreadyCompleteChance;
        if (hasFinished)
            AddOpponent(tournament, random.Pick(fakes.OnStartPlayerCompletedScores), model.CalibrationDuration(), true);
        else
            AddOpponent(tournament, random.Pick(fakes.OnStartPlayerPlayingScores),
                        TimeSpan::FromSeconds(fakes.OnStartPlayerTimerSeconds));
    }
}

// Works in two phases: first the opponents drawn at the start join at short random intervals, then
// others join by chance once per long period. Each quick join ends the call, so at most one
// happens per refresh.
void TournamentManager::AddOpponents(TournamentInfo& tournament, const TournamentModel& model) const {
    const auto isFull = [&] { return std::ssize(tournament.ActivePlayers) >= model.PlayerCapacity; };
    const TournamentFakesConfig& fakes = model.FakesConfig;
    if (isFull()) return;
    if (tournament.WaitingFastAddingFakes > 0) {
        // Counts one frame for each refresh, so that opponents join slowly.
        tournament.FastFakeAdditionWaited += App().clock.Delta();
        if (tournament.FastFakeAdditionWaited < tournament.FastFakeAdditionTimer) return;
        tournament.FastFakeAdditionWaited = 0;
        tournament.FastFakeAdditionTimer = fakes.FakePlayersFastAddingPeriod.Random();
        --tournament.WaitingFastAddingFakes;
        MarkForSaving();
        return AddOpponent(tournament);
    }
    const std::int64_t period = TimeSpan::FromSeconds(fakes.NewFakesAddingPeriodSeconds).Ticks();
    // A damaged save may lack this time.
    if (tournament.LastTryingToAddFakeTime <= 0) tournament.LastTryingToAddFakeTime = game.now().Ticks();
    // Catches up on the periods that have passed: with a period of 60 seconds and 200 seconds
    // gone, it tries three times and leaves 20 seconds for later.
    while (!isFull() && game.now().Ticks() - tournament.LastTryingToAddFakeTime > period) {
        MarkForSaving(); // even if no opponent joins
        // Moves on by one period rather than to now, so the rest of the time isn't lost.
        tournament.LastTryingToAddFakeTime += period;
        // Each failed try makes the next one likelier. With an increment of 0.25 the chances are
        // 0.25, 0.5, 0.75 and 1, so someone joins on the fourth try at the latest. The chance is
        // saved and starts again from 0 after a success.
        tournament.LastTryingToAddFakeChance += fakes.NewFakeAddingChanceIncrement;
        if (App().random.Fraction() > tournament.LastTryingToAddFakeChance) continue;
        tournament.LastTryingToAddFakeChance = 0;
        AddOpponent(tournament);
    }
}

// --- playing

TimeSpan TournamentManager::TimeToComplete(const TournamentInfo& tournament) const {
    const auto* model = config.FindTournament(tournament.TournamentModelId);
    const auto* entry = tournament.FindPlayer(playerId);
    if (!model || !entry || entry->Completed()) return {};
    // Counts from the player's own start. The result is negative once the time has passed but the
    // entry isn't closed yet, for instance during a level, whose extra seconds aren't included.
    return DateTime(entry->StartDateTimeTicks) + model->CalibrationDuration() - game.now();
}

int TournamentManager::PlayerPlace(const TournamentInfo& tournament) const {
    const auto* board = Board(tournament);
    // Without a leaderboard, or with a position below 1, the player counts as first.
    return board ? std::max(board->GetPlayer().position, 1) : 1;
}

// The score goes to all tournaments that the player is in, as several models can run together.
// Losses count as sessions and refresh the board too, but submit no points.
void TournamentManager::CompleteMatch3(bool isWin, int score, int factor) {
    for (auto& tournament : save.Tournaments) {
        auto* board = Board(tournament);
        if (!IsPlaying(tournament) || !board) continue;
        // Submitted before RefreshLeaderboard(), so the refresh already sees the player's new
        // score.
        if (isWin) board->SubmitPlayerScore(score);
        ++tournament.match3SessionsCount;
        tournament.match3WinsCount += isWin;
        board->RefreshLeaderboard(isWin, factor);
    }
    MarkForSaving();
    if (const auto* playing = isWin ? GetCurrentPlayingTournament() : nullptr)
        SendAnalytics("score",
                      {{"cash_score", score},
                       {"cash_result", PlayerPlace(*playing)},
                       {"factor_active", game.multiplier.MultiplierFactor()}},
                      playing, 1);
}

// Each running tournament has its times corrected, its leaderboard updated and missed opponents
// added, and only then is it checked for its end. Opponents added after that check would come too
// late for the prize.
void TournamentManager::RefreshSelf() {
    const DateTime now = game.now();
    Event.UpdateSelf(now);
    bool hasCompleted = false;
    for (auto& tournament : save.Tournaments) {
        if (!IsRunning(tournament)) continue;
        // Can't be null, because IsRunning() has just found the model.
        const TournamentModel& model = *config.FindTournament(tournament.TournamentModelId);
        CorrectTimes(tournament, model);
        // Opponents may have moves from the time when the phone slept. Must be called before scores are frozen.
        if (auto* board = Board(tournament)) board->Update();
        AddMissedOpponents(tournament, model);
        if (CheckCompleted(tournament, model)) {
            PayReward(tournament, model);
            hasCompleted = true;
        } else {
            AddOpponents(tournament, model);
        }
    }
    if (hasCompleted) {
        // Waits until the loop above is done, since removing tournaments during it would disturb
        // the iteration. It returns the leaderboards that are no longer needed.
        for (auto& board : save.ClearOldestHistory(config.Data.TournamentsHistorySize))
            leaderboards.DisposeLeaderboard(board);
        MarkForSaving();
        return TournamentsEnded.Raise(); // the player sees the result before the week is closed
    }
    const bool isSettled =
        std::ranges::none_of(save.Tournaments, [this](auto& tournament) { return IsRunning(tournament); });
    // The week stays open while a tournament runs or a prize is unclaimed, so the player can still
    // collect it after the active time.
    if (!Event.IsWaitingForDeactivation() || !isSettled || save.FindUnclaimed()) return;
    Event.CloseCurrentEvent();
    for (auto& tournament : save.Tournaments) leaderboards.DisposeLeaderboard(tournament.LeaderboardId);
}

/// Moves times that were saved while the device's clock was ahead to now. Otherwise the tournament would last until
/// then, and no other week could begin.
void TournamentManager::CorrectTimes(TournamentInfo& tournament, const TournamentModel& model) const {
    const DateTime now = game.now();
    // Without a set clock, now is no measure for the saved times, and correct ones could be
    // overwritten.
    if (!IsClockSet(now)) return;
    const auto correct = [&](std::int64_t& ticks) {
        if (ticks <= now.Ticks()) return false;
        ticks = now.Ticks();
        MarkForSaving();
        return true;
    };
    // A time in the future would keep new opponents away until it is reached.
    correct(tournament.LastTryingToAddFakeTime);
    for (auto& entry : tournament.ActivePlayers) correct(entry.StartDateTimeTicks);
    // The timetables of the board depend only on the tournament's start, so they stay if it was
    // right. After a correction they run for the full play time from now.
    if (!correct(tournament.StartDateTimeTicks)) return;
    if (auto* board = Board(tournament)) board->RestartTimetables({now, now + model.CalibrationDuration()});
}

/// Ends the time of each player; during a level they have a little more. Returns true if the tournament is over: a full
/// one ends with its last player, and others wait for more players until TotalDurationSeconds.
bool TournamentManager::CheckCompleted(TournamentInfo& tournament, const TournamentModel& model) const {
    const bool isInLevel = game.states.State() == GameState::Match3;
    // With 30 minutes of play and 60 last seconds, an entry ends after 31 minutes if a level is
    // running and after 30 otherwise.
    const TimeSpan playTime =
        model.CalibrationDuration() + TimeSpan::FromSeconds(isInLevel ? model.Match3LastChanceSeconds : 0);
    auto* board = Board(tournament);
    std::int64_t lastEnd = 0;
    bool isAnyonePlaying = false;
    for (auto& entry : tournament.ActivePlayers) {
        const std::int64_t end = entry.StartDateTimeTicks + playTime.Ticks();
        if (!entry.Completed() && end < game.now().Ticks()) {
            if (board) {
                // Frozen before the board reports a refresh, so listeners see the final score.
                board->FreezeScore(entry.PlayerId, true);
                board->Refreshed.Raise();
            }
            // The computed end, not now: if the game was closed for a day, the entry still ends
            // when its time ran out.
            entry.EndDateTimeTicks = end;
            MarkForSaving();
        }
        isAnyonePlaying |= !entry.Completed();
        lastEnd = std::max(lastEnd, entry.EndDateTimeTicks);
    }
    if (isAnyonePlaying) return false;
    // With room for 10 and 7 finished players, the tournament stays open until its total duration
    // has passed, so that others can join. It then ends at that limit, not with its last player.
    if (std::ssize(tournament.ActivePlayers) < model.PlayerCapacity) {
        lastEnd = tournament.StartDateTimeTicks + TimeSpan::FromSeconds(model.TotalDurationSeconds).Ticks();
        if (game.now().Ticks() <= lastEnd) return false;
    }
    tournament.EndDateTimeTicks = lastEnd;
    return true;
}

void TournamentManager::PayReward(TournamentInfo& tournament, const TournamentModel& model) {
    auto* board = Board(tournament);
    if (!board) return;
    // Must come before the player's place is read, as the prize depends on the final order.
    board->Settle();
    const LeaderboardPlayerResultInfo player = board->GetPlayer();
    const RewardInfo* prize = model.RewardForPosition(player.position);
    // The prize counts in the event's balance now, although the player gets it only in
    // ClaimRewards(). Without a prize for the place, RewardInfo stays empty and there is nothing
    // to claim.
    if (prize) {
        tournament.Reward.RewardInfo = *prize;
        Event.OnBalanceChanged(static_cast<float>(prize->Amount));
    }
    SendAnalytics("tournament_finish",
                  {{"cash_nametornament", model.NameKey},
                   {"cash_goldbalance", Event.Balance()},
                   {"cash_speadlvl", RoundedAverageWins()},
                   {"cash_result", player.position},
                   {"cash_reward", prize ? prize->Amount : 0},
                   {"cash_finalscore", player.score}},
                  &tournament);
}

// --- for developers

bool TournamentManager::CompleteByCheats(TournamentInfo& tournament) const {
    const auto* model = config.FindTournament(tournament.TournamentModelId);
    if (tournament.Completed() || !model) return false;
    const std::int64_t now = game.now().Ticks();
    // The extra tick makes the total duration end just before now. CheckCompleted() needs now to
    // be later than that end, so a tournament with free places ends in the next refresh as well.
    tournament.StartDateTimeTicks = now - TimeSpan::FromSeconds(model->TotalDurationSeconds).Ticks() - 1;
    auto* board = Board(tournament);
    for (auto& entry : tournament.ActivePlayers) {
        if (!entry.Completed()) entry.EndDateTimeTicks = now;
        if (board) board->FreezeScore(entry.PlayerId, true);
    }
    MarkForSaving();
    return true;
}

// --- prizes

std::vector<RewardInfo> TournamentManager::ClaimRewards(int tournamentInstanceId) {
    std::vector<RewardInfo> claimed;
    for (auto& tournament : save.Tournaments) {
        // In an active week only the given tournament pays. Afterwards all open prizes are paid
        // together, whatever the id: with 4 and 5 unclaimed, a call for 5 returns both. Without a
        // week in process nothing is paid.
        const bool isWanted =
            Event.IsActiveEvent() ? tournament.TournamentInstanceId == tournamentInstanceId : Event.IsInProcess();
        if (!isWanted || !tournament.Reward.CanClaim()) continue;
        // Marked before the reward is applied, so a call made while it is being applied can't pay
        // it again.
        tournament.Reward.Claimed = true;
        game.rewards.ApplyReward(*tournament.Reward.RewardInfo, "TournamentLeader", false);
        claimed.push_back(*tournament.Reward.RewardInfo);
    }
    MarkForSaving();
    return claimed;
}

// --- notifications

void TournamentManager::OnUserLooksAtTournaments() {
    save.WeeklyEventSave.lastUserSeenEventTicks = game.now().Ticks();
    // The places seen now are what NeedNotify() compares with later.
    for (auto& tournament : save.Tournaments)
        if (IsRunning(tournament)) tournament.lastUserSeenLeaderboardPosition = PlayerPlace(tournament);
    MarkForSaving(); // otherwise the button would be marked again after a restart
}

bool TournamentManager::NeedNotify() const {
    if (!Event.IsActiveEvent()) return false;
    const DateTime lastLook(save.WeeklyEventSave.lastUserSeenEventTicks);
    // An unclaimed prize, or too long a time since the last look, is enough without comparing
    // places.
    if ((game.now() - lastLook).TotalSeconds() > config.Data.NotifyWaitingSeconds || save.FindUnclaimed()) return true;
    return std::ranges::any_of(save.Tournaments, [this](auto& tournament) {
        if (!IsRunning(tournament)) return false;
        const TournamentModel& model = *config.FindTournament(tournament.TournamentModelId);
        // True only when the player has dropped out of the prizes since the last look. With prizes
        // for three places, going from 3 to 4 counts, but 1 to 2 or 5 to 6 doesn't.
        return model.RewardForPosition(tournament.lastUserSeenLeaderboardPosition) &&
               !model.RewardForPosition(PlayerPlace(tournament));
    });
}

// --- analytics

void TournamentManager::SendAnalytics(const char* event, std::initializer_list<Engine::Json::Member> values,
                                      const TournamentInfo* tournament, int levelOffset) const {
    // A string_view compares the text; comparing the `const char*` itself would compare addresses.
    const std::string_view name = event;
    const int level = game.analytics.ActiveLevel() + levelOffset;
    Engine::Json json = game.analytics.CommonValues({.quest = name == "start" || name == "finish", .level = level});
    for (auto& [key, value] : values) json.Append(key, value);
    json.Append("cash_eventid", save.WeeklyEventSave.InstanceID);
    // Events of the whole week have no tournament and leave this value out.
    if (tournament) json.Append("cash_tournamentid", tournament->TournamentInstanceId);
    game.analytics.SendEvent(std::string("event_cash_") + event, json);
}

} // namespace Dodi
