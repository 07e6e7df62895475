#pragma once

#include "sdk/analytics/AnalyticsService.h"
#include "sdk/singletons/AssetSingleton.h"

// Analytics services of this game, each with its own names for events. Their libraries exist only on phones; here,
// each is a LocalAnalyticsService that keeps the events it would send.
namespace Modules::General {

/// Ids of the game at AppsFlyer.
class FeskAppsFlyerSettings final : public AssetSingleton<FeskAppsFlyerSettings> {
public:
    std::string appID, devKey; // never write the key to the log
    bool isDesignedForFamilies = false;
    void Describe(Base::Fields& f) override { FIELDS(f, appID, devKey, isDesignedForFamilies); }
};

/// Ids of the game at Adjust, where each event has a token instead of a name.
class FeskAdjustSettings final : public AssetSingleton<FeskAdjustSettings> {
public:
    std::string appToken; // never write it to the log
    bool isDesignedForFamilies = false;
    struct EventTokenStruct {
        std::string eventName, eventToken;
        void Describe(Base::Fields& f) { FIELDS(f, eventName, eventToken); }
    };
    std::vector<EventTokenStruct> eventTokenList;
    std::string universalLinkURLSchemes, universalLinkAssociatedDomains;

    /// Returns an empty text if the event has no token.
    const std::string& TokenOf(std::string_view eventName) const;
    void Describe(Base::Fields& f) override {
        FIELDS(f, appToken, isDesignedForFamilies, eventTokenList, universalLinkURLSchemes,
               universalLinkAssociatedDomains);
    }
};

/// Settings for Firebase. If this file is missing, Firebase gets no events, only ids and errors.
class FeskFirebaseSettings final : public AssetSingleton<FeskFirebaseSettings> {
public:
    struct DefaultValue {
        std::string key, value, description;
        void Describe(Base::Fields& f) { FIELDS(f, key, value, description); }
    };
    std::int64_t cacheExpiration = 3600; // seconds, for remote settings
    std::vector<DefaultValue> defaultValues;
    std::int32_t firebaseIdFetchRetryDelay = 250; // milliseconds

    void Describe(Base::Fields& f) override { FIELDS(f, cacheExpiration, defaultValues, firebaseIdFetchRetryDelay); }
};

/// Creates all services, in the order in which they get events.
std::vector<std::shared_ptr<IAnalyticsService>> OutsideAnalyticsServices();

} // namespace Modules::General
