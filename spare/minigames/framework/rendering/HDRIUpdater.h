#pragma once

#include "engine/drawing/Material.h"
#include "engine/drawing/Mesh.h"
#include "engine/scene/SceneObject.h"

namespace QuonMinigames {

/// For designers who let a clip make a body glow: that moves fields, and reaches no material.
class HDRIUpdater final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::MeshRenderer>;

    float R = 0, G = 0, B = 0, A = 0;
    void Describe(Base::Fields& f) override { FIELDS(f, R, G, B, A); }

protected:
    void LateUpdate() override {
        Object().Get<Engine::MeshRenderer>()->OwnMaterial().SetColor("_EmissionColor", {R, G, B, A});
    }
};

} // namespace QuonMinigames
