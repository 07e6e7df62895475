/*
 * Starts routines through the scenes' routine list and keeps their handles, so that the owner of
 * these objects can stop them.
 */
#include "engine/time/OwnRoutine.h"

#include "engine/app/Application.h"
#include "engine/scene/Scenes.h"

namespace Engine {

void OwnRoutine::Start(Component* owner, std::function<Routine()> function) {
    handle.Stop(); // otherwise the old routine would go on beside the new one
    handle = App().scenes.routines.Start(owner, std::move(function));
}

void OwnRoutines::Start(std::function<Routine()> function) { Add(App().scenes.routines.Start(std::move(function))); }

void OwnRoutines::Add(RoutineHandle started) {
    // Drops ended routines, or the list would grow with each start.
    std::erase_if(routines, [](const auto& routine) { return !routine.IsRunning(); });
    routines.push_back(std::move(started));
}

void OwnRoutines::Stop() {
    // The member is emptied first, so the loop runs over a list that nothing else can change.
    for (RoutineHandle& routine : std::exchange(routines, {})) routine.Stop();
}

} // namespace Engine
