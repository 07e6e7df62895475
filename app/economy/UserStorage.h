#pragma once

#include "app/storage/StorageItem.h"
#include "app/time/WonTime.h"

#include <map>
#include <string>

namespace Dodi {

struct LivesManagerSavingData {
    std::int32_t CurrentLivesCount = 0; // -1 = the maximum
    /// False in old saves if a level has begun and its life is still to be taken.
    bool WereLivesDecrementedCorrectly = true;
    std::int32_t CurrentLifeRecoverSeconds = 1800;
    std::map<std::string, std::int32_t> MaxLivesInfo; // maximum by reason (see SetNewMaxLives)
    Base::DateTime LifeRecoveryStartTime, InfinityLivesModeStartTime, InfinityLivesModeEndsTime,
        LastMatch3GameStartTime;
    OlderTime OlderInfinityLivesMode;

    void Describe(Base::Fields& f) {
        f("CurrentLivesCount", CurrentLivesCount);
        f("WereLivesDecrementedCorrectly", WereLivesDecrementedCorrectly);
        f("CurrentLifeRecoverSeconds", CurrentLifeRecoverSeconds)("MaxLivesInfo", MaxLivesInfo);
        f("LifeRecoveryStartTime", LifeRecoveryStartTime);
        f("InfinityLivesModeStartTime", InfinityLivesModeStartTime);
        f("InfinityLivesModeEndsTime", InfinityLivesModeEndsTime);
        f("LastMatch3GameStartTime", LastMatch3GameStartTime)("OlderInfinityLivesMode", OlderInfinityLivesMode);
    }
};

/// What the player owns. A negative amount of a currency means that it was never set.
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
