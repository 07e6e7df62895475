/*
 * Gives typed, static access to the container of the current ServiceRoot. The named accessors go
 * through GetService(), which turns the type into a key for Find() and casts the untyped result
 * back. GetRequiredService() and GetOrCreateService() need the container itself, so they throw
 * when there is no root.
 */
#pragma once

#include "base/TypeKey.h"
#include "sdk/services/ServiceContainer.h"

#include <memory>

namespace Modules::General {

// Declarations are enough here, because a cast from void* to a class pointer does not need the
// complete class.
class AdvertisingManager;
struct AdvertisingManagerSettings;
class AnalyticsManager;
struct AnalyticsManagerSettings;
class AnalyticsProcessor;
class AtTrackingManager;
class IAbTestService;
class IEventsSamplingService;
class IPrivacyPopupContentTexts;
class IStoreManager;
class NotificationManager;
class PrivacyManager;
class StatisticsManager;
class SystemPopupService;

/// Static access to the services of the running application (see ServiceRoot). GetService() returns null while there is
/// no application.
class Services {
public:
    static ServiceContainer& Container();

    /// Returns null if there is no such service.
    template <class T>
    static T* GetService() {
        // The cast is valid because the container stored the pointer after converting it to this
        // same interface. A service registered for a base or a derived class of T has another key
        // and is not found.
        return static_cast<T*>(Find(Base::TypeKey::Of<T>()));
    }
    template <class T>
    static T& GetRequiredService() {
        return Container().GetRequiredService<T>();
    }

    /// Creates the service at the first call, which must be on the main thread.
    template <class T>
    static T& GetOrCreateService() {
        // Registers T as both interface and class, and the container becomes the owner. The
        // look-up and the registration lock separately, hence the rule about the thread: if two
        // callers both found nothing, the second would get the exception from Register(). The
        // constructor of T runs without the lock, so it can look up other services.
        if (!GetService<T>()) Container().AddSingletonService<T>(std::make_unique<T>());
        return GetRequiredService<T>();
    }

    static IAbTestService* AbTestService() { return GetService<IAbTestService>(); }
    // The qualified name is needed because, inside this class, the function hides the class of the
    // same name.
    static General::AdvertisingManager* AdvertisingManager() { return GetService<General::AdvertisingManager>(); }
    static General::AdvertisingManagerSettings* AdvertisingManagerSettings() {
        return GetService<General::AdvertisingManagerSettings>();
    }
    static General::AnalyticsManager* AnalyticsManager() { return GetService<General::AnalyticsManager>(); }
    static General::AnalyticsManagerSettings* AnalyticsManagerSettings() {
        return GetService<General::AnalyticsManagerSettings>();
    }
    static General::AnalyticsProcessor* AnalyticsProcessor() { return GetService<General::AnalyticsProcessor>(); }
    static General::AtTrackingManager* AtTrackingManager() { return GetService<General::AtTrackingManager>(); }
    /// Null unless the application registers one.
    static IEventsSamplingService* EventsSamplingService() { return GetService<IEventsSamplingService>(); }
    static General::NotificationManager* NotificationManager() { return GetService<General::NotificationManager>(); }
    static General::PrivacyManager* PrivacyManager() { return GetService<General::PrivacyManager>(); }
    static IPrivacyPopupContentTexts* PrivacyPopupContentTexts() { return GetService<IPrivacyPopupContentTexts>(); }
    static General::StatisticsManager* StatisticsManager() { return GetService<General::StatisticsManager>(); }
    static IStoreManager* StoreManager() { return GetService<IStoreManager>(); }
    static General::SystemPopupService* SystemPopupService() { return GetService<General::SystemPopupService>(); }

private:
    static void* Find(Base::TypeKey interface);
};

} // namespace Modules::General
