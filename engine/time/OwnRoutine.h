#pragma once

#include "engine/time/Routine.h"

namespace Engine {

/// Member that holds a running routine. Its destructor stops the routine, and so does the start of another one:
///
///     OwnRoutine playing; // after all members that the routine uses
///     playing.Start([this] { return ShowEventWindows(); });
class OwnRoutine {
public:
    OwnRoutine() = default;
    /// Takes over a routine that was started elsewhere.
    explicit OwnRoutine(RoutineHandle started) : handle(std::move(started)) {}
    OwnRoutine(const OwnRoutine&) = delete;
    ~OwnRoutine() { Stop(); }

    void Start(std::function<Routine()> function) { Start(nullptr, std::move(function)); }
    /// The routine also ends with the component `owner`, which may be null.
    void Start(Component* owner, std::function<Routine()> function);
    void Stop() { handle.Stop(); }
    bool IsRunning() const { return handle.IsRunning(); }
    /// Lets other routines wait for the end: `co_await playing;`
    operator RoutineHandle() const { return handle; }

private:
    RoutineHandle handle;
};

/// Member that holds several running routines. Its destructor stops them all.
class OwnRoutines {
public:
    OwnRoutines() = default;
    OwnRoutines(const OwnRoutines&) = delete;
    ~OwnRoutines() { Stop(); }

    void Start(std::function<Routine()> function);
    /// Takes over a routine that was started elsewhere.
    void Add(RoutineHandle started);
    void Stop();

private:
    std::vector<RoutineHandle> routines;
};

} // namespace Engine
