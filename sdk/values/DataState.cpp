#include "sdk/values/DataState.h"

namespace Modules::General {

void DataState::Remove(const std::string& path) {
    if (values.erase(path) == 0) return;
    const std::string prefix = path + '.';
    std::erase_if(values, [&](auto& value) { return value.first.starts_with(prefix); });
}

Base::Connection DataState::Add(const std::string& path, StateListener::Callback callback) {
    std::erase_if(listeners, [](auto& listener) { return !listener->Has(); });
    listeners.push_back(std::make_shared<StateListener>(currentGroup, path, std::move(callback)));
    return {listeners.back(), 1};
}

DataState::Listeners DataState::GetListeners(const std::string& path) const {
    Listeners found;
    for (auto& listener : listeners)
        if (listener->Has() && listener->ListenValue == path) found.push_back(listener);
    return found;
}

void DataState::RemoveListener(const std::string& path) {
    if (const auto found = GetListeners(path); !found.empty()) found.front()->Remove();
}

void DataState::Stop(const std::string& groupName) {
    for (auto& listener : listeners)
        if (listener->GroupName == groupName) listener->Remove();
}

} // namespace Modules::General
