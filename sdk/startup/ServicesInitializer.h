#pragma once

#include "base/Lifetime.h"
#include "base/Signal.h"
#include "sdk/startup/IInitializableService.h"

#include <deque>
#include <string>
#include <thread>
#include <vector>

namespace Modules::General {

/// Adapter of one outside library, such as an analytics or advertising SDK. A ServicesInitializer starts it.
class IInitializable {
public:
    virtual ~IInitializable() = default;

    /// The adapter raises this when its start has ended, on any thread.
    Base::Signal<IInitializable&, InitializationStatus> OnServiceInitialized;

    /// True: PreInitialize() is called on the main thread, then Initialize() on another one.
    virtual bool IsAsyncInitializationEnabled() const { return false; }
    virtual void PreInitialize() {}
    virtual void SetUserConsent(bool isConsentAvailable) = 0;
    virtual void Initialize() = 0;
    /// Name of this adapter in FeskPrivacySettings::consentApiClasses, which lists the adapters that are told of the
    /// player's consent.
    virtual std::string ConsentName() const;
};

/// Base class of managers that start several adapters, and are ready when all of them have reported. All members belong
/// to the main thread.
class ServicesInitializer {
public:
    ServicesInitializer() = default;
    ServicesInitializer(const ServicesInitializer&) = delete;
    virtual ~ServicesInitializer();

    /// Overall result: `Failed` if any adapter has failed, `None` if there was none to start.
    Base::Signal<InitializationStatus> OnInitialized;

protected:
    /// Starts the adapters one after another; those that are being started already are left out. Before its start, an
    /// adapter is told whether the player has agreed to the use of their data (always true without a PrivacyManager),
    /// unless FeskPrivacySettings::consentApiClasses excludes it. OnInitialized is raised in a later frame, or at once
    /// if `services` is empty.
    void Initialize(const std::vector<IInitializable*>& services);
    /// For managers that are services of the InitializationQueue: also calls `done` at the end. If an adapter has
    /// failed, `done` gets a `Warning`, so that the game starts all the same.
    void Initialize(const std::vector<IInitializable*>& services, ServiceStart done);

    const std::vector<IInitializable*>& AvailableServices() const { return availableServices; }

    virtual void BeforeInitializationCallback(InitializationStatus) {}
    virtual void AfterInitializationCallback(InitializationStatus) {}
    virtual void AvailableServicesChanged(IInitializable& /*service*/, bool /*isAvailable*/) {}

private:
    void StartNext();
    void OnServiceStarted(IInitializable& service, InitializationStatus status);
    void SetAvailable(IInitializable& service, bool isAvailable);
    void PostToMainThread(std::function<void()> work);

    std::vector<IInitializable*> availableServices, initializingServices;
    std::deque<IInitializable*> toStart;
    bool isWorkerBusy = false, isAnyServiceInitializationFailed = false;
    Base::Connections reports;
    Base::Connection waitingStart;
    const std::thread::id mainThread = std::this_thread::get_id();
    Base::Lifetime lifetime; // guards posted work
    std::jthread worker;
};

} // namespace Modules::General
