#pragma once

#include "app/storage/StorageItem.h"
#include "app/time/CheckedTime.h"
#include "features/leaderboards/LeaderboardsConfig.h"

#include <span>

namespace Dodi {

class BotPlayer;
class BotsService;

/// Somebody's place in a competition, as it is saved.
struct LeaderboardPlayerInfo {
    std::string userId; // opponents have numbers
    std::int32_t score = 0;
    bool isScoreFrozen = false; // no chance moves him
    std::int64_t scoreChangedDate = 0;
    void Describe(Base::Fields& f);
};

/// The same as it is shown.
struct LeaderboardPlayerResultInfo {
    std::string userId, userName, countryCode, avatarId, userFrameColor, userNameColor;
    std::int32_t position = 0, score = 0; // 1 is the first
    std::int64_t scoreChangedDate = 0;
    bool isScoreFrozen = false;
    std::int32_t level = 0;       // where it is known
    std::int32_t lowestLevel = 0; // of all who take part; 0: who can duel does

    // Who has no place yet.

    static LeaderboardPlayerResultInfo OfPlayer();
    static LeaderboardPlayerResultInfo OfBot(const BotPlayer& bot);

    /// Frames and colours that are bought are only seen on the player himself.
    void ShowPlainOpponent();
    void Describe(Base::Fields& f);
    friend bool operator==(const LeaderboardPlayerResultInfo&, const LeaderboardPlayerResultInfo&) = default;
};

/// A rival of the player.
struct DedicatedBot {
    struct BotMultiplyScoreTrigger {
        std::int32_t actionsToActivate = 0, multiplyAmount = 0;
        void Describe(Base::Fields& f) { f("actionsToActivate", actionsToActivate)("multiplyAmount", multiplyAmount); }
    };
    std::int32_t initialPosition = 0; // says which of the rules is his
    std::string userId;
    std::int32_t actionsRemaingCount = 0, breakthroughsRemaingCount = 0, loosesToBreakthroughsCount = 0,
                 winsToBreakthroughsCount = 0;
    bool isActive = false, isBreakthroughMode = false, isOnCooldown = false;
    std::int64_t endCooldownTicks = 0;
    std::vector<BotMultiplyScoreTrigger> botMultiplyScoreTrigger;

    Base::DateTime nextBreakthrough; // not saved: the wait begins anew
    void Describe(Base::Fields& f);
};

struct LocalLeaderboardData {
    struct CooldownTime : PositionRange {
        Base::DateTime time;
        void Describe(Base::Fields& f) { PositionRange::Describe(f), f("time", time); }
    };
    struct LogicRepeatCount : PositionRange {
        std::int32_t count = 0;
        void Describe(Base::Fields& f) { PositionRange::Describe(f), f("count", count); }
    };

    std::vector<LeaderboardPlayerInfo> players;
    std::vector<LeaderboardPlayerInfo> snapshot; // what the player sees while there is no network
    std::vector<DedicatedBot> dedicatedBots;
    std::vector<CooldownTime> cooldownTimes;
    std::vector<LogicRepeatCount> logicRepeatCounts;
    std::int32_t leaderboardLevelDifficulty = 0, leaderboardWinDifficulty = 0;
    std::int32_t lastLocalPlayerScore = 0, lastScoreToWin = 0;
    Base::DateTime lastTimeRefreshedSinceEventStarted, lastTimeRefreshedSincePlayerScore, lastTimeUserScoreRefreshed;
    std::vector<std::int32_t> randomMinutesOnEventStartedIndexes;
    std::int32_t lastBotIndex = -1;
    void Describe(Base::Fields& f);
};

/// Opponents move by themselves, as after such a level of the player.
struct RefreshTime {
    Base::DateTime time;
    bool isWin = false;
};

enum class LeaderboardOrder {
    Score,        // of equal ones the player is the first
    ScoreAndDate, // of equal ones who had it first
};

/// What any competition can be asked, wherever its opponents are.
class ILeaderboard {
public:
    virtual ~ILeaderboard() = default;

    virtual const std::string& Id() const = 0;
    /// Opponents have moved.
    Base::Signal<> Refreshed;

    /// Whatever the type says.
    virtual void SetScore(const std::string& userId, int score) = 0;
    /// Somebody who is new joins.
    virtual void SubmitScore(const std::string& userId, int score) = 0;
    virtual void FreezeScore(const std::string& userId, bool isFrozen) = 0;
    /// The player has won or lost a level. A factor from 2 on lets rivals have it too, some levels later.
    virtual void RefreshLeaderboard(bool isWin, int multiplyScoreFactor = 0) = 0;

    virtual std::vector<LeaderboardPlayerResultInfo> GetLeaderboard(int startPosition = 0,
                                                                    int maxResultsCount = 50) const = 0;
    /// He, and those who follow him; none when he does not take part.
    virtual std::vector<LeaderboardPlayerResultInfo> GetLeaderboardAroundPlayer(const std::string& userId,
                                                                                int maxResultsCount) const = 0;
    /// When opponents are going to move by themselves, the next time first.
    virtual std::vector<double> GetNextRegisteredRefreshesInSeconds() const = 0;
    /// The next of the names that this competition takes its opponents from.
    virtual int GetNextBotIndex() = 0;
};

/// One that a server would have. There is no such server: it is known by its id, and what it is told is lost.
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

/// A competition of the player with opponents that the game makes up. They get their points when he has played a level,
/// and at certain times, also while the game is closed.
class LocalLeaderboard final : public ILeaderboard {
public:
    struct Period {
        Base::DateTime start, end;
    };
    /// Goes on as it was saved, or begins.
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
    /// His last one as a whole, when there is more of it.
    void ResubmitPlayerScore(int score);
    void FreezeScore(const std::string& userId, bool isFrozen) override;
    /// In a new one the player is the last, until somebody has points or this is called.
    void Sort();
    /// When he got there.
    void SetScoreRefreshedDate(const std::string& userId, Base::DateTime time);

    // --- what is seen

    std::vector<LeaderboardPlayerResultInfo> GetLeaderboard(int startPosition = 0,
                                                            int maxResultsCount = 50) const override;
    std::vector<LeaderboardPlayerResultInfo> GetLeaderboardAroundPlayer(const std::string& userId,
                                                                        int maxResultsCount) const override;
    /// As they are, also while the player has no network.
    const std::vector<LeaderboardPlayerInfo>& LivePlayers() const { return Data().players; }
    /// Without a place for whoever does not take part.
    LeaderboardPlayerResultInfo GetPlayer(const std::string& userId) const;
    LeaderboardPlayerResultInfo GetPlayer() const { return GetPlayer(PlayerId()); }

    /// Who comes back to a duel finds both sides here, unless the save is damaged. Then the log says so.
    void ReportMissing(std::initializer_list<std::string> userIds) const;

    // --- opponents

    void RefreshLeaderboard(bool isWin, int multiplyScoreFactor = 0) override;
    /// How they do it now; null when nobody has designed it.
    const LogicInfoByDifficulty* GetLogicInfoByDifficulty() const;
    /// When they are going to have more points; none when never.
    std::optional<Base::DateTime> NextRefresh() const;
    std::vector<double> GetNextRegisteredRefreshesInSeconds() const override;
    /// Does what has become due.
    void Update();
    void SetRunning(bool value) { isRunning = value; }
    /// Nobody moves any more, and what is paid now is paid as it really stands, also to a player who has switched the
    /// network off.
    void Settle();
    void SetDifficulty(int levelDifficulty, int winDifficulty);
    void SetScoreToWin(int score);
    void SetForceWinsToBreakthroughsCount(const std::string& botId, int winsCount);
    int GetNextBotIndex() override;

    /// Without it the player sees the others rest.
    void InternetStatusChanged(bool isThere);
    /// Nothing stays of it.
    void Forget();

private:
    using Players = std::vector<LeaderboardPlayerInfo>;
    LocalLeaderboardData& Data() const;
    const Players& Shown() const;
    void Save() const;
    void Populate();
    void SortPlayers(Players& players) const;
    bool Submit(Players& players, const std::string& userId, int score) const;
    bool Add(LeaderboardPlayerInfo& player, int score) const;
    void Scored(const std::string& userId, int score);
    LeaderboardPlayerResultInfo ToResult(const LeaderboardPlayerInfo& player, int position) const;

    // --- chance
    int CalculateScore(const ScoringLogic& logic) const;
    void MoveOpponents(const LeaderboardLogic& logic, bool isWin);
    bool IsResting(const LeaderboardLogic& logic, LocalLeaderboardData::LogicRepeatCount& repeats) const;
    void TakeDedicatedBots();
    void CheckActivationDedicatedBots();
    void RefreshDedicatedBots(bool isWin, int multiplyScoreFactor, std::span<const BotLogic> botLogics);
    void MoveDedicatedBot(DedicatedBot& bot, const BotLogic& logic, bool isWin);
    void RefreshBotBreakthroughMode();
    void ShuffleTimes(std::size_t count) const;
    /// What the timetables say that begin with the competition.
    std::vector<RefreshTime> DueSinceStart(Base::DateTime after, Base::DateTime until) const;
    std::vector<RefreshTime> Pending() const;

    const std::string id;
    const LeaderboardInfo& info;
    const Period period;
    const LeaderboardOrder order;
    const CheckedTime now;
    const BotsService& bots;
    bool isRunning, isForgotten = false;
    int scoreBefore = 0; // the player's last one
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
    /// Opponents had other ids.
    bool MigrateFormPrevVersion(StorageManager& manager, const StorageItem& previous) override;
};

} // namespace Dodi
