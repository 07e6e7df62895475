#pragma once

#include <functional>
#include <utility>

namespace Base {

/// Calls a callback once, as soon as InvokeCallback() has been called as many times as was registered. If that is 0,
/// the callback is never called.
class CallbackCounter {
public:
    explicit CallbackCounter(std::function<void()> generalCallback) : generalCallback(std::move(generalCallback)) {}

    /// Sets the number of calls to wait for.
    void RegisterCallbacksCount(int count) { callbacksToWait = count; }
    /// Adds to the number of calls to wait for.
    void RegisterCallback(int count = 1) { callbacksToWait += count; }
    void InvokeCallback() {
        if (++invokedCallbacks == callbacksToWait && generalCallback) generalCallback();
    }

private:
    int callbacksToWait = 0, invokedCallbacks = 0;
    std::function<void()> generalCallback;
};

} // namespace Base
