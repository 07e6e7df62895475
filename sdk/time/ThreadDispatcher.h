#pragma once

#include "base/Function.h"

#include <thread>

namespace Modules::General {

/// Tells callbacks of outside libraries whether they run on the main thread.
class ThreadDispatcher {
public:
    /// Must be called on the main thread, before any other thread asks.
    static void Initialize() { mainThread = std::this_thread::get_id(); }
    /// Returns true for all threads until Initialize() has been called.
    static bool IsMainThread(std::thread::id currentThread = std::this_thread::get_id()) {
        return mainThread == std::thread::id() || mainThread == currentThread;
    }
    /// Runs `callback` on the current thread. Threads that have to be attached to the device's system first would be
    /// attached here.
    static void CheckThreadAttach(const std::function<void()>& callback) { callback(); }

private:
    static inline std::thread::id mainThread;
};

} // namespace Modules::General
