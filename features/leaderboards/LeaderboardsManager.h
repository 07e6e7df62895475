#pragma once

#include "app/player/Players.h"
#include "app/time/Pace.h"
#include "features/GameFeature.h"
#include "features/leaderboards/LocalLeaderboard.h"

namespace Dodi {

class MainManager;

/// How many days tell how well somebody plays.
class FeatureLeaderboardBalanceConfig final
    : public ZephOnline::RemoteConfigWithInstance<FeatureLeaderboardBalanceConfig> {
public:
    std::int32_t DaysLength = 7;
    void Describe(Base::Fields& f) override {
        BaseFeatureRemoteConfig::Describe(f);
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
    std::vector<BalanceRecord> Statistics; // days with a win

    void AddWin(Base::DateTime now, int daysLength);
    /// The levels won on such a day, without today.
    int Average(Base::DateTime now, int daysLength) const;
    void Describe(Base::Fields& f) override { f("Statistics", Statistics); }
};

/// Has the competitions that are running, and lets their opponents be as good as the player.
class LeaderboardsManager final : public GameFeature<LeaderboardsConfig>,
                                  public IUpdatable,
                                  public IMatch3LevelCompleteHandler {
public:
    LeaderboardsManager(MainManager& game, const LeaderboardsConfig& config);

    /// The one that is running under this id, or was saved, or a new one. Null when nobody has designed that, or when
    /// it is a RemoteLeaderboard.
    LocalLeaderboard* InitializeLeaderboard(const std::string& id, LocalLeaderboard::Period period,
                                            bool isRunning = true, LeaderboardOrder order = LeaderboardOrder::Score);
    /// There are rules for it.
    bool Knows(const std::string& id) const { return config.GetLeaderboardInfo(id) != nullptr; }
    /// Null when it is not running, or of another kind.
    template <class T = LocalLeaderboard>
    T* GetLeaderboardInstance(const std::string& id) const {
        const auto found = leaderboards.find(id);
        return found == leaderboards.end() ? nullptr : dynamic_cast<T*>(found->second.get());
    }
    /// It is over and forgotten.
    void DisposeLeaderboard(const std::string& id);

    int LevelDifficulty() const;

    // --- for developers

    std::vector<DeveloperCommand> DeveloperCommands() override;
    Base::Signal<> CheatBalanceChanged;
    /// Opponents play as if he won so many levels in a day. The next start of the game forgets it.
    void SetCheatBalance(int value);
    void ResetCheatBalance_Cheat();
    /// He has never won a level.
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
