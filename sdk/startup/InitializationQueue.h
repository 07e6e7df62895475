#pragma once

#include "base/Signal.h"
#include "sdk/services/SceneService.h"
#include "sdk/startup/IInitializableService.h"
#include "sdk/startup/InitializationQueueConfiguration.h"

#include <deque>
#include <map>

namespace Modules::General {

/// Run-time description of a service class.
struct QueuedClass {
    Base::TypeKey type;
    int order;
    IInitializableService* (*asInitializable)(void* service); // returns null if the service needs no start
    void (*bind)(ServiceContainer& services, void* service);

    template <class T>
    static QueuedClass Of();
};

/// Service that is being started and not registered yet. Compare it with TypeKey::Of<T>() to find out its class.
struct QueuedService : Base::TypeKey {
    QueuedService(Base::TypeKey type, void* service) : TypeKey(type), service(service) {}
    /// Returns null if the service is of another class.
    template <class T>
    T* As() const {
        return *this == Base::TypeKey::Of<T>() ? static_cast<T*>(service) : nullptr;
    }

private:
    void* service;
};

/// Starts the application's services one after another, sorted by their InQueue order, and registers each of them as
/// soon as it is ready. The container owns the started services.
class InitializationQueue {
public:
    explicit InitializationQueue(ServiceContainer& services) : services(services) {}
    InitializationQueue(const InitializationQueue&) = delete;

    static InitializationQueue& Instance();

    /// Raised before a service starts: the last chance to configure it.
    Base::Signal<const QueuedService&> OnServicePreInit;
    Base::Signal<> OnServicePostInit;

    template <class T>
    InitializationQueue& AddService() {
        return AddService(QueuedClass::Of<T>(), [] { return MakeServiceObject(std::make_unique<T>()); });
    }
    /// Adds a service that is a component. It is created on a copy of this template.
    template <class T>
    InitializationQueue& AddService(const Engine::SceneObject& prefab) {
        return AddService(QueuedClass::Of<T>(), [prefab = Engine::Ref(&prefab)] {
            return prefab ? ServiceOnCopyOf<T>(*prefab) : ServiceObject();
        });
    }
    /// Adds an existing service, which the caller owns.
    template <class T>
    InitializationQueue& AddService(T& asset) {
        return AddService(QueuedClass::Of<T>(), [&asset] { return ServiceObject{&asset}; });
    }
    /// Allows an InitializationQueueConfiguration to name these classes.
    template <class... T>
    void RegisterClasses() {
        (knownClasses.emplace(Base::TypeName<T>(), KnownClass{QueuedClass::Of<T>(), &MakeFor<T>}), ...);
    }
    std::size_t ServicesCount() const { return descriptions.size(); }

    /// Called after the last service has started. Not called if a service has failed.
    InitializationQueue& SetOnComplete(std::function<void()> callback);
    /// Called for failures and for warnings.
    using OnError = std::function<void(const QueuedService& service, InitializationStatus)>;
    InitializationQueue& SetOnError(OnError callback);

    /// Creates all added services, and starts the first one. Classes that are registered already are left out.
    void Apply();
    /// Adds the services of a configuration that are meant for the store of this build, and calls Apply().
    void Apply(const InitializationQueueConfiguration& configuration);

private:
    struct Description {
        QueuedClass type;
        std::function<ServiceObject()> make;
    };
    struct Entry {
        QueuedClass type;
        ServiceObject object;
    };

    using Binding = InitializationQueueConfiguration::ServiceBinding;
    struct KnownClass {
        QueuedClass type;
        ServiceObject (*make)(const Binding& binding);
    };

    template <class T>
    static ServiceObject MakeFor(const Binding& binding);

    InitializationQueue& AddService(QueuedClass type, std::function<ServiceObject()> make);
    void StartNext();
    void Finish(InitializationStatus status);

    ServiceContainer& services;
    std::map<std::string_view, KnownClass> knownClasses;
    std::vector<Description> descriptions;
    std::deque<std::shared_ptr<Entry>> queue;
    std::shared_ptr<Entry> current; // service that is being started
    std::function<void()> onComplete;
    OnError onError;
};

template <class T>
QueuedClass QueuedClass::Of() {
    using InQueue = typename T::InQueue;
    return {Base::TypeKey::Of<T>(), InQueue::Order,
            [](void* service) -> IInitializableService* {
                if constexpr (std::is_convertible_v<T*, IInitializableService*>)
                    return static_cast<T*>(service);
                else
                    return nullptr;
            },
            [](ServiceContainer& services, void* service) {
                if constexpr (!std::is_void_v<typename InQueue::BindTo>)
                    services.AddSingletonService<typename InQueue::BindTo>(*static_cast<T*>(service));
            }};
}

template <class T>
ServiceObject InitializationQueue::MakeFor(const Binding& binding) {
    constexpr bool isConfig = std::is_base_of_v<Engine::Config, T>;
    const std::string& address = isConfig ? binding.serviceAsset : binding.servicePrefab;
    if (!address.empty()) {
        auto resource = LoadServiceResource<T>(address);
        return isConfig || !resource ? ServiceOf<T>(std::move(resource)) : ServiceOnCopyOf<T>(*resource);
    }
    if constexpr (std::is_base_of_v<Engine::Component, T>)
        return {};
    else
        return MakeServiceObject(std::make_unique<T>());
}

} // namespace Modules::General
