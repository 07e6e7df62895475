#pragma once

#include "engine/drawing/Material.h"
#include "engine/drawing/Mesh.h"
#include "engine/scene/SceneObject.h"

namespace QuonMinigames {

/// Sets the colour in which a mesh glows. Animation clips can change these fields, but no materials.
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
