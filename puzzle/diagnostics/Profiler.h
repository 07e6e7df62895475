#pragma once

namespace Puzzle {

/// Interface to the profiler of the host. All names are string literals.
class IProfilerAdapter {
public:
    virtual ~IProfilerAdapter() = default;
    virtual void BeginSample(const char* name) = 0;
    virtual void EndSample() = 0;
};

/// Reports timed sections of a game to the host's profiler. Does nothing without an adapter.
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

/// Profiler section that ends with the scope of this object.
class ProfilerSample {
public:
    ProfilerSample(const Profiler& profiler, const char* name) : profiler(profiler) { profiler.BeginSample(name); }
    ~ProfilerSample() { profiler.EndSample(); }
    ProfilerSample(const ProfilerSample&) = delete;

private:
    const Profiler& profiler;
};

} // namespace Puzzle
