#pragma once

#include "app/economy/Amounts.h"
#include "app/notifications/PushNotifications.h"
#include "features/GameFeature.h"
#include "meta/screens/LevelLabels.h"

namespace Dodi {

/// Additional moves for players who have reached minLevel and come back after minNoGameDays.
struct ImpassableLevelRewardInfo {
    struct Segment {
        std::string Condition;
        std::int32_t Moves = 0;
        void Describe(Base::Fields& f) { FIELDS(f, Condition)("Moves", Moves, AnAmount); }
    };
    std::int32_t minLevel = 0, minNoGameDays = 0, moves = 0;
    std::vector<Segment> rewardMoveSegments;
    void Describe(Base::Fields& f);
};

class ImpassableLevelRewardConfig final : public RemoteConfigForControllerWithInstance<ImpassableLevelRewardConfig> {
public:
    struct EnableFeatureSegment {
        std::string Condition;
        bool IsEnable = false;
        void Describe(Base::Fields& f) { FIELDS(f, Condition, IsEnable); }
    };
    struct MinFailAttemptsForActivateSegment {
        std::string Condition;
        std::int32_t MinFailAttemptsForActivate = 0;
        void Describe(Base::Fields& f) { FIELDS(f, Condition, MinFailAttemptsForActivate); }
    };
    std::vector<EnableFeatureSegment> EnableFeatureSegments;
    std::vector<ImpassableLevelRewardInfo> RewardInfos; // sorted by level; the last one that fits counts
    std::int32_t MinFailAttemptsHardLevelForActivate = 0, MinFailAttemptsVeryHardLevelForActivate = 0;
    std::vector<MinFailAttemptsForActivateSegment> MinFailAttemptsHardLevelForActivateSegments,
        MinFailAttemptsVeryHardLevelForActivateSegments;
    std::int32_t MinNoGameDaysForActivate = 0, ApplyRewardPriority = 0;
    FeaturePushNotificationsConfig PushNotificationsConfig;
    std::string Match3LevelButtonLabel; // template that is shown beside the additional moves on the level button

    void Describe(Base::Fields& f) override;
};

class ImpassableLevelRewardStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "ImpassableLevel";
    static constexpr int StorageVersion = 1;

    bool IsBonusActive = false, IsRewardWindowShowed = false;
    std::int32_t NoGameDays = 0;
    std::int32_t LoseHardLevelsAmount = 0; // this one and LastSeenDate are not used
    Base::DateTime LastSeenDate;

    void Describe(Base::Fields& f) override;
};

/// Encourages players who have often lost a hard level and return to it after some days: moves fly to the level until
/// it is won. No moves fly in a session that begins without such an absence.
class ImpassableLevelRewardFeature final
    : public GameFeature<ImpassableLevelRewardConfig, ImpassableLevelRewardStorage>,
      public IEnterMetaShowChainHandler,
      public IAdditionalMovesBeforeHandler,
      public ILevelLabelProvider,
      public IMatch3LevelCompleteHandler,
      public IPushNotificationRegister {
public:
    ImpassableLevelRewardFeature(MainManager& game, const ImpassableLevelRewardConfig& config)
        : GameFeature("ImpassableLevelRewardFeature", game, config) {}

    /// Activates the bonus if it is due. Returns the number of new moves that the caller has to show to the player, or
    /// 0.
    int TryActivateBonus();

    int GetPriority() const override { return config.ApplyRewardPriority; }
    bool IsNeedLockInputBeforeShowChain() const override {
        return !save.IsRewardWindowShowed && !save.IsBonusActive && IsNeedToBeActive() && CanActivateBonus();
    }
    void Show(GameState from, Engine::Completion<Shown> done) override;
    int GetAdditionalMoves() const override { return save.IsBonusActive ? GetM3MovesReward() : 0; }
    /// Takes the same number of moves from the level's own ones: the total stays the same.
    int GetReduceMoves() const override { return GetAdditionalMoves(); }
    Match3LevelLabelsType LevelLabel() const override { return Match3LevelLabelsType::ImpassableLevelReward; }
    std::string LevelLabelView() const override { return config.Match3LevelButtonLabel; }
    void CompleteMatch3(bool isWin, int) override {
        if (isWin && save.IsBonusActive) SetBonusActive(false);
    }
    void RegisterPushNotifications() override;
    void ForceStart() override {
        GameFeature::ForceStart();
        SetBonusActive(true);
    }

protected:
    bool IsNeedToBeActive() const override { return MayRun(); }
    void Begin() override;
    void End() override { SetBonusActive(false); }

private:
    /// Returns true if the player has tried the current level often enough to get the moves. Always false for simple
    /// levels.
    bool HasAttemptsToPassLevel() const;
    bool CanActivateBonus() const;
    int GetM3MovesReward() const;
    void SetBonusActive(bool isActive) const;

    int lastNoGameDays = 0;
    Base::Connection timeUpdate; // subscribed until the time is confirmed
};

} // namespace Dodi
