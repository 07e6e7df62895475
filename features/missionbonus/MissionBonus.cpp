/*
 * Lists the fields of the bonus's settings, its look and its saved progress by name for
 * Base::Fields. Both configs let their base class describe its own fields first and then add
 * theirs. Remote fields are listed with different calls than plain ones, so moving a field from
 * one call to the other changes how it is treated.
 */
#include "features/missionbonus/MissionBonus.h"

#include "app/economy/Amounts.h"

namespace Dodi {

void MissionBonusConfig::MovesRewardSegment::Describe(Base::Fields& f) {
    FIELDS(f, IgnoreSegmentId, SegmentId, IgnoreLevelDifficulty, LevelDifficulty, IgnoreCondition, Condition);
    f("RealMoves", RealMoves, AnAmount)("FakeMoves", FakeMoves, AnAmount);
}

void MissionBonusConfig::Describe(Base::Fields& f) {
    EventControllerConfig::Describe(f);
    REMOTE_FIELDS(f, EnableFeatureSegments);
    // The bound leaves 0 as a permitted value: the first win then makes the counter 1, and 1 >= 0
    // activates the bonus.
    f.Remote("WinsToReward", WinsToReward, {.atLeast = 0}).Remote("WinsToBonusSegments", WinsToBonusSegments);
    f.Remote("M3MovesRealReward", M3MovesRealReward, AnAmount).Remote("M3MovesFakeReward", M3MovesFakeReward, AnAmount);
    REMOTE_FIELDS(f, IgnoreSegmentation, RewardSegments, LoseInfoPriority, TitleLocalizationKey);
}

void MissionBonusAssetsConfig::Describe(Base::Fields& f) {
    ControllerConfig::Describe(f);
    REMOTE_FIELDS(f, MetaWidgetConfig);
    FIELDS(f, LoseReward);
    REMOTE_FIELDS(f, LoseRewardPrefab, Match3LevelButtonLabel, LoseRewardItemTextColor, MainWindowFeatureNameTextColor);
}

void MissionBonusSave::Describe(Base::Fields& f) {
    f("CurrentProgress", CurrentProgress)("IsBonusActive", IsBonusActive)("NeedShowRewardWindow", NeedShowRewardWindow);
    f("RewardShowed", RewardShowed);
    f("MovesAddedInCurrentLevel", MovesAddedInCurrentLevel)("FirstEntryShowed", FirstEntryShowed);
    f("TriggerEventSent", TriggerEventSent)("IsMatch3Started", IsMatch3Started);
}

} // namespace Dodi
