#pragma once

#include "sdk/services/ServiceContainer.h"

#include <type_traits>
#include <unordered_map>

// Service container that makes services on demand, for applications that only register how they are made. The game
// makes its services itself, at the start.
namespace Modules::General {

class ServiceProvider;
struct ServiceBound;
struct ServiceDescriptor;

/// Owner of a transient service and of everything that was made only for it. Destroys them in reverse order of
/// creation.
class OwnedServices {
public:
    OwnedServices() = default;
    OwnedServices(OwnedServices&&) = default;
    OwnedServices& operator=(OwnedServices&&) = default;
    ~OwnedServices() { (*this)(nullptr); }

    /// Lets this class be the deleter of a std::unique_ptr to the service.
    void operator()(void*) {
        while (!owners.empty()) owners.pop_back();
    }

private:
    friend class ServiceScope;
    std::vector<decltype(ServiceObject::owner)> owners;
};

/// Scope of a provider. It returns services, and owns those that it has made until it ends; they are destroyed in
/// reverse order of creation. Scoped services are made once per scope, singletons once per provider. Transient ones are
/// made for each request and belong to the receiver: the service whose constructor takes one, or the caller of
/// TakeService(). Services registered here are visible in all scopes.
class ServiceScope : public ServiceContainer {
public:
    ~ServiceScope() override {
        if (!isEnding) EndScope();
    }

    /// Like GetService(), but the returned pointer owns the service if it is transient.
    template <class T>
    std::unique_ptr<T, OwnedServices> TakeService() {
        OwnedServices owned;
        T* const service = static_cast<T*>(Take(Base::TypeKey::Of<T>(), owned));
        return {service, std::move(owned)};
    }
    template <class T>
    std::vector<std::unique_ptr<T, OwnedServices>> TakeServices() {
        std::vector<std::unique_ptr<T, OwnedServices>> services;
        for (auto& [service, owned] : TakeAll(Base::TypeKey::Of<T>()))
            services.emplace_back(static_cast<T*>(service), std::move(owned));
        return services;
    }

    /// Returns all services bound to T, in the order of their registration.
    template <class T>
    std::vector<T*> GetServices() {
        std::vector<T*> services;
        for (void* service : FindAll(Base::TypeKey::Of<std::remove_cv_t<T>>()))
            services.push_back(static_cast<T*>(service));
        return services;
    }
    template <class T>
    std::vector<T*> GetRequiredServices() {
        auto services = GetServices<T>();
        if (services.empty()) FindRequired(Base::TypeKey::Of<T>()); // throws
        return services;
    }

    void* Find(Base::TypeKey interface) override;
    std::vector<void*> FindAll(Base::TypeKey interface);
    /// Whether Find() would return a service. Makes none.
    bool HasService(Base::TypeKey interface) const;
    /// Whether constructors get null for a pointer to a service that is not registered.
    bool InjectsDefaults() const;
    bool IsRegistered(Base::TypeKey service) const override;

protected:
    void Register(const Service& service) override;
    bool Remove(Base::TypeKey service) override;
    void EndScope();

private:
    friend class ServiceProvider;
    struct SharedServiceOwner;
    explicit ServiceScope(ServiceProvider& provider) : provider(provider) {}

    /// Returns the provider if `interface` is one of the container classes, else null.
    void* FindContainer(Base::TypeKey interface) const;
    void* Take(Base::TypeKey interface, OwnedServices& owned);
    std::vector<std::pair<void*, OwnedServices>> TakeAll(Base::TypeKey interface);
    /// Calls `visit(bound)` for each service that is bound to the interface.
    template <class Visit>
    void ForEachBound(Base::TypeKey interface, Visit visit);
    void* Resolve(const ServiceBound& bound);
    void* Make(std::shared_ptr<const ServiceDescriptor> service);

    ServiceProvider& provider;
    std::unordered_map<Base::TypeKey, void*> existingServices; // existing services of this scope, by implementation
    bool isEnding = false;
};

} // namespace Modules::General
