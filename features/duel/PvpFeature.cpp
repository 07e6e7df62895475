/*
 * Runs the duel event from its start to its end. Begin or EnterMeta starts an event when its
 * window is open, levels pass their points on to Duel, ClaimRewards pays for victories, and
 * FinishPvp closes the event. The phase is read from `save`, which is also handed to Duel and the
 * screens, so a step that needs the old event must run before ActivePvp is reset. Update drives
 * the screens in each frame, but the duel and the end of the event only once a second.
 */
#include "features/duel/PvpFeature.h"

#include "app/analytics/Analytics.h"
#include "app/economy/MultiplierManager.h"
#include "app/economy/RewardEnroller.h"
#include "app/network/InternetManager.h"
#include "app/notifications/PushNotifications.h"
#include "app/player/Players.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/text/Languages.h"
#include "features/duel/PvpScreens.h"
#include "match3/screen/host/LevelPlayer.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/LevelRewards.h"

#include <algorithm>

namespace Dodi {

using Base::DateTime;
using Base::TimeSpan;
using Engine::App;

// The screens get *this and use Duel, for example to subscribe to its hits, so they must be built
// after it. The order of the members in the class ensures this, and also that the screens are
// destroyed first.
PvpFeature::PvpFeature(MainManager& game, LeaderboardsManager& leaderboards, const PvpConfig& config)
    : EventFeature("PvpFeature", game, config), Others(game.internet, config.FakeOnline),
      Duel(game, leaderboards, config, save), screens(std::make_unique<PvpScreens>(game, *this, button, config, save)) {
}

// Defined here because the header only declares PvpScreens, and unique_ptr needs the complete type
// to delete it.
PvpFeature::~PvpFeature() = default;

// --- dates

PvpConfig::Window PvpFeature::CurrentWindow() const {
    PvpConfig::Window window = config.CurrentWindow(game.now());
    // The assignment through the base replaces only the dates, so the index found by the config is
    // kept for LastDateIndex.
    static_cast<EventWindow&>(window) = OrAnyTime(window);
    return window;
}

bool PvpFeature::IsNewEventDue() const {
    if (CheatActivated()) return !config.EventInfo.DuelSettings.empty();
    const PvpConfig::Window window = CurrentWindow();
    // An event counts as played if it came from the same entry and was finished inside this
    // window. With a window from 10:00 to 22:00, a finish at 15:00 blocks another start until the
    // next window.
    const bool wasPlayed = window.index == save.LastDateIndex && save.LastFinishPvpDate > window.Start &&
                           save.LastFinishPvpDate <= window.End();
    return !config.EventInfo.DuelSettings.empty() && window.CanBeStarted(game.now()) && !wasPlayed && IsEnabled();
}

bool PvpFeature::IsAnnounced() const {
    if (!EventFeature::IsAnnounced() || State() != PvpState::None || !IsNewEventDue()) return false;
    const auto* segment = FirstSegment(config.EnableFeatureSegments);
    // The first segment that fits the player decides. Without one, the event is announced.
    return !segment || segment->IsEnable;
}

bool PvpFeature::IsNeedToBeActive() const {
    return State() != PvpState::None || CanBeStarted() || IsAnnounced() || CheatActivated();
}

std::vector<RunningEvent> PvpFeature::RunningEvents() {
    std::vector<RunningEvent> events;
    if (save.ActivePvp) events.push_back({save.ActivePvp->EndTime, CurrentWindow()});
    if (save.HasDuel())
        events.push_back({save.ActivePvp->Duel->EndTime, {.LongestMinutes = Duel.GetCurrentDuelInfo().DurationTime}});
    return events;
}

/// Continues the saved event, or begins another one. A duel that has begun can be played even after the event's end.
void PvpFeature::Begin() {
    const auto& event = save.ActivePvp;
    const auto& duels = config.EventInfo.DuelSettings; // the config may have fewer duels now
    // A saved duel is kept even if the config now has fewer duels. Without one, DuelIndex must
    // still point to a duel: with index 3 and only 3 duels left, the event can't go on.
    const bool isKnown = event && !duels.empty() && (event->Duel || event->DuelIndex < std::ssize(duels));
    if (isKnown && event->LivesCount > 0 && (event->Duel || !IsEventTimeout())) {
        if (event->Duel) Duel.Initialize();
        return;
    }
    if (event) { // the event ended while the player was away
        Duel.Dispose();
        ++save.EventId;
    }
    save.ActivePvp.reset();
    MarkForSaving();
    if (CanBeStarted()) RunPvp();
}

void PvpFeature::End() {
    FinishPvp();
    screens->Close();
    EventFeature::End();
}

void PvpFeature::RunPvp() {
    const PvpConfig::Window window = CurrentWindow();
    save.ActivePvp = PvpSaveModel{.EndTime = window.End(), .LivesCount = config.EventInfo.MaxLives};
    save.LastDateIndex = window.index;
    // Clears the finish date of the previous event, so that the new one doesn't count as played
    // while it runs.
    save.LastFinishPvpDate = DateTime();
    isTimeOutDue = true;
    Others.ChangeCount();
    // Sent after the save is filled, because the analytics get their data from it.
    SendPvpAnalytics(game, save, "pvp_event_start");
    MarkForSaving();
}

TimeSpan PvpFeature::EventTimeLeft() const {
    return IsEventTimeout() ? TimeSpan() : save.ActivePvp->EndTime - game.now();
}

auto PvpFeature::GetFinishType(bool isNextDuel) const -> FinishType {
    // This check must come first: it is also true without an event, which protects the access to
    // ActivePvp below. It also means that a last duel won after the end time gives TimeOut, not
    // Win.
    if (IsEventTimeout()) return FinishType::TimeOut;
    if (save.ActivePvp->LivesCount < 1) return FinishType::NotEnoughLives;
    return isNextDuel && Duel.IsAllDuelsPassed() ? FinishType::Win : FinishType::None;
}

void PvpFeature::FinishPvp() {
    if (State() == PvpState::None) return;
    // Must be sent before Dispose and the reset, while the duel and the event can still be read.
    // The stage counts from 1, so DuelIndex 0 is sent as 1.
    SendPvpAnalytics(game, save, "pvp_event_finished",
                     {{"stage", save.ActivePvp->DuelIndex + 1}, {"hp", Duel.LastPlayerHealth()}});
    Duel.Dispose();
    ++save.EventId;
    // A duel may outlast its event. With an end at 22:00 and a finish at 22:30, 22:00 is saved,
    // which still lies inside the window that IsNewEventDue checks.
    save.LastFinishPvpDate = std::min(game.now(), save.ActivePvp->EndTime);
    save.ActivePvp.reset();
    MarkForSaving();
}

/// The duel and the end of the event are checked once a second, all else in each frame.
void PvpFeature::Update() {
    screens->Update();
    Others.Update();
    if (!updates.TakeTurn(game.now())) return;
    Duel.Update();
    const bool isBetweenDuels = State() != PvpState::None && State() != PvpState::ActiveDuel;
    // The exchange has to stay last: it uses up the flag, which may only happen when the signal is
    // really raised. A running duel delays the signal until a winner is known.
    if (isBetweenDuels && IsEventTimeout() && std::exchange(isTimeOutDue, false)) OnEventTimeOut.Raise();
}

/// The number of others online is only saved together with other changes: alone, it is no progress to send to other
/// devices.
void PvpFeature::MarkForSaving() const {
    save.LastOnlinePlayersCount = Others.LastCount();
    EventFeature::MarkForSaving();
}

// --- for developers

void PvpFeature::ForceStart() {
    // Noted before the base class is called, which may begin an event itself. Only an event that
    // ran before is replaced below, so a fresh one isn't started twice.
    const bool wasRunning = save.ActivePvp.has_value();
    EventFeature::ForceStart();
    if (!Activated() || !save.ActivePvp) return;
    if (wasRunning) {
        Duel.Dispose();
        RunPvp();
    }
    save.ActivePvp->EndTime =
        game.now() + TimeSpan::FromMinutes(config.CurrentWindow(game.now()).DurationMinutes); // the full duration
    screens->Shield().OnHomeEntered();
}

void PvpFeature::AddScore_ByCheats(int score) {
    Duel.StartDuel();
    Duel.AddScoreForLocalPlayer(true, score, 1, true);
}

void PvpFeature::CompleteEvent_ByCheats() {
    // IsEventTimeout includes the exact end time, so the event is over at once. Unless a duel is
    // running, a following Update reports it.
    if (save.ActivePvp) save.ActivePvp->EndTime = game.now();
    MarkForSaving();
}

std::vector<DeveloperCommand> PvpFeature::DeveloperCommands() {
    std::vector<DeveloperCommand> commands{{"Ends in a minute", [this] { SetMinuteBeforeFinish(); }},
                                           {"Finish", [this] { End(); }},
                                           {"Win the duel", [this] { Duel.FinishDuel_ByCheats(true); }},
                                           {"Lose the duel", [this] { Duel.FinishDuel_ByCheats(false); }},
                                           {"Opponent scores", [this] { Duel.AddScoreForOpponent(10); }},
                                           {"Toggle auto search", [this] { SetAutoSearchingMode(!isAutoSearching); }},
                                           {"Delete all duels", [this] { Reset_ByCheats(); }}};
    for (int duel = 1; duel <= std::ssize(config.EventInfo.DuelSettings); ++duel)
        commands.push_back({Base::Format("Duel {0}", duel), [this, duel] { Duel.SetDuelNumber(duel); }});
    return commands;
}

void PvpFeature::Reset_ByCheats() {
    End();
    // Comes after End, which still needs the old event and writes a finish date. Wiping that date
    // and LastDateIndex lets the same window be played again.
    save = {};
    MarkForSaving();
    screens->Shield().Refresh();
}

void PvpFeature::SetMinuteBeforeFinish() {
    if (save.ActivePvp) save.ActivePvp->EndTime = game.now() + TimeSpan::FromMinutes(1);
    MarkForSaving();
}

// --- the duel

const PvpPackRewardInfo& PvpFeature::PrizeFor(const PvpPrize& prize) const {
    // The result refers to a part of `prize`, so it must not be kept longer than the prize itself.
    const auto* segment = FirstSegment(prize.PackRewardSegmentations);
    return segment ? segment->PackRewardInfo : prize.PackRewardInfo;
}

std::vector<PvpMilestone> PvpFeature::Milestones() const {
    std::vector<PvpMilestone> milestones;
    for (auto& reward : config.EventInfo.ProgressRewardsSettings)
        milestones.push_back({reward.WinsCount, PrizeFor(reward)});
    return milestones;
}

void PvpFeature::ClaimRewards() {
    PvpSaveModel& event = *save.ActivePvp;
    game.rewards.ApplyRewards(PrizeFor(Duel.GetCurrentDuelInfo()).RewardInfos, "ArenaDuelReward");
    const auto& chests = config.EventInfo.ProgressRewardsSettings;
    // DuelWinsCount must already include the new victory. With chests at 1, 3 and 5 wins, one
    // claimed and 3 wins, the second is paid and the loop stops at the third, as 5 > 3. The chests
    // must therefore be sorted by their wins.
    while (event.ClaimedProgressRewardsCount < std::ssize(chests)) {
        const auto& chest = chests[static_cast<std::size_t>(event.ClaimedProgressRewardsCount)];
        if (chest.WinsCount > event.DuelWinsCount) break;
        ++event.ClaimedProgressRewardsCount;
        game.rewards.ApplyRewards(PrizeFor(chest).RewardInfos, "ArenaChestRewards");
        SendPvpAnalytics(game, save, "pvp_bonus_received",
                         {{"stage", event.DuelIndex + 1}, {"bonus_number", event.ClaimedProgressRewardsCount}});
    }
    MarkForSaving();
}

// --- levels

void PvpFeature::CompleteMatch3(bool isWin, int pointsFactor) {
    screens->HitPopup().SetPlaying(false);
    Duel.CompleteLevel(isWin, game.match3.PvpDuelScore.TakeNew(this), pointsFactor);
}

void PvpFeature::AwardMatch3(bool, int pointsFactor) {
    Duel.AwardLevel(game.match3.PvpDuelScore.TakeNew(this), pointsFactor);
}

bool PvpFeature::IsPvpEvent() const { return State() == PvpState::ActiveDuel && game.internet.IsInternetAvailable(); }

std::shared_ptr<Engine::Sprite> PvpFeature::CollectionItemIcon() const {
    return IsPvpEvent() ? App().content.Load<Engine::Sprite>(config.ItemToShieldRef) : nullptr;
}

void PvpFeature::Match3GameplayStart() { screens->HitPopup().SetPlaying(true); }
void PvpFeature::ShowVersus(std::function<void()> done) { screens->Sides().ShowVersus(std::move(done)); }

bool PvpFeature::ShowStanding(Engine::SceneObject& parent) {
    if (!save.HasDuel() || !game.internet.IsInternetAvailable()) return false;
    screens->Sides().ShowStanding(parent);
    return true;
}

std::unique_ptr<Puzzle::Match3::LevelLoss> PvpFeature::LoseItemInfo() const {
    // Reads the total without taking the points, as CompleteMatch3 still has to collect them. The
    // amount shown includes the level's factor: 12 points with a factor of 3 appear as 36.
    const int score = game.match3.PvpDuelScore.Total() + Duel.LatePoints();
    if (State() != PvpState::ActiveDuel || score == 0) return nullptr;
    const int points = score * game.levelRewards.PointsFactor(game.levels.CurrentDifficulty());
    return std::make_unique<Puzzle::Match3::LevelLoss>(
        Puzzle::Match3::LevelLoss{.Icon = App().content.Load<Engine::Sprite>(config.ItemToShieldRef),
                                  .Amount = std::to_string(points),
                                  .Name = "pvpnew.lose.name",
                                  .Priority = config.LoseInfoPriority,
                                  .View = config.LoseInfoControl});
}

// --- at home

void PvpFeature::RefreshWidget() { screens->Shield().Refresh(); }
void PvpFeature::ButtonPressed() { screens->Touched(); }

void PvpFeature::EnterMeta(GameState) {
    // Covers a window that opened while the app was already running. It comes before the shield is
    // told, so that the shield finds the new event.
    if (State() == PvpState::None && CanBeStarted()) RunPvp();
    screens->Shield().OnHomeEntered();
}

bool PvpFeature::HasEndLevelAnimation() const { return screens->Shield().HasPointsToShow(Duel.LevelScore); }

void PvpFeature::PlayEndLevelAnimation(Engine::Completion<> done) {
    // The points are taken out as they are handed over, so HasEndLevelAnimation doesn't offer them
    // a second time.
    screens->Shield().PlayPoints(std::exchange(Duel.LevelScore, 0), std::move(done));
}

int PvpFeature::GetPriority() const {
    const bool hasEnded =
        State() == PvpState::DuelFinished || (State() == PvpState::SearchingOpponent && IsEventTimeout());
    return hasEnded ? config.ShowPriority : config.ShowDamagePriority;
}

void PvpFeature::PostStart(GameState, Engine::Completion<Shown> done) { screens->ShowNews(std::move(done)); }

// --- push notifications

/// The text may contain the opponent's name.
void PvpFeature::Remind(const char* key, DateTime time, DateTime tooLate) const {
    const auto* texts = config.PushNotificationsConfig.Find(key);
    // Moments that have passed are left out: with 4 minutes left in a duel, the reminder for 5
    // minutes before its end is not registered.
    if (time < game.now() || !texts) return;
    const std::string name = save.ActivePvp->Duel ? Duel.Opponent().Name() : "";
    const auto translate = [&](auto& term) { return Base::Format(Engine::Translate(term), name); };
    game.notifications.Register(key, translate(texts->TitleKey), translate(texts->TextKey), time, 1, tooLate);
}

void PvpFeature::RegisterPushNotifications() {
    if (State() == PvpState::None) return;
    if (State() == PvpState::ActiveDuel) {
        const DateTime end = save.ActivePvp->Duel->EndTime;
        if (const auto next = Duel.NextDamage()) Remind("arena.pushnotification.player_damaged", *next, end);
        if (Duel.PlayerScore() < Duel.OpponentScore()) Remind("arena.pushnotification.failed_duel", end);
        Remind("arena.pushnotification.ten_minutes_before_finish_duel", end - TimeSpan::FromMinutes(10), end);
        // True from 70% of the needed points, in whole numbers to avoid rounding. For 25 points,
        // 17 is too few (170 < 175) and 18 is enough (180).
        if (Duel.PlayerScore() * 10 >= Duel.ScoreToWin() * 7)
            Remind("arena.pushnotification.almost_killed_opponent", end - TimeSpan::FromMinutes(5), end);
    }
    const DateTime end = save.ActivePvp->EndTime;
    // This is the end of the event, not of the duel, and the reminder is registered with or
    // without a duel.
    Remind("arena.pushnotification.one_hour_finish_event", end - TimeSpan::FromHours(1), end);
}

} // namespace Dodi
