#pragma once

#include "engine/time/Routine.h"
#include "sdk/singletons/SingletonBehaviour.h"

namespace Modules::General::HelperClasses {

/// Runs routines for code that is not a component. Survives all scenes.
class SharedBehaviour final : public SingletonBehaviour<SharedBehaviour> {};

class AsyncOperationExtension {
public:
    /// Identifies a routine for StopRoutine().
    class Handle {
        friend class AsyncOperationExtension;
        Engine::RoutineHandle routine;
    };

    /// Calls `isDone` at once and then in each frame until it returns true, and then `finishCallback`, which may be
    /// within this call. If `isDone` throws, `finishCallback` is never called.
    static Handle StartRoutine(std::function<bool()> isDone, std::function<void()> finishCallback = {});
    static void StopRoutine(Handle handle) { handle.routine.Stop(); }
};

} // namespace Modules::General::HelperClasses
