#pragma once

#include "base/Function.h"

#include <coroutine>
#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

namespace Engine {

class Clock;
class Component;
struct RunningRoutine;

/// Base of everything that a routine can wait for, such as Seconds. The object lives in the suspended coroutine.
class RoutineWait {
public:
    /// Part of the frame in which the routine goes on.
    enum class Step : std::uint8_t { Routines, EndOfFrame };

    explicit RoutineWait(Step step = Step::Routines) : step(step) {}

    /// Called once a frame, in the wait's step, until it returns true. In Step::Routines the first call is in the next
    /// frame.
    virtual bool IsOver(const Clock& clock) = 0;
    /// Called when the wait begins. If it returns true, the routine goes on at once.
    virtual bool Begin(const Clock&) { return false; }

    bool await_ready() const { return false; }
    template <class Promise>
    bool await_suspend(std::coroutine_handle<Promise> routine) {
        return Suspend(*routine.promise().running, routine);
    }
    void await_resume() const {}

protected:
    RoutineWait(const RoutineWait&) = default;
    ~RoutineWait() = default;

private:
    friend class Routines;
    bool Suspend(RunningRoutine& running, std::coroutine_handle<> routine);
    const Step step;
};

/// Coroutine that runs over many frames: a function that returns Routine and waits with `co_await NextFrame()` and the
/// like. It runs when it is started by a component or by Scenes::routines, or awaited by another routine. Parameters
/// must be taken by value, since what a reference points to may be gone after the first wait.
class [[nodiscard]] Routine {
public:
    struct promise_type;
    using Handle = std::coroutine_handle<promise_type>;

    Routine() = default;
    Routine(Routine&& other) noexcept : handle(std::exchange(other.handle, {})) {}
    Routine& operator=(Routine&& other) noexcept {
        std::swap(handle, other.handle);
        return *this;
    }
    ~Routine() {
        if (handle) handle.destroy();
    }

    /// Another routine that awaits this one goes on when this one has ended, even by an exception.
    bool await_ready() const { return !handle; }
    template <class Promise>
    std::coroutine_handle<> await_suspend(std::coroutine_handle<Promise> outer) {
        return EnterFrom(*outer.promise().running, outer);
    }
    /// Returns false if the routine ended by an exception.
    bool await_resume() const;

private:
    friend class Routines;
    explicit Routine(Handle handle) : handle(handle) {}
    std::coroutine_handle<> EnterFrom(RunningRoutine& running, std::coroutine_handle<> outer);

    Handle handle;
};

struct Routine::promise_type {
    RunningRoutine* running = nullptr;
    std::coroutine_handle<> outer; // the routine that awaits this one
    bool failed = false;

    struct End {
        bool await_ready() const noexcept { return false; }
        std::coroutine_handle<> await_suspend(Handle handle) const noexcept {
            const auto outer = handle.promise().outer;
            return outer ? outer : std::noop_coroutine();
        }
        void await_resume() const noexcept {}
    };

    Routine get_return_object() { return Routine(Handle::from_promise(*this)); }
    std::suspend_always initial_suspend() const noexcept { return {}; }
    End final_suspend() const noexcept { return {}; }
    void return_void() const {}
    void unhandled_exception();
};

/// Handle of a routine that was started. Other routines can wait for its end with co_await.
class RoutineHandle {
public:
    RoutineHandle() = default;

    bool IsRunning() const;
    /// True if the routine ended by an exception.
    bool HasFailed() const;
    /// Ends the routine and destroys its variables. Called from inside the routine, it takes effect at the next wait.
    void Stop();

private:
    friend class Routines;
    explicit RoutineHandle(std::shared_ptr<RunningRoutine> running) : running(std::move(running)) {}
    std::shared_ptr<RunningRoutine> running;
};

/// All running routines, in the order in which they were started.
class Routines {
public:
    explicit Routines(const Clock& clock) : clock(clock) {}
    ~Routines();

    /// Starts a routine and runs it to its first wait. `function` is kept until the routine ends. The routine also ends
    /// with `owner`; without one, with the application.
    RoutineHandle Start(Component* owner, std::function<Routine()> function);
    RoutineHandle Start(std::function<Routine()> function) { return Start(nullptr, std::move(function)); }
    void StopAllOf(Component& owner);

    /// Resumes all routines whose wait in this step is over.
    void Run(RoutineWait::Step step);

    std::size_t Count() const { return routines.size(); }

private:
    const Clock& clock;
    std::vector<std::shared_ptr<RunningRoutine>> routines;
};

// --- waits

/// Waits for the next frame.
class NextFrame final : public RoutineWait {
public:
    bool IsOver(const Clock&) override { return true; }
};

/// Waits in scaled time; 0 = until the next frame.
class Seconds final : public RoutineWait {
public:
    explicit Seconds(double seconds) : seconds(seconds) {}
    bool Begin(const Clock& clock) override;
    bool IsOver(const Clock& clock) override;

private:
    double seconds;
    double endTime = 0;
};

/// Waits in unscaled time, which goes on while the game is frozen; 0 = until the next frame.
class RealSeconds final : public RoutineWait {
public:
    explicit RealSeconds(double seconds) : seconds(seconds) {}
    bool Begin(const Clock& clock) override;
    bool IsOver(const Clock& clock) override;

private:
    double seconds;
    double endTime = 0;
};

/// Waits until this frame's layout and drawing are done.
class EndOfFrame final : public RoutineWait {
public:
    EndOfFrame() : RoutineWait(Step::EndOfFrame) {}
    bool IsOver(const Clock&) override { return true; }
};

/// Waits until the condition is true. Checks it at once, without waiting for a frame if it is true, and then every
/// frame.
template <class Condition>
class Until final : public RoutineWait {
public:
    explicit Until(Condition condition) : condition(std::move(condition)) {}
    bool Begin(const Clock&) override { return condition(); }
    bool IsOver(const Clock&) override { return condition(); }

private:
    Condition condition;
};

template <class Condition>
auto While(Condition condition) {
    return Until([condition = std::move(condition)]() mutable { return !condition(); });
}

inline auto operator co_await(RoutineHandle handle) {
    return Until([handle = std::move(handle)] { return !handle.IsRunning(); });
}

} // namespace Engine
