#pragma once

#include "app/configs/FeatureRecords.h"
#include "app/features/EventTimes.h"
#include "features/common/EventControllerConfig.h"

namespace Dodi {

/// Fields that the configs of all cups have in common. Some have other names in the remote format.
class CupConfig : public EventControllerConfig {
public:
    std::string LeaderboardId;
    std::vector<FeatureStartEventTimeInfo> Times;
    FeatureRewardPackConfig StartReward;                 // for taking part; only the first reward counts
    std::vector<FeatureRewardPackConfig> RewardsByPlace; // for the first place, the second and so on
    std::string ItemToShield = "features/cups/Points";   // picture of what levels bring; it flies to the button

    void Describe(Base::Fields& f) override;
};

/// State of a cup for the player. PreStarted: the cup waits for the player. Depending on the cup, it begins when they
/// come home, play another level, or accept the invitation. Completed: the time is over, and the player has not seen
/// the result or taken the prize.
enum class CupState : std::uint8_t { Rest, PreStarted, InProgress, Completed };

/// State of a cup. Each cup has its own numbers for StateType; see CupKind::states.
class CupSave : public StorageItem {
public:
    Base::DateTime EndTime;
    std::int32_t StateType = 0, EventId = 0; // EventId: number of finished cups
    std::int32_t Wins = 0;                   // first places
    std::string LeaderboardId;               // of the cup that has begun, even if the config has changed since
};

} // namespace Dodi
