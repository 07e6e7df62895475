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
    /// For who has been away for so many days, both included.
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
    std::vector<SegmentInfo> SegmentationGroup; // the last one that holds counts
    std::vector<RewardsData> Rewards;           // the first one that fits
    FeaturePushNotificationsConfig PushNotificationsConfig;
    std::string Match3LevelButtonLabel; // a template beside its moves on the level's button

    void Describe(Base::Fields& f) override;
};

class BackToGameStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "BackToGame";
    static constexpr int StorageVersion = 1;

    bool IsBonusActive = false;
    std::int32_t AdditionalMovesCount = 0; // for the next level; one less for each after it
    std::int32_t CheatedOfflineDays = 0;   // that developers let pass
    std::vector<RewardInfo> NonClaimedRewards;

    void Describe(Base::Fields& f) override;
};

/// Welcomes players who have been away for days, with presents, more moves and a streak of victories.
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

    /// The streak, which may lead him to a level, comes after what others have to say.
    int GetPriority() const override { return save.NonClaimedRewards.empty() ? 0 : config.ApplyRewardPriority; }
    bool IsNeedLockInputBeforeShowChain() const override { return !save.NonClaimedRewards.empty() || streakToGive > 0; }
    void Show(GameState from, Engine::Completion<Shown> done) override;
    void PostStart(GameState from, Engine::Completion<Shown> done) override;
    int GetAdditionalMoves() const override { return save.AdditionalMovesCount; }
    Match3LevelLabelsType LevelLabel() const override { return Match3LevelLabelsType::BackToGameReward; }
    std::string LevelLabelView() const override { return config.Match3LevelButtonLabel; }
    void CompleteMatch3(bool isWin, int pointsFactor) override;
    void RegisterPushNotifications() override;

    std::vector<DeveloperCommand> DeveloperCommands() override;
    /// So long he has been away, when the game is started next.
    void SetOfflineDays_Cheat(int days);
    void ResetSave_Cheat();

protected:
    bool IsNeedToBeActive() const override;
    void Begin() override;
    void End() override;
    std::vector<std::string> Windows() const override { return {"BackToGameRewardWindow", "BackToGameBonusWindow"}; }

private:
    int GetUserOfflineDays() const;
    const BackToGameFeatureConfig::RewardsData* Choose(int daysOff) const;
    /// For the next levels. Its button says so at once.
    void ActivateAdditionalMoves(int moves);

    std::vector<RewardInfo> currentRewards; // of this return
    int lastOffDays = 0, streakToGive = 0;
    Base::Connection landing; // of the moves on the button of the next level
};

} // namespace Dodi
