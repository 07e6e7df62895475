#pragma once

#include "app/features/ControllerConfig.h"
#include "app/features/EventTimes.h"
#include "app/storage/StorageItem.h"
#include "features/common/EventControllerConfig.h"

// Contest, which players know as "Coin duel": an event in which the player bets coins against one opponent after the
// other. Whoever has more points from levels at the end of a duel gets both bets.
namespace Dodi {

class PvpContestConfig final : public EventControllerConfigWithInstance<PvpContestConfig> {
public:
    struct DuelSettings {
        std::int32_t DurationInMinutes = 0;
        std::string LeaderboardId; // rules for the strength of opponents
        void Describe(Base::Fields& f) {
            f("DurationInMinutes", DurationInMinutes, AnEventsLength)("LeaderboardId", LeaderboardId);
        }
    };
    /// Time at which the event starts each week.
    struct StartEventTimeInfo {
        /// EventDurationTime is in minutes.
        std::int32_t EventStartDayOfWeek = 0, EventStartHour = 0, EventDurationTime = 0;
        void Describe(Base::Fields& f);
    };
    struct EventSettings {
        std::vector<StartEventTimeInfo> StartEventTimeInfos; // sorted by their time in the week
        std::int32_t NewDuelPrice = 0;                       // coins; the winner gets twice as much
        /// Coins that the player has won or lost in the event: the value at its start, and the one that the choice of
        /// strong or weak opponents aims at.
        std::int32_t InitialGoldBalance = 0, GoldenBalanceValue = 0;
        void Describe(Base::Fields& f);
    };

    /// Template of the panel above the window of a won level.
    std::string OnTopWidgetRef = "features/duel/PvpDuelTopWidget";
    std::string ItemToShieldRef = "match3/DuelPoints", CollectionItemIconRef = ItemToShieldRef; // icons of points
    std::string FtueArrowRef; // not used; servers send it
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
    std::optional<DuelResults> Results; // result of the last duel, until the player has seen it and has been paid
    std::int32_t LastEventId = 0, LastDuelId = 0;
    bool IsTutorialPassed = false;
    /// Values of the current event. WonMatchesCount counts levels.
    std::int32_t CompletedDuelsCount = 0, WonMatchesCount = 0, GoldBalance = 0;

    void Describe(Base::Fields& f) override;
};

} // namespace Dodi
