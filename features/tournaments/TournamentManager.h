#pragma once

#include "engine/content/Json.h"
#include "features/tournaments/Tournaments.h"

namespace Dodi {

class LeaderboardsManager;
class LocalLeaderboard;
class MainManager;

/// The rules of tournaments. The player pays to join one, and plays for a while against others, who join as he does and
/// have as much time. When all are done the best ones get prizes. How good the others are depends on how much the
/// player has won in this week.
class TournamentManager {
public:
    TournamentManager(MainManager& game, LeaderboardsManager& leaderboards, const TournamentFeatureConfig& config,
                      TournamentsStorage& save);

    WeeklyEvent Event;

    /// Twice a second.
    void RefreshSelf();

    // --- joining

    bool IsTournamentAvailableToStart(const TournamentModel& model) const;
    /// The cheapest ones first.
    std::vector<const TournamentModel*> AvailableTournaments() const;
    bool TutorialCompleted() const { return save.LastCompletedTutorialStep > 0; }
    void TutorialStepCompleted(int step);
    bool CanPayEntryFee(const TournamentModel& model) const;
    /// Null when the week is over, the fee is too high, or there are no rules for its opponents.
    TournamentInfo* PlayTournament(const TournamentModel& model);

    // --- playing. Tournaments move when one is added or forgotten: keep their numbers.

    /// Null while he plays none.
    TournamentInfo* GetCurrentPlayingTournament() const;
    /// Until the player's time is over; below 0 when it is.
    Base::TimeSpan TimeToComplete(const TournamentInfo& tournament) const;
    /// Null while its board is not there.
    LocalLeaderboard* Board(const TournamentInfo& tournament) const;
    int PlayerPlace(const TournamentInfo& tournament) const; // 1 while nobody knows
    void CompleteMatch3(bool isWin, int score, int factor);

    // --- for developers

    /// Everybody's time is over. The next refresh says who has won. False when it was so already.
    bool CompleteByCheats(TournamentInfo& tournament) const;

    // --- prizes

    /// This one; after the week all of them. Answers what the player has got.
    std::vector<RewardInfo> ClaimRewards(int tournamentInstanceId);

    // --- whether there is something to see

    void OnUserLooksAtTournaments();
    bool NeedNotify() const;

    void MarkForSaving() const;

private:
    bool IsRunning(const TournamentInfo& tournament) const;
    bool IsPlaying(const TournamentInfo& tournament) const;
    void InitLeaderboard(const TournamentInfo& tournament) const;
    bool CheckCompleted(TournamentInfo& tournament, const TournamentModel& model) const;
    void PayReward(TournamentInfo& tournament, const TournamentModel& model);
    void AddOpponents(TournamentInfo& tournament, const TournamentModel& model) const;
    void AddMissedOpponents(TournamentInfo& tournament, const TournamentModel& model) const;
    /// He has just come, or has played for so long.
    void AddOpponent(TournamentInfo& tournament, int score = 0, Base::TimeSpan played = {},
                     bool isThrough = false) const;
    int RoundedAverageWins() const;
    void Tell(const char* event, std::initializer_list<Engine::Json::Member> values,
              const TournamentInfo* tournament = nullptr, int levelOffset = 0) const;

    MainManager& game;
    LeaderboardsManager& leaderboards;
    const TournamentFeatureConfig& config;
    TournamentsStorage& save;
    const std::string playerId;
    Base::Connections events;
};

} // namespace Dodi
