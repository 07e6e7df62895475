#pragma once

#include "online/configs/FeatureConfig.h"

namespace Dodi {

/// The figures that the whole game is balanced by.
class BaseDataConfig final : public ZephOnline::RemoteConfigWithInstance<BaseDataConfig> {
public:
    std::int32_t SoftCurrencyDefault = 0, HardCurrencyDefault = 500; // of a new player
    std::int32_t LivesRestoreTime = 1800;                            // seconds for one of them
    std::int32_t LivesRefillCost = 900;

    // From which level of the main branch on. The win streak is shown as something to come before it is there.
    std::int32_t AnnounceLevelForWinStreak = 10, LevelThatActivatesWinstreakEvents = 15;
    std::int32_t LevelThatActivatesBoostersSelection = 7;

    // Nothing goes by them any more; servers still send them.
    std::int32_t ProfileTutorialLevel = 12;
    std::int32_t SaveFrequency = 60, SaveUploadRepeatInterval = 30, SaveAutoUploadInterval = 300; // seconds

    void Describe(Base::Fields& f) override;
};

/// Keeps the features from all talking at once.
class FeaturesConfig final : public ZephOnline::RemoteConfigWithInstance<FeaturesConfig> {
public:
    std::int32_t MaxPopupsChainCountAtTime = 3; // that show something when the player comes home
    std::int32_t M3ExtraStepsCountAtTime = 2;   // that have a step of their own after a level

    /// 0 without a config.
    static int MostAtTime(std::int32_t FeaturesConfig::*count) {
        const FeaturesConfig* config = Instance();
        return config ? config->*count : 0;
    }
    void Describe(Base::Fields& f) override;
};

/// The pages of the game in its stores.
class ApplicationStoreLinksConfig final : public ZephOnline::RemoteConfigWithInstance<ApplicationStoreLinksConfig> {
public:
    std::string appStore, googlePlay, amazon, editor; // the last one for desktops

    const std::string& GetStoreLink() const;
    void Describe(Base::Fields& f) override;
};

} // namespace Dodi
