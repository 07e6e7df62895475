#pragma once

#include "sdk/startup/IInitializableService.h"
#include "sdk/storage/CustomPrefs.h"
#include "sdk/values/DataState.h"

namespace Modules::General {

/// Small values that modules share, in memory and optionally in the preferences.
class DataStateService {
public:
    using InQueue = InitQueueService<-667, DataStateService>;

    static DataStateService& Instance();

    /// Returns the value in memory. If there is none, reads it from the preferences, and keeps it in memory: this
    /// calls the listeners of the path.
    template <class T>
    T Get(const std::string& path, const T& defaultValue = {}) {
        if (!state.TryGet<T>(path)) state.Set(path, CustomPrefs::Get(path, defaultValue));
        return state.Get<T>(path);
    }
    /// Returns the value in memory only.
    template <class T>
    std::optional<T> TryGet(const std::string& path) const {
        return state.TryGet<T>(path);
    }
    template <class T>
    void Set(const std::string& path, const T& value, bool writeToPrefs) {
        if (writeToPrefs) CustomPrefs::Set(path, value);
        state.Set(path, value);
    }
    /// Removes the value from memory and from the preferences.
    void Remove(const std::string& path);

    template <class T>
    Base::Connection AddListener(const std::string& path, std::function<void(const T&, const T&)> callback) {
        return state.AddListener<T>(path, std::move(callback));
    }
    void RemoveListener(const std::string& path) { state.RemoveListener(path); }

private:
    DataState state;
};

} // namespace Modules::General
