#pragma once

#include "engine/content/Json.h"
#include "features/duel/PvpEvent.h"

namespace Dodi {

class BotPlayer;
class LeaderboardsManager;
class LocalLeaderboard;
class MainManager;

/// Statistics of the duels and their event.
void TellPvp(const MainManager& game, const PvpStorage& save, const char* event,
             std::initializer_list<std::pair<const char*, Engine::Json>> values = {});

/// The rules of one duel: the player and his opponent hit each other with points, until one of them has no health left
/// or the time is over.
class PvpDuelController final {
public:
    PvpDuelController(MainManager& game, LeaderboardsManager& leaderboards, const PvpConfig& config, PvpStorage& save)
        : game(game), leaderboards(leaderboards), config(config), save(save) {}

    const PvpDuelInfo& GetCurrentDuelInfo() const;
    bool IsAllDuelsPassed() const;
    /// Also the health of both sides.
    int ScoreToWin() const { return GetCurrentDuelInfo().WinScoreAmount; }
    Base::TimeSpan DuelTimeLeft() const;
    int PlayerScore() const;
    int OpponentScore() const;
    BotPlayer Opponent() const;
    bool HasWon() const;
    /// That the statistics know.
    int LastPlayerHealth() const { return lastHealth; }

    /// Against somebody whom the player has not seen for a while.
    void StartDuel();
    /// He comes back to the one in the save.
    void Initialize();
    /// Once a second.
    void Update();
    /// The next one after a victory, or the same again.
    void SetNextDuel();
    /// Nothing stays of it.
    void Dispose();

    /// A level brings points when it is won. With `isSkipBotLogic` the opponent does not answer it.
    void AddScoreForLocalPlayer(bool isWin, int score, int multiplyScoreFactor, bool isSkipBotLogic);

    /// The opponent has scored; with both scores from before.
    Base::Signal<int /*player*/, int /*opponent*/> OnOpponentDealDamage;
    /// When the opponent is going to score.
    std::optional<Base::DateTime> NextDamage() const;

    // --- levels
    void StartLevel() { isDuelLevel = save.State() == PvpState::ActiveDuel; }
    /// What is certain counts at once: many leave the game while a victory is celebrated. That brings the rest.
    void CompleteLevel(bool isWin, int points, int factor);
    void AwardLevel(int points, int factor);
    /// Of the last one, until the player has seen it arrive.
    int LevelScore = 0;
    /// Of a level that was won when its duel was over; they count in the next one.
    int LatePoints() const { return latePoints; }

    // --- for developers
    /// It is decided now.
    void FinishDuel_ByCheats(bool isForceWin);
    void AddScoreForOpponent(int scoreAmount);
    void SetDuelNumber(int duelNumber);

private:
    DuelSaveModel& Duel() const { return *save.ActivePvp->Duel; }
    /// It is not decided, and somebody counts its points.
    bool IsFighting() const { return save.State() == PvpState::ActiveDuel && leaderboard; }
    std::string FindOpponent() const;
    void OpenLeaderboard(Base::DateTime end);
    /// He may have met them while his clock was ahead.
    void SetOpponentMode() const;
    void CheckDuelWinner(bool wasPlayerThere = true);
    void FinishDuel(bool wasPlayerThere = true);
    void LookAtOpponent();
    void RememberScores();
    void TellHit(int score, const char* side) const;
    void MarkForSaving() const;

    MainManager& game;
    LeaderboardsManager& leaderboards;
    const PvpConfig& config;
    PvpStorage& save;
    LocalLeaderboard* leaderboard = nullptr;
    int lastPlayerScore = 0, lastOpponentScore = 0, lastHealth = 0;
    int untoldScore = 0; // of a level, for the statistics: they get it as a whole
    int latePoints = 0;
    bool isDuelLevel = false; // it has begun in a duel
};

} // namespace Dodi
