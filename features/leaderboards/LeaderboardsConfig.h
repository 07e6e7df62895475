#pragma once

#include "app/features/ControllerConfig.h"
#include "base/EnumNames.h"

// How the opponents of the player's competitions behave.
namespace Dodi {

/// How a new result changes the score.
enum class LeaderboardType : std::int32_t { Last, Minimum, Maximum, Sum };
ENUM_NAMES(LeaderboardType, Last, Minimum, Maximum, Sum);

/// Range of places or levels. Both ends are included.
struct PositionRange {
    std::int32_t startRange = 0, endRange = 0;

    bool Contains(int number) const { return number >= startRange && number <= endRange; }
    bool operator==(const PositionRange&) const = default;
    void Describe(Base::Fields& f) { f("startRange", startRange)("endRange", endRange); }
};

/// How many points an opponent gets. "Player" is the player's last score; before there is one, a number stands for it.
struct ScoringLogic {
    enum class ScoreChooserType : std::int32_t {
        SingleEqualsPlayerScore,            // player
        RandomInRange,                      // between both numbers
        RandomInRangeToPlayerScore,         // between the first number and player, which is the second number at first
        RandomFromPool,                     // one of the numbers
        FormulaWithSingleEqualsPlayerScore, // player, less the second number
        FormulaWithRandomInRange,           // player, less something between the second and the third number
        RandomInRangeFromPlayerScore,       // between player and the second number
        FormulaWithRandomInRangeToSingle,   // between the result of FormulaWithRandomInRange and the fourth number
        FormulaWithRandomTwoInRageToSingle, // between score to win / second number and score to win / fourth number
    };
    friend ENUM_NAMES(ScoreChooserType, SingleEqualsPlayerScore, RandomInRange, RandomInRangeToPlayerScore,
                      RandomFromPool, FormulaWithSingleEqualsPlayerScore, FormulaWithRandomInRange,
                      RandomInRangeFromPlayerScore, FormulaWithRandomInRangeToSingle,
                      FormulaWithRandomTwoInRageToSingle);

    ScoreChooserType scoreChooserType = ScoreChooserType::SingleEqualsPlayerScore;
    std::vector<std::int32_t> scores;

    int Calculate(int playerScore, int scoreToWin) const;
    Base::Result<> Check() const;
    void Describe(Base::Fields& f) { FIELDS(f, scoreChooserType, scores); }
};

struct ScoringLogicByResult {
    bool isWin = false; // result of the player's level
    ScoringLogic scoringLogic;
    void Describe(Base::Fields& f) { FIELDS(f, isWin, scoringLogic); }
};

struct OpponentUpdateScoreLogic {
    std::int32_t opponentsCount = 0;
    std::vector<ScoringLogicByResult> scoringLogicByResults;
    std::int32_t logicRepeatCount = 1; // how often they score before they rest for minutesCooldown
    double minutesCooldown = 0;
    void Describe(Base::Fields& f);
};

/// Gives points to some of the opponents on these places.
struct LeaderboardLogic {
    PositionRange positionRange;
    OpponentUpdateScoreLogic opponentUpdateScoreLogic;
    void Describe(Base::Fields& f) { FIELDS(f, positionRange, opponentUpdateScoreLogic); }
};

/// Rules for a rival. A rival becomes active when the player overtakes them, and then scores with each level that the
/// player plays, until they are ahead again.
struct BotLogic {
    std::int32_t position = 0; // the opponent on this place becomes the rival
    /// How often the rival scores before resting for `cooldownMinutes`; after how many levels a factor for the player's
    /// points also counts for the rival (0 = never).
    std::int32_t actionsCountAfterActivate = 0, actionsCountToMultiplyScore = 0;
    std::vector<ScoringLogicByResult> scoringLogicByResults;
    // After `looseToBreakthroughsCount` lost levels, the rival scores by themselves, `breakthroughsCount` times.
    std::int32_t breakthroughsCount = 0, looseToBreakthroughsCount = 0;
    ScoringLogic scoringLogicToBreakthroughs;
    double minutesToOneBreakthrough = 0;
    /// Opponents in duels: after `winsToBreakthroughsCount` won duels in a row, the rival scores by
    /// `scoringLogicToWinBreakthroughs` instead of `scoringLogicByResults`.
    bool isEnableWinsToBreakthroughsCount = false;
    std::int32_t winsToBreakthroughsCount = 0;
    ScoringLogic scoringLogicToWinBreakthroughs;
    double cooldownMinutes = 0;
    void Describe(Base::Fields& f);
};

/// Time at which opponents score without a level of the player. They score as if the player had won (`isWinRefresh`) or
/// lost one.
struct RefreshByElapsedTimeInfo {
    double elapsedMinutes = 0;
    bool isWinRefresh = false;
    void Describe(Base::Fields& f) {
        f("elapsedMinutes", elapsedMinutes, {.atLeast = 0})("isWinRefresh", isWinRefresh);
    }
};

struct LogicInfoByDifficulty {
    PositionRange levelRangeDifficulty; // levels that the player wins per day; for duels, their number
    /// Place that the player is meant to reach; 0 in competitions that do not plan it.
    std::int32_t winPositionDifficulty = 0;
    std::vector<LeaderboardLogic> leaderboardLogics;
    std::vector<BotLogic> botLogics;
    void Describe(Base::Fields& f);
};

struct LocalLeaderboardInfo {
    bool isAutoPopulateOnInitialize = false;
    std::vector<LogicInfoByDifficulty> logicInfosByDifficulty; // the last one is the default
    // Times at which opponents score without a level of the player. The first list counts from the player's last score,
    // and the second one from the start of the competition. The entries of the third list are pauses between such
    // times, used in random order from the start of the competition on.
    std::vector<RefreshByElapsedTimeInfo> refreshesByElapsedTimeSincePlayerScoreLastUpdated,
        refreshesByElapsedTimeSinceEventStarted, refreshesByElapsedTimeRandomSincePlayerScoreLastUpdated;
    void Describe(Base::Fields& f);
};

struct LeaderboardInfo {
    std::string id;
    LeaderboardType leaderboardType = LeaderboardType::Last;
    std::int32_t maxCapacity = 0; // includes the player
    bool isLocal = false;
    LocalLeaderboardInfo localLeaderboardInfo;
    std::int32_t startBotIndex = -1; // first opponent in the list of names; -1 = random

    /// Name in lists for developers.
    std::string GroupTitle() const { return id.empty() ? "None" : id; }
    void Describe(Base::Fields& f);
};

class LeaderboardsConfig final : public RemoteConfigForControllerWithInstance<LeaderboardsConfig> {
public:
    std::vector<LeaderboardInfo> leaderboardInfos;

    /// Returns the first rules whose id is a part of `id`: competitions of one kind share their rules. Null if there
    /// are none.
    const LeaderboardInfo* GetLeaderboardInfo(std::string_view id) const;
    void Describe(Base::Fields& f) override;

protected:
    /// Lets servers send the rules alone: without "enable", the feature stays on or off, as it was.
    Base::Result<> Populate(const Engine::Json& json, const Engine::JsonReading& options) override;
};

} // namespace Dodi
