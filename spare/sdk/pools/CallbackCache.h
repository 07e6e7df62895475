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
        auto& waiting = callbacks[key];
        if (owner && std::ranges::find(waiting, owner, &Waiting::owner) != waiting.end()) return;
        waiting.push_back({std::move(callback), owner});
    }
    /// Calls all callbacks of the key, and returns whether there were any. If one of them throws, all stay registered.
    bool Call(const std::string& key, const T& arg) {
        const auto told = callbacks.extract(key); // callbacks that are added meanwhile wait for the next call
        if (told.empty()) return false;
        try {
            for (auto& one : told.mapped()) one.callback(arg);
        } catch (...) {
            auto& waiting = callbacks[key];
            waiting.insert(waiting.begin(), told.mapped().begin(), told.mapped().end());
            throw;
        }
        return true;
    }
    bool DoesCallersExist(const std::string& key) const { return callbacks.contains(key); }
    void RemoveAll(const std::string& key) { callbacks.erase(key); }

private:
    struct Waiting {
        Callback callback;
        const void* owner;
    };
    std::map<std::string, std::vector<Waiting>> callbacks;
};

} // namespace Modules::General::HelperClasses
