#pragma once

#include "engine/app/Application.h"
#include "engine/scene/Scenes.h"
#include "engine/time/Routine.h"

#include <functional>
#include <utility>

namespace Engine {

/// A routine that ends with its owner, and whose place the next one takes:
///
///     OwnRoutine playing; // a member; behind it stands only what the routine does not use
///     playing.Start([this] { return PlayOn(); });
class OwnRoutine {
public:
    OwnRoutine() = default;
    OwnRoutine(const OwnRoutine&) = delete;
    ~OwnRoutine() { handle.Stop(); }

    void Start(std::function<Routine()> function) {
        handle.Stop(); // it would go on beside the new one
        handle = App().scenes.routines.Start(std::move(function));
    }
    void Stop() { handle.Stop(); }
    bool IsRunning() const { return handle.IsRunning(); }
    /// For who waits until it is over: `co_await playing;`
    operator RoutineHandle() const { return handle; }

private:
    RoutineHandle handle;
};

} // namespace Engine
