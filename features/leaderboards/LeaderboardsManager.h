#pragma once

#include "app/player/Players.h"
#include "app/time/Pace.h"
#include "features/GameFeature.h"
#include "features/leaderboards/LocalLeaderboard.h"

namespace Dodi {

/// Number of days whose won levels say how well the player plays.
class FeatureLeaderboardBalanceConfig final
    : public ZephOnline::RemoteConfigWithInstance<FeatureLeaderboardBalanceConfig,
                                                  ZephOnline::EnableFeatureRemoteConfig> {
public:
    std::int32_t DaysLength = 7;
    void Describe(Base::Fields& f) override {
        EnableFeatureRemoteConfig::Describe(f);
        REMOTE_FIELDS(f, DaysLength);
    }
};

class FeatureLeaderboardBalanceSave final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "FeatureLeaderboardBalance";
    static constexpr int StorageVersion = 1;

    struct BalanceRecord {
        Base::DateTime Day;
        std::int32_t WinsAmount = 0;
        void Describe(Base::Fields& f) { f("Day", Day)("WinsAmount", WinsAmount, {.atLeast = 0, .atMost = 1'000'000}); }
    };
    std::vector<BalanceRecord> Statistics; // days with a win, newest first

    void AddWin(Base::DateTime now, int daysLength);
    /// Average number of won levels per day. Today and days without a win do not count.
    int Average(Base::DateTime now, int daysLength) const;
    void Describe(Base::Fields& f) override { f("Statistics", Statistics); }
};

/// Owns the running competitions, and knows how good their opponents have to be for the player.
class LeaderboardsManager final : public GameFeature<LeaderboardsConfig>,
                                  public IUpdatable,
                                  public IMatch3LevelCompleteHandler {
public:
    LeaderboardsManager(MainManager& game, const LeaderboardsConfig& config);

    /// Returns the competition with this id: the running one, a saved one, or a new one. Null if neither the config nor
    /// the save knows it, or if it is a RemoteLeaderboard.
    LocalLeaderboard* InitializeLeaderboard(const std::string& id, LocalLeaderboard::Period period,
                                            bool isRunning = true, LeaderboardOrder order = LeaderboardOrder::Score);
    /// Whether the config has rules for this id.
    bool Knows(const std::string& id) const { return config.GetLeaderboardInfo(id) != nullptr; }
    /// Returns null if the competition is not running, or has another type.
    template <class T = LocalLeaderboard>
    T* GetLeaderboardInstance(const std::string& id) const {
        const auto found = leaderboards.find(id);
        return found == leaderboards.end() ? nullptr : dynamic_cast<T*>(found->second.get());
    }
    /// Ends a competition and deletes it from the save.
    void DisposeLeaderboard(const std::string& id);

    /// How well the player plays: average number of won levels per day, by which the rules for opponents are chosen.
    int LevelDifficulty() const;

    // --- for developers

    std::vector<DeveloperCommand> DeveloperCommands() override;
    Base::Signal<> CheatBalanceChanged;
    /// Opponents play as if the player won this number of levels per day. Forgotten when the game restarts.
    void SetCheatBalance(int value);
    void ResetCheatBalance_Cheat();
    /// Deletes the statistics of won levels.
    void ClearSaves_Cheat();

    const BotsService& Bots() const { return bots; }

    void Update() override;
    void CompleteMatch3(bool isWin, int pointsFactor) override;

protected:
    bool IsNeedToBeActive() const override { return true; }

private:
    const BotsService bots;
    std::map<std::string, std::unique_ptr<ILeaderboard>> leaderboards;
    Pace updates{1};
    std::optional<int> cheatBalance;
    Base::Connection network;
};

} // namespace Dodi
