#pragma once

namespace Puzzle {

/// The host's profiler. Names are literals: the engine makes none up.
class IProfilerAdapter {
public:
    virtual ~IProfilerAdapter() = default;
    virtual void BeginSample(const char* name) = 0;
    virtual void EndSample() = 0;
};

/// Marks timed sections of a game for the host, if it wants to know.
class Profiler {
public:
    explicit Profiler(IProfilerAdapter* adapter = nullptr) : adapter(adapter) {}

    void BeginSample(const char* name) const {
        if (adapter) adapter->BeginSample(name);
    }
    void EndSample() const {
        if (adapter) adapter->EndSample();
    }

private:
    IProfilerAdapter* adapter;
};

/// A section that ends with its block.
class ProfilerSample {
public:
    ProfilerSample(const Profiler& profiler, const char* name) : profiler(profiler) { profiler.BeginSample(name); }
    ~ProfilerSample() { profiler.EndSample(); }
    ProfilerSample(const ProfilerSample&) = delete;

private:
    const Profiler& profiler;
};

} // namespace Puzzle
