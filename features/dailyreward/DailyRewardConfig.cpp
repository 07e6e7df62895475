#include "features/dailyreward/DailyRewardConfig.h"

#include <algorithm>

namespace Dodi {

const ProgressRewardData* ProgressRewardsCollection::FindChest(int day) const {
    const auto found = std::ranges::find(progressRewards, day, &ProgressRewardData::day);
    return found == progressRewards.end() ? nullptr : &*found;
}

void DailyRewardEventConfig::Describe(Base::Fields& f) {
    ControllerConfig::Describe(f);
    DescribeAtlases(f);
    REMOTE_FIELDS(f, nextDayStartHour, priority, dayRewardsCollections, progressRewardsCollections,
                  defaultDayRewardsCollectionIds, defaultProgressRewardsCollectionIds, dayRewardsSegments,
                  progressRewardsSegments);
}

void DailyRewardStorage::Describe(Base::Fields& f) {
    f("LastDailyRewardAchievedDate", LastDailyRewardAchievedDate);
    f("DailyRewardLastCollectedDayIndex", DailyRewardLastCollectedDayIndex);
    f("DayRewardsCollectionId", DayRewardsCollectionId);
    f("LastSuperRewardDayAchievedDate", LastSuperRewardDayAchievedDate);
    f("SuperRewardLastCollectedDayIndex", SuperRewardLastCollectedDayIndex);
    f("ProgressRewardsCollectionId", ProgressRewardsCollectionId)("WasTutorialShown", WasTutorialShown);
}

} // namespace Dodi
