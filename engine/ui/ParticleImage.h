#pragma once

#include "engine/particles/ParticleEffect.h"
#include "engine/ui/Graphic.h"

namespace Engine {

/// Draws the particles of its object as a part of a canvas, so that they can be between other graphics. Cameras do not
/// draw them then.
class ParticleImage final : public Graphic {
public:
    using Needs = Components<RectTransform, ParticleEffect>;

protected:
    void Attached() override;
    void LateUpdate() override { Redraw(); }
    void Build(std::vector<Part>& parts) const override;
};

} // namespace Engine
