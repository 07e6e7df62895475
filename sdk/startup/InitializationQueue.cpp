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
    for (auto& description : descriptions)
        if (services.IsRegistered(description.type.type)) // was needed and made earlier
            continue;
        else if (auto made = description.make(); made.service)
            queue.push_back(std::make_shared<Entry>(description.type, std::move(made)));
    std::ranges::stable_sort(queue, {}, [](auto& entry) { return entry->type.order; });
    StartNext();
}

void InitializationQueue::Apply(const InitializationQueueConfiguration& configuration) {
    for (auto& binding : configuration.serviceBindings) {
        if (!binding.IsForThisStore()) continue;
        const auto found = known.find(binding.serviceClass);
        if (found == known.end())
            Engine::Log::Error("Type " + binding.serviceClass +
                               " doesn't exists. Check your Initialization Queue Configurator");
        else
            AddService(found->second.type, [binding, make = found->second.make] { return make(binding); });
    }
    Apply();
}

void InitializationQueue::StartNext() {
    if (queue.empty()) {
        if (const auto tell = onComplete) tell(); // copied: it may call SetOnComplete()
        return;
    }
    current = std::move(queue.front());
    queue.pop_front();
    OnServicePreInit.Raise({current->type.type, current->made.service});

    auto* const service = current->type.asInitializable(current->made.service);
    if (!service) return Finish(InitializationStatus::Success);
    // Ignores late answers of a service that is not being started any more.
    const auto receive = [this, started = std::weak_ptr(current)](InitializationStatus status) {
        if (const auto entry = started.lock(); entry && entry == current) Finish(status);
    };
    Engine::Guarded("the start of a service",
                    [&] { service->InitializeService(services, ServiceStart(receive, InitializationStatus::Failed)); });
}

void InitializationQueue::Finish(InitializationStatus status) {
    const auto entry = std::move(current);
    const auto tell = [&](InitializationStatus error) {
        if (const auto tellOf = onError) tellOf({entry->type.type, entry->made.service}, error);
    };
    if (status != InitializationStatus::Success) tell(status);
    const bool isReady = status == InitializationStatus::Success || status == InitializationStatus::Warning;
    bool isBound = false;
    try {
        if (isReady) entry->type.bind(services, entry->made.service), isBound = true;
    } catch (...) {
        Engine::Log::Exception("the registration of a service"); // e.g. it is registered already
        tell(InitializationStatus::Warning);
    }
    services.Keep(std::move(entry->made), isBound ? entry->type.type : Base::TypeKey());
    if (!isReady) return;
    OnServicePostInit.Raise();
    StartNext();
}

} // namespace Modules::General
