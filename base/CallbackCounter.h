#pragma once

#include <functional>
#include <utility>

namespace Base {

/// Calls once, when all that was waited for has come.
class CallbackCounter {
public:
    explicit CallbackCounter(std::function<void()> generalCallback) : generalCallback(std::move(generalCallback)) {}

    /// So many in all.
    void RegisterCallbacksCount(int count) { callbacksToWait = count; }
    /// So many more.
    void RegisterCallback(int count = 1) { callbacksToWait += count; }
    void InvokeCallback() {
        if (++invokedCallbacks == callbacksToWait && generalCallback) generalCallback();
    }

private:
    int callbacksToWait = 0, invokedCallbacks = 0;
    std::function<void()> generalCallback;
};

} // namespace Base
