#pragma once

#include "app/storage/StorageItem.h"
#include "app/time/WonTime.h"

#include <map>
#include <string>

namespace Dodi {

struct LivesManagerSavingData {
    std::int32_t CurrentLivesCount = 0; // -1: all of them
    /// False in old saves: one is owed for a level that had begun.
    bool WereLivesDecrementedCorrectly = true;
    std::int32_t CurrentLifeRecoverSeconds = 1800;
    std::map<std::string, std::int32_t> MaxLivesInfo; // by the reason that gave them
    Base::DateTime LifeRecoveryStartTime, InfinityLivesModeStartTime, InfinityLivesModeEndsTime,
        LastMatch3GameStartTime;
    OlderTime OlderInfinityLivesMode;

    void Describe(Base::Fields& f) {
        f("CurrentLivesCount", CurrentLivesCount)("WereLivesDecrementedCorrectly", WereLivesDecrementedCorrectly)(
            "CurrentLifeRecoverSeconds", CurrentLifeRecoverSeconds)("MaxLivesInfo", MaxLivesInfo)(
            "LifeRecoveryStartTime", LifeRecoveryStartTime)("InfinityLivesModeStartTime", InfinityLivesModeStartTime)(
            "InfinityLivesModeEndsTime", InfinityLivesModeEndsTime)("LastMatch3GameStartTime", LastMatch3GameStartTime)(
            "OlderInfinityLivesMode", OlderInfinityLivesMode);
    }
};

/// What the player owns. Below 0 a currency was never set.
class UserStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "User";
    static constexpr int StorageVersion = 1;

    LivesManagerSavingData LivesData;
    std::int32_t HardCurrency = -1, SoftCurrency = -1;

    void Describe(Base::Fields& f) override {
        f("LivesData", LivesData)("HardCurrency", HardCurrency)("SoftCurrency", SoftCurrency);
    }
};

} // namespace Dodi
