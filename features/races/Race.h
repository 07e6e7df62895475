#pragma once

#include "app/configs/FeatureRecords.h"
#include "features/leaderboards/LocalLeaderboard.h"

#include <span>

namespace Dodi {

class LeaderboardsManager;

/// Saved state of one race. Each event writes it with its own field names.
struct RaceRecord {
    std::int32_t Number = 0; // position within the event; 1 is the first race
    Base::DateTime StartTime, EndTime;
    std::string LeaderboardInstanceId;
    std::vector<LeaderboardPlayerResultInfo> LastPresentedRating; // standings that the player has last seen
    /// Standings after the last CheckAndFreezeBots(): show which opponents have lost points since. Only with
    /// isAllOrNothing.
    std::vector<LeaderboardPlayerResultInfo> LastProcessedRating;
    std::int32_t Match3WinsAmount = 0;
    bool RewardsClaimed = false, IsClosed = false;
    bool IsPlayerWon = false; // result of the race, set by Close()
    /// The player has won while online. A lost level does not take the victory away, even if the network is gone.
    bool IsVictoryFinal = false;

    static std::int32_t AverageWins(std::span<const RaceRecord* const> races);
};

struct RaceRules {
    std::string leaderboardId;
    int goal = 0, racers = 0;                        // won levels to the goal; racers with the player
    std::span<const FeatureRewardPackConfig> prizes; // for the first place, the second ...
    /// Whoever loses a level starts again from 0, opponents too. Whoever reaches the goal has won, whatever their
    /// place.
    bool isAllOrNothing = false;
    /// True: the race ends for the player at the goal, and for everyone when all prizes are taken. False: it only ends
    /// when its time is over.
    bool endsWhenWon = true;
};

/// A race of the player against some opponents: whoever reaches a number of won levels first gets a prize. A Race is a
/// temporary view of a RaceRecord and its leaderboard; RaceController::ActualRace() creates it when needed.
class Race {
public:
    Race(LeaderboardsManager& leaderboards, RaceRecord& record, RaceRules rules, Base::DateTime now);

    RaceRecord& Record;
    const RaceRules Rules;

    /// Starts the leaderboard of the race, with new opponents if the race is new. Returns null if its config is
    /// missing.
    LocalLeaderboard* Open();
    /// Null before Open(), after Close(), or if the leaderboard's config is missing.
    LocalLeaderboard* Table() const;

    std::vector<LeaderboardPlayerResultInfo> ActualRating() const;
    LeaderboardPlayerResultInfo PlayerRatingInfo() const;

    Base::TimeSpan TimeLeft() const { return Record.EndTime - now; }
    /// Returns true if the player has reached the goal in time for a prize. With isAllOrNothing any place wins.
    bool HasPlayerWon() const;
    bool IsOver() const;
    /// Returns true if all prizes are taken. Always false without endsWhenWon.
    bool IsDecided() const;
    bool CanClaim() const { return IsOver() && !Record.RewardsClaimed && HasPlayerWon(); }
    const FeatureRewardPackConfig& Prize() const;
    /// Returns true if the player's place has changed since they last saw the race, or if the race is over and they get
    /// nothing.
    bool HasNews() const;

    /// Counts a level that the player has finished. Returns the number of steps that it has brought them forward: 0 or
    /// 1.
    int CompleteMatch3(bool isWin);
    /// Remembers a victory that the player can claim now.
    void KeepVictory() { Record.IsVictoryFinal |= CanClaim(); }
    /// Corrects the scores of opponents. Must be called after each of their moves. None may pass the goal, and no more
    /// may reach it than there are prizes: the last ones are put back just before it.
    void CheckAndFreezeBots();
    /// Gives the player this place and ends the race.
    void EndRaceAtPosition_ByCheats(int requiredPosition);
    /// Saves who has won, and deletes the leaderboard.
    void Close();

private:
    int CountAtGoal(const auto& racers) const;
    bool ArePrizesTaken(int racersAtGoal) const;
    bool HasLostPoints(const LeaderboardPlayerInfo& opponent) const;
    void SetScore(const std::string& userId, int score, bool isFrozen) const;

    LeaderboardsManager& leaderboards;
    const Base::DateTime now;
};

} // namespace Dodi
