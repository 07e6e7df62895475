#pragma once

#include "sdk/analytics/AnalyticsService.h"
#include "sdk/singletons/AssetSingleton.h"

/// The outside services of this game, each with its own words for what it is told. Their libraries are those of phones;
/// here a LocalAnalyticsService keeps what they would get.
namespace Modules::General {

/// As whom the game speaks to AppsFlyer.
class FeskAppsFlyerSettings final : public AssetSingleton<FeskAppsFlyerSettings> {
public:
    std::string appID, devKey; // nobody is shown the key
    bool isDesignedForFamilies = false;
    void Describe(Base::Fields& f) override { FIELDS(f, appID, devKey, isDesignedForFamilies); }
};

/// The same of Adjust, which knows events by tokens that it gives out for each name.
class FeskAdjustSettings final : public AssetSingleton<FeskAdjustSettings> {
public:
    std::string appToken; // nobody is shown it
    bool isDesignedForFamilies = false;
    struct EventTokenStruct {
        std::string eventName, eventToken;
        void Describe(Base::Fields& f) { FIELDS(f, eventName, eventToken); }
    };
    std::vector<EventTokenStruct> eventTokenList;
    std::string universalLinkURLSchemes, universalLinkAssociatedDomains;

    /// Empty where there is none.
    const std::string& TokenOf(std::string_view eventName) const;
    void Describe(Base::Fields& f) override {
        FIELDS(f, appToken, isDesignedForFamilies, eventTokenList, universalLinkURLSchemes,
               universalLinkAssociatedDomains);
    }
};

/// Without them Firebase only learns who the player is, and nothing that he does.
class FeskFirebaseSettings final : public AssetSingleton<FeskFirebaseSettings> {
public:
    struct DefaultValue {
        std::string key, value, description;
        void Describe(Base::Fields& f) { FIELDS(f, key, value, description); }
    };
    std::int64_t cacheExpiration = 3600; // seconds, of settings that it keeps for a game
    std::vector<DefaultValue> defaultValues;
    std::int32_t firebaseIdFetchRetryDelay = 250; // milliseconds

    void Describe(Base::Fields& f) override { FIELDS(f, cacheExpiration, defaultValues, firebaseIdFetchRetryDelay); }
};

/// In the order in which they learn of things: AppsFlyer, Firebase, Adjust, Facebook.
std::vector<std::shared_ptr<IAnalyticsService>> OutsideAnalyticsServices();

} // namespace Modules::General
