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

/// What a routine waits for. It lives in the routine's own frame while that is suspended.
class RoutineWait {
public:
    enum class Step : std::uint8_t { Routines, EndOfFrame };

    explicit RoutineWait(Step step = Step::Routines) : step(step) {}

    /// Asked once a frame, in the step that the wait is for; not in the frame in which it began.
    virtual bool IsOver(const Clock& clock) = 0;
    /// Told when the wait begins; true lets the routine go on at once.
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

/// A function that runs over many frames: it returns Routine and waits with `co_await NextFrame()` and the like. It
/// runs when it is started by a component or by the application's Routines, or awaited by another routine. Parameters
/// are taken by value, since what a reference points to may be gone after the first wait.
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

    /// Awaited by another routine it runs as a part of that one, which goes on when it has ended, also by an error.
    bool await_ready() const { return !handle; }
    template <class Promise>
    std::coroutine_handle<> await_suspend(std::coroutine_handle<Promise> outer) {
        return EnterFrom(*outer.promise().running, outer);
    }
    /// Whether it ended without an error.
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

/// A routine that was started. It may be awaited by others.
class RoutineHandle {
public:
    RoutineHandle() = default;

    bool IsRunning() const;
    /// Whether it ended by an error.
    bool HasFailed() const;
    /// Nothing more of it runs. Called from inside the routine it takes effect at its next wait.
    void Stop();

private:
    friend class Routines;
    explicit RoutineHandle(std::shared_ptr<RunningRoutine> running) : running(std::move(running)) {}
    std::shared_ptr<RunningRoutine> running;
};

/// All routines that are under way, in the order in which they were started.
class Routines {
public:
    explicit Routines(const Clock& clock) : clock(clock) {}
    ~Routines();

    /// Runs to the first wait inside this call. The function is kept for as long as its routine runs. Without an owner
    /// it belongs to the application.
    RoutineHandle Start(Component* owner, std::function<Routine()> function);
    RoutineHandle Start(std::function<Routine()> function) { return Start(nullptr, std::move(function)); }
    void StopAllOf(Component& owner);

    /// Goes on with every routine whose wait in this step is over.
    void Run(RoutineWait::Step step);

    std::size_t Count() const { return all.size(); }

private:
    const Clock& clock;
    std::vector<std::shared_ptr<RunningRoutine>> all;
};

// --- waits

/// The next frame, wherever in this one the wait begins.
class NextFrame final : public RoutineWait {
public:
    bool IsOver(const Clock&) override { return true; }
};

/// Scaled time; 0 is the next frame.
class Seconds final : public RoutineWait {
public:
    explicit Seconds(double seconds) : until(seconds) {}
    bool Begin(const Clock& clock) override;
    bool IsOver(const Clock& clock) override;

private:
    double until;
};

/// Time that goes on while the game is frozen.
class RealSeconds final : public RoutineWait {
public:
    explicit RealSeconds(double seconds) : until(seconds) {}
    bool Begin(const Clock& clock) override;
    bool IsOver(const Clock& clock) override;

private:
    double until;
};

/// When layout is settled and the picture drawn.
class EndOfFrame final : public RoutineWait {
public:
    EndOfFrame() : RoutineWait(Step::EndOfFrame) {}
    bool IsOver(const Clock&) override { return true; }
};

/// Asks at once and then every frame; true at once costs no frame.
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
