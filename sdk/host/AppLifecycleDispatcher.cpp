#include "sdk/host/AppLifecycleDispatcher.h"

#include "engine/app/Log.h"

#include <algorithm>

namespace Modules::Vorrel {

void AppLifecycleDispatcher::Add(IAppLifecycleHandler& handler, AppHostLayer layer, int order) {
    if (Contains(handler)) return;
    const auto comesAfter = [&](const Entry& other) {
        return other.layer != layer ? other.layer < layer : other.order > order;
    };
    handlers.insert(std::ranges::find_if(handlers, comesAfter), {&handler, layer, order});
}

void AppLifecycleDispatcher::Remove(IAppLifecycleHandler& handler) {
    std::erase_if(handlers, [&](const Entry& entry) { return entry.handler == &handler; });
}

bool AppLifecycleDispatcher::Contains(const IAppLifecycleHandler& handler) const {
    return std::ranges::find(handlers, &handler, &Entry::handler) != handlers.end();
}

void AppLifecycleDispatcher::Tell(std::vector<Entry> told, void (IAppLifecycleHandler::*event)()) {
    for (auto& entry : told)
        if (Contains(*entry.handler))
            Engine::Guarded("a handler of the application's lifecycle", [&] { (entry.handler->*event)(); });
}

} // namespace Modules::Vorrel
