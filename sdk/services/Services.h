#pragma once

#include "sdk/services/ServiceContainer.h"

namespace Modules::General {

class IAbTestService;
class IAdvertisingManager;
class IAdvertisingManagerSettings;
class IAnalyticsManager;
class IAnalyticsManagerSettings;
class IAnalyticsProcessor;
class IAtTrackingManager;
class IEventsSamplingService;
class INotificationManager;
class IPrivacyManager;
class IPrivacyPopupContentTexts;
class StatisticsManager;
class IStoreManager;
class SystemPopupService;

/// The services of the running application, from anywhere. They live in its ServiceRoot; before and after that there
/// are none.
class Services {
public:
    static ServiceContainer& Container();

    template <class T>
    static T* GetService() {
        ServiceContainer* const container = Current();
        return container ? container->GetService<T>() : nullptr;
    }
    template <class T>
    static T& GetRequiredService() {
        return Container().GetRequiredService<T>();
    }

    /// From nothing, from a function that makes it, from an instance of somebody else or from one to keep; see
    /// ServiceContainer::AddSingletonService.
    template <class Interface, class... T, class... Source>
    static void CreateServiceSingleton(Source&&... source) {
        Container().AddSingletonService<Interface, T...>(std::forward<Source>(source)...);
    }

    static IAbTestService* AbTestService() { return GetService<IAbTestService>(); }
    static IAdvertisingManager* AdvertisingManager() { return GetService<IAdvertisingManager>(); }
    static IAdvertisingManagerSettings* AdvertisingManagerSettings() {
        return GetService<IAdvertisingManagerSettings>();
    }
    static IAnalyticsManager* AnalyticsManager() { return GetService<IAnalyticsManager>(); }
    static IAnalyticsManagerSettings* AnalyticsManagerSettings() { return GetService<IAnalyticsManagerSettings>(); }
    static IAnalyticsProcessor* AnalyticsProcessor() { return GetService<IAnalyticsProcessor>(); }
    static IAtTrackingManager* AtTrackingManager() { return GetService<IAtTrackingManager>(); }
    static IEventsSamplingService* EventsSamplingService() { return GetService<IEventsSamplingService>(); }
    static INotificationManager* NotificationManager() { return GetService<INotificationManager>(); }
    static IPrivacyManager* PrivacyManager() { return GetService<IPrivacyManager>(); }
    static IPrivacyPopupContentTexts* PrivacyPopupContentTexts() { return GetService<IPrivacyPopupContentTexts>(); }
    static General::StatisticsManager* StatisticsManager() { return GetService<General::StatisticsManager>(); }
    static IStoreManager* StoreManager() { return GetService<IStoreManager>(); }
    static General::SystemPopupService* SystemPopupService() { return GetService<General::SystemPopupService>(); }

private:
    static ServiceContainer* Current();
};

} // namespace Modules::General
