/*
 * Each frame, one of the two BeginFrame() overloads finds the length of the frame and hands it to
 * Advance(), which moves the per-frame times together. TakeFixedStep() then uses up the scaled
 * time gathered there. Real time and UTC are instead worked out at each call, from the machine's
 * clocks or, while frames have given lengths, from the simulated values.
 */
#include "engine/time/Clock.h"

#include "base/DateTime.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <ctime>

namespace Engine {

namespace {

// Seconds. After a longer frame, scaled and steady time fall behind instead of running many fixed steps at once.
constexpr double MaxSteadyFrame = 1.0 / 10;

double MachineSeconds() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

std::int64_t RealUtcTicks() {
    const auto sinceUnixStart = std::chrono::system_clock::now().time_since_epoch();
    return Base::DateTime::TicksAtUnixStart +
           std::chrono::duration_cast<std::chrono::microseconds>(sinceUnixStart).count() * 10;
}

} // namespace

Clock::Clock() : startedAt(MachineSeconds()), lastFrameAt(startedAt) {}

double Clock::RealSinceStart() const { return isSimulated ? simulatedReal : MachineSeconds() - startedAt; }

std::int64_t Clock::UtcTicks() const { return (isSimulated ? simulatedUtc : RealUtcTicks()) + utcShift; }

Base::DateTime Clock::UtcNow() const { return Base::DateTime(UtcTicks(), Base::DateKind::Utc); }

Base::DateTime Clock::LocalNow() const { return UtcNow().ToLocal(Base::TimeSpan(LocalOffsetTicks())); }

std::int64_t Clock::LocalOffsetTicks() const {
    return localOffset != NoOffset ? localOffset : UtcNow().DeviceOffset().Ticks();
}

void Clock::BeginFrame() {
    const double real = MachineSeconds();
    // Back from simulated frames: moving the start lets RealSinceStart() continue without a jump.
    // With 5 simulated seconds at machine time 100, the start becomes 95. This frame then has
    // length 0.
    if (isSimulated) {
        isSimulated = false;
        startedAt = real - simulatedReal;
        lastFrameAt = real;
    }
    const double passed = real - lastFrameAt;
    lastFrameAt = real;
    Advance(passed, std::min(passed, MaxSteadyFrame));
}

void Clock::BeginFrame(double seconds) {
    if (!isSimulated) {
        simulatedReal = RealSinceStart();
        // Without utcShift, which UtcTicks() adds in both modes.
        simulatedUtc = RealUtcTicks();
        isSimulated = true;
    }
    simulatedReal += seconds;
    simulatedUtc += std::llround(seconds * Base::TimeSpan::TicksPerSecond);
    Advance(seconds, seconds);
}

void Clock::Advance(double seconds, double steadySeconds) {
    ++frameNumber;
    unscaledNow += seconds;
    steadyNow += steadySeconds;
    // Comes after unscaledNow and steadyNow have moved, so only the deltas, scaled time and fixed
    // steps stand still.
    if (isStopped) seconds = steadySeconds = 0;
    unscaledDelta = static_cast<float>(seconds);
    steadyDelta = static_cast<float>(steadySeconds);
    delta = static_cast<float>(steadySeconds * scale);
    now += steadySeconds * scale;
    smoothDelta = 0.8f * smoothDelta + 0.2f * delta;
    fixedAccumulator += steadySeconds * scale;
}

void Clock::Resume() {
    lastFrameAt = MachineSeconds();
    tzset(); // localtime_r() would keep the time zone of the start
}

bool Clock::TakeFixedStep() {
    // A length of 0 would never use up the accumulator, and the caller's loop would not end. What
    // is left over stays for later frames.
    if (fixedAccumulator < fixedDelta || fixedDelta <= 0) return false;
    fixedAccumulator -= fixedDelta;
    return true;
}

} // namespace Engine
