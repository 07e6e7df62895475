#pragma once

#include "base/TypeKey.h"

#include <memory>
#include <mutex>
#include <utility>
#include <vector>

namespace Modules::General {

/// Pointer to a service, and the object that owns it. `owner` is null if the service belongs to someone else.
struct ServiceObject {
    void* service = nullptr;
    std::unique_ptr<void, void (*)(void*)> owner{nullptr, nullptr};
};

template <class T>
ServiceObject MakeServiceObject(std::unique_ptr<T> object) {
    T* const service = object.release();
    return {service, {service, [](void* owned) { delete static_cast<T*>(owned); }}};
}

/// Service locator: finds services by their interfaces. Thread-safe. Destroys the services it owns in reverse order, so
/// that each of them can still use those that were added before it.
class ServiceContainer {
public:
    ServiceContainer() = default;
    ServiceContainer(const ServiceContainer&) = delete;
    virtual ~ServiceContainer() { End(); }

    /// Returns the service that was registered last for this interface, or null.
    template <class Interface>
    Interface* GetService() {
        return static_cast<Interface*>(Find(Base::TypeKey::Of<Interface>()));
    }
    template <class Interface>
    Interface& GetRequiredService() {
        return *static_cast<Interface*>(FindRequired(Base::TypeKey::Of<Interface>())); // throws if there is none
    }

    /// Registers a service that the caller owns, and must remove before destroying it. Throws if a service of class T
    /// is registered already.
    template <class Interface, class T>
    void AddSingletonService(T& service) {
        Register({Base::TypeKey::Of<Interface>(), Base::TypeKey::Of<T>(), static_cast<Interface*>(&service)});
    }
    template <class Interface, class T>
    void AddSingletonService(std::unique_ptr<T> service) {
        AddSingletonService<Interface>(*service);
        Keep(MakeServiceObject(std::move(service)), Base::TypeKey::Of<T>());
    }
    /// Unregisters the service of class T, but does not destroy it. Returns false if there is none.
    template <class T>
    bool RemoveService() {
        return Remove(Base::TypeKey::Of<T>());
    }

    /// Takes ownership of an object. `service` is its class, if it is registered: it is unregistered before it is
    /// destroyed.
    void Keep(ServiceObject object, Base::TypeKey service = {});

    virtual void* Find(Base::TypeKey interface);
    void* FindRequired(Base::TypeKey interface);
    virtual bool IsRegistered(Base::TypeKey service) const;

protected:
    struct Service {
        Base::TypeKey interface, type;
        void* object; // pointer to the interface, not to the object
    };
    virtual void Register(const Service& service);
    virtual bool Remove(Base::TypeKey service);
    /// Destroys all owned services. Subclasses that override Find() or Remove() must call this in their destructor.
    void End();

private:
    struct OwnedService {
        ServiceObject object;
        Base::TypeKey service;
    };
    mutable std::mutex mutex;
    std::vector<Service> services;
    std::vector<OwnedService> ownedServices;
};

} // namespace Modules::General
