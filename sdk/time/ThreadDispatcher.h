#pragma once

#include "base/Function.h"

#include <thread>

namespace Modules::General {

/// Tells whoever is called by an outside library whether he is on the main thread.
class ThreadDispatcher {
public:
    /// On the main thread, before there are others.
    static void Initialize() { mainThread = std::this_thread::get_id(); }
    /// As long as nobody has said which it is, each counts as such.
    static bool IsMainThread(std::thread::id currentThread = std::this_thread::get_id()) {
        return mainThread == std::thread::id() || mainThread == currentThread;
    }
    /// What the library wants done on this thread. Where threads have to be attached to the device first, here is the
    /// place for it.
    static void CheckThreadAttach(const std::function<void()>& callback) { callback(); }

private:
    static inline std::thread::id mainThread;
};

} // namespace Modules::General
