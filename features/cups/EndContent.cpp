/*
 * Runs a cup for players who have passed the last level: won rounds bring keys, which count as
 * points on a leaderboard. The cup's state steers nearly every method: StartCup() begins the
 * rounds and shows their scene, and OnRest() ends and hides both. Update() works only at home, so
 * LevelPlayed() and TryReplaceLevelStart() check the time themselves before they look at the
 * state. Present() reports an event once; completing the event clears that mark for the next one.
 */
#include "features/cups/EndContent.h"

#include "app/analytics/Analytics.h"
#include "app/economy/MultiplierManager.h"
#include "engine/app/Application.h"
#include "engine/files/Preferences.h"
#include "features/leaderboards/LeaderboardsManager.h"
#include "meta/MainManager.h"
#include "meta/match3/Campaign.h"
#include "meta/match3/Match3Progress.h"
#include "ui/states/GameStateManager.h"

namespace Dodi {

using Base::TimeSpan;
using Engine::App;

// The start reward and the prize share one window name, so code that looks up a window by name
// cannot tell the two apart.
static constexpr CupKind EndlessKind{
    .name = "EndContent",
    .startWindow = "EndContentPreStartWindow",
    .leaderboardWindow = "EndContentLeaderBoardWindow",
    .startRewardWindow = "EndContentStartRewardWidnow",
    .rewardWindow = "EndContentStartRewardWidnow",
    .texts = "endcontent",
    .completed = "timer.complete",
    .tableCompleted = "kingscup.leaderboardwindow_completed",
    .startReason = "end_content_started",
    .completeReason = "end_content_completed",
    .states = {CupState::Rest, CupState::InProgress, CupState::Completed},
    .showsFirstRewardOnly = true,
    .invitesFromButton = false,
    .showsBadge = false,
    .countsSeconds = true,
    .needsInternet = true,
    .showsPlaceOffline = true,
    .paysOffline = true,
};

static constexpr const char* StartLevelKey = "cheatEndContentStartLevel"; // key in the preferences

void EndContentEventConfig::StartTime::Describe(Base::Fields& f) {
    f("startDayOfWeek", startDayOfWeek, AWeekday)("startHour", startHour, AnHour)("durationTime", durationTime,
                                                                                  AnEventsLength);
    FIELDS(f, startMinTimeLeft);
}

void EndContentEventConfig::Describe(Base::Fields& f) {
    CupConfig::Describe(f);
    REMOTE_FIELDS(f, StartTimeCondition, ChainName);
    f.Remote("ChainsCount", ChainsCount, {.atMost = 1000});
    f.Remote("EventRevision", EventRevision);
    f.Remote("endContentMatch3CollectedObject", ItemToShield);
    REMOTE_FIELDS(f, endContentStartWindowGate, DurationInDays, WorldLeaderboardId, RegionLeaderboardId);
    f.Remote("CompleteEventRewardInfos", RewardsByPlace, {.atLeast = 1});
}

// Version 1 saves are read through this method too, so a changed key here also affects the
// migration.
void EndContentEventStorage::Describe(Base::Fields& f) {
    f("StateType", StateType)("EndTime", EndTime)("StartTime", StartTime)("EndContentEventId", EventId);
    f("EndContentEventRevision", EndContentEventRevision)("EndContentPresented", EndContentPresented);
    f("LastClustersCount", LastClustersCount)("LastPlayedCluster", LastPlayedCluster);
    f("GeneratedClustersSequence", GeneratedClustersSequence)("Wins", Wins)("TotalKeys", TotalKeys);
    f("LeaderboardId", LeaderboardId);
}

/// Version 1 had two more states of waiting.
bool EndContentEventStorage::MigrateFormPrevVersion(StorageManager&, const StorageItem& previous) {
    const auto* old = dynamic_cast<const EndContentEventStorageV1*>(&previous);
    if (!old) return false;
    *this = old->values;
    // Works on the old number that the assignment above has just copied. 3 becomes 1 and 4 becomes
    // 2; every other value, including the old 1 and 2, becomes 0.
    StateType = StateType == 3 ? 1 : StateType == 4 ? 2 : 0;
    return true;
}

EndContentEventController::EndContentEventController(MainManager& game, LeaderboardsManager& leaderboards,
                                                     const EndContentEventConfig& config)
    : CupFeature("EndContentEventController", game, leaderboards, config, EndlessKind),
      startLevel(static_cast<int>(App().preferences.GetInteger(StartLevelKey))) {
    // A changed revision only moves the end time to now. The state stays InProgress here, and the
    // usual checks for the end of time complete the event later.
    if (State() == CupState::InProgress && save.EndContentEventRevision != config.EventRevision)
        save.EndTime = game.now();
}

// --- dates

/// If the config has no number, the rounds begin after the last existing level.
int EndContentEventController::GetStartLevel() const {
    constexpr int MaxLevel = 1'000'000; // a server may send any number
    const int lastLevel = startLevel > 0 ? startLevel : config.StartEventTriggerData.Match3LevelIndex;
    // A developer's level goes before the config's, and both are capped: 2,500,000 becomes
    // 1,000,000. Zero or less falls through to the campaign.
    return lastLevel > 0 ? std::min(lastLevel, MaxLevel) : game.campaign.LastLevel();
}

int EndContentEventController::GetCurrentScore() const { return Leaderboard() ? Leaderboard()->GetPlayer().score : 0; }

std::vector<DeveloperCommand> EndContentEventController::DeveloperCommands() {
    auto commands = CupController::DeveloperCommands();
    commands.push_back({"Start after this level", [this] { SetStartLevel(game.progress.GetMainBranchLevelNumber()); }});
    commands.push_back({"Start after last level", [this] { SetStartLevel(0); }});
    return commands;
}

void EndContentEventController::SetStartLevel(int level) {
    startLevel = level;
    // Zero removes the stored key, so the next start of the game also goes back to the config.
    if (level == 0) return App().preferences.Delete(StartLevelKey);
    App().preferences.SetInteger(StartLevelKey, level);
    App().preferences.Save();
}

bool EndContentEventController::CanBeStarted() const {
    const int lastLevel = GetStartLevel();
    // The comparison is strict: if the last level is 300, a player at level 300 has to wait until
    // the number is 301.
    const bool hasPlayedAll = lastLevel > 0 && game.progress.GetMainBranchLevelNumber() > lastLevel;
    return leaderboards.Knows(config.LeaderboardId) && (hasPlayedAll || CheatActivated());
}

/// The event begins on the last start day. That may be today, at a later hour.
EventWindow EndContentEventController::CurrentWindow() const {
    const auto& time = config.StartTimeCondition;
    const Base::DateTime today = game.now().Date();
    // Adding 7 keeps the dividend from going negative. With start day 5 and today 2, (2 - 5 + 7) %
    // 7 gives 4 days ago; on the start day itself it gives 0.
    const int daysAgo = (static_cast<int>(today.DayOfWeek()) - time.startDayOfWeek + 7) % 7;
    const Base::DateTime start = today - TimeSpan::FromDays(daysAgo) + TimeSpan::FromHours(time.startHour);
    return OrAnyTime({start, time.durationTime, 0, time.durationTime + 24 * 60});
}

// --- the event

void EndContentEventController::EnterMeta(GameState from) {
    if (State() == CupState::InProgress) rounds.Play();
    Present();
    CupController::EnterMeta(from);
}

void EndContentEventController::Update() {
    if (game.states.State() == GameState::Design) CupController::Update();
}

/// The next event can be reported as soon as the player is home.
void EndContentEventController::CompleteCurrentEvent() {
    // Must run before the base call, while the old state can still be seen. A repeated call in
    // Completed leaves the mark alone, so Present() does not report the same event twice.
    if (State() != CupState::Completed) save.EndContentPresented = false;
    CupController::CompleteCurrentEvent();
}

/// Analytics need a score, as if a round had just been won.
void EndContentEventController::ResumeCup() { reportedScore = State() == CupState::InProgress ? 1 : 0; }

void EndContentEventController::Present() {
    // The order matters: the mark is set only if the event can be started. A player who is still
    // too low is therefore reported later, once the level is reached.
    if (!CanBeStarted() || std::exchange(save.EndContentPresented, true)) return;
    MarkForSaving();
    SendAnalytics("get", {});
}

void EndContentEventController::RoomChanged(RoomType, RoomType, bool isPreview) {
    if (isPreview || State() != CupState::InProgress) screens->ShowPigScene(false);
}

bool EndContentEventController::TryReplaceLevelStart() {
    // At the merge board nothing else notices the end.
    if (State() == CupState::InProgress && IsOutOfTime()) CompleteCurrentEvent();
    screens->ReturnToPigScene();
    // False while the event is in progress, so the level start is not replaced then. At rest it
    // takes a cup that can be started; a completed cup always has something to show.
    const bool hasWindow = State() != CupState::InProgress && (State() != CupState::Rest || CanBeStarted());
    if (hasWindow && !game.CurrentHome && State() == CupState::Completed)
        game.states.SwitchToState(GameState::Design); // the results are shown there
    else if (hasWindow)
        ButtonPressed();
    return hasWindow;
}

void EndContentEventController::StartCup() {
    rounds.BeginAnew();
    // Remembers the revision this event began with. Without it, the constructor would see a
    // difference after a restart and end the running event.
    save.EndContentEventRevision = config.EventRevision;
    save.StartTime = CurrentWindow().Start;
    SetEndTime();
    reportedScore = 0;
    StartEvent(0);
    SendAnalytics("start", {{"speadlvl", game.progress.GetAverageLevelsPerDay()}}); // before Play() changes the level
    rounds.Play();
    screens->ShowPigScene(true);
}

/// Each won level brings one key, or several while a multiplier is active, whatever its difficulty. Levels after the
/// end of the event do not count.
void EndContentEventController::LevelPlayed(bool isWin, int) {
    if (State() == CupState::Rest) return;
    // Completing comes before the state is read below, so a level finished too late is not
    // counted, though its analytics are still sent.
    if (IsOutOfTime()) CompleteCurrentEvent();
    const int keys = game.multiplier.MultiplierFactor();
    const bool isCounted = State() == CupState::InProgress;
    if (isCounted) {
        // A win with a factor of 3 adds 3 both to the total of all events and to the points of
        // this one. A lost round adds no keys but still reaches the rounds and the other players.
        if (isWin) save.TotalKeys += keys;
        rounds.RoundPlayed(isWin);
        if (isWin) AddPoints(keys);
        LetOthersPlay(isWin, 1);
        MarkForSaving();
    }
    SendAnalytics("score", {{"score", reportedScore}, {"position", ReportedPlace()}, {"factor_active", keys}});
}

void EndContentEventController::OnRest() {
    rounds.End();
    screens->ShowPigScene(false);
    // Completion has cleared the mark, so the next event can be reported here without waiting for
    // another return home.
    Present();
}

void EndContentEventController::SendAnalytics(const char* event,
                                              std::initializer_list<Engine::Json::Member> values) const {
    // Without a place for the player, the finish is logged as an error and no event is sent.
    if (std::string_view(event) == "finish" && PlayerPlace() == 0)
        return Engine::Log::Error("[EndContent-Analytics] Leaderboard " + LeaderboardId() + " has disposes");
    // Most keys get the event's prefix: "score" is sent as "grand_score", "speadlvl" as
    // "cup_speadlvl", and "factor_active" unchanged.
    const auto fullName = [](const std::string& key) {
        if (key == "factor_active") return key;
        if (key == "speadlvl") return "cup_" + key; // the same name as for the king's cup
        return "grand_" + key;
    };
    Engine::Json json = game.analytics.CommonValues({.quest = false});
    for (auto& [key, value] : values) json.Append(fullName(key), value);
    json.Append("grand_id", save.EventId);
    game.analytics.SendEvent(std::string("event_grand_") + event, json);
}

} // namespace Dodi
