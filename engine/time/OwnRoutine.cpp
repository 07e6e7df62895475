#include "engine/time/OwnRoutine.h"

#include "engine/app/Application.h"
#include "engine/scene/Scenes.h"

namespace Engine {

void OwnRoutine::Start(Component* other, std::function<Routine()> function) {
    handle.Stop(); // otherwise it would go on beside the new one
    handle = App().scenes.routines.Start(other, std::move(function));
}

void OwnRoutines::Start(std::function<Routine()> function) { Add(App().scenes.routines.Start(std::move(function))); }

void OwnRoutines::Add(RoutineHandle started) {
    std::erase_if(all, [](const auto& routine) { return !routine.IsRunning(); });
    all.push_back(std::move(started));
}

void OwnRoutines::Stop() {
    for (RoutineHandle& routine : std::exchange(all, {})) routine.Stop();
}

} // namespace Engine
