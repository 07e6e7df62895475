#pragma once

#include "base/Curve.h"
#include "engine/drawing/Mesh.h"
#include "engine/scene/SceneObject.h"

namespace Minigames::Screws {

/// The soft hide of a toy: where the needle goes in it gives way for a moment.
class Skin final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::MeshRenderer>;

    /// At the point, along its way down. The last stitch pulls everything together.
    void Dent(const Engine::SceneObject& point, bool isLast);

    void Describe(Base::Fields& f) override { FIELDS(f, range, depth, seconds, curve, finalDepth, finalRange); }

protected:
    void Update() override;

private:
    float range = 0.25f, depth = 0.06f, seconds = 0.35f;
    float finalRange = 0.6f, finalDepth = 0.1f;
    Base::Curve curve = Base::Curve({{0, 0, 0, 0}, {0.3f, 1, 0, 0}, {0.7f, -0.25f, 0, 0}, {1, 0, 0, 0}});

    std::vector<Engine::Mesh::Corner> atRest;
    Base::Vector3 spot, way;
    bool isFinal = false;
    float time = -1; // no dent
};

} // namespace Minigames::Screws
