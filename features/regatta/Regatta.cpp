/*
 * Keeps the regatta's events and races in the save and hands them to the shared race logic of
 * RaceController through overrides. An event owns a list of races, and the running event or race
 * is simply the first one that is not marked closed. CurrentRecord and AddRecord both go through
 * Event, so an event has to be added before its first race. The pointers and references returned
 * here lead into vectors of the save, so adding to the same vector can invalidate them.
 */
#include "features/regatta/Regatta.h"

#include "app/economy/Amounts.h"
#include "app/storage/StorageManager.h"
#include "features/regatta/RegattaScreens.h"
#include "meta/MainManager.h"

#include <algorithm>

namespace Dodi {

// --- config

void RegattaConfig::Describe(Base::Fields& f) {
    FIELDS(f, StartEventConfigs);
    f("MaxPlayers", MaxPlayers, {.atLeast = 2, .atMost = 100});
    FIELDS(f, MinLeftMinutesForRace);
    f("Match3LevelsGoal", Match3LevelsGoal, APositiveAmount);
    FIELDS(f, LeaderboardConfigId);
    f("PrizePlaces", PrizePlaces, {.atLeast = 1});
    FIELDS(f, MetaWidgetConfig, BriefingConfig);
}

void RegattaFeatureConfig::Describe(Base::Fields& f) {
    EventControllerConfig::Describe(f);
    f.Remote("Data", Data, {.required = true});
}

// --- the save

void RegattaRaceSave::Describe(Base::Fields& f) {
    // The key RaceId stores the field Number, which belongs to the base record. Saves are read
    // back by these keys, so a renamed field has to keep its key.
    f("RaceId", Number)("RaceNumber", RaceNumber)("StartTime", StartTime)("EndTime", EndTime);
    f("LeaderboardInstanceId", LeaderboardInstanceId)("LastPresentedRating", LastPresentedRating);
    f("RewardsClaimed", RewardsClaimed)("Closed", IsClosed)("Match3WinsAmount", Match3WinsAmount,
                                                            {.atLeast = 0, .atMost = 1'000'000});
}

void RegattaEventSave::Describe(Base::Fields& f) {
    f("Races", Races)("EventId", EventId)("StartTime", StartTime)("EndTime", EndTime);
    f("StartWindowShown", StartWindowShown)("Closed", Closed);
}

int RegattaEventSave::AverageWinsByRace() const {
    // The shared calculation takes pointers to the base record, because a vector of
    // RegattaRaceSave can't be passed as a vector of RaceRecord.
    std::vector<const RaceRecord*> races;
    for (const auto& race : Races) races.push_back(&race);
    return RaceRecord::AverageWins(races);
}

RegattaEventSave* RegattaFeatureController::Event() const {
    const auto running = std::ranges::find(save.Events, false, &RegattaEventSave::Closed);
    return running == save.Events.end() ? nullptr : &*running;
}

RaceEventRecord& RegattaFeatureController::AddEvent() {
    RegattaEventSave event;
    // Closed events stay in the list, so the highest id plus one is new: after events 1 and 2 the
    // next one gets 3.
    for (const auto& old : save.Events) event.EventId = std::max(event.EventId, old.EventId);
    ++event.EventId;
    event.StartTime = game.now();
    return save.Events.emplace_back(std::move(event));
}

RaceRecord* RegattaFeatureController::CurrentRecord() const {
    auto* event = Event();
    if (!event) return nullptr;
    const auto running = std::ranges::find(event->Races, false, &RegattaRaceSave::IsClosed);
    return running == event->Races.end() ? nullptr : &*running;
}

RaceRecord& RegattaFeatureController::AddRecord() {
    // Event returns null when all events are closed, so this may be called only while one is open.
    auto& races = Event()->Races;
    RegattaRaceSave race;
    for (const auto& old : races) race.Number = std::max(race.Number, old.Number);
    ++race.Number;
    // Counted before the race is added: with two races in the list, the new one gets 3.
    race.RaceNumber = static_cast<std::int32_t>(races.size()) + 1;
    return races.emplace_back(std::move(race));
}

// --- the race

RegattaFeatureController::RegattaFeatureController(MainManager& game, LeaderboardsManager& leaderboards,
                                                   const RegattaFeatureConfig& config)
    : RaceController("RegattaFeatureController", game, leaderboards, config,
                     game.storage.GetOrCreateItem<RegattaFeatureSave>(), config.Data,
                     {.reminderPrefix = "regata.pushnotification.",
                      .id = "Regatta",
                      .eventPrefix = "event_regata_",
                      .fieldPrefix = "regata",
                      .logName = "regatta "}),
      data(config.Data), save(game.storage.GetOrCreateItem<RegattaFeatureSave>()) {
    // The button keeps a pointer into the config, and data is a reference to it, so the config
    // must outlive this controller.
    button.WidgetConfig = &data.MetaWidgetConfig;
    screens = std::make_unique<RegattaScreens>(game, *this, button, config);
}

// The race is ignored: all races follow the current config, so a changed goal also applies to a
// race that is already running.
RaceRules RegattaFeatureController::RulesOf(const RaceRecord*) const {
    return {.leaderboardId = data.LeaderboardConfigId,
            .goal = data.Match3LevelsGoal,
            .racers = data.MaxPlayers,
            .prizes = data.PrizePlaces};
}

void RegattaFeatureController::AddIds(Engine::Json& values, const RaceRecord& race, bool isReward) const {
    if (isReward) values.Append("regata_race_id", RaceAnalyticsId(race));
}

} // namespace Dodi
