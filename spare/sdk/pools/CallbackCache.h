#pragma once

#include "base/Function.h"

#include <algorithm>
#include <map>
#include <string>
#include <vector>

namespace Modules::General::HelperClasses {

/// Callbacks that wait for a value with a certain key, for example for an asset. Each is called once.
template <class T>
class CallbackCache {
public:
    using Callback = std::function<void(const T&)>;

    /// Does nothing if `owner` is given and has a callback for the same key already.
    void AddCallback(const std::string& key, Callback callback, const void* owner = nullptr) {
        auto& entries = callbacks[key];
        if (owner && std::ranges::find(entries, owner, &Entry::owner) != entries.end()) return;
        entries.push_back({std::move(callback), owner});
    }
    /// Calls all callbacks of the key, and returns whether there were any. If one of them throws, all stay registered.
    bool Call(const std::string& key, const T& arg) {
        const auto called = callbacks.extract(key); // callbacks that are added meanwhile wait for the next call
        if (called.empty()) return false;
        try {
            for (auto& entry : called.mapped()) entry.callback(arg);
        } catch (...) {
            auto& entries = callbacks[key];
            entries.insert(entries.begin(), called.mapped().begin(), called.mapped().end());
            throw;
        }
        return true;
    }
    bool DoesCallersExist(const std::string& key) const { return callbacks.contains(key); }
    void RemoveAll(const std::string& key) { callbacks.erase(key); }

private:
    struct Entry {
        Callback callback;
        const void* owner;
    };
    std::map<std::string, std::vector<Entry>> callbacks;
};

} // namespace Modules::General::HelperClasses
