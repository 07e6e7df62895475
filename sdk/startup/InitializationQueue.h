#pragma once

#include "base/Signal.h"
#include "sdk/services/SceneService.h"
#include "sdk/startup/IInitializableService.h"
#include "sdk/startup/InitializationQueueConfiguration.h"

#include <deque>
#include <map>

namespace Modules::General {

/// What the queue has to know of a service class.
struct QueuedClass {
    Base::TypeKey type;
    int order;
    IInitializableService* (*asInitializable)(void* service); // none for a service that is ready when it is made
    void (*bind)(ServiceContainer& services, void* service);

    template <class T>
    static QueuedClass Of();
};

/// A service that is not in the container yet. Whoever only wants to know which takes it as its class.
struct QueuedService : Base::TypeKey {
    QueuedService(Base::TypeKey type, void* service) : TypeKey(type), service(service) {}
    /// Null when it is of another class.
    template <class T>
    T* As() const {
        return *this == Base::TypeKey::Of<T>() ? static_cast<T*>(service) : nullptr;
    }

private:
    void* service;
};

/// Starts services one after another when the application starts, and binds each one in the container as soon as it is
/// ready. What was started belongs to the container.
class InitializationQueue {
public:
    explicit InitializationQueue(ServiceContainer& services) : services(services) {}
    InitializationQueue(const InitializationQueue&) = delete;

    static InitializationQueue& Instance();

    /// This one is about to be started, and can still be set up.
    Base::Signal<const QueuedService&> OnServicePreInit;
    Base::Signal<> OnServicePostInit;

    template <class T>
    InitializationQueue& AddService() {
        return AddService(QueuedClass::Of<T>(), [] { return MakeServiceObject(std::make_unique<T>()); });
    }
    /// The service is a component on a copy of this template.
    template <class T>
    InitializationQueue& AddService(const Engine::SceneObject& prefab) {
        return AddService(QueuedClass::Of<T>(), [prefab = Engine::Ref(&prefab)] {
            return prefab ? ServiceOnCopyOf<T>(*prefab) : ServiceObject();
        });
    }
    /// The service exists and belongs to somebody else.
    template <class T>
    InitializationQueue& AddService(T& asset) {
        return AddService(QueuedClass::Of<T>(), [&asset] { return ServiceObject{&asset}; });
    }
    /// Lets a configuration name these classes.
    template <class... T>
    void KnowClasses() {
        (known.emplace(Base::TypeName<T>(), KnownClass{QueuedClass::Of<T>(), &MakeFor<T>}), ...);
    }
    std::size_t ServicesCount() const { return descriptions.size(); }

    /// After the last service. Not called when one has failed.
    InitializationQueue& SetOnComplete(std::function<void()> callback);
    /// Told of warnings too.
    using OnError = std::function<void(const QueuedService& service, InitializationStatus)>;
    InitializationQueue& SetOnError(OnError callback);

    /// Makes everything that was added and starts the first.
    void Apply();
    /// Adds what this configuration lists for the store of this build, too.
    void Apply(const InitializationQueueConfiguration& configuration);

private:
    struct Description {
        QueuedClass type;
        std::function<ServiceObject()> make;
    };
    struct Entry {
        QueuedClass type;
        ServiceObject made;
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
    std::map<std::string_view, KnownClass> known;
    std::vector<Description> descriptions;
    std::deque<std::shared_ptr<Entry>> queue;
    std::shared_ptr<Entry> current; // being started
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
