/*
 * Describes the rules for opponents to the configuration reader, finds the rules for a competition
 * and computes points from them. The Describe() methods name the fields of the nested structures
 * and set limits for some counts. GetLeaderboardInfo() picks an entry by the competition's id, and
 * ScoringLogic::Calculate() turns one scoring rule and the player's score into a number, with the
 * application's random generator where the rule leaves a choice.
 */
#include "features/leaderboards/LeaderboardsConfig.h"

#include "base/Random.h"
#include "engine/app/Application.h"

#include <algorithm>
#include <cmath>

namespace Dodi {
namespace {

// Takes its ends in either order and includes both: 5 and 2 become Integer(2, 6), whose upper end
// is exclusive.
int RandomBetween(int a, int b) { return Engine::App().random.Integer(std::min(a, b), std::max(a, b) + 1); }

// A divisor of 0, also from a number missing in the rules, gives 0. In the default rounding mode
// halves go to the even neighbour: 5 / 2 gives 2, but 7 / 2 gives 4.
int DivideRounded(int total, int divisor) {
    return divisor == 0 ? 0 : static_cast<int>(std::nearbyint(static_cast<float>(total) / static_cast<float>(divisor)));
}

} // namespace

int ScoringLogic::Calculate(int playerScore, int scoreToWin) const {
    using enum ScoreChooserType;
    // Numbers missing at the end of the list count as 0, so a short list is never read past its
    // end.
    const auto number = [this](std::size_t index) { return index < scores.size() ? scores[index] : 0; };
    // A score of 0 is taken as "none yet" and replaced by the number at this index.
    const auto orElse = [&](int value, std::size_t index) { return value != 0 ? value : number(index); };
    switch (scoreChooserType) {
    case SingleEqualsPlayerScore: return orElse(playerScore, 0);
    case RandomInRange: return RandomBetween(number(0), number(1));
    case RandomInRangeToPlayerScore: return RandomBetween(number(0), orElse(playerScore, 1));
    case RandomFromPool: return Engine::App().random.Pick(scores);
    // With the numbers 10 and 3, a score of 8 gives 5, a score of 2 gives 0, and no score gives 10
    // - 3 = 7.
    case FormulaWithSingleEqualsPlayerScore: return std::max(0, orElse(playerScore, 0) - number(1));
    case FormulaWithRandomInRange: return std::max(0, orElse(playerScore, 0) - RandomBetween(number(1), number(2)));
    case RandomInRangeFromPlayerScore: return RandomBetween(orElse(playerScore, 0), number(1));
    case FormulaWithRandomInRangeToSingle: {
        const int deduction = Engine::App().random.Integer(number(1), number(2));
        // The deduction is drawn first, and its result then bounds a second draw: score 20,
        // deduction 5 and a fourth number of 30 give the bounds 15 and 30.
        return std::max(0, Engine::App().random.Integer(std::max(0, orElse(playerScore, 0) - deduction), number(3)));
    }
    case FormulaWithRandomTwoInRageToSingle: {
        // The player's own score plays no part here. With 90 points to win and the divisors 9 and
        // 3, the bounds are 10 and 30; the third number is not used.
        const int goal = orElse(scoreToWin, 0);
        return std::max(0,
                        Engine::App().random.Integer(DivideRounded(goal, number(1)), DivideRounded(goal, number(3))));
    }
    }
    return 0;
}

Base::Result<> ScoringLogic::Check() const {
    // Holds for each number whatever its role, divisors included, and keeps sums of configured
    // numbers, such as the + 1 in RandomBetween(), far from the limits of int.
    constexpr int MaxScore = 1'000'000;
    const bool isValid = std::ranges::all_of(scores, [](int score) { return -MaxScore <= score && score <= MaxScore; });
    return isValid ? Base::Result<>() : Base::Error{"a score is too large or too small", ""};
}

void OpponentUpdateScoreLogic::Describe(Base::Fields& f) {
    FIELDS(f, opponentsCount, scoringLogicByResults)("logicRepeatCount", logicRepeatCount, {.atLeast = 0});
    FIELDS(f, minutesCooldown);
}

void BotLogic::Describe(Base::Fields& f) {
    FIELDS(f, position)("actionsCountAfterActivate", actionsCountAfterActivate, {.atLeast = 0});
    FIELDS(f, actionsCountToMultiplyScore, scoringLogicByResults);
    f("breakthroughsCount", breakthroughsCount, {.atLeast = 0});
    FIELDS(f, looseToBreakthroughsCount, scoringLogicToBreakthroughs, minutesToOneBreakthrough,
           isEnableWinsToBreakthroughsCount, winsToBreakthroughsCount, scoringLogicToWinBreakthroughs, cooldownMinutes);
}

void LogicInfoByDifficulty::Describe(Base::Fields& f) {
    FIELDS(f, levelRangeDifficulty, winPositionDifficulty, leaderboardLogics, botLogics);
}

void LocalLeaderboardInfo::Describe(Base::Fields& f) {
    FIELDS(f, isAutoPopulateOnInitialize, logicInfosByDifficulty, refreshesByElapsedTimeSincePlayerScoreLastUpdated,
           refreshesByElapsedTimeSinceEventStarted, refreshesByElapsedTimeRandomSincePlayerScoreLastUpdated);
}

void LeaderboardInfo::Describe(Base::Fields& f) {
    FIELDS(f, id, leaderboardType);
    f("maxCapacity", maxCapacity, {.atLeast = 0, .atMost = 10000});
    FIELDS(f, isLocal, localLeaderboardInfo, startBotIndex);
}

const LeaderboardInfo* LeaderboardsConfig::GetLeaderboardInfo(std::string_view id) const {
    // The order of the list matters: an entry "duel" also matches "duel_vip_3", so a more specific
    // "duel_vip" has to stand before it. Entries without an id are skipped, because an empty text
    // is found in any id. The result points into leaderboardInfos and is valid only until that
    // list changes.
    const auto found = std::ranges::find_if(
        leaderboardInfos, [id](auto& info) { return !info.id.empty() && id.find(info.id) != std::string_view::npos; });
    return found == leaderboardInfos.end() ? nullptr : &*found;
}

void LeaderboardsConfig::Describe(Base::Fields& f) {
    ControllerConfig::Describe(f);
    REMOTE_FIELDS(f, leaderboardInfos);
}

Base::Result<> LeaderboardsConfig::Populate(const Engine::Json& json, const Engine::JsonReading& options) {
    if (!json.IsObject() || json.Has("enable")) return ControllerConfig::Populate(json, options);
    // The input is const, so the current value of enable is added to a copy.
    Engine::Json complete = json;
    complete.Set("enable", enable);
    return ControllerConfig::Populate(complete, options);
}

} // namespace Dodi
