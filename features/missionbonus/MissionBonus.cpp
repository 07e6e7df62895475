#include "features/missionbonus/MissionBonus.h"

namespace Dodi {

void MissionBonusConfig::MovesRewardSegment::Describe(Base::Fields& f) {
    FIELDS(f, IgnoreSegmentId, SegmentId, IgnoreLevelDifficulty, LevelDifficulty, IgnoreCondition, Condition, RealMoves,
           FakeMoves);
}

void MissionBonusConfig::Describe(Base::Fields& f) {
    EventControllerConfig::Describe(f);
    f.Remote("EnableFeatureSegments", EnableFeatureSegments);
    f.Remote("WinsToReward", WinsToReward);
    f.Remote("WinsToBonusSegments", WinsToBonusSegments);
    f.Remote("M3MovesRealReward", M3MovesRealReward);
    f.Remote("M3MovesFakeReward", M3MovesFakeReward);
    f.Remote("IgnoreSegmentation", IgnoreSegmentation);
    f.Remote("RewardSegments", RewardSegments);
    f.Remote("LoseInfoPriority", LoseInfoPriority);
    f.Remote("TitleLocalizationKey", TitleLocalizationKey);
}

void MissionBonusAssetsConfig::Describe(Base::Fields& f) {
    RemoteConfigWithInstance::Describe(f);
    f.Remote("MetaWidgetConfig", MetaWidgetConfig);
    FIELDS(f, LoseReward);
    f.Remote("LoseRewardPrefab", LoseRewardPrefab).Remote("Match3LevelButtonLabel", Match3LevelButtonLabel);
    f.Remote("LoseRewardItemTextColor", LoseRewardItemTextColor);
    f.Remote("MainWindowFeatureNameTextColor", MainWindowFeatureNameTextColor);
}

void MissionBonusSave::Describe(Base::Fields& f) {
    f("CurrentProgress", CurrentProgress)("IsBonusActive", IsBonusActive)("NeedShowRewardWindow", NeedShowRewardWindow);
    f("RewardShowed", RewardShowed);
    f("MovesAddedInCurrentLevel", MovesAddedInCurrentLevel)("FirstEntryShowed", FirstEntryShowed);
    f("TriggerEventSent", TriggerEventSent)("IsMatch3Started", IsMatch3Started);
}

} // namespace Dodi
