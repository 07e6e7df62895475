#pragma once

#include "app/features/ControllerConfig.h"
#include "app/features/Hooks.h"
#include "app/storage/StorageItem.h"
#include "engine/drawing/Sprite.h"
#include "features/common/EventControllerConfig.h"

namespace Dodi {

/// After some won levels each further one begins with more moves, until the player loses.
class MissionBonusConfig final : public EventControllerConfigWithInstance<MissionBonusConfig> {
public:
    struct EnableFeatureSegment {
        std::string Condition;
        bool IsEnable = false;
        void Describe(Base::Fields& f) { FIELDS(f, Condition, IsEnable); }
    };
    struct M3WinsToBonus {
        std::string Condition;
        std::int32_t Wins = 0;
        void Describe(Base::Fields& f) { FIELDS(f, Condition, Wins); }
    };
    struct MovesRewardSegment {
        bool IgnoreSegmentId = false;
        std::string SegmentId; // of the bank
        bool IgnoreLevelDifficulty = false;
        std::int32_t LevelDifficulty = 0;
        bool IgnoreCondition = false;
        std::string Condition;
        std::int32_t RealMoves = 0, FakeMoves = 0;
        void Describe(Base::Fields& f);
    };

    // In each list the first one that is true for the player counts; without one, the value beside it.
    std::vector<EnableFeatureSegment> EnableFeatureSegments;
    std::int32_t WinsToReward = 0;
    std::vector<M3WinsToBonus> WinsToBonusSegments;
    /// The moves that a level really gets, and those that fly to it. The difference is taken from its own.
    std::int32_t M3MovesRealReward = 0, M3MovesFakeReward = 0;
    bool IgnoreSegmentation = false;
    std::vector<MovesRewardSegment> RewardSegments;

    std::int32_t LoseInfoPriority = 0; // among what a lost level costs
    std::string TitleLocalizationKey = "missionbonus.title";

    void Describe(Base::Fields& f) override;
};

/// How the bonus looks.
class MissionBonusAssetsConfig final : public ZephOnline::RemoteConfigWithInstance<MissionBonusAssetsConfig> {
public:
    FeatureMetaWidgetConfig MetaWidgetConfig;
    std::shared_ptr<Engine::Sprite> LoseReward; // among what a lost level costs,
    std::string LoseRewardPrefab;               // or a template in place of the picture with the number
    Base::Color LoseRewardItemTextColor;        // and how it is named there
    std::string Match3LevelButtonLabel;         // a template beside its moves on the level's button
    Base::Color MainWindowFeatureNameTextColor; // in the texts of its window

    void Describe(Base::Fields& f) override;
};

class MissionBonusSave final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "MissionBonus";
    static constexpr int StorageVersion = 1;

    std::int32_t CurrentProgress = 0; // levels that were won
    bool IsBonusActive = false, NeedShowRewardWindow = false;
    bool RewardShowed = false;             // of this bonus
    bool MovesAddedInCurrentLevel = false; // it was lost with them, and is no longer than it seemed then
    bool FirstEntryShowed = false, TriggerEventSent = false;
    bool IsMatch3Started = false; // and its end has not been heard of

    void Describe(Base::Fields& f) override;
};

} // namespace Dodi
