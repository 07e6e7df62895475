/*
 * Finds services by interface, makes them when needed and decides who owns them. A request looks
 * up the provider's bindings and goes through Resolve(), which returns an existing object or calls
 * Make(). Constructors request their own services during Make(), so the calls nest, and the
 * `receivers` stack tells which object a new transient service belongs to. All scopes share the
 * provider's registrations, stack and recursive mutex, but each keeps its own list of existing
 * services.
 */
#include "spare/sdk/services/ServiceProvider.h"

#include "base/Text.h"

#include <algorithm>
#include <iterator>
#include <stdexcept>

namespace Modules::General {
namespace {

// Lists the stack from the outside in: if A takes B and B takes A, the message ends with "A -> B
// -> A", one name per line. Entries of Take() and TakeAll() have no implementation and are
// skipped.
[[noreturn]] void ThrowCircular(const auto& receivers, Base::TypeKey repeated) {
    auto message = Base::Format("A circular dependency was detected for the service of type '{0}'.\n", repeated.Name());
    for (auto& receiver : receivers)
        if (receiver.implementation) message.append(receiver.implementation.Name()) += " ->\n";
    throw std::logic_error(message.append(repeated.Name()));
}

/// Adds an element to a list, and removes it at the end of the block.
template <class T>
struct Pushed {
    Pushed(std::vector<T>& list, T element) : list(list) { list.push_back(element); }
    // Runs also when a constructor throws. Otherwise `receivers` would keep a reference to an
    // OwnedServices that is gone.
    ~Pushed() { list.pop_back(); }
    std::vector<T>& list;
};

} // namespace

// A std::function can't be compared, so `origin` stands in for `make`. Two registrations built
// separately from the same function therefore differ.
bool ServiceDescriptor::operator==(const ServiceDescriptor& other) const {
    return implementation == other.implementation && lifetime == other.lifetime && bindings == other.bindings &&
           instance == other.instance && origin == other.origin;
}

// --- ServiceScope

/// Owner of a service. Removes it from the list of its scope before destroying it.
struct ServiceScope::SharedServiceOwner {
    ServiceScope& scope;
    const Base::TypeKey implementation;
    decltype(ServiceObject::owner) owner;

    // The body runs before the members are destroyed, so the service can no longer be found when
    // its destructor starts, and this lock is released by then.
    ~SharedServiceOwner() {
        const std::scoped_lock lock(scope.provider.mutex);
        scope.existingServices.erase(implementation);
    }
};

void* ServiceScope::Find(Base::TypeKey interface) {
    const std::scoped_lock lock(provider.mutex);
    const auto found = provider.bindings.find(interface);
    // The newest binding wins: with A and then B bound to one interface, this returns B, while
    // FindAll() returns both.
    if (found != provider.bindings.end()) return Resolve(found->second.back());
    return FindContainer(interface);
}

// The caller casts the void pointer straight back to the requested class, so each branch must
// first convert to exactly that class.
void* ServiceScope::FindContainer(Base::TypeKey interface) const {
    if (interface == Base::TypeKey::Of<ServiceProvider>()) return &provider;
    if (interface == Base::TypeKey::Of<ServiceScope>()) return static_cast<ServiceScope*>(&provider);
    return interface == Base::TypeKey::Of<ServiceContainer>() ? static_cast<ServiceContainer*>(&provider) : nullptr;
}

bool ServiceScope::HasService(Base::TypeKey interface) const {
    const std::scoped_lock lock(provider.mutex);
    return provider.bindings.contains(interface) || FindContainer(interface);
}

bool ServiceScope::InjectsDefaults() const { return provider.options.AllowToInjectDefaults; }

void* ServiceScope::Take(Base::TypeKey interface, OwnedServices& owned) {
    const std::scoped_lock lock(provider.mutex);
    // The empty implementation never matches in the search for circular dependencies, since
    // AddService() rejects empty keys.
    const Pushed pushed(provider.receivers, {{}, owned});
    return Find(interface);
}

template <class Visit>
void ServiceScope::ForEachBound(Base::TypeKey interface, Visit visit) {
    const std::scoped_lock lock(provider.mutex);
    const auto found = provider.bindings.find(interface);
    if (found == provider.bindings.end()) return;
    // copied, because making a service may change the registrations
    for (auto& bound : std::vector(found->second)) visit(bound);
}

std::vector<void*> ServiceScope::FindAll(Base::TypeKey interface) {
    std::vector<void*> services;
    ForEachBound(interface, [&](const ServiceBound& bound) {
        if (void* const service = Resolve(bound)) services.push_back(service);
    });
    return services;
}

std::vector<std::pair<void*, OwnedServices>> ServiceScope::TakeAll(Base::TypeKey interface) {
    std::vector<std::pair<void*, OwnedServices>> services;
    ForEachBound(interface, [&](const ServiceBound& bound) {
        // One owner per service, so that the caller can destroy each result separately. It stays
        // empty for singletons and scoped services.
        OwnedServices owned;
        const Pushed pushed(provider.receivers, {{}, owned});
        if (void* const service = Resolve(bound)) services.emplace_back(service, std::move(owned));
    });
    return services;
}

void* ServiceScope::Resolve(const ServiceBound& bound) {
    const ServiceDescriptor& service = *bound.service;
    if (service.instance) return bound.cast(service.instance);

    // A singleton is made by the provider even if an inner scope requests it. Its dependencies
    // then come from the provider too, and don't end with the inner scope.
    ServiceScope& owner = service.lifetime == ServiceLifetime::Singleton ? provider : *this;
    // The search is by implementation, so a service bound to two interfaces is one object,
    // returned through two different casts.
    if (service.lifetime != ServiceLifetime::Transient)
        if (const auto existing = owner.existingServices.find(service.implementation);
            existing != owner.existingServices.end())
            return bound.cast(existing->second);

    // Copied before Make(), because `bound` may lie in the provider's own list, and a constructor
    // that changes the registrations can invalidate it.
    const auto cast = bound.cast;
    void* const object = owner.isEnding ? nullptr : owner.Make(bound.service);
    return object ? cast(object) : nullptr;
}

// Taking the pointer by value keeps the descriptor alive while `make` runs, even if the service is
// removed meanwhile.
void* ServiceScope::Make(std::shared_ptr<const ServiceDescriptor> service) {
    const auto implementation = service->implementation;
    auto& receivers = provider.receivers;
    if (std::ranges::find(receivers, implementation, &ServiceProvider::Receiver::implementation) != receivers.end())
        ThrowCircular(receivers, implementation);
    const bool isTransient = service->lifetime == ServiceLifetime::Transient;
    const bool isGivenAway = isTransient && !provider.options.CaptureDisposableTransientServices;
    // Happens when application code asks for a transient service without TakeService(). Checked
    // before anything is made.
    if (isGivenAway && receivers.empty())
        throw std::logic_error(
            Base::Format("Nothing would own the new transient service of type '{0}'.", implementation.Name()));

    OwnedServices dependencies; // transient services that are made only for this one
    // The block ends the entry on the stack as soon as the service is made. After it,
    // `receivers.back()` is the one who requested this service, not the service itself.
    auto [object, owner] = [&] {
        const Pushed pushed(receivers, {implementation, dependencies});
        return service->make(*this);
    }();
    if (isGivenAway) {
        // Owners are destroyed from the back, so dependencies go in first: if A takes new B and C,
        // the list becomes B, C, A, and A is destroyed before the services it uses.
        auto& taken = receivers.back().owned.owners;
        std::ranges::move(dependencies.owners, std::back_inserter(taken));
        taken.push_back(std::move(owner));
        return object;
    }
    for (auto& dependency : dependencies.owners) Keep({nullptr, std::move(dependency)});
    // Neither case enters `existingServices`: a transient service is made anew for each request,
    // and after a null result the next request calls `make` again.
    if (!object || isTransient) {
        Keep({object, std::move(owner)});
    } else {
        existingServices[implementation] = object;
        // A service of the provider is unregistered when it is destroyed. One of another scope is not, because other
        // scopes may still make theirs.
        Keep(MakeServiceObject(std::make_unique<SharedServiceOwner>(*this, implementation, std::move(owner))),
             this == &provider ? implementation : Base::TypeKey());
    }
    return object;
}

// ~ServiceProvider() calls this itself, because the mutex and the registrations are already
// destroyed when ~ServiceScope() runs.
void ServiceScope::EndScope() {
    {
        const std::scoped_lock lock(provider.mutex);
        isEnding = true; // no services are made from now on
    }
    // Called without the lock, so other threads can still use the container. From this scope they
    // get services that exist, but null for those it would have to make.
    End();
}

bool ServiceScope::IsRegistered(Base::TypeKey service) const {
    const std::scoped_lock lock(provider.mutex);
    return provider.services.contains(service);
}

void ServiceScope::Register(const Service& service) {
    // The object is registered as a pointer to the interface already, so the cast must leave it
    // unchanged.
    const auto identity = [](void* object) { return object; };
    provider.AddService({.implementation = service.type,
                         .bindings = {{service.interface, identity, ServiceBindingOptions::None}},
                         .instance = service.object});
}

// Removes only the registration. Objects already made stay with their owners.
bool ServiceScope::Remove(Base::TypeKey service) {
    const std::scoped_lock lock(provider.mutex);
    const auto found = provider.services.find(service);
    if (found == provider.services.end()) return false;
    for (auto& binding : found->second->bindings) {
        const auto bound = provider.bindings.find(binding.abstraction);
        if (bound == provider.bindings.end()) continue; // bound twice, and erased already
        std::erase_if(bound->second, [&](const ServiceBound& other) { return other.service == found->second; });
        // No empty list may remain: Find() and AddService() call back() unchecked, and
        // HasService() takes the mere entry as a yes.
        if (bound->second.empty()) provider.bindings.erase(bound);
    }
    // Last, because the loop reads the bindings through `found`.
    provider.services.erase(found);
    return true;
}

// --- ServiceProvider

std::size_t ServiceProvider::Count() const {
    const std::scoped_lock lock(mutex);
    return services.size();
}

void ServiceProvider::AddService(ServiceDescriptor descriptor) {
    const std::scoped_lock lock(mutex);
    const auto implementation = descriptor.implementation;
    if (!implementation || (!descriptor.instance && !descriptor.make))
        throw std::logic_error("Invalid service descriptor.");
    if (services.contains(implementation))
        throw std::logic_error(Base::Format("Unable to add a new service of type '{0}'. The service container already "
                                            "contains a service with the same type.",
                                            implementation.Name()));
    // All conflicts are found before the first change, so a throw leaves the registrations as they
    // were.
    for (auto& [abstraction, cast, options] : descriptor.bindings) {
        const auto others = bindings.find(abstraction);
        if (others == bindings.end()) continue;
        // Checking the last entry is enough, since an exclusive binding is always alone in its
        // list.
        if (others->second.back().options == ServiceBindingOptions::Exclusive)
            throw std::logic_error(
                Base::Format("Unable to make a binding between a service of type '{0}' and a service abstraction of "
                             "type '{1}' because the abstraction is already reserved by another service and marked as "
                             "exclusive.",
                             implementation.Name(), abstraction.Name()));
        if (options == ServiceBindingOptions::Exclusive)
            throw std::logic_error(
                Base::Format("Unable to make an exclusive binding between a service of type '{0}' and a service "
                             "abstraction of type '{1}' because the abstraction is already reserved by other services.",
                             implementation.Name(), abstraction.Name()));
    }

    const auto service = std::make_shared<const ServiceDescriptor>(std::move(descriptor));
    services.emplace(implementation, service);
    for (auto& binding : service->bindings) {
        auto& bound = bindings[binding.abstraction];
        // the service binds the same interface twice: the last binding counts
        if (!bound.empty() && bound.back().service == service) bound.pop_back();
        // Appending keeps the oldest first, which Find() relies on to pick the newest.
        bound.push_back({service, binding.cast, binding.options});
    }
}

bool ServiceProvider::RemoveService(const ServiceDescriptor& descriptor) {
    const std::scoped_lock lock(mutex);
    const auto found = services.find(descriptor.implementation);
    // Comparing first protects a later registration of the same class from being removed with an
    // outdated descriptor. Remove() locks the recursive mutex again.
    return found != services.end() && *found->second == descriptor && Remove(descriptor.implementation);
}

std::unique_ptr<ServiceScope> ServiceProvider::CreateScope() {
    // std::make_unique can't reach the private constructor. The scope refers to the provider and
    // must be destroyed before it.
    return std::unique_ptr<ServiceScope>(new ServiceScope(*this));
}

} // namespace Modules::General
