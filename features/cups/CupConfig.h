#pragma once

#include "app/configs/FeatureRecords.h"
#include "app/features/EventTimes.h"
#include "features/common/EventControllerConfig.h"

namespace Dodi {

/// What the designer says of every cup. The names of some fields differ.
class CupConfig : public EventControllerConfig {
public:
    std::string LeaderboardId;
    std::vector<FeatureStartEventTimeInfo> Times;
    FeatureRewardPackConfig StartReward;                 // the first of them, for taking part
    std::vector<FeatureRewardPackConfig> RewardsByPlace; // the first place, the second ...
    std::string ItemToShield = "features/cups/Points";   // what levels bring, and flies to its button

    void Describe(Base::Fields& f) override;
};

enum class CupState : std::uint8_t { Rest, PreStarted, InProgress, Completed };

/// How far a cup is. Saves have their own numbers for the states.
class CupSave : public StorageItem {
public:
    Base::DateTime EndTime;
    std::int32_t StateType = 0, EventId = 0; // counts the cups that are over
    std::int32_t Wins = 0;                   // of the first place
    std::string LeaderboardId;               // of the one that has begun, whatever the config says by now
};

} // namespace Dodi
