#pragma once

#include "base/Curve.h"
#include "engine/drawing/Mesh.h"
#include "engine/scene/SceneObject.h"

namespace Minigames::Screws {

/// How a stitch dents the surface around it.
struct DentSettings {
    float range = 0.25f, depth = 0.06f, time = 0.35f;
    Base::Curve curve = Base::Curve({{0, 0, 0, 0}, {0.3f, 1, 0, 0}, {0.7f, -0.25f, 0, 0}, {1, 0, 0, 0}});
    void Describe(Base::Fields& f) { FIELDS(f, range, depth, time, curve); }
};

/// Soft surface of a part of a toy, such as its head. Each stitch dents it for a moment.
class Skin final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::MeshRenderer>;

    /// Makes a dent at the point, in the direction of its lower side. Ignores points that belong to other parts.
    void Dent(const Engine::SceneObject& point);

    void Describe(Base::Fields& f) override {
        FIELDS(f, directionsPoints, finalPoint, regularSettings, finalSettings, defaultSettings);
    }

protected:
    void Update() override;

private:
    std::vector<Engine::Ref<Engine::SceneObject>> directionsPoints;
    /// Point of the last stitch, which pulls everything together.
    Engine::Ref<Engine::SceneObject> finalPoint;
    DentSettings regularSettings, finalSettings{.range = 0.6f, .depth = 0.1f};
    /// Applied once when a dent is over. With a depth of 0, the surface is smooth again.
    DentSettings defaultSettings{.depth = 0};

    std::vector<Engine::Mesh::Vertex> atRest;
    Base::Vector3 dentCenter, dentDirection;
    const DentSettings* current = nullptr; // null = no dent
    float elapsed = 0;
};

} // namespace Minigames::Screws
