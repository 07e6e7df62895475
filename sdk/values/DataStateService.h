#pragma once

#include "base/Signal.h"
#include "sdk/startup/IInitializableService.h"
#include "sdk/storage/CustomPrefs.h"

#include <any>
#include <map>
#include <optional>
#include <string>

namespace Modules::General {

/// Small values that modules share, under paths such as "analytics.shown_interstitials". They live in memory and, for
/// those who want it, in the preferences. A path keeps its type: to read or write another one is an error.
class DataStateService {
public:
    using InQueue = InitQueueService<-667, DataStateService>;

    static DataStateService& Instance();

    /// From memory; if it is not there, from the preferences into memory.
    template <class T>
    T Get(const std::string& path, const T& defaultValue = {}) {
        if (const auto value = TryGet<T>(path)) return *value;
        const T value = CustomPrefs::Get(path, defaultValue);
        Set(path, value, false);
        return value;
    }
    /// From memory only.
    template <class T>
    std::optional<T> TryGet(const std::string& path) const {
        const auto found = values.find(path);
        return found == values.end() ? std::nullopt : std::optional(std::any_cast<T>(found->second));
    }
    template <class T>
    void Set(const std::string& path, const T& value, bool writeToPrefs) {
        const std::any oldValue = TryGet<T>(path).value_or(T{}), newValue = value;
        if (writeToPrefs) CustomPrefs::Set(path, value);
        values[path] = newValue;
        if (const auto found = listeners.find(path); found != listeners.end()) found->second.Raise(oldValue, newValue);
    }
    /// In the preferences too. With a value goes all that stands below its path in memory.
    void Remove(const std::string& path);

    /// Told of the old and the new value each time somebody writes to exactly this path, also the same value again.
    template <class T>
    Base::Connection AddListener(const std::string& path, std::function<void(const T&, const T&)> callback) {
        return listeners[path].Subscribe(
            [callback = std::move(callback)](const std::any& oldValue, const std::any& newValue) {
                callback(std::any_cast<const T&>(oldValue), std::any_cast<const T&>(newValue));
            });
    }

private:
    std::map<std::string, std::any> values;
    std::map<std::string, Base::Signal<const std::any&, const std::any&>> listeners;
};

} // namespace Modules::General
