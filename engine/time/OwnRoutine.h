#pragma once

#include "engine/time/Routine.h"

namespace Engine {

/// A routine that ends with its owner, and whose place the next one takes:
///
///     OwnRoutine playing; // a member; behind it stands only what the routine does not use
///     playing.Start([this] { return PlayOn(); });
class OwnRoutine {
public:
    OwnRoutine() = default;
    /// One that somebody else has started for us.
    explicit OwnRoutine(RoutineHandle started) : handle(std::move(started)) {}
    OwnRoutine(const OwnRoutine&) = delete;
    ~OwnRoutine() { Stop(); }

    void Start(std::function<Routine()> function) { Start(nullptr, std::move(function)); }
    /// It ends with this component, too.
    void Start(Component* other, std::function<Routine()> function);
    void Stop() { handle.Stop(); }
    bool IsRunning() const { return handle.IsRunning(); }
    /// For who waits until it is over: `co_await playing;`
    operator RoutineHandle() const { return handle; }

private:
    RoutineHandle handle;
};

/// Several at a time.
class OwnRoutines {
public:
    OwnRoutines() = default;
    OwnRoutines(const OwnRoutines&) = delete;
    ~OwnRoutines() { Stop(); }

    void Start(std::function<Routine()> function);
    /// One that somebody else has started for us.
    void Add(RoutineHandle started);
    void Stop();

private:
    std::vector<RoutineHandle> all;
};

} // namespace Engine
