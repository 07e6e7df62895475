#pragma once

#include "base/Curve.h"
#include "engine/drawing/Mesh.h"
#include "engine/scene/SceneObject.h"

namespace Minigames::Screws {

/// How a stitch dents the hide around it.
struct DentSettings {
    float range = 0.25f, depth = 0.06f, time = 0.35f;
    Base::Curve curve = Base::Curve({{0, 0, 0, 0}, {0.3f, 1, 0, 0}, {0.7f, -0.25f, 0, 0}, {1, 0, 0, 0}});
    void Describe(Base::Fields& f) { FIELDS(f, range, depth, time, curve); }
};

/// The soft hide of a part of a toy, such as its head: where the needle goes in it gives way for a moment.
class Skin final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::MeshRenderer>;

    /// At the point, along its way down. A point of another part does nothing.
    void Dent(const Engine::SceneObject& point);

    void Describe(Base::Fields& f) override {
        FIELDS(f, directionsPoints, finalPoint, regularSettings, finalSettings, defaultSettings);
    }

protected:
    void Update() override;

private:
    std::vector<Engine::Ref<Engine::SceneObject>> directionsPoints;
    /// The last stitch pulls everything together.
    Engine::Ref<Engine::SceneObject> finalPoint;
    DentSettings regularSettings, finalSettings{.range = 0.6f, .depth = 0.1f};
    /// How it is left after each of them.
    DentSettings defaultSettings{.depth = 0};

    std::vector<Engine::Mesh::Corner> atRest;
    Base::Vector3 spot, way;
    const DentSettings* current = nullptr; // none: no dent
    float passed = 0;
};

} // namespace Minigames::Screws
