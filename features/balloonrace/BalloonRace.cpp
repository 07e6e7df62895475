/*
 * Runs a balloon race event as a chain of stages, on top of the shared race controller. The stages
 * raced sit in save.EventStages under the id of their event, and the newest one counts as the
 * current race while the event is in progress and the record is not closed. AddEvent raises the
 * id, so the event starts with an empty list; AddRecord then appends stages whose numbers follow
 * from the records before them. ConfigOf leads from a record to its stage config, and RulesOf
 * turns that into the rules of the race. Around a level, OnPreEnterMatch3 sets a flag in the
 * record and CompleteMatch3 clears it; Resume treats a flag that is still set as a lost level.
 */
#include "features/balloonrace/BalloonRace.h"

#include "app/economy/Amounts.h"
#include "app/network/InternetManager.h"
#include "app/storage/StorageManager.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/text/Languages.h"
#include "features/balloonrace/BalloonRaceScreens.h"
#include "match3/session/BrixMetaGame.h"
#include "meta/MainManager.h"
#include "meta/home/LevelStart.h"
#include "ui/states/GameState.h"
#include "ui/widgets/Widgets.h"

#include <algorithm>

namespace Dodi {

using Engine::App;

// --- config

std::string BalloonRaceStageConfig::LocalizedStageName() const {
    // The stage number becomes part of the text key: stage 2 looks up "balloon-race.stage2.name".
    return Engine::Translate(Base::Format("balloon-race.stage{0}.name", StageNumber));
}

std::string BalloonRaceStageConfig::LocalizedLocationName() const {
    return Engine::Translate(Base::Format("balloon-race.stage{0}.location", StageNumber));
}

void BalloonRaceStageConfig::Describe(Base::Fields& f) {
    f("StageNumber", StageNumber, AnAmount)("LeaderboardId", LeaderboardId)("WinnerRewards", WinnerRewards);
    f("ScoreGoal", ScoreGoal, APositiveAmount)("MaxPlayers", MaxPlayers, {.atLeast = 2, .atMost = 100});
}

void BalloonRaceFeatureConfig::Describe(Base::Fields& f) {
    EventControllerConfig::Describe(f);
    // The list of stages is described with at least one entry, but ConfigOf still has a fallback
    // for an empty one.
    f.Remote("StartEventConfigs", Rules.StartEventConfigs)
        .Remote("StageConfigs", StageConfigs, {.atLeast = 1})
        .Remote("MinMinutesLeftForRace", Rules.MinLeftMinutesForRace)
        .Remote("BriefingConfig", Rules.BriefingConfig);
    REMOTE_FIELDS(f, LoseInfoPriority, LoseInfoControl);
}

// --- the save

void BalloonRaceStageSave::Describe(Base::Fields& f) {
    // The strings are the keys in the save, and two differ from their fields: Number is stored as
    // OrderInEventNumber and IsClosed as Disposed. Changing a string would cut the field off from
    // values saved before.
    f("StageConfigNumber", StageConfigNumber)("GlobalStageNumber", GlobalStageNumber)("OrderInEventNumber", Number);
    f("LeaderboardInstanceId", LeaderboardInstanceId)("StartTime", StartTime)("EndTime", EndTime);
    f("LastPresentedRating", LastPresentedRating)("LastProcessedRating", LastProcessedRating);
    f("Match3WinsAmount", Match3WinsAmount, {.atLeast = 0, .atMost = 1'000'000})("RewardsClaimed",
                                                                                 RewardsClaimed)("Disposed", IsClosed);
    f("IsPlayerWon", IsPlayerWon)("IsVictoryFinal", IsVictoryFinal);
    f("HasNotCompletedMatch3Result", HasNotCompletedMatch3Result);
}

void BalloonRaceSave::Describe(Base::Fields& f) {
    f("EndTime", EndTime)("StateType", StateType)("EventId", EventId)("StartWindowShown", StartWindowShown);
    f("LeaderboardWindowShown", LeaderboardWindowShown)("Wins", Wins)("EventStages", EventStages);
}

// Takes the races of all events, the open one included. The pointers lead into the save's own
// vectors, so they hold only as long as no stage is added.
int BalloonRaceSave::AverageWinsByRace() const {
    std::vector<const RaceRecord*> races;
    for (const auto& [event, stages] : EventStages)
        for (const auto& stage : stages) races.push_back(&stage);
    return RaceRecord::AverageWins(races);
}

// Looks for the highest number instead of counting records, so the numbering goes on across
// events: with 1 and 2 in one event and 3 in the next, the result is 4. Without records it is 1.
std::int32_t BalloonRaceSave::GetNextStageGlobalNumber() const {
    std::int32_t last = 0;
    for (const auto& [event, stages] : EventStages)
        for (const auto& stage : stages) last = std::max(last, stage.GlobalStageNumber);
    return last + 1;
}

// The save object exists at rest too, so the state decides whether there is an event.
// CurrentRecord relies on this null.
RaceEventRecord* BalloonRaceFeatureController::Event() const {
    return save.StateType == BalloonRaceEventState::InProgress ? &save : nullptr;
}

// The new id has no entry in EventStages yet, which is what makes the event begin at stage 1.
// Stages of earlier events stay in the map, where AverageWinsByRace and GetNextStageGlobalNumber
// still read them. LeaderboardWindowShown is not reset here.
RaceEventRecord& BalloonRaceFeatureController::AddEvent() {
    ++save.EventId;
    save.StartWindowShown = false;
    save.StateType = BalloonRaceEventState::InProgress;
    return save;
}

void BalloonRaceFeatureController::ClearSaves_ByCheats() {
    save.EndTime = {};
    save.StartWindowShown = false;
    save.StateType = BalloonRaceEventState::Rest;
    // Resetting the id and clearing the stages belong together: the next event gets id 1 again and
    // would otherwise find the stages of the old event 1.
    save.EventId = 0;
    save.EventStages.clear();
}

// Uses find because operator[] would insert an empty list for an event without stages. The shared
// empty list is returned in that case, so a reference taken before the first AddRecord does not
// show the stage added later.
const std::vector<BalloonRaceStageSave>& BalloonRaceFeatureController::Stages() const {
    static const std::vector<BalloonRaceStageSave> none;
    const auto found = save.EventStages.find(save.EventId);
    return found == save.EventStages.end() ? none : found->second;
}

// Only the newest stage can be open. The pointer leads into a vector, so don't keep it across
// AddRecord, which may move the elements.
BalloonRaceStageSave* BalloonRaceFeatureController::CurrentRecord() const {
    const auto found = save.EventStages.find(save.EventId);
    const bool isOpen =
        Event() && found != save.EventStages.end() && !found->second.empty() && !found->second.back().IsClosed;
    return isOpen ? &found->second.back() : nullptr;
}

RaceRecord& BalloonRaceFeatureController::AddRecord() {
    BalloonRaceStageSave stage;
    stage.StageConfigNumber = GetNextStageNumber();
    // ConfigOf falls back to a lower stage if the number has no config. With configs 1 and 3, a
    // victory in stage 1 leads to number 2: ConfigOf gives stage 1, the error is logged, and the
    // record is added with number 2 all the same.
    if (ConfigOf(nullptr).StageNumber != stage.StageConfigNumber)
        Engine::Log::Error(Base::Format("Cannot find stage config for {0}", stage.StageConfigNumber));
    stage.GlobalStageNumber = save.GetNextStageGlobalNumber();
    // Counts the races of the event from 1, and so also rises when a stage is repeated, unlike
    // StageConfigNumber.
    stage.Number = Stages().empty() ? 1 : Stages().back().Number + 1;
    return save.EventStages[save.EventId].emplace_back(std::move(stage));
}

void BalloonRaceFeatureController::ClearAndResetEvent_ByCheats() {
    RaceController::ClearAndResetEvent_ByCheats();
    SetEndTime_ByCheats(game.now() + Base::TimeSpan::FromDays(4));
    Show(GameState::Design, {});
}

// --- stages

BalloonRaceFeatureController::BalloonRaceFeatureController(MainManager& game, LeaderboardsManager& leaderboards,
                                                           const BalloonRaceFeatureConfig& config)
    : RaceController("BalloonRaceFeatureController", game, leaderboards, config,
                     game.storage.GetOrCreateItem<BalloonRaceSave>(), config.Rules,
                     {.reminderPrefix = "balloon-race.pushnotification.",
                      .id = "BalloonRace",
                      .eventPrefix = "event_balloon_race_",
                      .fieldPrefix = "balloonrace",
                      .refreshTime = 1,
                      .endsQuietly = true,
                      .canBeHeldOpen = true,
                      .unlocksAfterLevel = true,
                      .showsEndOffline = true,
                      .remindsOfNextWeek = true,
                      .remindsOfPrizeAtOnce = true}),
      balloonConfig(config), save(game.storage.GetOrCreateItem<BalloonRaceSave>()) {
    button.UnlockTrigger = &balloonConfig.UnlockTriggerData;
    // The base class is built before balloonConfig and save are bound. That is why it fetches the
    // save from the storage itself, and why the screens, which need both references, are made here
    // in the body.
    screens = std::make_unique<BalloonRaceScreens>(game, *this, button, balloonConfig, save);
}

void BalloonRaceFeatureController::ButtonPressed() {
    if (game.internet.IsInternetAvailable())
        Open();
    else
        ShowNoInternetText(game);
}

// Goes from the newest record back to the first closed one, so an open race does not change the
// result: after a victory in stage 1 it is 2 both before and during the race in stage 2. With
// three stages, a victory in the third gives 4, which is limited to 3.
int BalloonRaceFeatureController::GetNextStageNumber() const {
    const auto& stages = Stages();
    const auto lastClosed = std::ranges::find(stages.rbegin(), stages.rend(), true, &BalloonRaceStageSave::IsClosed);
    const int next =
        lastClosed == stages.rend() ? 1 : lastClosed->StageConfigNumber + (lastClosed->IsPlayerWon ? 1 : 0);
    // Starts at 1 so that the limits of the clamp stay in order even without any stage config.
    int lastStage = 1;
    for (const auto& stage : balloonConfig.StageConfigs) lastStage = std::max(lastStage, stage.StageNumber);
    return std::clamp(next, 1, lastStage);
}

/// Doesn't count the last won stage while the player races it again.
int BalloonRaceFeatureController::LastCompletedStageNumber() const {
    const auto& stages = Stages();
    const auto lastWon = std::ranges::find(stages.rbegin(), stages.rend(), true, &BalloonRaceStageSave::IsPlayerWon);
    if (lastWon == stages.rend()) return 0;
    const auto race = ActualRace();
    // With three stages won and the third being raced again, the result is 2. Once that race is
    // over, it is 3 again.
    const bool isRepeated =
        race && !race->IsOver() && ConfigOf(CurrentRecord()).StageNumber == lastWon->StageConfigNumber;
    return lastWon->StageConfigNumber - (isRepeated ? 1 : 0);
}

/// If a server has removed the stage meanwhile, returns the one before it.
const BalloonRaceStageConfig& BalloonRaceFeatureController::ConfigOf(const RaceRecord* race) const {
    static const BalloonRaceStageConfig none;
    if (balloonConfig.StageConfigs.empty()) return none;
    // The cast checks nothing at run time, so race must be one of the records made by AddRecord,
    // or null.
    const auto* stage = static_cast<const BalloonRaceStageSave*>(race);
    const int number = stage ? stage->StageConfigNumber : GetNextStageNumber();
    // Starts from the lowest stage and climbs to the highest one not above the wanted number,
    // whatever the order of the list. If even the lowest is above it, that one is used: configs 2
    // and 3 give stage 2 for a record of stage 1.
    const BalloonRaceStageConfig* best =
        &*std::ranges::min_element(balloonConfig.StageConfigs, {}, &BalloonRaceStageConfig::StageNumber);
    for (const auto& candidate : balloonConfig.StageConfigs)
        if (candidate.StageNumber <= number && candidate.StageNumber > best->StageNumber) best = &candidate;
    return *best;
}

// Must be asked for anew rather than kept: endsWhenWon follows the connection at the moment of the
// call, and prizes refers to the reward pack inside the config by its address.
RaceRules BalloonRaceFeatureController::RulesOf(const RaceRecord* race) const {
    const BalloonRaceStageConfig& stage = ConfigOf(race);
    return {.leaderboardId = stage.LeaderboardId,
            .goal = stage.ScoreGoal,
            .racers = stage.MaxPlayers,
            .prizes = {&stage.WinnerRewards, 1},
            .isAllOrNothing = true,
            .endsWhenWon = game.internet.IsInternetAvailable()}; // offline, only the time ends a race
}

void BalloonRaceFeatureController::AddIds(Engine::Json& values, const RaceRecord& race, bool) const {
    // Sends the place in the event, so two races in the same stage get different ids.
    values.Append("balloonrace_stage_id", race.Number);
}

// --- levels

void BalloonRaceFeatureController::Resume() {
    RaceController::Resume();
    // CompleteMatch3 clears the flag before it passes the loss on, so the same level is not
    // counted as lost again at the next Resume.
    const auto* stage = CurrentRecord();
    // The game was closed during a level, which counts as lost.
    if (stage && stage->HasNotCompletedMatch3Result) CompleteMatch3(false, 1);
}

void BalloonRaceFeatureController::OnPreEnterMatch3(int) {
    auto* stage = CurrentRecord();
    if (!stage) return;
    // Set before the level begins, so that a save written during the level already carries it.
    // Without an open race there is no flag and thus nothing to lose at Resume.
    stage->HasNotCompletedMatch3Result = true;
    if (auto race = ActualRace()) race->KeepVictory(); // the network may have come back since the last level
    MarkForSaving();
}

void BalloonRaceFeatureController::CompleteMatch3(bool isWin, int pointsFactor) {
    // Comes before the base class handles the result: once a record is closed, CurrentRecord
    // returns null and the flag could no longer be reached through it.
    if (auto* stage = CurrentRecord()) stage->HasNotCompletedMatch3Result = false;
    RaceController::CompleteMatch3(isWin, pointsFactor);
}

std::unique_ptr<Puzzle::Match3::LevelLoss> BalloonRaceFeatureController::LoseItemInfo() const {
    const auto race = ActualRace();
    const bool isAtRisk = race && !race->IsOver() && !race->Record.IsVictoryFinal;
    // Stays 0 if there is no race, if it is over or if the victory is final. A score above 0
    // therefore also proves that race is not null, which the code below needs.
    const int score = isAtRisk ? race->PlayerRatingInfo().score : 0;
    if (score <= 0) return nullptr;
    return std::make_unique<Puzzle::Match3::LevelLoss>(Puzzle::Match3::LevelLoss{
        .Icon = App().content.Load<Engine::Sprite>(screens->StepIconAddress()),
        .Amount = Base::Format("{0}/{1}", score, race->Rules.goal),
        .Name = "balloon-race.event-name",
        .Priority = balloonConfig.LoseInfoPriority,
        .View = balloonConfig.LoseInfoControl,
        .SetUp = [this](Engine::SceneObject& item) { VariantsSelector::SelectBelow(item, screens->Variant()); }});
}

} // namespace Dodi
