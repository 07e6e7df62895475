#pragma once

#include "base/TypeKey.h"

#include <memory>
#include <mutex>
#include <utility>
#include <vector>

namespace Modules::General {

/// A service, and what has to go when it goes: nothing where it belongs to somebody else.
struct ServiceObject {
    void* service = nullptr;
    std::unique_ptr<void, void (*)(void*)> owner{nullptr, nullptr};
};

template <class T>
ServiceObject MakeServiceObject(std::unique_ptr<T> object) {
    T* const service = object.release();
    return {service, {service, [](void* owned) { delete static_cast<T*>(owned); }}};
}

/// Finds services by their interfaces, from any thread. What it owns goes when it ends, from the last to the first, and
/// still finds what came before it.
class ServiceContainer {
public:
    ServiceContainer() = default;
    ServiceContainer(const ServiceContainer&) = delete;
    virtual ~ServiceContainer() { End(); }

    /// The last one that was registered for this interface, or none.
    template <class Interface>
    Interface* GetService() {
        return static_cast<Interface*>(Find(Base::TypeKey::Of<Interface>()));
    }
    template <class Interface>
    Interface& GetRequiredService() {
        return *static_cast<Interface*>(FindRequired(Base::TypeKey::Of<Interface>()));
    }

    /// It belongs to somebody else, who takes it out before its end. No class is registered twice.
    template <class Interface, class T>
    void AddSingletonService(T& service) {
        Register({Base::TypeKey::Of<Interface>(), Base::TypeKey::Of<T>(), static_cast<Interface*>(&service)});
    }
    template <class Interface, class T>
    void AddSingletonService(std::unique_ptr<T> service) {
        AddSingletonService<Interface>(*service);
        Keep(MakeServiceObject(std::move(service)), Base::TypeKey::Of<T>());
    }
    /// Nobody finds it any more; who has it may go on using it.
    template <class T>
    bool RemoveService() {
        return Remove(Base::TypeKey::Of<T>());
    }

    /// Owns an object, and takes the service of this class out before it goes.
    void Keep(ServiceObject object, Base::TypeKey service = {});

    virtual void* Find(Base::TypeKey interface);
    void* FindRequired(Base::TypeKey interface);
    virtual bool IsRegistered(Base::TypeKey service) const;

protected:
    struct Service {
        Base::TypeKey interface, type;
        void* object; // as its interface
    };
    virtual void Register(const Service& service);
    virtual bool Remove(Base::TypeKey service);
    /// Comes first in the destructor of who answers in another way, as the ServiceProvider does.
    void End();

private:
    struct Kept {
        ServiceObject object;
        Base::TypeKey service;
    };
    mutable std::mutex mutex;
    std::vector<Service> services;
    std::vector<Kept> kept;
};

} // namespace Modules::General
