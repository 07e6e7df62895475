/*
 * Runs a competition in which the player passes stages by winning levels while the number of
 * opponents is drawn anew for each stage. The state lives in the save: waiting for the player to
 * join, active, then lost or won, a reward to collect after a victory, and a cooldown before the
 * next round. Refresh() makes the changes that depend on time, and OnMatch3Finished() those that
 * depend on levels. `EndDate` serves two states: while waiting it is the last moment to join, and
 * while active it is the deadline.
 */
#include "features/elimination/TropicalQuest.h"

#include "app/analytics/Analytics.h"
#include "app/economy/Amounts.h"
#include "app/economy/RewardEnroller.h"
#include "app/features/EventTimes.h"
#include "app/player/PlayerConfigs.h"
#include "app/storage/CommonStorage.h"
#include "app/storage/StorageManager.h"
#include "app/time/CheckedTime.h"
#include "base/Random.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "meta/MainManager.h"
#include "sdk/log/CustomDebug.h"

#include <algorithm>

namespace Dodi {

using Base::DateTime;
using Base::TimeSpan;
using Engine::App;

void FeatureConfigData::Describe(Base::Fields& f) {
    // The limits protect later code: OnStageChanged() needs at least one stage to pick from, and
    // GenerateOpponentsInfos() uses the visible count as the size of a list, so it must not be
    // negative.
    f("ExitMatch3LooseItemPrefab", ExitMatch3LooseItemPrefab)("InitialOpponentsCount", InitialOpponentsCount, AnAmount)(
        "OpponentsStages", OpponentsStages, {.atLeast = 1})("MaxVisibleOpponents", MaxVisibleOpponents,
                                                            {.atLeast = 0, .atMost = 100});
    FIELDS(f, FakeAvatarsRatio)("FinalCashReward", FinalCashReward, AnAmount)("StartDate", StartDate);
    // The shared limit is divided by 60, because this length is given in hours.
    f("ActiveHours", ActiveHours,
      {.atMost = AnEventsLength.atMost / 60})("EventsDelayMinutes", EventsDelayMinutes)("StartHour", StartHour, AnHour);
    FIELDS(f, PushNotificationsConfig, MetaWidgetConfig, Match3BackgroundSprites);
}

void TropicalQuestFeatureConfig::Describe(Base::Fields& f) {
    EventControllerConfig::Describe(f);
    REMOTE_FIELDS(f, Match3ExtraStepOrder);
    f.Remote("Data", Data, {.required = true});
}

void TropicalQuestFeatureSave::Describe(Base::Fields& f) {
    f("Id", Id)("CurrentState", CurrentState)("CurrentStage", CurrentStage, {.atLeast = 0});
    f("StartAnnounced", StartAnnounced)("CurrentOpponentsCount", CurrentOpponentsCount, {.atLeast = 0, .atMost = 1e6});
    f("Opponents", Opponents)("EndDate", EndDate);
    f("LastEventFinishedTime", LastEventFinishedTime)("WonLastCompetition", WonLastCompetition);
    f("LooseLastCompetitionByTime", LooseLastCompetitionByTime);
    f("Match3StartedButNotFinished", Match3StartedButNotFinished);
    f("EventScreenFirstOpenTutorialShown", EventScreenFirstOpenTutorialShown)("HasNotify", HasNotify);
    f("SentAnalyticsId", SentAnalyticsId);
}

template <class... Values>
void CompetitionController::Log(const char* format, const Values&... values) {
    CustomDebug::Log("[Tropical quest]: " + Base::Format(format, values...));
}

// --- times and states

CompetitionController::CompetitionController(MainManager& game, const FeatureConfigData& config,
                                             TropicalQuestFeatureSave& save)
    : Config(config), Save(save), PreviousOpponentsCount(save.CurrentOpponentsCount), game(game),
      checkedLooseState(save.LooseLastCompetitionByTime) {
    // `checkedLooseState` starts with the saved timeout flag, so a timeout from an earlier session
    // counts as seen and the next Refresh() can end its cooldown. A timeout during this session
    // leaves it false at first.
    if (Save.CurrentState == EventState::Hidden) SetupWaitStartState();
}

DateTime CompetitionController::Now() const { return game.now(); }

void CompetitionController::MarkForSaving() const { game.storage.MarkForSaving<TropicalQuestFeatureSave>(); }

// The timeout flag is tested first and therefore wins over the other one. With neither flag set,
// the ending is a lost level.
auto CompetitionController::LastEnding() const -> Ending {
    return Save.LooseLastCompetitionByTime ? Ending::TimeOver
           : Save.WonLastCompetition       ? Ending::Treasure
                                           : Ending::LostLevel;
}

// Negative once the cooldown has passed: with a finish at 10:00 and a delay of 30 minutes, it is
// 10 minutes at 10:20 and minus 10 at 10:40.
TimeSpan CompetitionController::LooseCooldownTimeLeft() const {
    return Save.LastEventFinishedTime + TimeSpan::FromMinutes(Config.EventsDelayMinutes) - Now();
}

// The result lies after the current time. With a start hour of 10, 09:59 gives 10:00 today, and
// exactly 10:00 gives 10:00 tomorrow.
DateTime CompetitionController::GetNextStartDate() const {
    const DateTime start = Now().Date() + TimeSpan::FromHours(Config.StartHour);
    return Now() < start ? start : start + TimeSpan::FromDays(1);
}

void CompetitionController::Refresh() {
    // This may change the saved finish time, so it comes before CheckCooldown() calculates with
    // it.
    if (CorrectSavedTime(Save.LastEventFinishedTime, Now())) MarkForSaving();
    const bool isTimeOver = ActiveTimeLeft() <= TimeSpan();
    // A competition that nobody joined in time becomes hidden and stays so until the next level
    // ends or the controller is created again. Each call makes one change at most, so a timeout
    // leads to the cooldown now and is checked in a later call.
    if (Save.CurrentState == EventState::WaitingStart && isTimeOver) {
        Save.CurrentState = EventState::Hidden;
        SendAnalytics("finish");
        Log("Competition hidden by timeout");
        MarkForSaving();
    } else if (Save.CurrentState == EventState::ActiveCompetition && isTimeOver) {
        LooseByTimeout();
    } else if (Save.CurrentState == EventState::Cooldown) {
        CheckCooldown();
    }
}

void CompetitionController::LooseByTimeout() {
    // The flag must be set before WaitCooldown(), which derives the ending from it. Stage and
    // opponents are copied to show the loss later.
    Save.LooseLastCompetitionByTime = true;
    LooseOpponentsCount = Save.CurrentOpponentsCount;
    LooseStageNumber = Save.CurrentStage;
    Log("Competition completed by timeout, switching to cooldown");
    WaitCooldown();
}

/// Starts the next competition if it is time: some minutes after a lost level, at the usual hour after a victory, and
/// after a timeout as soon as the player has seen it.
void CompetitionController::CheckCooldown() {
    const Ending ending = LastEnding();
    // After a victory the next start must be at least a day after the finish. With a start hour of
    // 10 and a win on Monday at 15:00, the next start is Tuesday 10:00 until then, only 19 hours
    // later. From Tuesday 10:00 on it is Wednesday 10:00, 43 hours later, and the cooldown is
    // over.
    const bool isOver = ending == Ending::TimeOver ? checkedLooseState
                        : ending == Ending::Treasure
                            ? GetNextStartDate() - Save.LastEventFinishedTime >= TimeSpan::FromDays(1)
                            : LooseCooldownTimeLeft() <= TimeSpan();
    if (!isOver) return;
    Log("Cooldown finished, switching to waiting start state");
    SetupWaitStartState();
}

// Clears the traces of the last round, including both ending flags, and gives the new one its own
// id, by which StartChallenge() recognises it.
void CompetitionController::SetupWaitStartState() {
    Save.CurrentState = EventState::WaitingStart;
    Save.CurrentStage = LooseStageNumber = LooseOpponentsCount = 0;
    Save.WonLastCompetition = Save.LooseLastCompetitionByTime = Save.StartAnnounced = checkedLooseState = false;
    Save.HasNotify = true;
    ++Save.Id;
    Save.EndDate = GetNextStartDate();
    Log("Started waiting new competition, ends at {0}", Save.EndDate);
    MarkForSaving();
}

// The flags for the ending must be final here, because they decide about the notification: a
// timeout or a victory sets it, and a lost level leaves it as it was.
void CompetitionController::WaitCooldown() {
    Log("Started event cooldown for {0} minutes", Config.EventsDelayMinutes);
    if (LastEnding() != Ending::LostLevel) Save.HasNotify = true;
    Save.CurrentState = EventState::Cooldown;
    Save.LastEventFinishedTime = Now();
    MarkForSaving();
}

// --- the competition

void CompetitionController::StartChallenge() {
    Save.CurrentState = EventState::ActiveCompetition;
    Save.CurrentOpponentsCount = PreviousOpponentsCount = Config.InitialOpponentsCount;
    // Replaces the deadline for joining with the one for playing, which counts from now and not
    // from the start hour.
    Save.EndDate = Now() + TimeSpan::FromHours(Config.ActiveHours);
    GenerateOpponentsInfos();
    // Stores the current id and compares the old one, so "start" is sent once per round: with 4
    // stored and round 5 it is sent, and another call in round 5 skips it.
    if (std::exchange(Save.SentAnalyticsId, Save.Id) != Save.Id) SendAnalytics("start");
    SendAnalytics("tournament_start");
    Log("Started new competition, ends at {0}", Save.EndDate);
    MarkForSaving();
}

void CompetitionController::GenerateOpponentsInfos() {
    constexpr std::string_view letters = "abcdefghklmnopqrstuvxyz";
    auto& random = App().random;
    const auto& avatars = AvatarsConfig::Instance().AvatarsRuntimeKeys;
    Save.Opponents.assign(static_cast<std::size_t>(Config.MaxVisibleOpponents), {});
    for (OpponentInfo& opponent : Save.Opponents) {
        // With a ratio of 0.3, a draw of 0.2 gives a fake avatar and 0.5 a real one. An empty list
        // forces a fake one, so nothing is picked from it.
        const bool isFake = Config.FakeAvatarsRatio > random.Fraction() || avatars.empty();
        opponent.avatarId = isFake ? Base::Format("FakeAvatar:{0}", random.Integer(1, 301)) : random.Pick(avatars);
        // One letter out of 23, so several opponents can share an id.
        opponent.id = letters[static_cast<std::size_t>(random.Integer(0, static_cast<int>(letters.size())))];
    }
}

void CompetitionController::OnMatch3Started() {
    Save.Match3StartedButNotFinished = true;
    MarkForSaving();
}

void CompetitionController::OnMatch3Finished(bool won) {
    // Cleared before the result is handled, because IncreaseStage() sets the victory flag again
    // when the last stage is reached.
    Save.Match3StartedButNotFinished = WasWonInCurrentSession = false;
    if (Save.CurrentState == EventState::Hidden) {
        SetupWaitStartState();
    } else if (Save.CurrentState == EventState::ActiveCompetition && won) {
        IncreaseStage();
    } else if (Save.CurrentState == EventState::ActiveCompetition) {
        // One lost level ends the competition, whatever the stage. In the states not handled here,
        // a level only clears the flags above.
        Save.CurrentState = EventState::Lost;
        Save.WonLastCompetition = false;
        SendAnalytics("tournament_fail", "lavaquest_stage", Save.CurrentStage);
    }
    MarkForSaving();
}

/// Picks how many opponents have reached the current stage.
void CompetitionController::OnStageChanged() {
    // At stage 0 the number of opponents set by StartChallenge() stays.
    if (Save.CurrentStage == 0) return;
    const auto& stages = Config.OpponentsStages; // the config may have fewer stages than when the player began
    // Stages count from 1 and the list from 0. With three entries, stage 2 uses index 1, and stage
    // 5 falls back to the last one, index 2.
    const OpponentsRange& range = stages[std::min(static_cast<std::size_t>(Save.CurrentStage), stages.size()) - 1];
    // The old count is kept, so that the change from one to the other can be shown.
    PreviousOpponentsCount = std::exchange(Save.CurrentOpponentsCount, App().random.Integer(range.Min, range.Max));
    Log("Updated opponents count: {0}", Save.CurrentOpponentsCount);
}

void CompetitionController::SetStage_ByCheats(int stage) {
    // Stops one short of the final stage, since this method does not handle a victory. The next
    // won level then does.
    Save.CurrentStage = std::clamp(stage, 0, Config.StagesCount() - 1);
    OnStageChanged();
    MarkForSaving();
}

// The stage rises first, because OnStageChanged() reads the new value. With seven stages, the win
// that leads from 6 to 7 ends the competition, and the stage event follows the win event.
void CompetitionController::IncreaseStage() {
    ++Save.CurrentStage;
    Log("Increased stage to {0}", Save.CurrentStage);
    OnStageChanged();
    if (Save.CurrentStage >= Config.StagesCount()) {
        Log("Stage is final, user won the competition");
        WasWonInCurrentSession = Save.WonLastCompetition = true;
        Save.CurrentState = EventState::Won;
        SendAnalytics("tournament_win", "lavaquest_finalscore", GetFinalCashReward());
    }
    SendAnalytics("tournament_stage", "lavaquest_stage", Save.CurrentStage);
}

void CompetitionController::OnReadyToClaimRewards() {
    Log("Reqdy to claim rewards"); // the typo stays, because logs are searched for it
    Save.HasNotify = true;
    Save.CurrentState = EventState::GivingRewards;
    MarkForSaving();
}

void CompetitionController::GiveFinalRewards() {
    // Only this state allows the payment, and WaitCooldown() leaves it at the end, so a second
    // call pays nothing.
    if (Save.CurrentState != EventState::GivingRewards) return;
    const int reward = GetFinalCashReward();
    game.rewards.ApplyReward(RewardInfo::HardCurrency(reward), "tropical quest finished", false);
    Log("Given final reward: {0}", reward);
    Log("Rewards claimed");
    WaitCooldown();
}

void CompetitionController::SendAnalytics(const char* event, const char* name, int value) const {
    Engine::Json values = game.analytics.CommonValues();
    values.Append("lavaquest_id", Save.Id);
    // Without a name the event carries just the common values and the id, and `value` is ignored.
    if (name) values.Append(name, value);
    game.analytics.SendEvent(std::string("event_lavaquest_") + event, values);
}

} // namespace Dodi
