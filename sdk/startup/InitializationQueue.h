#pragma once

#include "base/Signal.h"
#include "engine/scene/SceneObject.h"
#include "sdk/services/ServiceContainer.h"
#include "sdk/startup/IInitializableService.h"

#include <deque>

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

/// A copy of a template that outlives its scene and goes with this.
struct SurvivingCopy {
    explicit SurvivingCopy(const Engine::SceneObject& prefab);
    ~SurvivingCopy();
    Engine::Ref<Engine::SceneObject> object;
};

/// A service that was made, and what has to go when it goes.
struct QueuedService {
    void* service = nullptr;
    ServiceObject owner{nullptr, nullptr};

    template <class T>
    static QueuedService New();
    /// No service when the template has no such component.
    template <class T>
    static QueuedService OnCopyOf(const Engine::SceneObject& prefab);
};

/// Starts services one after another when the application starts, and binds each one in the container as soon as it is
/// ready. What was started belongs to the container.
class InitializationQueue {
public:
    explicit InitializationQueue(ServiceContainer& services) : services(services) {}
    InitializationQueue(const InitializationQueue&) = delete;
    ~InitializationQueue();

    static InitializationQueue& Instance();

    /// With the class of the service that is about to be started.
    Base::Signal<Base::TypeKey> OnServicePreInit;
    Base::Signal<> OnServicePostInit;

    template <class T>
    InitializationQueue& AddService() {
        return AddService(QueuedClass::Of<T>(), &QueuedService::New<T>);
    }
    /// The service is a component on a copy of this template.
    template <class T>
    InitializationQueue& AddService(const Engine::SceneObject& prefab) {
        return AddService(QueuedClass::Of<T>(), [&prefab] { return QueuedService::OnCopyOf<T>(prefab); });
    }
    /// The service exists and belongs to somebody else.
    template <class T>
    InitializationQueue& AddService(T& asset) {
        return AddService(QueuedClass::Of<T>(), [&asset] { return QueuedService{&asset}; });
    }
    std::size_t ServicesCount() const { return descriptions.size(); }

    /// After the last service. Not called when one has failed.
    InitializationQueue& SetOnComplete(std::function<void()> callback);
    /// Told of warnings too.
    InitializationQueue& SetOnError(std::function<void(Base::TypeKey service, InitializationStatus)> callback);

    /// Makes everything that was added and starts the first.
    void Apply();

private:
    struct Description {
        QueuedClass type;
        std::function<QueuedService()> make;
    };
    struct Entry {
        QueuedClass type;
        QueuedService made;
    };

    InitializationQueue& AddService(QueuedClass type, std::function<QueuedService()> make);
    void StartNext();
    void Finish(InitializationStatus status);

    ServiceContainer& services;
    std::vector<Description> descriptions;
    std::deque<std::shared_ptr<Entry>> queue;
    std::shared_ptr<Entry> current; // being started
    std::function<void()> onComplete;
    std::function<void(Base::TypeKey, InitializationStatus)> onError;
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
QueuedService QueuedService::New() {
    auto made = std::make_unique<T>();
    T* const service = made.get();
    return {service, MakeServiceObject(std::move(made))};
}

template <class T>
QueuedService QueuedService::OnCopyOf(const Engine::SceneObject& prefab) {
    auto copy = std::make_unique<SurvivingCopy>(prefab);
    T* const service = copy->object->template Get<T>();
    return {service, MakeServiceObject(std::move(copy))};
}

} // namespace Modules::General
