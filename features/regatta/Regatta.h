#pragma once

#include "features/races/RaceController.h"

namespace Dodi {

struct RegattaConfig : RaceEventRules {
    std::int32_t MaxPlayers = 5, Match3LevelsGoal = 10;
    std::string LeaderboardConfigId;
    std::vector<FeatureRewardPackConfig> PrizePlaces; // for the first place, the second ...
    FeatureMetaWidgetConfig MetaWidgetConfig;
    void Describe(Base::Fields& f);
};

class RegattaFeatureConfig final : public EventControllerConfigWithInstance<RegattaFeatureConfig> {
public:
    RegattaConfig Data;
    void Describe(Base::Fields& f) override;
};

struct RegattaRaceSave : RaceRecord {
    std::int32_t RaceNumber = 0; // position in the event's list; 1 is the first race
    void Describe(Base::Fields& f);
};

struct RegattaEventSave : RaceEventRecord {
    std::vector<RegattaRaceSave> Races;
    Base::DateTime StartTime;
    bool Closed = false;

    int AverageWinsByRace() const;
    void Describe(Base::Fields& f);
};

class RegattaFeatureSave final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "Regatta";
    static constexpr int StorageVersion = 1;

    std::vector<RegattaEventSave> Events; // all events so far, also the closed ones
    std::int32_t Wins = 0;                // races in which the player came first

    void Describe(Base::Fields& f) override { f("Events", Events)("Wins", Wins); }
};

/// Regatta: a race of boats. Each won level is a step, and the first ones at the goal win a chest.
class RegattaFeatureController final : public RaceController, public IFeatureStatsHandler {
public:
    RegattaFeatureController(MainManager& game, LeaderboardsManager& leaderboards, const RegattaFeatureConfig& config);

    RegattaEventSave* Event() const override;
    RaceRules RulesOf(const RaceRecord* race) const override;
    FeatureStats GetStats() const override { return {.eventsWins = save.Wins}; }

private:
    std::string CheatKey() const override { return "cheatActivated_RegattasManager"; }
    /// Announces the regatta only until the player's first one.
    bool CanBeAnnounced() const override { return save.Events.empty(); }
    void ClearSaves_ByCheats() override { save.Events.clear(); }
    RaceEventRecord& AddEvent() override;
    void CloseEvent() override { Event()->Closed = true; }
    RaceRecord* CurrentRecord() const override;
    RaceRecord& AddRecord() override;
    int SpeedLevel() const override { return Event()->AverageWinsByRace(); }
    void OnPrizeClaimed(int place) override { save.Wins += place == 1 ? 1 : 0; }
    void AddIds(Engine::Json& values, const RaceRecord& race, bool isReward) const override;

    const RegattaConfig& data;
    RegattaFeatureSave& save;
};

} // namespace Dodi
