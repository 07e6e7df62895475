#pragma once

#include "online/configs/FeatureConfig.h"

namespace Dodi {

/// Numbers that balance the whole game.
class BaseDataConfig final : public ZephOnline::RemoteConfigWithInstance<BaseDataConfig> {
public:
    std::int32_t SoftCurrencyDefault = 0, HardCurrencyDefault = 500; // of a new player
    std::int32_t LivesRestoreTime = 1800;                            // seconds until one life is restored
    std::int32_t LivesRefillCost = 900;

    // Levels of the main branch from which on these are available. The win streak is announced some levels before.
    std::int32_t AnnounceLevelForWinStreak = 10, LevelThatActivatesWinstreakEvents = 15;
    std::int32_t LevelThatActivatesBoostersSelection = 7;

    // Not used any more; servers still send these fields.
    std::int32_t ProfileTutorialLevel = 12;
    std::int32_t SaveFrequency = 60, SaveUploadRepeatInterval = 30, SaveAutoUploadInterval = 300; // seconds

    void Describe(Base::Fields& f) override;
};

/// Limits how many features show something one after the other.
class FeaturesConfig final : public ZephOnline::RemoteConfigWithInstance<FeaturesConfig> {
public:
    std::int32_t MaxPopupsChainCountAtTime = 3; // features that show something when the player comes home
    std::int32_t M3ExtraStepsCountAtTime = 2;   // features that show something after a level

    /// Returns one of the limits, or 0 if there is no config.
    static int LimitOf(std::int32_t FeaturesConfig::*limit) {
        const FeaturesConfig* config = Instance();
        return config ? config->*limit : 0;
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
