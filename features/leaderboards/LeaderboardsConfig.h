#pragma once

#include "app/features/ControllerConfig.h"
#include "base/EnumNames.h"

/// How the opponents of the player's competitions behave.
namespace Dodi {

/// What becomes of a score when the next one comes.
enum class LeaderboardType : std::int32_t { Last, Minimum, Maximum, Sum };
ENUM_NAMES(LeaderboardType, Last, Minimum, Maximum, Sum);

/// Both ends included; places begin with 1.
struct PositionRange {
    std::int32_t startRange = 0, endRange = 0;

    bool Contains(int number) const { return number >= startRange && number <= endRange; }
    bool operator==(const PositionRange&) const = default;
    void Describe(Base::Fields& f) { f("startRange", startRange)("endRange", endRange); }
};

/// How many points an opponent gets. "Player" is the player's last score, or the first number before there is one.
struct ScoringLogic {
    enum class ScoreChooserType : std::int32_t {
        SingleEqualsPlayerScore,            // player
        RandomInRange,                      // between both numbers
        RandomInRangeToPlayerScore,         // from the first number to the player; the second stands for him
        RandomFromPool,                     // one of the numbers
        FormulaWithSingleEqualsPlayerScore, // player, less the second number
        FormulaWithRandomInRange,           // player, less something between the second and the third
        RandomInRangeFromPlayerScore,       // from the player to the second number
        FormulaWithRandomInRangeToSingle,   // the same as before the last, or more, up to the fourth number
        FormulaWithRandomTwoInRageToSingle, // the score to win, divided by something from the fourth to the second
    };
    friend ENUM_NAMES(ScoreChooserType, SingleEqualsPlayerScore, RandomInRange, RandomInRangeToPlayerScore,
                      RandomFromPool, FormulaWithSingleEqualsPlayerScore, FormulaWithRandomInRange,
                      RandomInRangeFromPlayerScore, FormulaWithRandomInRangeToSingle,
                      FormulaWithRandomTwoInRageToSingle);

    ScoreChooserType scoreChooserType = ScoreChooserType::SingleEqualsPlayerScore;
    std::vector<std::int32_t> scores;

    int Calculate(int playerScore, int scoreToWin) const;
    void Describe(Base::Fields& f) { FIELDS(f, scoreChooserType, scores); }
};

struct ScoringLogicByResult {
    bool isWin = false; // of the player's level
    ScoringLogic scoringLogic;
    void Describe(Base::Fields& f) { FIELDS(f, isWin, scoringLogic); }
};

struct OpponentUpdateScoreLogic {
    std::int32_t opponentsCount = 0;
    std::vector<ScoringLogicByResult> scoringLogicByResults;
    std::int32_t logicRepeatCount = 1; // then they rest
    double minutesCooldown = 0;
    void Describe(Base::Fields& f);
};

/// Moves some of those who are on certain places.
struct LeaderboardLogic {
    PositionRange positionRange;
    OpponentUpdateScoreLogic opponentUpdateScoreLogic;
    void Describe(Base::Fields& f) { FIELDS(f, positionRange, opponentUpdateScoreLogic); }
};

/// A rival: he wakes up when the player overtakes him, and does his best until he is in front again.
struct BotLogic {
    std::int32_t position = 0; // who is there becomes one
    std::int32_t actionsCountAfterActivate = 0, actionsCountToMultiplyScore = 0;
    std::vector<ScoringLogicByResult> scoringLogicByResults;
    // After so many lost levels he has a run.
    std::int32_t breakthroughsCount = 0, looseToBreakthroughsCount = 0;
    ScoringLogic scoringLogicToBreakthroughs;
    double minutesToOneBreakthrough = 0;
    bool isEnableWinsToBreakthroughsCount = false;
    std::int32_t winsToBreakthroughsCount = 0;
    ScoringLogic scoringLogicToWinBreakthroughs;
    double cooldownMinutes = 0;
    void Describe(Base::Fields& f);
};

struct RefreshByElapsedTimeInfo {
    double elapsedMinutes = 0;
    bool isWinRefresh = false;
    void Describe(Base::Fields& f) {
        f("elapsedMinutes", elapsedMinutes, {.atLeast = 0})("isWinRefresh", isWinRefresh);
    }
};

struct LogicInfoByDifficulty {
    PositionRange levelRangeDifficulty; // levels that the player wins in a day
    std::int32_t winPositionDifficulty = 0;
    std::vector<LeaderboardLogic> leaderboardLogics;
    std::vector<BotLogic> botLogics;
    void Describe(Base::Fields& f);
};

struct LocalLeaderboardInfo {
    bool isAutoPopulateOnInitialize = false;
    std::vector<LogicInfoByDifficulty> logicInfosByDifficulty; // the last one is for all others
    // Opponents also play while the player does not.
    std::vector<RefreshByElapsedTimeInfo> refreshesByElapsedTimeSincePlayerScoreLastUpdated,
        refreshesByElapsedTimeSinceEventStarted, refreshesByElapsedTimeRandomSincePlayerScoreLastUpdated;
    void Describe(Base::Fields& f);
};

struct LeaderboardInfo {
    std::string id;
    LeaderboardType leaderboardType = LeaderboardType::Last;
    std::int32_t maxCapacity = 0; // with the player
    bool isLocal = false;
    LocalLeaderboardInfo localLeaderboardInfo;
    std::int32_t startBotIndex = -1; // any

    /// Where developers choose one.
    std::string GroupTitle() const { return id.empty() ? "None" : id; }
    void Describe(Base::Fields& f);
};

class LeaderboardsConfig final : public RemoteConfigForControllerWithInstance<LeaderboardsConfig> {
public:
    std::vector<LeaderboardInfo> leaderboardInfos;

    /// The first whose id is a part of this one: competitions of one kind differ only in what follows. Null when there
    /// is none.
    const LeaderboardInfo* GetLeaderboardInfo(std::string_view id) const;
    void Describe(Base::Fields& f) override;
};

} // namespace Dodi
