#pragma once

#include "app/storage/StorageItem.h"
#include "app/time/CheckedTime.h"
#include "features/leaderboards/LeaderboardsConfig.h"

#include <functional>
#include <span>

namespace Dodi {

class BotPlayer;
class BotsService;

/// Saved state of one player in a competition.
struct LeaderboardPlayerInfo {
    std::string userId; // a number for opponents
    std::int32_t score = 0;
    bool isScoreFrozen = false;        // opponents' rules do not change the score
    std::int64_t scoreChangedDate = 0; // DateTime::Ticks(); 0 = unknown
    void Describe(Base::Fields& f);
};

/// The same player with all that is shown of them.
struct LeaderboardPlayerResultInfo {
    std::string userId, userName, countryCode, avatarId, userFrameColor, userNameColor;
    std::int32_t position = 0, score = 0; // position: 1 = first, 0 = none
    std::int64_t scoreChangedDate = 0;    // DateTime::Ticks(); 0 = unknown
    bool isScoreFrozen = false;
    std::int32_t level = 0;       // only in some competitions
    std::int32_t lowestLevel = 0; // opponents' profiles show at least this level; 0 = that of the coin duel

    /// Return the profile of the player or of an opponent, without position and score.
    static LeaderboardPlayerResultInfo OfPlayer();
    static LeaderboardPlayerResultInfo OfBot(const BotPlayer& bot);

    /// Removes frame and name colour of opponents. The player keeps theirs.
    void RemoveOpponentColors();
    void Describe(Base::Fields& f);
    friend bool operator==(const LeaderboardPlayerResultInfo&, const LeaderboardPlayerResultInfo&) = default;
};

/// Saved state of a rival; see BotLogic.
struct DedicatedBot {
    struct BotMultiplyScoreTrigger {
        std::int32_t actionsToActivate = 0, multiplyAmount = 0;
        void Describe(Base::Fields& f) { f("actionsToActivate", actionsToActivate)("multiplyAmount", multiplyAmount); }
    };
    std::int32_t initialPosition = 0; // identifies the BotLogic
    std::string userId;
    std::int32_t actionsRemaingCount = 0, breakthroughsRemaingCount = 0, loosesToBreakthroughsCount = 0,
                 winsToBreakthroughsCount = 0;
    bool isActive = false, isBreakthroughMode = false, isOnCooldown = false;
    std::int64_t endCooldownTicks = 0;
    std::vector<BotMultiplyScoreTrigger> botMultiplyScoreTrigger;

    Base::DateTime nextBreakthrough; // not saved: after a restart, the wait begins anew
    void Describe(Base::Fields& f);
};

struct LocalLeaderboardData {
    struct CooldownTime : PositionRange {
        Base::DateTime time;
        void Describe(Base::Fields& f) {
            PositionRange::Describe(f);
            f("time", time);
        }
    };
    struct LogicRepeatCount : PositionRange {
        std::int32_t count = 0;
        void Describe(Base::Fields& f) {
            PositionRange::Describe(f);
            f("count", count);
        }
    };

    std::vector<LeaderboardPlayerInfo> players;
    std::vector<LeaderboardPlayerInfo> snapshot; // standings that the player sees without a network
    std::vector<DedicatedBot> dedicatedBots;
    std::vector<CooldownTime> cooldownTimes;
    std::vector<LogicRepeatCount> logicRepeatCounts;
    std::int32_t leaderboardLevelDifficulty = 0, leaderboardWinDifficulty = 0;
    std::int32_t lastLocalPlayerScore = 0, lastScoreToWin = 0;
    Base::DateTime lastTimeRefreshedSinceEventStarted, lastTimeRefreshedSincePlayerScore, lastTimeUserScoreRefreshed;
    /// Order in which the random pauses of LocalLeaderboardInfo are used.
    std::vector<std::int32_t> randomMinutesOnEventStartedIndexes;
    std::int32_t lastBotIndex = -1;
    void Describe(Base::Fields& f);
};

/// Time at which opponents score without a level of the player. `isWin`: they score as if the player had won one, else
/// as if the player had lost one.
struct RefreshTime {
    Base::DateTime time;
    bool isWin = false;
};

enum class LeaderboardOrder {
    Score,        // among equal scores, the player comes first
    ScoreAndDate, // among equal scores, the older one comes first
};

/// Interface of all competitions, wherever their opponents are.
class ILeaderboard {
public:
    virtual ~ILeaderboard() = default;

    virtual const std::string& Id() const = 0;
    /// Raised when opponents may have moved.
    Base::Signal<> Refreshed;

    /// Sets the score, whatever the LeaderboardType is.
    virtual void SetScore(const std::string& userId, int score) = 0;
    /// Applies a result as the LeaderboardType says. New players join.
    virtual void SubmitScore(const std::string& userId, int score) = 0;
    virtual void FreezeScore(const std::string& userId, bool isFrozen) = 0;
    /// Called when the player has won or lost a level: opponents get their points. With a factor of at least 2, rivals
    /// get the same factor some levels later.
    virtual void RefreshLeaderboard(bool isWin, int multiplyScoreFactor = 0) = 0;

    virtual std::vector<LeaderboardPlayerResultInfo> GetLeaderboard(int startPosition = 0,
                                                                    int maxResultsCount = 50) const = 0;
    /// Returns this player and those who follow. Empty if the player does not take part.
    virtual std::vector<LeaderboardPlayerResultInfo> GetLeaderboardAroundPlayer(const std::string& userId,
                                                                                int maxResultsCount) const = 0;
    /// Seconds until opponents score by themselves, the next time first.
    virtual std::vector<double> GetNextRegisteredRefreshesInSeconds() const = 0;
    /// Takes the next opponent from the list of names, and returns their index: another one with each call.
    virtual int GetNextBotIndex() = 0;
};

/// Competition on a server. There is no such server yet: it only has an id, and ignores all scores.
class RemoteLeaderboard final : public ILeaderboard {
public:
    explicit RemoteLeaderboard(std::string id) : id(std::move(id)) {}

    const std::string& Id() const override { return id; }
    void SetScore(const std::string&, int) override {}
    void SubmitScore(const std::string&, int) override {}
    void FreezeScore(const std::string&, bool) override {}
    void RefreshLeaderboard(bool, int) override {}
    std::vector<LeaderboardPlayerResultInfo> GetLeaderboard(int, int) const override { return {}; }
    std::vector<LeaderboardPlayerResultInfo> GetLeaderboardAroundPlayer(const std::string&, int) const override {
        return {};
    }
    std::vector<double> GetNextRegisteredRefreshesInSeconds() const override { return {}; }
    int GetNextBotIndex() override { return -1; }

private:
    const std::string id;
};

/// Competition with simulated opponents. They score when the player has played a level, and at certain times, even
/// while the game is closed.
class LocalLeaderboard final : public ILeaderboard {
public:
    struct Period {
        Base::DateTime start, end;
    };
    /// Continues the saved competition, or begins a new one.
    LocalLeaderboard(std::string id, const LeaderboardInfo& info, Period period, bool isRunning, LeaderboardOrder order,
                     CheckedTime now, const BotsService& bots);
    LocalLeaderboard(const LocalLeaderboard&) = delete;

    const std::string& Id() const override { return id; }
    Base::DateTime StartTime() const { return period.start; }
    Base::DateTime EndTime() const { return period.end; }

    // --- scores

    static std::string PlayerId();
    void SetScore(const std::string& userId, int score) override;
    void SubmitScore(const std::string& userId, int score) override;
    void SubmitPlayerScore(int score);
    /// Replaces the result of the last SubmitPlayerScore().
    void ResubmitPlayerScore(int score);
    void FreezeScore(const std::string& userId, bool isFrozen) override;
    /// Sorts by score. In a new competition the player is last, until someone scores or this is called.
    void Sort();
    /// Sets when the player reached the current score.
    void SetScoreRefreshedDate(const std::string& userId, Base::DateTime time);

    // --- standings

    std::vector<LeaderboardPlayerResultInfo> GetLeaderboard(int startPosition = 0,
                                                            int maxResultsCount = 50) const override;
    std::vector<LeaderboardPlayerResultInfo> GetLeaderboardAroundPlayer(const std::string& userId,
                                                                        int maxResultsCount) const override;
    /// The real standings, even if the player has no network and sees old ones.
    const std::vector<LeaderboardPlayerInfo>& LivePlayers() const { return Data().players; }
    /// The position is 0 if the player does not take part.
    LeaderboardPlayerResultInfo GetPlayer(const std::string& userId) const;
    LeaderboardPlayerResultInfo GetPlayer() const { return GetPlayer(PlayerId()); }

    /// Logs an error for each of these players who is missing. In a duel, that means a damaged save.
    void ReportMissing(std::initializer_list<std::string> userIds) const;

    // --- opponents

    void RefreshLeaderboard(bool isWin, int multiplyScoreFactor = 0) override;
    /// Current rules of the opponents; null if the config has none.
    const LogicInfoByDifficulty* GetLogicInfoByDifficulty() const;
    /// Next time at which opponents score by themselves; none if they never do.
    std::optional<Base::DateTime> NextRefresh() const;
    std::vector<double> GetNextRegisteredRefreshesInSeconds() const override;
    /// Moves the opponents whose time has come.
    void Update();
    void SetRunning(bool value) { isRunning = value; }
    /// Stops all opponents and shows the real standings, even without a network. Called before prizes are paid.
    void Settle();
    /// Chooses the rules of the opponents; see LogicInfoByDifficulty.
    void SetDifficulty(int levelDifficulty, int winDifficulty);
    /// Sets the goal of a duel, by which some rules calculate the opponent's points.
    void SetScoreToWin(int score);
    /// Sets how many duels the player has won in a row. From a certain number on, this rival gets more points; see
    /// BotLogic.
    void SetForceWinsToBreakthroughsCount(const std::string& botId, int winsCount);
    int GetNextBotIndex() override;
    /// Takes opponents until one is suitable, and returns their id. If none is, returns the last one.
    std::string GetNextBot(const std::function<bool(const std::string& id)>& isSuitable);

    /// Without a network, the player sees the standings as they were.
    void InternetStatusChanged(bool isOnline);
    /// Lets the timetables begin again, for a competition that was begun while the device's clock was ahead.
    void RestartTimetables(Period newPeriod);
    /// Deletes the competition from the save.
    void Forget();

private:
    using Players = std::vector<LeaderboardPlayerInfo>;
    LocalLeaderboardData& Data() const;
    /// Standings that the player sees: without a network, opponents keep the scores from when it was lost.
    const Players& Shown() const;
    void Save() const;
    void Populate();
    void SortPlayers(Players& players) const;
    /// Applies a result as the LeaderboardType says: Submit() adds new players and sorts the list, ApplyScore()
    /// changes only the score. Both return whether the score has changed.
    bool Submit(Players& players, const std::string& userId, int score) const;
    bool ApplyScore(LeaderboardPlayerInfo& player, int score) const;
    /// Called after each result. A result of the player chooses the rivals, if there are none yet, and restarts the
    /// timetable that counts from the player's last score.
    void OnScored(const std::string& userId, int score);
    LeaderboardPlayerResultInfo ToResult(const LeaderboardPlayerInfo& player, int position) const;

    // --- scores of opponents
    int CalculateScore(const ScoringLogic& logic) const;
    void MoveOpponents(const LeaderboardLogic& logic, bool isWin);
    /// Returns true while the opponents on these places score nothing.
    bool IsResting(const PositionRange& range) const;
    void TakeDedicatedBots();
    void CheckActivationDedicatedBots();
    void RefreshDedicatedBots(bool isWin, int multiplyScoreFactor, std::span<const BotLogic> botLogics);
    void MoveDedicatedBot(DedicatedBot& bot, const BotLogic& logic, bool isWin);
    void RefreshBotBreakthroughMode();
    void AddShuffledRound(std::size_t count) const;
    /// Returns the due times of all timetables that begin with the competition. Draws the random ones when they are
    /// first needed, and saves them.
    std::vector<RefreshTime> DueSinceStart(Base::DateTime after, Base::DateTime until) const;
    std::vector<RefreshTime> Pending() const;
    /// True while the device shows a date long before the competition, because its battery was empty.
    bool IsDateLost() const { return now() < period.start && !IsClockSet(now()); }

    const std::string id;
    const LeaderboardInfo& info;
    Period period;
    const LeaderboardOrder order;
    const CheckedTime now;
    const BotsService& bots;
    bool isRunning, isForgotten = false;
    int previousScore = 0; // the player's, before the last SubmitPlayerScore()
};

// --- the save

class LocalLeaderboardsStorageV1 final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "LocalLeaderboard";
    static constexpr int StorageVersion = 1;
    std::map<std::string, LocalLeaderboardData> Leaderboards;
    void Describe(Base::Fields& f) override { f("Leaderboards", Leaderboards); }
};

class LocalLeaderboardsStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "LocalLeaderboard";
    static constexpr int StorageVersion = 2;
    std::map<std::string, LocalLeaderboardData> Leaderboards; // by id
    void Describe(Base::Fields& f) override { f("Leaderboards", Leaderboards); }
    /// In version 1, opponents had other ids.
    bool MigrateFormPrevVersion(StorageManager& manager, const StorageItem& previous) override;
};

} // namespace Dodi
