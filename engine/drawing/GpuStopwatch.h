#pragma once

#include "engine/drawing/GpuTextures.h"

#include <GLES2/gl2ext.h>

#include <optional>

namespace Engine {

/// Measures how long the graphics chip works on a frame. Take() asks for a measurement, and returns it some frames
/// later. It never returns one if the chip cannot measure.
class GpuStopwatch {
public:
    ~GpuStopwatch() { glDeleteQueries(1, &query); }

    void Begin() {
        if (state != State::Wanted) return;
        if (!query) glGenQueries(1, &query);
        glBeginQuery(GL_TIME_ELAPSED_EXT, query);
        state = State::Running;
    }
    void End() {
        if (state != State::Running) return;
        glEndQuery(GL_TIME_ELAPSED_EXT);
        state = State::Measured;
    }
    std::optional<double> Take() {
        if (state == State::Idle)
            state = HasExtension("GL_EXT_disjoint_timer_query") ? State::Wanted : State::Impossible;
        GLuint isAvailable = 0, nanoseconds = 0;
        if (state == State::Measured) glGetQueryObjectuiv(query, GL_QUERY_RESULT_AVAILABLE, &isAvailable);
        if (!isAvailable) return {};
        glGetQueryObjectuiv(query, GL_QUERY_RESULT, &nanoseconds);
        state = State::Wanted;
        return nanoseconds * 1e-9;
    }

private:
    enum class State : std::uint8_t { Idle, Impossible, Wanted, Running, Measured } state = State::Idle;
    GLuint query = 0;
};

} // namespace Engine
