#pragma once

#include "base/TypeName.h"
#include "engine/app/Log.h"
#include "sdk/analytics/AnalyticsService.h"
#include "sdk/startup/IInitializableService.h"

#include <map>
#include <memory>

namespace Modules::General {

class CommonGameAnalyticsTracker;

/// Entry point for all analytics events. Events that are sent before the services have started are stored, if necessary
/// until the next start of the game.
class AnalyticsManager {
public:
    using InQueue = InitQueueService<-999, AnalyticsManager>;

    AnalyticsManager();

    void Send(AnalyticsEvent event);
    void SendEvent(std::string name, AnalyticsParameters parameters = {}) {
        Send({std::move(name), std::move(parameters)});
    }
    void SetUserProperty(std::string name, std::string value) {
        Send({std::move(name), {{"value", std::move(value)}}, AnalyticsEvent::Kind::UserProperty});
    }
    /// Reports the screen that the player sees now. Firebase assigns the following events to it.
    void SetScreenName(std::string screenName, std::string screenClass) {
        Send({.name = "screen_view",
              .parameters = {{"screen_name", std::move(screenName)}, {"screen_class", std::move(screenClass)}},
              .service = AnalyticsServices::Firebase});
    }
    /// These three are added to crash reports: values that describe the game, the player's id, and a log of recent
    /// steps.
    void SetCrashlyticsUserMetadata(std::string key, std::string value) {
        Send({.name = "crashlytics_key",
              .parameters = {{std::move(key), std::move(value)}},
              .service = AnalyticsServices::Firebase});
    }
    void SetCrashlyticsUserId(std::string userId) {
        SendTo(AnalyticsServices::Firebase, "crashlytics_user_id", std::move(userId));
    }
    void Log(std::string message) { SendTo(AnalyticsServices::Firebase, "crashlytics_log", std::move(message)); }
    /// Sets the id of the player in the game.
    void SetCustomerUserId(std::string id) { SendTo(AnalyticsServices::AppsFlyer, "customer_user_id", std::move(id)); }

private:
    void SendTo(const char* service, const char* name, std::string value) {
        Send({.name = name, .parameters = {{"value", std::move(value)}}, .service = service});
    }

    using Waiting = std::vector<AnalyticsEvent>;
    std::map<AnalyticsEvent::Kind, Waiting> waiting; // stored events; sent together with the next one of the same kind
    Base::Connection dataDeleted;                    // deletes stored events with the player's data
};

/// Starts the analytics services of AnalyticsManagerSettings, and passes events to all that have started.
class AnalyticsProcessor final : public ServicesInitializer, public IInitializableService {
public:
    using InQueue = InitQueueService<1, AnalyticsProcessor>;

    AnalyticsProcessor();
    ~AnalyticsProcessor() override;

    void InitializeService(ServiceContainer& services, ServiceStart done) override;
    void Send(const AnalyticsEvent& event) const;
    /// Returns the service of this class, for functions that only this service has. Null if it has not started.
    template <class T>
    T* GetService() const {
        for (auto* available : AvailableServices())
            if (auto* found = dynamic_cast<T*>(available)) return found;
        Engine::Log::Warning("Service with type " + std::string(Base::TypeName<T>()) + " is empty");
        return nullptr;
    }
    /// Returns the player's id at this service, or an empty text if the service has not started.
    std::string UserIdAt(std::string_view service) const;
    /// Returns the ad through which the player found the game, as known by this service.
    AnalyticsParameters ConversionDataAt(std::string_view service) const;

protected:
    void AfterInitializationCallback(InitializationStatus status) override;

private:
    const IAnalyticsService* Find(std::string_view service) const;

    std::unique_ptr<CommonGameAnalyticsTracker> tracker;
};

/// Tells the services each other's ids for this installation. To be called when all services have started.
void ShareInstallation();

} // namespace Modules::General
