#pragma once

#include <cstdint>

namespace Base {
class DateTime;
}

namespace Engine {

/// All the times of the game come from here. Within a frame they stand still, but for RealSinceStart().
class Clock {
public:
    Clock();

    float Delta() const { return delta; }
    double Now() const { return now; }
    float UnscaledDelta() const { return unscaledDelta; }
    double UnscaledNow() const { return unscaledNow; }
    float SmoothDelta() const { return smoothDelta; }
    std::int64_t FrameNumber() const { return frameNumber; }
    double RealSinceStart() const;

    /// The length of a fixed step.
    float FixedDelta() const { return fixedDelta; }
    void SetFixedDelta(float seconds) { fixedDelta = seconds; }

    /// 0 freezes the game; what counts in unscaled time goes on.
    float Scale() const { return scale; }
    void SetScale(float value) { scale = value < 0 ? 0 : value; }

    /// The device's clock.
    Base::DateTime UtcNow() const;
    Base::DateTime LocalNow() const;
    std::int64_t UtcTicks() const;
    /// What has to be added to UTC for the local time.
    std::int64_t LocalOffsetTicks() const;
    void SetLocalOffset(std::int64_t ticks) { localOffset = ticks; }
    /// As if the player had set the device's clock.
    void SetUtcTicks(std::int64_t ticks) { utcTurned += ticks - UtcTicks(); }

    /// Begins a frame that takes what has passed on the real clock since the last one.
    void BeginFrame();
    /// Begins a frame of a given length. From then on all clocks stand still between frames and move by these lengths.
    void BeginFrame(double seconds);
    /// The time that the system held the game belongs to no frame.
    void Resume();
    /// The fixed steps that this frame has to make up for; each call takes one.
    bool TakeFixedStep();

private:
    void Advance(double seconds, double scaledSeconds);

    double startedAt, lastFrameAt;
    bool driven = false; // by frames of given lengths; then these two are what the real clocks would show
    double drivenReal = 0;
    std::int64_t drivenUtc = 0, utcTurned = 0;
    double now = 0, unscaledNow = 0, fixedDebt = 0;
    float delta = 0, unscaledDelta = 0, smoothDelta = 0, fixedDelta = 0.02f, scale = 1;
    std::int64_t frameNumber = 0, localOffset = NoOffset;

    static constexpr std::int64_t NoOffset = INT64_MIN;
};

} // namespace Engine
