#pragma once

#include "engine/drawing/Programs.h"
#include "engine/drawing/Shadows.h"

namespace Engine {

/// What the lamp sees of the bodies, on the chip: how far it is to the first one. What lies further away is in its
/// shadow.
class ShadowMap {
public:
    /// The unit of textures that is kept for it.
    static constexpr GLint Unit = 15;

    ShadowMap() = default;
    ShadowMap(const ShadowMap&) = delete;
    ShadowMap& operator=(const ShadowMap&) = delete;
    ~ShadowMap();

    /// From now on the chip draws into it, until End().
    void Begin(const View& lamp, const ShadowSettings& newSettings);
    void End() const;

    /// What a body's program needs to know to find its shadows.
    void Tell(const Program& program) const;
    std::size_t Bytes() const { return std::size_t(side) * std::size_t(side) * 2; }

private:
    ShadowSettings settings;
    int side = 0;
    GLuint texture = 0, frame = 0;
    float place[16] = {}; // from the world to the map, in 0 to 1
    float pixel = 0;      // in the world
};

} // namespace Engine
