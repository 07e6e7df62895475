#pragma once

#include "base/Signal.h"

#include <map>
#include <string>

namespace Modules::General {

/// Callbacks that wait, under a key, for something that happens once.
template <class T>
class CallbackCache {
public:
    /// `owner` tells callbacks apart: the same one waits under a key only once, with its last callback.
    void AddCallback(const std::string& key, const void* owner, std::function<void(T)> callback) {
        callbacks[key].SubscribeAs(owner, std::move(callback)).Release();
    }
    /// Answers false when nobody waits. What is added meanwhile waits for the next time.
    bool Call(const std::string& key, T argument) {
        const auto waiting = callbacks.extract(key);
        if (waiting) waiting.mapped().Raise(argument);
        return bool(waiting);
    }
    bool DoesCallersExist(const std::string& key) const { return callbacks.contains(key); }
    void RemoveAll(const std::string& key) { callbacks.erase(key); }

private:
    std::map<std::string, Base::Signal<T>> callbacks;
};

} // namespace Modules::General
