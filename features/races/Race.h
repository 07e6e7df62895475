#pragma once

#include "app/configs/FeatureRecords.h"
#include "features/leaderboards/LocalLeaderboard.h"

#include <span>

namespace Dodi {

class LeaderboardsManager;

/// A race as it is saved. Each event has its own names for some of this.
struct RaceRecord {
    std::int32_t Number = 0; // within the event; 1 is the first
    Base::DateTime StartTime, EndTime;
    std::string LeaderboardInstanceId;
    std::vector<LeaderboardPlayerResultInfo> LastPresentedRating; // as the player has last seen it
    std::vector<LeaderboardPlayerResultInfo> LastProcessedRating; // as it was when somebody last looked after it
    std::int32_t Match3WinsAmount = 0;
    bool RewardsClaimed = false, IsClosed = false;
    bool IsPlayerWon = false; // when it was closed

    static std::int32_t AverageWins(std::span<const RaceRecord* const> races);
};

struct RaceRules {
    std::string leaderboardId;
    int goal = 0, racers = 0;
    std::span<const FeatureRewardPackConfig> prizes; // of the first place, the second ...
    /// Whoever loses a level begins anew, the opponents too; and who gets to the goal has won, whatever his place.
    bool isAllOrNothing = false;
    /// For the player when he gets to the goal, and for all with the last prize. Else only its time ends it.
    bool endsWhenWon = true;
};

/// The player and some opponents run for a number of won levels. Those who are there first get the prizes. All that a
/// race has stands in its record and in its leaderboard, so that this can be made whenever somebody asks.
class Race {
public:
    Race(LeaderboardsManager& leaderboards, RaceRecord& record, RaceRules rules, Base::DateTime now);

    RaceRecord& Record;
    const RaceRules Rules;

    /// With its opponents, who are new in a new race.
    LocalLeaderboard* Open();
    /// Null when nobody has designed it.
    LocalLeaderboard* Table() const;

    std::vector<LeaderboardPlayerResultInfo> ActualRating() const;
    LeaderboardPlayerResultInfo PlayerRatingInfo() const;

    Base::TimeSpan TimeLeft() const { return Record.EndTime - now; }
    /// He has got to the goal, and there was still a prize.
    bool HasPlayerWon() const;
    bool IsOver() const;
    /// No prize is left, as far as the player can see.
    bool IsDecided() const;
    bool CanClaim() const { return IsOver() && !Record.RewardsClaimed && HasPlayerWon(); }
    const FeatureRewardPackConfig& Prize() const;
    /// Since the player has last seen it: he has another place, or gets nothing.
    bool HasNews() const;

    /// Answers by how much it has brought the player forward.
    int CompleteMatch3(bool isWin);
    /// After each move of theirs: nobody is beyond the goal, and no more are there than prizes. The last ones wait just
    /// before it.
    void CheckAndFreezeBots();
    /// For developers: it is over, and the player is there as this one.
    void EndRaceAtPosition_ByCheats(int requiredPosition);
    /// Its opponents are forgotten, and only how it has ended stays.
    void Close();

private:
    int CountThere(const auto& racers) const;
    bool ArePrizesTaken(int racersThere) const;
    bool HasFallen(const LeaderboardPlayerInfo& opponent) const;
    void Place(const std::string& userId, int score, bool isFrozen) const;

    LeaderboardsManager& leaderboards;
    const Base::DateTime now;
};

} // namespace Dodi
