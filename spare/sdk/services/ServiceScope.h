#pragma once

#include "sdk/services/ServiceContainer.h"

#include <type_traits>
#include <unordered_map>

/// For applications that say how their services are made, and leave it to the first who asks. The game makes its own.
namespace Modules::General {

class ServiceProvider;
struct ServiceBound;
struct ServiceDescriptor;

/// A service that belongs to who has asked for it, with what was made for it alone. The last one made goes first.
class OwnedServices {
public:
    OwnedServices() = default;
    OwnedServices(OwnedServices&&) = default;
    OwnedServices& operator=(OwnedServices&&) = default;
    ~OwnedServices() { (*this)(nullptr); }

    /// As the deleter of a pointer to it.
    void operator()(void*) {
        while (!owners.empty()) owners.pop_back();
    }

private:
    friend class ServiceScope;
    std::vector<decltype(ServiceObject::owner)> owners;
};

/// Answers with the services of its provider, and owns what it makes for that until it ends; the last one made goes
/// first. Scoped services are made once a scope, singletons once a provider. Transient ones are made for each request,
/// and belong to who asks: to the service whose constructor takes one, or to who calls TakeService(). What is
/// registered here is so for all scopes.
class ServiceScope : public ServiceContainer {
public:
    ~ServiceScope() override {
        if (!isEnding) EndScope();
    }

    /// The same service as GetService() would answer. A transient one goes with the pointer.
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

    /// All services bound to T, in the order in which they were registered.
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
        if (services.empty()) FindRequired(Base::TypeKey::Of<T>()); // which throws
        return services;
    }

    void* Find(Base::TypeKey interface) override;
    std::vector<void*> FindAll(Base::TypeKey interface);
    /// Whether Find would find or make one.
    bool Knows(Base::TypeKey interface) const;
    /// Whether constructors get none for a pointer to a service that nobody has registered.
    bool InjectsDefaults() const;
    bool IsRegistered(Base::TypeKey service) const override;

protected:
    void Register(const Service& service) override;
    bool Remove(Base::TypeKey service) override;
    void EndScope();

private:
    friend class ServiceProvider;
    struct Made;
    explicit ServiceScope(ServiceProvider& provider) : provider(provider) {}

    /// The provider, for who asks for that.
    void* Itself(Base::TypeKey interface) const;
    void* Take(Base::TypeKey interface, OwnedServices& owned);
    std::vector<std::pair<void*, OwnedServices>> TakeAll(Base::TypeKey interface);
    /// Calls `visit(bound)` for each service that is bound to it.
    template <class Visit>
    void ForEachBound(Base::TypeKey interface, Visit visit);
    void* Resolve(const ServiceBound& bound);
    void* Make(std::shared_ptr<const ServiceDescriptor> service);

    ServiceProvider& provider;
    std::unordered_map<Base::TypeKey, void*> made; // by implementation
    bool isEnding = false;
};

} // namespace Modules::General
