#pragma once

#include "app/analytics/Analytics.h"
#include "online/configs/FeatureConfig.h"

namespace Dodi {

/// External services that receive an event.
struct AnalyticsEventSettings {
    bool fireBase = false;                  // how people play
    bool appsflyer = false, adjust = false; // which ad has brought a player

    void Describe(Base::Fields& f) { FIELDS(f, fireBase, appsflyer, adjust); }
};

struct AnalyticsEventData : AnalyticsEventSettings {
    std::string eventId;
    void Describe(Base::Fields& f) {
        FIELDS(f, eventId);
        AnalyticsEventSettings::Describe(f);
    }
};

/// Decides which events are sent to which services.
class AnalyticEventsConfig final : public ZephOnline::RemoteConfigWithInstance<AnalyticEventsConfig> {
public:
    struct GameEventData {
        std::string eventId;
        void Describe(Base::Fields& f) { FIELDS(f, eventId); }
    };
    std::vector<GameEventData> Events;              // go where GameEventFlags say
    std::vector<AnalyticsEventData> ExtendedEvents; // have flags of their own
    AnalyticsEventSettings GameEventFlags, DefaultEventFlags;

    const AnalyticsEventSettings& GetEventConfig(const std::string& id) const;
    void Describe(Base::Fields& f) override;
};

/// Settings that servers send for the service that knows which ad has brought a player. Not used: the game reads
/// FeskAppsFlyerSettings.
class AnalyticsConfigData final : public ZephOnline::RemoteConfigWithInstance<AnalyticsConfigData> {
public:
    struct AnalyticsPlatformSettings {
        std::string AppsflyerAppId, AppsflyerDevKey;
        void Describe(Base::Fields& f) { FIELDS(f, AppsflyerAppId, AppsflyerDevKey); }
    };
    AnalyticsPlatformSettings iOS, Android;

    const AnalyticsPlatformSettings& PlatformSettings() const { return Android; }
    void Describe(Base::Fields& f) override {
        BaseFeatureRemoteConfig::Describe(f);
        REMOTE_FIELDS(f, iOS, Android);
    }
};

/// Not used any more; content still has it.
class AnalyticsManagerData final : public Engine::Config {
public:
    std::vector<std::int32_t> appsflyerLevelsToLog;
    void Describe(Base::Fields& f) override { FIELDS(f, appsflyerLevelsToLog); }
};

/// Sends an event to these services, whatever the config says.
void SendEvent(const std::string& name, const Engine::Json& values, const std::vector<std::string>& services);
/// Sends a property of the player to the services.
void SetUserProperty(const std::string& name, const std::string& value);

/// Sends the events of the game to the services that the config names.
class AnalyticsRouting {
public:
    AnalyticsRouting(Analytics& analytics, const AnalyticEventsConfig& config);

private:
    Base::Connection sent;
};

} // namespace Dodi
