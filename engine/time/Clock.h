#pragma once

#include <cstdint>

namespace Base {
class DateTime;
}

namespace Engine {

/// Source of all times of the game, in seconds. They do not change during a frame unless a comment says so. Scaled time
/// (Delta, Now) is multiplied by Scale(). Scaled and steady time count a longer real frame as 0.1 seconds, as the
/// player sees nothing of the rest.
class Clock {
public:
    Clock();

    float Delta() const { return delta; }
    double Now() const { return now; }
    float UnscaledDelta() const { return unscaledDelta; }
    double UnscaledNow() const { return unscaledNow; }
    /// Time that Scale() does not change either, for what the player has to see or to react to.
    float SteadyDelta() const { return steadyDelta; }
    double SteadyNow() const { return steadyNow; }
    /// Delta(), averaged over the latest frames.
    float SmoothDelta() const { return smoothDelta; }
    std::int64_t FrameNumber() const { return frameNumber; }
    /// Goes on during a frame.
    double RealSinceStart() const;

    /// Length of a fixed step.
    float FixedDelta() const { return fixedDelta; }
    void SetFixedDelta(float seconds) { fixedDelta = seconds; }

    /// Speed of scaled time. 0 freezes the game, except for what uses unscaled time.
    float Scale() const { return scale; }
    void SetScale(float value) { scale = value < 0 ? 0 : value; }
    /// Lets everything that moves in the game stand still, or go on. While it stands still, Delta(), UnscaledDelta()
    /// and SteadyDelta() are 0, and Now() keeps its value. UnscaledNow() and SteadyNow() go on, for touches and for
    /// what waits for a server. So a window that closes by itself has to add up UnscaledDelta().
    void SetStopped(bool value) { isStopped = value; }

    /// Time of the device's clock; it goes on during a frame. A tick is 100 nanoseconds.
    Base::DateTime UtcNow() const;
    Base::DateTime LocalNow() const;
    std::int64_t UtcTicks() const;
    /// Local time minus UTC.
    std::int64_t LocalOffsetTicks() const;
    /// Replaces the time zone of the device.
    void SetLocalOffset(std::int64_t ticks) { localOffset = ticks; }
    /// Simulates that the player has changed the device's clock.
    void SetUtcTicks(std::int64_t ticks) { utcShift += ticks - UtcTicks(); }

    /// Begins a frame that is as long as the real time since the last one.
    void BeginFrame();
    /// Begins a frame of a given length. Until the next BeginFrame() without a length, all clocks stand still between
    /// frames, and move on by these lengths.
    void BeginFrame(double seconds);
    /// Called after a pause, so that the next frame does not include it.
    void Resume();
    /// Returns true, and counts one step as done, while this frame has fixed steps to run. Called in a loop.
    bool TakeFixedStep();

private:
    void Advance(double seconds, double steadySeconds);

    double startedAt, lastFrameAt;
    bool isSimulated = false; // frames have given lengths; simulatedReal and simulatedUtc replace the real clocks
    double simulatedReal = 0;
    std::int64_t simulatedUtc = 0, utcShift = 0; // utcShift: how far SetUtcTicks() has moved the clock
    double now = 0, unscaledNow = 0, steadyNow = 0, fixedAccumulator = 0;
    float delta = 0, unscaledDelta = 0, steadyDelta = 0, smoothDelta = 0, fixedDelta = 0.02f, scale = 1;
    bool isStopped = false;
    std::int64_t frameNumber = 0, localOffset = NoOffset;

    static constexpr std::int64_t NoOffset = INT64_MIN;
};

} // namespace Engine
