#pragma once

#include "app/features/ControllerConfig.h"
#include "app/features/EventTimes.h"
#include "app/storage/StorageItem.h"
#include "features/common/EventControllerConfig.h"

/// An event in which the player bets coins against one opponent after the other: who has more points from levels when
/// the time of their duel is up takes both bets.
namespace Dodi {

class PvpContestConfig final : public EventControllerConfigWithInstance<PvpContestConfig> {
public:
    struct DuelSettings {
        std::int32_t DurationInMinutes = 0;
        std::string LeaderboardId; // says how good the opponents are
        void Describe(Base::Fields& f) {
            f("DurationInMinutes", DurationInMinutes, AnEventsLength)("LeaderboardId", LeaderboardId);
        }
    };
    /// Once a week.
    struct StartEventTimeInfo {
        std::int32_t EventStartDayOfWeek = 0, EventStartHour = 0, EventDurationTime = 0; // the last one in minutes
        void Describe(Base::Fields& f);
    };
    struct EventSettings {
        std::vector<StartEventTimeInfo> StartEventTimeInfos; // in the order of the week
        std::int32_t NewDuelPrice = 0;                       // the winner gets it twice
        /// What the player is meant to have won or lost in an event, so that opponents are sometimes better and
        /// sometimes worse than him.
        std::int32_t InitialGoldBalance = 0, GoldenBalanceValue = 0;
        void Describe(Base::Fields& f);
    };

    std::string OnTopWidgetRef = "features/duel/PvpDuelTopWidget"; // the template above the window of a won level
    std::string ItemToShieldRef = "match3/DuelPoints", CollectionItemIconRef = ItemToShieldRef; // pictures of points
    std::string FtueArrowRef; // servers send it, no lesson has such an arrow
    DuelSettings DuelConfig;
    EventSettings PvpEventConfig;

    std::vector<FeatureStartEventTimeInfo> Times() const;
    void Describe(Base::Fields& f) override;
};

// --- the save

struct DuelState {
    Base::DateTime EndTime;
    void Describe(Base::Fields& f) { f("EndTime", EndTime); }
};

struct PvpEventState {
    Base::DateTime EndTime;
    std::optional<DuelState> Duel;
    void Describe(Base::Fields& f) { f("EndTime", EndTime)("DuelState", Duel); }
};

struct DuelResultPlace {
    std::string UserId;
    std::int32_t Score = 0;
    void Describe(Base::Fields& f) { f("UserId", UserId)("Score", Score); }
};

struct DuelResults {
    DuelResultPlace Winner, Loser;
    void Describe(Base::Fields& f) { f("Winner", Winner)("Loser", Loser); }
};

class PvpFeatureState final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "PvpFeatureState";
    static constexpr int StorageVersion = 1;

    std::optional<PvpEventState> Event;
    std::optional<DuelResults> Results; // until the player has seen them, and has got his prize
    std::int32_t LastEventId = 0, LastDuelId = 0;
    bool IsTutorialPassed = false;
    std::int32_t CompletedDuelsCount = 0, WonMatchesCount = 0, GoldBalance = 0; // of the event

    void Describe(Base::Fields& f) override;
};

} // namespace Dodi
