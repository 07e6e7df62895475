#include "features/missionbonus/MissionBonus.h"

namespace Dodi {

void MissionBonusConfig::MovesRewardSegment::Describe(Base::Fields& f) {
    f("IgnoreSegmentId", IgnoreSegmentId)("SegmentId", SegmentId)("IgnoreLevelDifficulty", IgnoreLevelDifficulty);
    f("LevelDifficulty", LevelDifficulty)("IgnoreCondition", IgnoreCondition)("Condition", Condition);
    f("RealMoves", RealMoves)("FakeMoves", FakeMoves);
}

void MissionBonusConfig::Describe(Base::Fields& f) {
    ControllerConfig::Describe(f);
    const auto remote = [&](const char* name, auto& value) { f(name, value, {.remote = name}); };
    remote("EnableFeatureSegments", EnableFeatureSegments);
    remote("WinsToReward", WinsToReward);
    remote("WinsToBonusSegments", WinsToBonusSegments);
    remote("M3MovesRealReward", M3MovesRealReward);
    remote("M3MovesFakeReward", M3MovesFakeReward);
    remote("IgnoreSegmentation", IgnoreSegmentation);
    remote("RewardSegments", RewardSegments);
    remote("UnlockTriggerData", UnlockTriggerData);
    remote("EndLevelAnimationOrder", EndLevelAnimationOrder);
    remote("ShowPriority", ShowPriority);
    remote("ApplyRewardPriority", ApplyRewardPriority);
}

void MissionBonusSave::Describe(Base::Fields& f) {
    f("CurrentProgress", CurrentProgress)("IsBonusActive", IsBonusActive)("NeedShowRewardWindow", NeedShowRewardWindow);
    f("MovesAddedInCurrentLevel", MovesAddedInCurrentLevel)("FirstEntryShowed", FirstEntryShowed);
    f("TriggerEventSent", TriggerEventSent)("IsMatch3Started", IsMatch3Started);
}

} // namespace Dodi
