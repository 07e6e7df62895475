#include "sdk/startup/InitializationQueue.h"

#include "engine/app/Application.h"
#include "engine/content/Content.h"

#include <algorithm>

namespace Modules::General {

InitializationQueue& InitializationQueue::AddService(QueuedClass type, std::function<ServiceObject()> make) {
    descriptions.push_back({type, std::move(make)});
    return *this;
}

InitializationQueue& InitializationQueue::SetOnComplete(std::function<void()> callback) {
    onComplete = std::move(callback);
    return *this;
}

InitializationQueue& InitializationQueue::SetOnError(OnError callback) {
    onError = std::move(callback);
    return *this;
}

void InitializationQueue::Apply() {
    current.reset();
    queue.clear();
    for (auto& description : descriptions) {
        if (services.IsRegistered(description.type.type)) continue; // was needed and made earlier
        if (auto object = description.make(); object.service)
            queue.push_back(std::make_shared<Entry>(description.type, std::move(object)));
    }
    std::ranges::stable_sort(queue, {}, [](auto& entry) { return entry->type.order; });
    StartNext();
}

void InitializationQueue::Apply(const InitializationQueueConfiguration& configuration) {
    for (auto& binding : configuration.serviceBindings) {
        if (!binding.IsForThisStore()) continue;
        const auto found = knownClasses.find(binding.serviceClass);
        if (found == knownClasses.end())
            Engine::Log::Error("Type " + binding.serviceClass +
                               " doesn't exists. Check your Initialization Queue Configurator");
        else
            AddService(found->second.type, [binding, make = found->second.make] { return make(binding); });
    }
    Apply();
}

void InitializationQueue::StartNext() {
    if (queue.empty()) {
        if (const auto callback = onComplete) callback(); // copied: it may call SetOnComplete()
        return;
    }
    current = std::move(queue.front());
    queue.pop_front();
    OnServicePreInit.Raise({current->type.type, current->object.service});

    auto* const service = current->type.asInitializable(current->object.service);
    if (!service) return Finish(InitializationStatus::Success);
    // Ignores late answers of a service that is not being started any more.
    const auto onStarted = [this, started = std::weak_ptr(current)](InitializationStatus status) {
        if (const auto entry = started.lock(); entry && entry == current) Finish(status);
    };
    Engine::Guarded("the start of a service", [&] {
        service->InitializeService(services, ServiceStart(onStarted, InitializationStatus::Failed));
    });
}

void InitializationQueue::Finish(InitializationStatus status) {
    const auto entry = std::move(current);
    const auto reportError = [&](InitializationStatus error) {
        if (const auto callback = onError) callback({entry->type.type, entry->object.service}, error);
    };
    if (status != InitializationStatus::Success) reportError(status);
    const bool isReady = status == InitializationStatus::Success || status == InitializationStatus::Warning;
    bool isBound = false;
    try {
        if (isReady) {
            entry->type.bind(services, entry->object.service);
            isBound = true;
        }
    } catch (...) {
        Engine::Log::Exception("the registration of a service"); // e.g. it is registered already
        reportError(InitializationStatus::Warning);
    }
    services.Keep(std::move(entry->object), isBound ? entry->type.type : Base::TypeKey());
    if (!isReady) return;
    OnServicePostInit.Raise();
    StartNext();
}

} // namespace Modules::General
