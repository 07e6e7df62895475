#pragma once

#include "engine/content/Json.h"
#include "features/duel/PvpEvent.h"

namespace Dodi {

class BotPlayer;
class LeaderboardsManager;
class LocalLeaderboard;
class MainManager;

/// Sends an analytics event about duels.
void SendPvpAnalytics(const MainManager& game, const PvpStorage& save, const char* event,
                      std::initializer_list<std::pair<const char*, Engine::Json>> values = {});

/// Rules of one duel. Player and opponent hit each other with the points that they get for levels, until one of them
/// has no health left, or the time is over.
class PvpDuelController final {
public:
    PvpDuelController(MainManager& game, LeaderboardsManager& leaderboards, const PvpConfig& config, PvpStorage& save)
        : game(game), leaderboards(leaderboards), config(config), save(save) {}

    const PvpDuelInfo& GetCurrentDuelInfo() const;
    bool IsAllDuelsPassed() const;
    /// Points that win the duel; also the health of both sides at the beginning.
    int ScoreToWin() const { return GetCurrentDuelInfo().WinScoreAmount; }
    Base::TimeSpan DuelTimeLeft() const;
    int PlayerScore() const;
    int OpponentScore() const;
    BotPlayer Opponent() const;
    bool HasWon() const;
    /// The player's health when the scores were last updated. It stays after the duel, because analytics report it
    /// then.
    int LastPlayerHealth() const { return lastHealth; }

    /// Begins a duel. The opponent gets a face that the player has not seen recently.
    void StartDuel();
    /// Continues the duel from the save.
    void Initialize();
    /// Called once a second.
    void Update();
    /// Prepares the next duel after a victory, else the same one again.
    void SetNextDuel();
    /// Deletes the duel with its scores.
    void Dispose();

    /// For developers: acts as if a level had been played; only a won one brings points. With `isSkipBotLogic` the
    /// opponent does not react.
    void AddScoreForLocalPlayer(bool isWin, int score, int multiplyScoreFactor, bool isSkipBotLogic);

    /// Raised when the opponent has scored, with both scores from before.
    Base::Signal<int /*player*/, int /*opponent*/> OnOpponentDealDamage;
    /// Next time at which the opponent scores without a level of the player; none if there is no such time.
    std::optional<Base::DateTime> NextDamage() const;

    // --- levels
    void StartLevel() { isDuelLevel = save.State() == PvpState::ActiveDuel; }
    /// CompleteLevel() counts what is certain at once, because many players leave the game while a victory is
    /// celebrated. AwardLevel() adds the points of the celebration.
    void CompleteLevel(bool isWin, int points, int factor);
    void AwardLevel(int points, int factor);
    /// Points of the last level, until the player has seen them arrive.
    int LevelScore = 0;
    /// Points of a level that was won after its duel had ended. They count in the next duel.
    int LatePoints() const { return latePoints; }

    // --- for developers
    /// Ends the duel now.
    void FinishDuel_ByCheats(bool isForceWin);
    void AddScoreForOpponent(int scoreAmount);
    void SetDuelNumber(int duelNumber);

private:
    DuelSaveModel& Duel() const { return *save.ActivePvp->Duel; }
    /// True if the duel is undecided, and has a leaderboard that counts the points.
    bool IsFighting() const { return save.State() == PvpState::ActiveDuel && leaderboard; }
    std::string FindOpponent(const std::string& face) const;
    void OpenLeaderboard(Base::DateTime end);
    /// Makes the opponent better after several victories in a row.
    void UpdateOpponentStrength() const;
    void CheckDuelWinner(bool wasPlayerPresent = true);
    void FinishDuel(bool wasPlayerPresent = true);
    void CheckOpponentScore();
    void RememberScores();
    void ReportHit(int score, const char* side) const;
    void MarkForSaving() const;

    MainManager& game;
    LeaderboardsManager& leaderboards;
    const PvpConfig& config;
    PvpStorage& save;
    LocalLeaderboard* leaderboard = nullptr;
    int lastPlayerScore = 0, lastOpponentScore = 0, lastHealth = 0;
    int unreportedScore = 0; // points of a level that were not reported yet
    int latePoints = 0;
    bool isDuelLevel = false; // the current level began during a duel
};

} // namespace Dodi
