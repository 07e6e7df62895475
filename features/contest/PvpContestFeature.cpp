/*
 * Runs the contest as a chain of states derived from the save: an event, a duel within it, and the
 * result of the last duel. Refresh() moves the chain on with time, while TryStartDuel() takes the
 * bet and opens a leaderboard for the player and one opponent. Won levels add points to it through
 * CompleteMatch3(). FinishDuel() then copies both scores into the save before the leaderboard is
 * disposed of, and TakeResults() pays the prize. While `isPlaying` is set, a duel that has run out
 * stays open, so that the level still counts.
 */
#include "features/contest/PvpContestFeature.h"

#include "app/economy/Currencies.h"
#include "app/economy/MultiplierManager.h"
#include "app/notifications/PushNotifications.h"
#include "app/player/PlayerConfigs.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "features/contest/PvpContestScreens.h"
#include "features/leaderboards/LeaderboardsManager.h"
#include "meta/match3/DodiMetaGame.h"

namespace Dodi {

using Base::DateTime;
using Base::TimeSpan;

PvpContestFeature::PvpContestFeature(MainManager& game, LeaderboardsManager& leaderboards,
                                     const PvpContestConfig& config)
    : EventFeature("PvpContestFeature", game, config), leaderboards(leaderboards),
      player(AvatarsConfig::Instance(), game.currencies, game.rewards),
      screens(std::make_unique<PvpContestScreens>(game, *this, button, config, save)) {}

// Defined here because the header only declares PvpContestScreens, and unique_ptr needs the
// complete type to delete it.
PvpContestFeature::~PvpContestFeature() = default;

// --- the event

bool PvpContestFeature::IsOpen(const TriggerData& trigger) const {
    const EventWindow window = Window();
    return window.Start <= game.now() && game.now() <= window.End() && IsEnabled() && HasReached(trigger);
}

ContestState PvpContestFeature::State() const {
    // Results come first because they can outlive their event: one Refresh() may end both the duel
    // and the event, and the player must still see the outcome.
    if (save.Results) return ContestState::Finished;
    if (save.Event) return save.Event->Duel ? ContestState::Duel : ContestState::Waiting;
    // The unlock animation is still to be played at home.
    const bool isToUnlock = button.IsUnlocking() && !CheatActivated();
    // LastEventId is 0 only until the first event starts, so a player who has had an event does
    // not see the locked button again.
    const bool isLocked = save.LastEventId == 0 && (!CanBeStarted() || isToUnlock) && IsOpen(config.UnlockTriggerData);
    return isLocked ? ContestState::Locked : ContestState::None;
}

bool PvpContestFeature::CanBeStarted() const { return IsOpen(config.StartEventTriggerData) || CheatActivated(); }

bool PvpContestFeature::IsNeedToBeActive() const { return State() != ContestState::None || CanBeStarted(); }

void PvpContestFeature::Begin() {
    if (save.Event && save.Event->Duel) {
        // The pointer to the leaderboard is not saved, so a duel from an earlier session needs it
        // opened again. This comes before Refresh(), which would otherwise call off a duel that
        // ran out in the meantime instead of finishing it.
        OpenLeaderboard();
        if (leaderboard) leaderboard->ReportMissing({player.UserId(), OpponentId()});
    }
    // A pending unlock animation keeps the state at Locked and so holds back the first event.
    // Listening here lets the event start as soon as the animation is over.
    unlocking = button.OnUnlockStateChanged.Subscribe([this](auto) { Refresh(); });
    Refresh();
}

void PvpContestFeature::End() {
    unlocking = {};
    screens->Close();
    EventFeature::End();
}

void PvpContestFeature::Update() {
    screens->Update();
    if (!updates.TakeTurn(game.now())) return;
    Refresh();
}

std::vector<RunningEvent> PvpContestFeature::RunningEvents() {
    std::vector<RunningEvent> events;
    if (save.Event) events.push_back({save.Event->EndTime, Window()});
    if (save.Event && save.Event->Duel)
        events.push_back({save.Event->Duel->EndTime, {.LongestMinutes = config.DuelConfig.DurationInMinutes}});
    return events;
}

/// Ends duels and events that are over, and starts new ones. An event waits for the end of its last duel, and a duel
/// for the end of its last level.
void PvpContestFeature::Refresh() {
    // The order lets one call do all three steps. If the event ends at 12:00 and its duel at
    // 12:30, the event stays until the duel is closed, then ends in the same call, and a new one
    // may start right after.
    if (save.Event && save.Event->Duel && game.now() >= save.Event->Duel->EndTime && !isPlaying) FinishDuel();
    if (save.Event && !save.Event->Duel && game.now() >= save.Event->EndTime) {
        SendPvpAnalytics("event_pvp_finish");
        save.Event.reset();
        MarkForSaving();
    }
    if (!save.Event && CanBeStarted() && State() != ContestState::Locked) StartEvent();
}

void PvpContestFeature::StartEvent() {
    const EventWindow window = Window();
    const DateTime now = game.now();
    const bool isInTime = window.End() >= now; // otherwise a developer has started the event
    // The end is stored rather than computed again later, so a running event keeps it even when
    // Window() moves on.
    save.Event = PvpEventState{isInTime ? window.End() : now + TimeSpan::FromMinutes(window.DurationMinutes), {}};
    ++save.LastEventId;
    save.CompletedDuelsCount = save.WonMatchesCount = 0;
    save.GoldBalance = config.PvpEventConfig.InitialGoldBalance;
    isNew = true;
    MarkForSaving();
    SendPvpAnalytics("event_pvp_start");
}

TimeSpan PvpContestFeature::TimeLeft() const {
    if (!save.Event) return {};
    const DateTime end = save.Event->Duel ? save.Event->Duel->EndTime : save.Event->EndTime;
    // The end can already have passed, as when a level holds the duel open, hence the lower limit
    // of zero.
    return std::max(end - game.now(), TimeSpan());
}

// --- the duel

int PvpContestFeature::DuelPrice() const {
    // The count rises in FinishDuel() and not before, so during a duel this still gives the price
    // that was paid for it. CallOffDuel() relies on that for the refund.
    return save.CompletedDuelsCount == 0 ? 0 : config.PvpEventConfig.NewDuelPrice;
}

void PvpContestFeature::OpenLeaderboard() {
    const DateTime end = save.Event->Duel->EndTime;
    // LastDuelId is not reset with a new event, so each duel gets an id of its own. The start is
    // computed back from the saved end, which gives the same period when Begin() reopens the duel.
    leaderboard =
        leaderboards.InitializeLeaderboard(Base::Format("{0}_{1}", config.DuelConfig.LeaderboardId, save.LastDuelId),
                                           {end - TimeSpan::FromMinutes(config.DuelConfig.DurationInMinutes), end});
}

/// Returns true if a victory brings the player's balance closer to the planned one.
bool PvpContestFeature::ShouldPlayerWin() const {
    // With a price of 100 the reward is 200. At a goal of 500 and a balance of 300, 200 are
    // missing and a victory leaves 0, so the player should win. At 400, 100 are missing and a
    // victory overshoots by 100, which is no closer, so the result is false.
    const int missing = config.PvpEventConfig.GoldenBalanceValue - save.GoldBalance;
    return std::abs(missing - Reward()) < std::abs(missing);
}

bool PvpContestFeature::HasRules() const { return leaderboards.Knows(config.DuelConfig.LeaderboardId); }

bool PvpContestFeature::TryStartDuel() {
    const int price = DuelPrice();
    // Everything that can refuse the duel is checked before the coins are spent; the spending
    // itself is the last check.
    if (State() != ContestState::Waiting || !HasRules()) return false;
    if (!player.TrySpendHard(price)) return false;
    // The bet has to be subtracted before ShouldPlayerWin() runs, because the planned result is
    // judged from the balance after paying.
    save.GoldBalance -= price;
    ++save.LastDuelId;
    save.Event->Duel = DuelState{game.now() + TimeSpan::FromMinutes(config.DuelConfig.DurationInMinutes)};
    OpenLeaderboard();
    const int plannedPlace = ShouldPlayerWin() ? 1 : 2;
    // Without a leaderboard the duel still runs, and FinishDuel() later calls it off and returns
    // the bet.
    if (leaderboard) {
        leaderboard->SetDifficulty(leaderboards.LevelDifficulty(), plannedPlace);
        const BotsService& bots = leaderboards.Bots();
        const std::string opponent = leaderboard->GetNextBot([&](const std::string& id) {
            return bots.GetOrCreateBot(id).AvatarId() != player.AvatarId(); // both would have the same face
        });
        leaderboard->SubmitScore(opponent, 0); // the opponent joins
        leaderboard->SubmitPlayerScore(0);
    }
    MarkForSaving();
    SendPvpAnalytics("event_pvp_duel_start", {{"pvp_expectedresult", plannedPlace},
                                              {"pvp_speadlvl", WinRate()},
                                              {"pvp_bet", price},
                                              {"pvp_duelid", save.LastDuelId},
                                              {"pvp_goldbalance", save.GoldBalance}});
    return true;
}

std::string PvpContestFeature::OpponentId() const {
    // During a duel the opponent is the first participant other than the player. Afterwards the
    // saved result names them, and with neither the id is empty.
    if (leaderboard)
        for (auto& participant : leaderboard->LivePlayers())
            if (participant.userId != player.UserId()) return participant.userId;
    return !save.Results ? "" : HasWon() ? save.Results->Loser.UserId : save.Results->Winner.UserId;
}

BotPlayer PvpContestFeature::Bot(const std::string& id) const { return leaderboards.Bots().GetOrCreateBot(id); }
int PvpContestFeature::PlayerScore() const { return ScoreOf(player.UserId()); }
int PvpContestFeature::OpponentScore() const { return ScoreOf(OpponentId()); }

int PvpContestFeature::ScoreOf(const std::string& id) const {
    if (leaderboard) return leaderboard->GetPlayer(id).score;
    if (!save.Results) return 0;
    // An id that is not the winner's gets the loser's score, even if it belongs to neither.
    return (save.Results->Winner.UserId == id ? save.Results->Winner : save.Results->Loser).Score;
}

void PvpContestFeature::CloseDuel() {
    // From here on OpponentId() and ScoreOf() answer from save.Results, so a result has to be
    // stored before this call. The event must still exist, as its duel is cleared below.
    if (leaderboard) leaderboards.DisposeLeaderboard(leaderboard->Id());
    leaderboard = nullptr;
    save.Event->Duel.reset();
}

/// Ends the duel without a result, and gives the player their bet back.
void PvpContestFeature::CallOffDuel() {
    // CompletedDuelsCount stays as it is, so a free first duel that is called off is followed by
    // another free one.
    const int price = DuelPrice();
    if (price > 0) player.ApplyReward(price);
    game.currencies.NotifyCurrenciesUpdated(); // updates the counters without an animation
    save.GoldBalance += price;
    CloseDuel();
    MarkForSaving();
}

/// Ends the duel, after the moves of the opponent that were due before the end, and a last one. The player wins a draw,
/// but it does not change GoldBalance.
void PvpContestFeature::FinishDuel() {
    if (!leaderboard) return CallOffDuel(); // the leaderboard is lost: neither the save nor the config has it
    leaderboard->Update();
    leaderboard->RefreshLeaderboard(PlayerScore() >= OpponentScore());
    leaderboard->Settle();
    // The scores are read after the calls above, which may still have moved the opponent, and
    // before CloseDuel() drops the leaderboard.
    const DuelResultPlace playerResult{player.UserId(), PlayerScore()}, opponentResult{OpponentId(), OpponentScore()};
    save.Results = playerResult.Score >= opponentResult.Score ? DuelResults{playerResult, opponentResult}
                                                              : DuelResults{opponentResult, playerResult};
    ++save.CompletedDuelsCount;
    // A balance of 300 falls to 200 with a bet of 100. A victory then makes it 400, while a draw
    // or a defeat leaves it at 200.
    if (playerResult.Score > opponentResult.Score) save.GoldBalance += Reward();
    CloseDuel();
    hasJustEnded = true;
    MarkForSaving();
    SendPvpAnalytics("event_pvp_duel_finish", {{"pvp_result", HasWon() ? 1 : 2},
                                               {"pvp_speadlvl", WinRate()},
                                               {"pvp_reward", HasWon() ? Reward() : 0},
                                               {"pvp_finalscore", playerResult.Score},
                                               {"pvp_duelid", save.LastDuelId},
                                               {"pvp_goldbalance", save.GoldBalance}});
}

bool PvpContestFeature::HasWon() const { return save.Results && save.Results->Winner.UserId == player.UserId(); }

int PvpContestFeature::TakeResults() {
    // The reward is worked out while the result still exists, since HasWon() reads it. With the
    // result gone, a second call returns 0 and pays nothing.
    const int reward = HasWon() ? Reward() : 0;
    save.Results.reset();
    MarkForSaving();
    if (reward > 0) player.ApplyReward(reward);
    return reward;
}

// --- for developers

/// Starts a new event, even if one is running.
void PvpContestFeature::ForceStart() {
    // The duel is called off while its event exists, because CallOffDuel() reaches the duel
    // through it. The player gets the bet back.
    if (save.Event && save.Event->Duel) CallOffDuel();
    save.Event.reset();
    EventFeature::ForceStart();
}

void PvpContestFeature::AddScore_ByCheats(int score) {
    // The return value does not matter: false also means that a duel is already running, and then
    // the score goes to that one.
    TryStartDuel();
    if (leaderboard) leaderboard->SubmitPlayerScore(score);
    MarkForSaving();
}

void PvpContestFeature::CompleteEvent_ByCheats() {
    if (!save.Event) return;
    // The ends are only moved to now. The next Refresh() closes the duel first and then the event,
    // with the usual result.
    save.Event->EndTime = game.now();
    if (save.Event->Duel) save.Event->Duel->EndTime = game.now();
    MarkForSaving();
}

std::vector<DeveloperCommand> PvpContestFeature::DeveloperCommands() {
    return {{"Win the duel", [this] { ForceFinish(true); }},
            {"Lose the duel", [this] { ForceFinish(false); }},
            {"100 points", [this] { SetScore(100); }}};
}

void PvpContestFeature::ForceFinish(bool withWin) {
    if (!leaderboard) return;
    const int opponentScore = OpponentScore();
    // At least one point of distance rules out a draw. At 20 to 35 a forced victory sets the
    // player to 36; at 50 to 35 a forced defeat sets the opponent to 51.
    if (withWin) leaderboard->SetScore(player.UserId(), std::max(PlayerScore(), opponentScore + 1));
    if (!withWin) leaderboard->SetScore(OpponentId(), std::max(PlayerScore() + 1, opponentScore));
    leaderboard->SetRunning(false); // without a last move of the opponent
    FinishDuel();
}

/// Sets the player's score. The opponent reacts as to a won level.
void PvpContestFeature::SetScore(int score) {
    if (!leaderboard) return;
    leaderboard->SetScore(player.UserId(), score);
    leaderboard->RefreshLeaderboard(true);
    MarkForSaving();
}

// --- levels

/// Counts the level as soon as the victory is certain, because many players leave the game during the celebration.
void PvpContestFeature::CompleteMatch3(bool isWin, int pointsFactor) {
    // Skips levels that began outside a duel, and a second call for the same level.
    if (!std::exchange(isPlaying, false)) return;
    // With 30 new points, 5 late ones and a factor of 2, a won level brings 70. A defeat brings 0
    // and uses up the late points as well.
    const int points = game.match3.PvpDuelScore.TakeNew(this) + std::exchange(latePoints, 0);
    hasWonMatch = isWin;
    levelScore = isWin ? pointsFactor * points : 0;
    save.WonMatchesCount += isWin;
    if (leaderboard) {
        // The player's points go in before the opponent reacts. The opponent gets a turn after a
        // defeat, too.
        if (isWin) leaderboard->SubmitPlayerScore(levelScore);
        leaderboard->RefreshLeaderboard(isWin, pointsFactor);
    }
    MarkForSaving();
    SendPvpAnalytics("event_pvp_score", {{"pvp_score", levelScore},
                                         {"pvp_result", isWin ? 1 : 2},
                                         {"factor_active", game.multiplier.MultiplierFactor()},
                                         {"pvp_duelid", save.LastDuelId}});
}

/// Keeps the points of the celebration for the next level.
void PvpContestFeature::AwardMatch3(bool, int) {
    // The flag is cleared here, so points are collected once per won level, and a lost one adds
    // none.
    if (std::exchange(hasWonMatch, false)) latePoints = game.match3.PvpDuelScore.TakeNew(this);
}

std::shared_ptr<Engine::Sprite> PvpContestFeature::CollectionItemIcon() const {
    return Activated() ? Engine::App().content.Load<Engine::Sprite>(config.CollectionItemIconRef) : nullptr;
}

void PvpContestFeature::ShowVersus(std::function<void()> done) { screens->ShowVersus(std::move(done)); }

bool PvpContestFeature::ShowStanding(Engine::SceneObject& parent) {
    // StartMatch3() clears `hasJustEnded`, so an older result that the player has not looked at
    // yet does not show up again after a later level.
    const bool hasDecided = State() == ContestState::Finished && hasJustEnded; // the level has decided the duel
    if (State() != ContestState::Duel && !hasDecided) return false;
    screens->ShowStanding(parent);
    return true;
}

// --- at home

void PvpContestFeature::RefreshWidget() { screens->RefreshWidget(); }
void PvpContestFeature::ButtonPressed() { screens->ButtonPressed(); }

void PvpContestFeature::EnterMeta(GameState) {
    // Cleared before Refresh(), which would otherwise leave a duel open after its time is over.
    // The screens come last, so that they show the refreshed state.
    isPlaying = false; // also if the level ended without a result
    Refresh();
    screens->OnHomeEntered();
}

void PvpContestFeature::PlayEndLevelAnimation(Engine::Completion<> done) {
    // Taking the score sets it to 0, which makes HasEndLevelAnimation() false until another level
    // brings points.
    screens->PlayPoints(std::exchange(levelScore, 0), std::move(done));
}

void PvpContestFeature::Show(GameState, Engine::Completion<Shown> done) { screens->ShowNews(std::move(done)); }

// --- analytics and reminders

void PvpContestFeature::SendPvpAnalytics(const char* event,
                                         std::vector<std::pair<const char*, Engine::Json>> values) const {
    values.emplace_back("pvp_iventid", save.LastEventId);
    // Comparing the `const char*` directly would compare addresses instead of text.
    const std::string_view name = event; // only reports of the event itself contain the current quest
    ReportEvent(event, values, EventHead{.quest = name == "event_pvp_start" || name == "event_pvp_finish"});
}

void PvpContestFeature::RegisterPushNotifications() {
    const DateTime now = game.now();
    const auto schedule = [&](const std::string& key, DateTime time, DateTime tooLate = DateTime::Latest) {
        if (time > now) game.notifications.RegisterTerms(key, key + ".title", key + ".text", time, tooLate);
    };
    // Announces the next event, in the first minute of its day.
    const DateTime nextStart = GetNextStartTime(config.Times(), now.Date() + TimeSpan::FromDays(1) - TimeSpan(1));
    // The search begins just before the coming midnight, so a start later today is not announced.
    // For a start on Friday at 10:00 the reminder is due on Friday at 0:00.
    if (nextStart != DateTime::Latest)
        schedule("pvp.pushnotification.event_started", nextStart.Date(),
                 GetStartEventTimeInfo(config.Times(), nextStart).LastStart());
    if (State() != ContestState::Duel) return;
    const DateTime end = save.Event->Duel->EndTime;
    if (const auto nextRefresh = leaderboard ? leaderboard->NextRefresh() : std::nullopt)
        schedule("pvp.pushnotification.duel_refreshed", *nextRefresh, end);
    // With less than five minutes left this time has already passed, and `schedule` drops the
    // reminder. The one for the end itself is still registered.
    schedule("pvp.pushnotification.duel_endup_soon", end - TimeSpan::FromMinutes(5), end);
    schedule("pvp.pushnotification.duel_endedup", end);
}

} // namespace Dodi
