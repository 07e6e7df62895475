#pragma once

#include "engine/time/Routine.h"
#include "sdk/singletons/SingletonBehaviour.h"

namespace Modules::General::HelperClasses {

/// Runs routines for those who are no component, and outlives every scene.
class SharedBehaviour final : public SingletonBehaviour<SharedBehaviour> {};

class AsyncOperationExtension {
public:
    /// Only what was started here can be stopped here.
    class Handle {
        friend class AsyncOperationExtension;
        Engine::RoutineHandle routine;
    };

    /// Asks, now and then once a frame, whether something is done, and calls back when it is, maybe inside this call;
    /// never after an error. What works step by step takes one each time.
    static Handle StartRoutine(std::function<bool()> isDone, std::function<void()> finishCallback = {});
    static void StopRoutine(Handle handle) { handle.routine.Stop(); }
};

} // namespace Modules::General::HelperClasses
