/*
 * Binds the settings and the save of the daily rewards to their stored names, and finds the chest
 * that belongs to a day.
 */
#include "features/dailyreward/DailyRewardConfig.h"

#include "base/Find.h"

namespace Dodi {

// Most days may have no chest, so callers must expect null: with chests on days 6 and 13, day 7
// finds none.
const ProgressRewardData* ProgressRewardsCollection::FindChest(int day) const {
    return Base::FindBy(progressRewards, day, &ProgressRewardData::day);
}

void DailyRewardEventConfig::Describe(Base::Fields& f) {
    ControllerConfig::Describe(f);
    DescribeAtlases(f);
    REMOTE_FIELDS(f, nextDayStartHour, priority, dayRewardsCollections, progressRewardsCollections,
                  defaultDayRewardsCollectionIds, defaultProgressRewardsCollectionIds, dayRewardsSegments,
                  progressRewardsSegments);
}

// These names identify the values in existing saves; after renaming one, its old value would no
// longer be found.
void DailyRewardStorage::Describe(Base::Fields& f) {
    f("LastDailyRewardAchievedDate", LastDailyRewardAchievedDate);
    f("DailyRewardLastCollectedDayIndex", DailyRewardLastCollectedDayIndex);
    f("DayRewardsCollectionId", DayRewardsCollectionId);
    f("LastSuperRewardDayAchievedDate", LastSuperRewardDayAchievedDate);
    f("SuperRewardLastCollectedDayIndex", SuperRewardLastCollectedDayIndex);
    f("ProgressRewardsCollectionId", ProgressRewardsCollectionId)("WasTutorialShown", WasTutorialShown);
}

} // namespace Dodi
