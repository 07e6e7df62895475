/*
 * Two lists share one mutex: the registered services, searched by interface or by class, and the
 * owned objects. Register() appends and Find() searches from the back, so a later entry for an
 * interface hides an earlier one until Remove() takes it out. End() moves owned objects out from
 * the newest to the oldest and unregisters each before it is destroyed.
 */
#include "sdk/services/ServiceContainer.h"

#include "base/Text.h"

#include <algorithm>
#include <stdexcept>

namespace Modules::General {

void* ServiceContainer::Find(Base::TypeKey interface) {
    const std::scoped_lock lock(mutex);
    const auto last = std::find_if(services.rbegin(), services.rend(),
                                   [&](const Service& service) { return service.interface == interface; });
    return last == services.rend() ? nullptr : last->object;
}

void* ServiceContainer::FindRequired(Base::TypeKey interface) {
    void* const service = Find(interface);
    if (!service) throw std::logic_error(Base::Format("There is no service of type '{0}'.", interface.Name()));
    return service;
}

bool ServiceContainer::IsRegistered(Base::TypeKey service) const {
    const std::scoped_lock lock(mutex);
    return std::ranges::find(services, service, &Service::type) != services.end();
}

void ServiceContainer::Register(const Service& service) {
    const std::scoped_lock lock(mutex);
    // The class has to be unique, not the interface: two classes may both serve one interface.
    if (std::ranges::find(services, service.type, &Service::type) != services.end())
        throw std::logic_error(Base::Format("Unable to add a new service of type '{0}'. The service container already "
                                            "contains a service with the same type.",
                                            service.type.Name()));
    services.push_back(service);
}

bool ServiceContainer::Remove(Base::TypeKey service) {
    const std::scoped_lock lock(mutex);
    return std::erase_if(services, [&](const Service& other) { return other.type == service; }) > 0;
}

void ServiceContainer::Keep(ServiceObject object, Base::TypeKey service) {
    const std::scoped_lock lock(mutex);
    ownedServices.push_back({std::move(object), service});
}

void ServiceContainer::End() {
    // Unlocked while a service is destroyed: it may wait for a thread that looks up another service.
    for (std::unique_lock lock(mutex); !ownedServices.empty(); lock.lock()) {
        // Lives until the end of the loop body, so the object is destroyed after Remove() but
        // before lock.lock() runs again. Remove() takes the same mutex, which is not recursive,
        // hence the unlock before it.
        const OwnedService last = std::move(ownedServices.back());
        ownedServices.pop_back();
        lock.unlock();
        Remove(last.service);
    }
}

} // namespace Modules::General
