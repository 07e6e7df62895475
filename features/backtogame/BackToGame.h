#pragma once

#include "app/notifications/PushNotifications.h"
#include "features/GameFeature.h"
#include "meta/match3/WinStreakManager.h"
#include "meta/screens/LevelLabels.h"

namespace Dodi {

class BackToGameFeatureConfig final : public RemoteConfigForControllerWithInstance<BackToGameFeatureConfig> {
public:
    struct SegmentInfo {
        std::int32_t id = 0;
        std::string condition;
        void Describe(Base::Fields& f) { FIELDS(f, id, condition); }
    };
    /// Rewards for an absence from minDaysOff to maxDaysOff days, both included.
    struct RewardsData {
        bool minDaysOffBoundDisabled = false, maxDaysOffBoundDisabled = false;
        std::int32_t minDaysOff = 0, maxDaysOff = 0;
        std::vector<RewardInfo> rewards;
        std::vector<std::int32_t> segments;
        WinStreakType winStreakType = WinStreakType::None;
        std::int32_t streakCount = 0;

        bool Fits(int daysOff) const;
        void Describe(Base::Fields& f);
    };
    std::int32_t ApplyRewardPriority = 0;
    std::vector<SegmentInfo> SegmentationGroup; // the last one whose condition holds counts
    std::vector<RewardsData> Rewards;           // the first one that fits counts
    FeaturePushNotificationsConfig PushNotificationsConfig;
    std::string Match3LevelButtonLabel; // template that is shown beside the additional moves on the level button

    void Describe(Base::Fields& f) override;
};

class BackToGameStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "BackToGame";
    static constexpr int StorageVersion = 1;

    bool IsBonusActive = false;
    std::int32_t AdditionalMovesCount = 0; // moves added to the next level; one less for each level after it
    std::int32_t CheatedOfflineDays = 0;   // set by developers: days of absence that the next start pretends; 0 = none
    std::vector<RewardInfo> NonClaimedRewards;
    std::int32_t NonClaimedStreak = 0; // steps of the win streak that the player gets after these rewards

    void Describe(Base::Fields& f) override;
};

/// Welcomes players who have been away for days: with rewards, additional moves and a win streak.
class BackToGameFeatureController final : public GameFeature<BackToGameFeatureConfig, BackToGameStorage>,
                                          public IEnterMetaShowChainHandler,
                                          public IEnterMetaPostShowChainHandler,
                                          public IAdditionalMovesBeforeHandler,
                                          public ILevelLabelProvider,
                                          public IMatch3LevelCompleteHandler,
                                          public IPushNotificationRegister {
public:
    BackToGameFeatureController(MainManager& game, const BackToGameFeatureConfig& config)
        : GameFeature("BackToGameFeatureController", game, config) {}

    /// Returns 0 if only the streak is left to give: its window may lead the player into a level, so it comes last.
    int GetPriority() const override { return save.NonClaimedRewards.empty() ? 0 : config.ApplyRewardPriority; }
    bool IsNeedLockInputBeforeShowChain() const override {
        return !save.NonClaimedRewards.empty() || save.NonClaimedStreak > 0;
    }
    void Show(GameState from, Engine::Completion<Shown> done) override;
    void PostStart(GameState from, Engine::Completion<Shown> done) override;
    int GetAdditionalMoves() const override { return save.AdditionalMovesCount; }
    Match3LevelLabelsType LevelLabel() const override { return Match3LevelLabelsType::BackToGameReward; }
    std::string LevelLabelView() const override { return config.Match3LevelButtonLabel; }
    void CompleteMatch3(bool isWin, int pointsFactor) override;
    void RegisterPushNotifications() override;

    std::vector<DeveloperCommand> DeveloperCommands() override;
    /// Pretends at the next start of the game that the player has been away for so many days.
    void SetOfflineDays_Cheat(int days);
    void ResetSave_Cheat();

protected:
    void Resume() override;
    bool IsNeedToBeActive() const override;
    void Begin() override;
    void End() override;
    std::vector<std::string> Windows() const override { return {"BackToGameRewardWindow", "BackToGameBonusWindow"}; }

private:
    /// Returns Never for a new player.
    Base::DateTime LastVisit() const;
    const BackToGameFeatureConfig::RewardsData* Choose(int daysOff) const;
    /// Adds moves to the next level, one less to each level after it, and updates the level button. 0 ends the bonus.
    void ActivateAdditionalMoves(int moves);
    void PayRewards(bool (*isMeant)(const RewardInfo&));

    std::vector<RewardInfo> currentRewards; // rewards of this return, for analytics
    int lastOffDays = 0;
    /// LastVisit() before the time was confirmed, until Begin() has used it: by then, LastVisit() may already return
    /// the present visit.
    std::optional<Base::DateTime> visitBefore;
    Base::Connections landings; // subscribed while moves and lives fly to their places
};

} // namespace Dodi
