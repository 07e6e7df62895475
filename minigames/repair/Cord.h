#pragma once

#include "engine/drawing/Mesh.h"
#include "engine/scene/SceneObject.h"

namespace Minigames::Screws {

/// A cable or a thread that hangs between two things and swings after them.
class Cord final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::MeshRenderer>;

    void Describe(Base::Fields& f) override;

protected:
    void Enabled() override;
    void FixedUpdate() override;
    void LateUpdate() override;

private:
    Base::Vector3 End() const { return to ? to->Position() : plug; }

    Engine::Ref<Engine::SceneObject> from, to;
    /// Where in the world it ends when that is no thing.
    Base::Vector3 plug;
    int intermediateChainItemsCount = 8;
    /// More than the straight way, as a share of it.
    float slack = 0.15f, inertia = 0.9f, radius = 0.012f;
    Base::Vector3 gravity{0, -0.0035f, 0}; // a step of physics
    Base::Color color;

    std::vector<Base::Vector3> points, speeds;
};

} // namespace Minigames::Screws
