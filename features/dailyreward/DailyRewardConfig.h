#pragma once

#include "app/configs/FeatureRecords.h"
#include "app/features/ControllerConfig.h"
#include "app/storage/StorageItem.h"
#include "base/DateTime.h"

namespace Dodi {

struct DayRewardData {
    std::vector<RewardInfo> rewards;
    void Describe(Base::Fields& f) { FIELDS(f, rewards); }
};

/// A calendar: what the player gets on each day in a row.
struct DayRewardsCollection {
    std::string id;
    std::vector<DayRewardData> dayRewards;
    void Describe(Base::Fields& f) { FIELDS(f, id, dayRewards); }
};

/// A chest on the long way, which goes on when the calendar begins anew.
struct ProgressRewardData {
    std::int32_t day = 0; // 0 is the first; players read 1
    FeatureRewardPackConfig rewards;
    void Describe(Base::Fields& f) { FIELDS(f, day, rewards); }
};

/// The last chest is the end of the way.
struct ProgressRewardsCollection {
    std::string id;
    std::vector<ProgressRewardData> progressRewards;

    const ProgressRewardData* On(int day) const;
    void Describe(Base::Fields& f) { FIELDS(f, id, progressRewards); }
};

/// Players who get calendars or ways of their own.
struct DailyRewardSegment {
    std::string id, condition;
    std::int32_t Priority = 0; // the lowest is asked first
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
    std::int32_t nextDayStartHour = 0; // nothing asks for it: days begin at midnight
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

    // The last days that were taken; -1 before the first one.
    std::int32_t DailyRewardLastCollectedDayIndex = -1, SuperRewardLastCollectedDayIndex = -1;
    Base::DateTime LastDailyRewardAchievedDate, LastSuperRewardDayAchievedDate; // midnights
    std::string DayRewardsCollectionId, ProgressRewardsCollectionId;
    bool WasTutorialShown = false; // nothing asks for it

    void Describe(Base::Fields& f) override;
};

} // namespace Dodi
