#pragma once

#include "base/Function.h"

#include <algorithm>
#include <map>
#include <string>
#include <vector>

namespace Modules::General::HelperClasses {

/// Those who wait for something that has a name. They are told once.
template <class T>
class CallbackCache {
public:
    using Callback = std::function<void(const T&)>;

    /// Who is named as the owner waits only once for the same thing.
    void AddCallback(const std::string& key, Callback callback, const void* owner = nullptr) {
        auto& waiting = callbacks[key];
        if (owner && std::ranges::find(waiting, owner, &Waiting::owner) != waiting.end()) return;
        waiting.push_back({std::move(callback), owner});
    }
    /// Answers whether anybody has waited. After an error all wait on.
    bool Call(const std::string& key, const T& arg) {
        const auto told = callbacks.extract(key); // those who ask for more meanwhile wait for the next time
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
