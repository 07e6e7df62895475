#pragma once

#include "app/configs/FeatureRecords.h"
#include "app/economy/Amounts.h"
#include "app/features/ControllerConfig.h"
#include "app/storage/StorageItem.h"
#include "base/DateTime.h"

namespace Dodi {

struct DayRewardData {
    std::vector<RewardInfo> rewards;
    void Describe(Base::Fields& f) { FIELDS(f, rewards); }
};

/// Calendar of daily rewards: what the player gets on each day in a row.
struct DayRewardsCollection {
    std::string id;
    std::vector<DayRewardData> dayRewards;
    void Describe(Base::Fields& f) { FIELDS(f, id, dayRewards); }
};

/// Chest on the progress bar. The bar goes on when the calendar starts again.
struct ProgressRewardData {
    std::int32_t day = 0; // 0 is the first day, which players see as 1
    FeatureRewardPackConfig rewards;
    void Describe(Base::Fields& f) { f("day", day, AnAmount)("rewards", rewards); }
};

/// Chests of one progress bar. The bar starts again after the last one.
struct ProgressRewardsCollection {
    std::string id;
    std::vector<ProgressRewardData> progressRewards;

    /// Returns the chest of a day, or null.
    const ProgressRewardData* FindChest(int day) const;
    void Describe(Base::Fields& f) { FIELDS(f, id, progressRewards); }
};

/// Players who get their own calendars or progress bars.
struct DailyRewardSegment {
    std::string id, condition;
    std::int32_t Priority = 0; // the lowest one is checked first
    std::vector<std::string> collectionIds;
};
struct DayRewardsSegmentationInfo : DailyRewardSegment {
    void Describe(Base::Fields& f) {
        FIELDS(f, id);
        f("priority", Priority);
        FIELDS(f, condition);
        f("dayRewardsCollectionIds", collectionIds);
    }
};
struct ProgressRewardsSegmentationInfo : DailyRewardSegment {
    void Describe(Base::Fields& f) {
        FIELDS(f, id);
        f("priority", Priority);
        FIELDS(f, condition);
        f("progressRewardsCollectionIds", collectionIds);
    }
};

class DailyRewardEventConfig final : public RemoteConfigForControllerWithInstance<DailyRewardEventConfig> {
public:
    std::int32_t nextDayStartHour = 0; // not used: days begin at midnight
    std::int32_t priority = 0;
    std::vector<DayRewardsCollection> dayRewardsCollections;
    std::vector<ProgressRewardsCollection> progressRewardsCollections;
    std::vector<std::string> defaultDayRewardsCollectionIds, defaultProgressRewardsCollectionIds;
    std::vector<DayRewardsSegmentationInfo> dayRewardsSegments;
    std::vector<ProgressRewardsSegmentationInfo> progressRewardsSegments;

    void Describe(Base::Fields& f) override;
};

class DailyRewardStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "DailyReward";
    static constexpr int StorageVersion = 1;

    // Indexes of the last days that were taken, in the calendar (DailyReward…) and on the progress bar (SuperReward…);
    // -1 before the first day.
    std::int32_t DailyRewardLastCollectedDayIndex = -1, SuperRewardLastCollectedDayIndex = -1;
    Base::DateTime LastDailyRewardAchievedDate, LastSuperRewardDayAchievedDate; // at midnight
    std::string DayRewardsCollectionId, ProgressRewardsCollectionId;
    bool WasTutorialShown = false; // not used

    void Describe(Base::Fields& f) override;
};

} // namespace Dodi
