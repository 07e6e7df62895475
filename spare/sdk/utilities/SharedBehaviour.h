#pragma once

#include "engine/time/Routine.h"
#include "sdk/singletons/SingletonBehaviour.h"

namespace Modules::General::HelperClasses {

/// Runs routines for those who are no component, and outlives every scene.
class SharedBehaviour final : public SingletonBehaviour<SharedBehaviour> {};

class AsyncOperationExtension {
public:
    /// Calls back when the routine has come to its end, maybe inside this call; never after an error.
    static Engine::RoutineHandle StartRoutine(Engine::Routine routine, std::function<void()> finishCallback = {});
    /// The same when something is done, which is asked once a frame.
    static Engine::RoutineHandle StartRoutine(std::function<bool()> isDone, std::function<void()> finishCallback = {});
    static void StopRoutine(Engine::RoutineHandle routine) { routine.Stop(); }
};

} // namespace Modules::General::HelperClasses
