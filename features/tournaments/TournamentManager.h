#pragma once

#include "engine/content/Json.h"
#include "features/tournaments/Tournaments.h"

namespace Dodi {

class LeaderboardsManager;
class LocalLeaderboard;
class MainManager;

/// Rules of tournaments. The player pays a fee to join one, and then plays for a limited time against opponents, who
/// join later and have the same time. When all have finished, the best ones get prizes. The strength of the opponents
/// depends on how much the player has won in this week.
class TournamentManager {
public:
    TournamentManager(MainManager& game, LeaderboardsManager& leaderboards, const TournamentFeatureConfig& config,
                      TournamentsStorage& save);

    WeeklyEvent Event;
    /// Raised when the places and prizes of one or more tournaments are final.
    Base::Signal<> TournamentsEnded;

    /// Must be called twice a second.
    void RefreshSelf();

    // --- joining

    bool IsTournamentAvailableToStart(const TournamentModel& model) const;
    /// Sorted by fee, the cheapest first.
    std::vector<const TournamentModel*> AvailableTournaments() const;
    bool TutorialCompleted() const { return save.LastCompletedTutorialStep > 0; }
    void TutorialStepCompleted(int step);
    bool CanPayEntryFee(const TournamentModel& model) const;
    /// Pays the fee and starts a tournament. Returns null if the week is over, the fee is too high, or the rules for
    /// opponents are missing.
    TournamentInfo* PlayTournament(const TournamentModel& model);

    // --- playing. Pointers to tournaments are invalid after one was added or deleted: keep their ids.

    /// Null while the player takes part in none.
    TournamentInfo* GetCurrentPlayingTournament() const;
    /// Returns the time that the player has left; 0 or less when it is over.
    Base::TimeSpan TimeToComplete(const TournamentInfo& tournament) const;
    /// Null if the leaderboard is not running.
    LocalLeaderboard* Board(const TournamentInfo& tournament) const;
    int PlayerPlace(const TournamentInfo& tournament) const; // 1 if it is unknown
    void CompleteMatch3(bool isWin, int score, int factor);

    // --- for developers

    /// Ends the time of all players. The next RefreshSelf() determines the winners. Returns false if the tournament was
    /// over already.
    bool CompleteByCheats(TournamentInfo& tournament) const;

    // --- prizes

    /// Pays the prize of a tournament; after the end of the week, all prizes that are left. Returns what was paid.
    std::vector<RewardInfo> ClaimRewards(int tournamentInstanceId);

    // --- notifications

    void OnUserLooksAtTournaments();
    bool NeedNotify() const;

    void MarkForSaving() const;

private:
    bool IsRunning(const TournamentInfo& tournament) const;
    bool IsPlaying(const TournamentInfo& tournament) const;
    void InitLeaderboard(const TournamentInfo& tournament) const;
    void CorrectTimes(TournamentInfo& tournament, const TournamentModel& model) const;
    bool CheckCompleted(TournamentInfo& tournament, const TournamentModel& model) const;
    /// Stores the player's prize in the record. It is paid by ClaimRewards().
    void PayReward(TournamentInfo& tournament, const TournamentModel& model);
    void AddOpponents(TournamentInfo& tournament, const TournamentModel& model) const;
    void AddMissedOpponents(TournamentInfo& tournament, const TournamentModel& model) const;
    /// Adds an opponent with this score, who has already played for some time. `hasFinished`: their time is over
    /// already.
    void AddOpponent(TournamentInfo& tournament, int score = 0, Base::TimeSpan played = {},
                     bool hasFinished = false) const;
    int RoundedAverageWins() const;
    /// `levelOffset` is added to the number of the player's level: 1 names the level after it.
    void SendAnalytics(const char* event, std::initializer_list<Engine::Json::Member> values,
                       const TournamentInfo* tournament = nullptr, int levelOffset = 0) const;

    MainManager& game;
    LeaderboardsManager& leaderboards;
    const TournamentFeatureConfig& config;
    TournamentsStorage& save;
    const std::string playerId;
    Base::Connections events;
};

} // namespace Dodi
