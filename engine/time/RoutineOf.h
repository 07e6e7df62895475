#pragma once

#include "engine/app/Log.h"
#include "engine/time/OptionalBool.h"
#include "engine/time/Routine.h"

#include <exception>
#include <optional>

namespace Engine {

/// Routine with a result, for other routines that await it: `co_return 5;` in the function, and `std::optional<int>
/// number = co_await …;` in its caller. The result is empty after an exception, or after `co_return std::nullopt;`.
template <class T>
class [[nodiscard]] RoutineOf {
public:
    struct promise_type;
    using Handle = std::coroutine_handle<promise_type>;

    RoutineOf(const RoutineOf&) = delete;
    ~RoutineOf() { handle.destroy(); }

    bool await_ready() const { return false; }
    template <class Promise>
    std::coroutine_handle<> await_suspend(std::coroutine_handle<Promise> outer) {
        handle.promise().running = outer.promise().running;
        handle.promise().outer = outer;
        return handle;
    }
    Optional<T> await_resume() { return std::move(handle.promise().result); }
    /// The exception that has ended the routine, or null. It has been logged.
    const std::exception_ptr& Error() const { return handle.promise().error; }

private:
    explicit RoutineOf(Handle handle) : handle(handle) {}
    const Handle handle;
};

template <class T>
struct RoutineOf<T>::promise_type {
    RunningRoutine* running = nullptr;
    std::coroutine_handle<> outer;
    std::optional<T> result;
    std::exception_ptr error;

    struct End {
        bool await_ready() const noexcept { return false; }
        std::coroutine_handle<> await_suspend(Handle handle) const noexcept { return handle.promise().outer; }
        void await_resume() const noexcept {}
    };

    RoutineOf get_return_object() { return RoutineOf(Handle::from_promise(*this)); }
    std::suspend_always initial_suspend() const noexcept { return {}; }
    End final_suspend() const noexcept { return {}; }
    void return_value(std::optional<T> value) { result = std::move(value); }
    void unhandled_exception() {
        error = std::current_exception();
        Log::Exception("a routine");
    }
};

} // namespace Engine
