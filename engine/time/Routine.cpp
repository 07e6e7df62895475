#include "engine/time/Routine.h"

#include "engine/app/Log.h"
#include "engine/scene/Component.h"
#include "engine/time/Clock.h"

#include <algorithm>

namespace Engine {

struct RunningRoutine {
    const Clock& clock;
    Component* owner;
    std::function<Routine()> function; // holds what a lambda has captured
    Routine routine;                   // the outermost one; those it awaits live in its frame
    std::coroutine_handle<> current = nullptr;
    RoutineWait* wait = nullptr;
    std::int64_t waitStartFrame = 0;
    bool isOnCallStack = false;
    bool ended = false, failed = false;

    void Resume() {
        wait = nullptr;
        isOnCallStack = true;
        current.resume();
        isOnCallStack = false;
        if (!wait) ended = true;
        if (ended) Release();
    }
    void Stop() {
        ended = true;
        if (!isOnCallStack) Release();
    }
    void Release() {
        // The coroutines are destroyed first, since they may still use what the lambda has captured.
        { const Routine destroyed = std::move(routine); }
        function = nullptr;
    }
};

bool RoutineWait::Suspend(RunningRoutine& running, std::coroutine_handle<> routine) {
    running.current = routine;
    if (!running.ended) { // else Stop() was called from inside, and the routine is not resumed any more
        if (Begin(running.clock)) return false;
        running.waitStartFrame = running.clock.FrameNumber();
    }
    running.wait = this;
    return true;
}

std::coroutine_handle<> Routine::EnterFrom(RunningRoutine& running, std::coroutine_handle<> outer) {
    handle.promise().running = &running;
    handle.promise().outer = outer;
    return handle;
}

bool Routine::await_resume() const { return !handle || !handle.promise().failed; }

void Routine::promise_type::unhandled_exception() {
    Log::Exception("a routine");
    failed = true;
    if (!outer) running->failed = true;
}

bool RoutineHandle::IsRunning() const { return running && !running->ended; }
bool RoutineHandle::HasFailed() const { return running && running->failed; }
void RoutineHandle::Stop() {
    if (IsRunning()) running->Stop();
}

Routines::~Routines() {
    for (auto& running : std::exchange(routines, {})) running->Stop();
}

RoutineHandle Routines::Start(Component* owner, std::function<Routine()> function) {
    auto running = std::make_shared<RunningRoutine>(RunningRoutine{clock, owner, std::move(function), {}});
    running->routine = running->function();
    if (!running->routine.handle) return {};
    running->routine.handle.promise().running = running.get();
    running->current = running->routine.handle;
    if (owner) owner->hasRoutines = true;
    routines.push_back(running);
    running->Resume();
    return RoutineHandle(running);
}

void Routines::StopAllOf(Component& owner) {
    owner.hasRoutines = false;
    const auto copy = routines; // a routine that ends may start and stop others
    for (auto& routine : copy)
        if (routine->owner == &owner && !routine->ended) routine->Stop();
}

void Routines::Run(RoutineWait::Step step) {
    const auto frame = clock.FrameNumber();
    const bool isEndOfFrame = step == RoutineWait::Step::EndOfFrame;
    for (std::size_t i = 0, count = routines.size(); i < count; ++i) {
        const auto running = routines[i];
        if (running->ended || running->isOnCallStack || running->wait->step != step) continue;
        if (running->owner && running->owner->IsDestroyed()) continue; // it will be stopped at the end of this frame
        // A wait for the end of the frame may have begun in this frame, but not in this step.
        if (!isEndOfFrame && running->waitStartFrame == frame) continue;
        try {
            if (running->wait->IsOver(clock)) running->Resume();
        } catch (...) { // a condition; what the routine itself throws ends inside it
            Log::Exception("the condition of a routine");
            running->failed = true;
            running->Stop();
        }
    }
    std::erase_if(routines, [](const auto& running) { return running->ended && !running->isOnCallStack; });
}

bool Seconds::Begin(const Clock& clock) {
    endTime = clock.Now() + seconds;
    return false;
}
bool Seconds::IsOver(const Clock& clock) { return clock.Now() >= endTime; }

bool RealSeconds::Begin(const Clock& clock) {
    endTime = clock.UnscaledNow() + seconds;
    return false;
}
bool RealSeconds::IsOver(const Clock& clock) { return clock.UnscaledNow() >= endTime; }

} // namespace Engine
