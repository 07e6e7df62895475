#pragma once

#include "engine/drawing/Programs.h"
#include "engine/drawing/Shadows.h"

namespace Engine {

/// Picture on the graphics chip of how far it is from the light to the nearest mesh. What is further away is in the
/// shadow.
class ShadowMap {
public:
    /// Texture unit that is reserved for it.
    static constexpr GLint Unit = 15;

    ShadowMap() = default;
    ShadowMap(const ShadowMap&) = delete;
    ShadowMap& operator=(const ShadowMap&) = delete;
    ~ShadowMap();

    /// Lets everything be drawn into the map until End().
    void Begin(const View& lamp, const ShadowSettings& newSettings);
    void End() const;

    /// Sets the values that a program needs to find the shadows on its mesh.
    void SetUniforms(const Program& program) const;
    std::size_t Bytes() const { return std::size_t(side) * std::size_t(side) * 2; }

private:
    ShadowSettings settings;
    int side = 0;
    GLuint texture = 0, framebuffer = 0;
    float worldToMap[16] = {}; // the map goes from 0 to 1
    float pixelSize = 0;       // in the world
};

} // namespace Engine
