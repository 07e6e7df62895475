#include "sdk/services/ServiceContainer.h"

#include "base/Text.h"

#include <algorithm>
#include <functional>
#include <stdexcept>

namespace Modules::General {
namespace {

constexpr auto MissingService = "There is no service of type '{0}'.";

[[noreturn]] void ThrowCircular(const auto& askers, Base::TypeKey repeated) {
    auto message = Base::Format("A circular dependency was detected for the service of type '{0}'.\n", repeated.Name());
    for (auto& asker : askers)
        if (asker.implementation) message.append(asker.implementation.Name()) += " ->\n";
    throw std::logic_error(message.append(repeated.Name()));
}

/// Adds somebody to a list for as long as this exists.
template <class T>
struct Listed {
    Listed(std::vector<T>& list, T one) : list(list) { list.push_back(one); }
    ~Listed() { list.pop_back(); }
    std::vector<T>& list;
};

} // namespace

bool ServiceDescriptor::operator==(const ServiceDescriptor& other) const {
    return implementation == other.implementation && lifetime == other.lifetime && bindings == other.bindings &&
           instance == other.instance && origin == other.origin;
}

void ServiceScope::ThrowMissing(Base::TypeKey type) {
    throw std::logic_error(Base::Format(MissingService, type.Name()));
}

void Detail::ThrowCannotBeMade(Base::TypeKey implementation, Base::TypeKey missing) {
    throw CannotBeMade(Base::Format("No constructor for type '{0}' can be instantiated using services from the "
                                    "service container and default values.\n",
                                    implementation.Name()) +
                           Base::Format(MissingService, missing.Name()),
                       implementation);
}

const Detail::KnownConstructor& Detail::Choose(const ServiceScope& scope, Base::TypeKey implementation,
                                               std::vector<KnownConstructor>& constructors) {
    using Parameter = KnownConstructor::Parameter;
    const auto isMissing = [&](const Parameter& one) {
        return (one.isNeeded || !scope.InjectsDefaults()) && !scope.Knows(one.service);
    };
    const auto toText = [&](const KnownConstructor& constructor) {
        std::string text;
        for (const Parameter& one : constructor.parameters)
            (text += text.empty() ? "" : ", ").append(one.service.Name());
        return Base::Format("{0}({1})", implementation.Name(), text);
    };
    std::ranges::stable_sort(constructors, std::greater(), [](auto& one) { return one.parameters.size(); });
    const KnownConstructor* best = nullptr;
    for (const KnownConstructor& constructor : constructors) {
        if (std::ranges::any_of(constructor.parameters, isMissing)) continue;
        if (!best) best = &constructor;
        for (const Parameter& one : constructor.parameters)
            if (std::ranges::find(best->parameters, one.service, &Parameter::service) == best->parameters.end())
                throw std::logic_error(Base::Format("Unable to activate type '{0}'. The following constructors are "
                                                    "ambiguous:\n{1}\n{2}",
                                                    implementation.Name(), toText(*best), toText(constructor)));
    }
    if (best) return *best;
    const auto& shortest = constructors.back().parameters;
    ThrowCannotBeMade(implementation, std::ranges::find_if(shortest, isMissing)->service);
}

void* ServiceScope::Find(Base::TypeKey abstraction) {
    const std::scoped_lock lock(container.mutex);
    const auto found = container.bindings.find(abstraction);
    if (found != container.bindings.end()) return Resolve(found->second.back());
    if (abstraction == Base::TypeKey::Of<ServiceScope>()) return static_cast<ServiceScope*>(&container);
    return abstraction == Base::TypeKey::Of<ServiceContainer>() ? &container : nullptr;
}

bool ServiceScope::Knows(Base::TypeKey abstraction) const {
    const std::scoped_lock lock(container.mutex);
    return container.bindings.contains(abstraction) || abstraction == Base::TypeKey::Of<ServiceScope>() ||
           abstraction == Base::TypeKey::Of<ServiceContainer>();
}

bool ServiceScope::InjectsDefaults() const { return container.options.AllowToInjectDefaults; }

void* ServiceScope::Take(Base::TypeKey abstraction, OwnedServices& owned) {
    const std::scoped_lock lock(container.mutex);
    const Listed listed(container.askers, {{}, owned});
    return Find(abstraction);
}

void* ServiceScope::FindRequired(Base::TypeKey abstraction) {
    void* const service = Find(abstraction);
    if (!service) ThrowMissing(abstraction);
    return service;
}

template <class Visit>
void ServiceScope::ForEachBound(Base::TypeKey abstraction, Visit visit) {
    const std::scoped_lock lock(container.mutex);
    const auto found = container.bindings.find(abstraction);
    if (found == container.bindings.end()) return;
    for (auto& bound : std::vector(found->second)) visit(bound); // a copy: making one may change what is registered
}

std::vector<void*> ServiceScope::FindAll(Base::TypeKey abstraction) {
    std::vector<void*> all;
    ForEachBound(abstraction, [&](const ServiceBound& bound) {
        if (void* const service = Resolve(bound)) all.push_back(service);
    });
    return all;
}

std::vector<std::pair<void*, OwnedServices>> ServiceScope::TakeAll(Base::TypeKey abstraction) {
    std::vector<std::pair<void*, OwnedServices>> all;
    ForEachBound(abstraction, [&](const ServiceBound& bound) {
        OwnedServices owned;
        const Listed listed(container.askers, {{}, owned});
        if (void* const service = Resolve(bound)) all.emplace_back(service, std::move(owned));
    });
    return all;
}

void* ServiceScope::Resolve(const ServiceBound& bound) {
    const ServiceDescriptor& service = *bound.service;
    if (service.instance) return bound.cast(service.instance);

    ServiceScope& owner = service.lifetime == ServiceLifetime::Singleton ? container : *this;
    if (service.lifetime != ServiceLifetime::Transient)
        if (const auto there = owner.made.find(service.implementation); there != owner.made.end())
            return bound.cast(there->second);

    const auto cast = bound.cast;
    void* const object = owner.ending ? nullptr : owner.Make(bound.service);
    return object ? cast(object) : nullptr;
}

void* ServiceScope::Make(std::shared_ptr<const ServiceDescriptor> service) {
    const auto implementation = service->implementation;
    auto& askers = container.askers;
    if (std::ranges::find(askers, implementation, &ServiceContainer::Asker::implementation) != askers.end())
        ThrowCircular(askers, implementation);
    const bool isTransient = service->lifetime == ServiceLifetime::Transient;
    const bool isGivenAway = isTransient && !container.options.CaptureDisposableTransientServices;
    if (isGivenAway && askers.empty())
        throw std::logic_error(Base::Format("Nobody takes the new service of type '{0}'.", implementation.Name()));

    OwnedServices parts; // made for this one alone
    auto object = [&] {
        const Listed listed(askers, {implementation, parts});
        return service->make(*this);
    }();
    const bool isShared = object.service && !isTransient;
    if (isShared) made[implementation] = object.service;
    const auto own = [&](decltype(ServiceObject::owner) one, Base::TypeKey foundAs) {
        if (isGivenAway)
            askers.back().owned.owners.push_back(std::move(one));
        else
            kept.push_back({foundAs, std::move(one)});
    };
    for (auto& part : parts.owners) own(std::move(part), {});
    own(std::move(object.owner), isShared ? implementation : Base::TypeKey());
    return object.service;
}

void ServiceScope::Keep(ServiceObject object, Base::TypeKey implementation) {
    const std::scoped_lock lock(container.mutex);
    kept.push_back({implementation, std::move(object.owner)});
}

void ServiceScope::DestroyAll() {
    // What a service still uses while it ends was there before it, and can still be asked for. The lock is not held
    // meanwhile: a service may have to wait for a thread that asks for another one.
    for (Kept last; TakeLast(last);) last = {};
}

bool ServiceScope::TakeLast(Kept& last) {
    const std::scoped_lock lock(container.mutex);
    ending = true;
    if (kept.empty()) return false;
    last = std::move(kept.back());
    kept.pop_back();
    made.erase(last.implementation);
    if (this == &container) container.RemoveService(last.implementation);
    return true;
}

std::size_t ServiceContainer::Count() const {
    const std::scoped_lock lock(mutex);
    return services.size();
}

bool ServiceContainer::IsRegistered(Base::TypeKey implementation) const {
    const std::scoped_lock lock(mutex);
    return services.contains(implementation);
}

void ServiceContainer::AddService(ServiceDescriptor descriptor) {
    const std::scoped_lock lock(mutex);
    const auto implementation = descriptor.implementation;
    if (!implementation || (!descriptor.instance && !descriptor.make))
        throw std::logic_error("Invalid service descriptor.");
    if (services.contains(implementation))
        throw std::logic_error(Base::Format("Unable to add a new service of type '{0}'. The service container already "
                                            "contains a service with the same type.",
                                            implementation.Name()));
    for (auto& [abstraction, cast, options] : descriptor.bindings) {
        const auto others = bindings.find(abstraction);
        if (others == bindings.end()) continue;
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
        if (!bound.empty() && bound.back().service == service) bound.pop_back(); // bound twice
        bound.push_back({service, binding.cast, binding.options});
    }
}

bool ServiceContainer::RemoveService(Base::TypeKey implementation) {
    const std::scoped_lock lock(mutex);
    const auto found = services.find(implementation);
    if (found == services.end()) return false;
    for (auto& binding : found->second->bindings) {
        const auto bound = bindings.find(binding.abstraction);
        if (bound == bindings.end()) continue; // bound twice
        std::erase_if(bound->second, [&](const ServiceBound& other) { return other.service == found->second; });
        if (bound->second.empty()) bindings.erase(bound);
    }
    services.erase(found);
    return true;
}

bool ServiceContainer::RemoveService(const ServiceDescriptor& descriptor) {
    const std::scoped_lock lock(mutex);
    const auto found = services.find(descriptor.implementation);
    return found != services.end() && *found->second == descriptor && RemoveService(descriptor.implementation);
}

std::unique_ptr<ServiceScope> ServiceContainer::CreateScope() {
    return std::unique_ptr<ServiceScope>(new ServiceScope(*this));
}

} // namespace Modules::General
